#pragma once

#include "client/ui/windows/PromptWindow.h"

#include <memory>
#include <optional>
#include <string>

namespace client {

class TipsData;

/// The message box. Shows a TipsData, and calls its callbacks when the player answers. MessageBox opens it.
class TipsWindow final : public PromptWindow {
public:
    TipsWindow();

protected:
    void buildShowItem() override;
    void doShowData(const engine::Value& data) override;
    void onSubClick(const SceneObject& button) override;
    void onCancelClick(const SceneObject& button) override { onClose(button); }
    void onClose(const SceneObject& button) override;

private:
    void onTxtUrlClick(const std::string& url);

    std::shared_ptr<TipsData> tips;  ///< if it is null, the buttons only close the window
    std::shared_ptr<TextField> contentTxt;
    std::optional<TutorialHider> tutorialHider;
};

}  // namespace client
