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

/// What the core's questions to the player have in common: a frame with a title and a text, and up to two
/// buttons below it.
class PromptWindow : public Window {
public:
    PromptWindow();

    enum class Button { confirm, cancel };
    /// Acts as if a finger had tapped that button of the topmost prompt. False if no such button is visible.
    static bool press(Button which);

protected:
    struct Part {
        SceneObject holder;  ///< the parent of both, so that they grow and move together
        std::shared_ptr<AtlasImage> face;
        std::shared_ptr<TextField> text;
    };

    void addFrame(const std::string& title);
    /// A centred text, as wide as it needs to be. (x, y) is its middle.
    std::shared_ptr<TextField> addText(const SceneObject& parent, const std::string& text, std::int32_t x,
                                       std::int32_t y, std::int32_t fontSize);
    /// A longer text, which begins at the upper left. If it would reach down to the buttons, it is written
    /// smaller.
    std::shared_ptr<TextField> addMessage(const std::string& text);
    void addButton(Button which, const std::string& text, std::int32_t x);

    /// Closes the window, then calls this callback of `tips`.
    void answer(std::shared_ptr<TipsData> tips, MsgUtil::funcDelegate TipsData::*told);

    // Called when the finger that has pressed the button lifts.
    virtual void onSubClick(const SceneObject& button) = 0;
    virtual void onCancelClick(const SceneObject& /*button*/) {}

    Part subBtn;
    Part cancelBtn;

private:
    void onButtonDown(const SceneObject& button);
    void onButtonUp(const SceneObject& button);
};

}  // namespace client
