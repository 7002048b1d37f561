#pragma once

#include "client/ui/windows/PromptWindow.h"

#include <memory>
#include <optional>

namespace client {

class Image;

/// The client could not come back to the game server by itself: the player has it try again, or goes back to
/// the login.
class ReconnectWindow final : public PromptWindow {
public:
    ReconnectWindow();

protected:
    void buildShowItem() override;
    void onSubClick(const SceneObject& button) override;
    void onCancelClick(const SceneObject& button) override;

private:
    void onScreenResize(const engine::Value& argument);

    std::shared_ptr<Image> shade;
    std::optional<HiddenGuide> guide;
};

}  // namespace client
