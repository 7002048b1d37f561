#pragma once

#include "client/ui/windows/Window.h"

#include <array>
#include <memory>
#include <optional>

namespace client {

class TextField;

/// A banner with three jumping dots, shown while the client tries to reconnect to the game server.
class ReconnectingWindow final : public Window {
public:
    ReconnectingWindow();

protected:
    void buildShowItem() override;
    /// `data` is the number of the attempt.
    void doShowData(const engine::Value& data) override;

private:
    void moveDot(float elapsed);
    void onScreenResize(const engine::Value& argument);

    std::shared_ptr<AtlasImage> bg;
    std::shared_ptr<TextField> contentTxt;
    std::array<std::shared_ptr<TextField>, 3> dots;
    float moveTime = 0;
    std::optional<TutorialHider> tutorialHider;
};

}  // namespace client
