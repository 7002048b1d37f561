#pragma once

#include "client/core/MsgUtil.h"
#include "client/ui/windows/Window.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace client {

class TextField;
class TipsData;

/// Base class of the windows that ask the player something. It has a frame with a title and a text, and up to
/// two buttons below the text.
class PromptWindow : public Window {
public:
    PromptWindow();

    enum class Button { confirm, cancel };
    /// Presses this button of the topmost prompt, like a tap. Returns false if no such button is visible.
    static bool pressButton(Button button);

protected:
    struct ButtonControls {
        SceneObject
            parentObject;  ///< the parent of `sprite` and `label`, which moves and scales them together
        std::shared_ptr<AtlasImage> sprite;
        std::shared_ptr<TextField> label;
    };

    void addFrame(const std::string& title);
    /// Adds a label that is as wide as its text. (x, y) is its centre.
    std::shared_ptr<TextField> addText(const SceneObject& parent, const std::string& text, std::int32_t x,
                                       std::int32_t y, std::int32_t fontSize);
    /// Adds a longer text, aligned to the upper left. If it would reach the buttons, it is drawn smaller.
    std::shared_ptr<TextField> addMessage(const std::string& text);
    void addButton(Button button, const std::string& text, std::int32_t x);

    /// Closes the window, then calls this callback of `tips`.
    void closeAndCall(std::shared_ptr<TipsData> tips, MsgUtil::funcDelegate TipsData::*callback);

    // Called when the player releases the button.
    virtual void onSubClick(const SceneObject& button) = 0;
    virtual void onCancelClick(const SceneObject& /*button*/) {}

    ButtonControls subBtn;
    ButtonControls cancelBtn;

private:
    void onButtonDown(const SceneObject& button);
    void onButtonUp(const SceneObject& button);
};

}  // namespace client
