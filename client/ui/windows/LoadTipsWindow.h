#pragma once

#include "client/ui/windows/PromptWindow.h"

#include <memory>

namespace client {

class TipsData;

/// Reports an error while the client starts, for example a missing server list. It has only one button.
class LoadTipsWindow final : public PromptWindow {
public:
    LoadTipsWindow();

protected:
    void buildShowItem() override;
    void doShowData(const engine::Value& data) override;
    void onSubClick(const SceneObject& button) override;

private:
    std::shared_ptr<TipsData> tips;
    std::shared_ptr<TextField> contentTxt;
};

}  // namespace client
