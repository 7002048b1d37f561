#pragma once

#include "client/ui/windows/PromptWindow.h"

#include <memory>
#include <optional>

namespace client {

class Image;

/// Shown when the client could not reconnect to the game server by itself. The player can let it try again or
/// return to the login.
class ReconnectWindow final : public PromptWindow {
public:
    ReconnectWindow();

protected:
    void buildShowItem() override;
    void onSubClick(const SceneObject& button) override;
    void onCancelClick(const SceneObject& button) override;

private:
    void onScreenResize(const engine::Value& argument);

    std::shared_ptr<Image> darkOverlay;
    std::optional<TutorialHider> tutorialHider;
};

}  // namespace client
