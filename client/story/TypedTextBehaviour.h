#pragma once

#include "client/story/SimplePlayableBehaviour.h"
#include "engine/core/Handle.h"
#include "engine/math/Colour.h"
#include "engine/ui/Label.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Base class for clips that type a text into a label of the story window, or show it at once. When the text
/// is complete, the story waits for a tap of the player. If TimeLineUtil::autoNext is set, it waits only for
/// a moment.
class TypedTextBehaviour : public SimplePlayableBehaviour {
public:
    bool tweenPlay = true;   ///< the text is typed letter by letter, not shown at once
    std::string contentStr;  ///< may contain marks like "[ff8800]", see FormattedText
    std::int32_t fontSize = 24;
    engine::Colour color;
    bool conFadeIn = false;
    float conStartAlpha = 0.2f;
    float conFadeInTime = 0.5f;  ///< seconds

    void onFrame(const engine::ClipTime& clip) override;
    void onStopped(const engine::ClipTime& clip) override;
    void onDestroyed() override;

protected:
    /// Prepares the story window, and returns the label for the text. Null if the window hasn't called
    /// TimeLineUtil::SetComponents() for all objects that the clip needs.
    virtual engine::Handle<engine::Label> prepareLabel() = 0;
    bool hasLabel() const { return static_cast<bool>(trackBinding); }
    virtual float typingSpeed() const = 0;
    /// Called when the text of the label has changed.
    virtual void onTextChanged(engine::Label& /*label*/) {}

private:
    void startTyping();
    void typeWord(float elapsed);
    void CallbackFunc();
    void showWholeText();
    void setLabelText(const std::string& text);
    void waitForPlayer();
    void continueStory(float elapsed);

    engine::Handle<engine::Label> trackBinding;
    bool m_FirstFrameHappened = false;
    bool pauseScheduled = false;  ///< the story must still pause at the end of this text
    bool isTweenOver = false;     ///< the whole text is shown
    std::vector<std::string> contentArr;
    std::size_t idx = 0;       ///< how many elements of contentArr are shown
    double startTime = 0;      ///< game time at the start of the typing
    double waitStartTime = 0;  ///< time of the story when it began to wait for the player
};

}  // namespace client
