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

/// A text of the story that is typed into a label of the plot window, or shown at once. When it has been
/// told, the story waits for the player; while TimeLineUtil::autoNext is set it only waits for a moment.
class TypedTextBehaviour : public SimplePlayableBehaviour {
public:
    bool tweenPlay = true;   ///< typed, not shown at once
    std::string contentStr;  ///< may have the marks of MarkedText
    std::int32_t fontSize = 24;
    engine::Colour color;
    bool conFadeIn = false;
    float conStartAlpha = 0.2f;
    float conFadeInTime = 0.5f;  ///< seconds

    void onProcess(const engine::ClipTime& clip) override;
    void onStopped(const engine::ClipTime& clip) override;
    void onDestroyed() override;

protected:
    /// Prepares the window and returns the text's label; none while the window hasn't lent all it needs.
    virtual engine::Handle<engine::Label> open() = 0;
    bool isOpen() const { return static_cast<bool>(trackBinding); }
    virtual float typingSpeed() const = 0;
    /// Called when the label has got another text.
    virtual void onWritten(engine::Label& /*label*/) {}

private:
    void startTyping();
    void typeWord(float elapsed);
    void CallbackFunc();
    void showAll();
    void write(const std::string& text);
    void wait();
    void next(float elapsed);

    engine::Handle<engine::Label> trackBinding;
    bool m_FirstFrameHappened = false;
    bool pauseScheduled = false;  ///< the story still has to wait for this text
    bool isTweenOver = false;     ///< all of it is shown
    std::vector<std::string> contentArr;
    std::size_t idx = 0;   ///< so many pieces are shown
    double startTime = 0;  ///< game time
    double waitsAt = 0;    ///< time of the story
};

}  // namespace client
