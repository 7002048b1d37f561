#include "client/story/TypedTextBehaviour.h"

#include "client/core/FrameTimerManager.h"
#include "client/story/FadeIn.h"
#include "client/story/TimeLineUtil.h"
#include "engine/app/Clock.h"

#include <algorithm>
#include <cmath>

namespace client {
namespace {

constexpr float charactersPerSecond = 16;

/// How long a complete text stays if the story continues without a tap.
float secondsToRead(float speed) {
    return speed == 3 ? 0.5f : speed == 4 ? 0.25f : 1;
}

}  // namespace

void TypedTextBehaviour::onFrame(const engine::ClipTime& clip) {
    if (!m_FirstFrameHappened) {
        trackBinding = prepareLabel();
        if (!trackBinding) return;
        m_FirstFrameHappened = pauseScheduled = true;
        trackBinding->colour(color);
        trackBinding->fontSize(fontSize);
        if (tweenPlay) startTyping();
    }
    if (!trackBinding || clip.weight <= 0) return;
    trackBinding->alpha(conFadeIn ? fadeInAlpha(conStartAlpha, clip.time, conFadeInTime) : 1);
    if (tweenPlay) return;
    isTweenOver = true;
    setLabelText(contentStr);
}

void TypedTextBehaviour::startTyping() {
    TimeLineUtil::getInstance().dialogueCallBackFunc = {this, &TypedTextBehaviour::CallbackFunc};
    contentArr = TimeLineUtil::genRichTxtStr(contentStr);
    startTime = engine::Clock::getInstance().gameSeconds();
    setLabelText("");
    FrameTimerManager::getInstance().add("typeword", 0.001f, {this, &TypedTextBehaviour::typeWord});
}

void TypedTextBehaviour::typeWord(float /*elapsed*/) {
    const double seconds = engine::Clock::getInstance().gameSeconds() - startTime;
    const double typedCharacterCount = std::ceil(typingSpeed() * seconds * charactersPerSecond);
    const auto pieceCount = static_cast<double>(contentArr.size());
    // `idx` never becomes smaller, or letters would disappear when the speed is lowered during the typing.
    idx = std::max(idx, static_cast<std::size_t>(std::fmin(std::fmax(typedCharacterCount, 0), pieceCount)));
    if (idx < contentArr.size()) {
        std::string text;
        for (std::size_t i = 0; i < idx; ++i) text += contentArr[i];
        return setLabelText(text);
    }
    showWholeText();
    TimeLineUtil& story = TimeLineUtil::getInstance();
    story.dialogueCallBackFunc = nullptr;
    pauseScheduled = true;
    story.SkipTimeLine();
    waitForPlayer();  // does nothing if onStopped() has already called waitForPlayer()
}

void TypedTextBehaviour::CallbackFunc() {
    showWholeText();
    // Usually, onStopped() calls waitForPlayer(). If the story has already paused, onStopped() isn't called
    // again, so waitForPlayer() is called here.
    const bool hasAlreadyPaused =
        !pauseScheduled || TimeLineUtil::getInstance().playState == TimeLineUtil::paused;
    pauseScheduled = true;
    if (hasAlreadyPaused) waitForPlayer();
}

void TypedTextBehaviour::showWholeText() {
    FrameTimerManager::getInstance().removeCallback({this, &TypedTextBehaviour::typeWord});
    isTweenOver = true;
    setLabelText(contentStr);
}

void TypedTextBehaviour::setLabelText(const std::string& text) {
    if (!trackBinding) return;
    trackBinding->text(text);
    onTextChanged(*trackBinding);
}

void TypedTextBehaviour::onStopped(const engine::ClipTime& clip) {
    // gameMode must be reset even if the window has been destroyed, so this doesn't check hasLabel().
    if (m_FirstFrameHappened) TimeLineUtil::getInstance().gameMode = 1;
    // This function is also called when the story pauses in the middle of the clip.
    constexpr double tolerance = 0.001;
    if (clip.time > clip.duration - tolerance) waitForPlayer();
}

void TypedTextBehaviour::waitForPlayer() {
    if (!pauseScheduled) return;
    pauseScheduled = false;
    if (trackBinding) trackBinding->alpha(1);
    TimeLineUtil& story = TimeLineUtil::getInstance();
    story.PauseTimeLine();
    story.gameMode = 1;
    waitStartTime = story.time();
    if (story.autoNext && isTweenOver)
        FrameTimerManager::getInstance().delayCall(secondsToRead(story.speed),
                                                   {this, &TypedTextBehaviour::continueStory});
}

void TypedTextBehaviour::continueStory(float /*elapsed*/) {
    TimeLineUtil& story = TimeLineUtil::getInstance();
    // Does nothing if the player has already continued the story, or has switched autoNext off.
    if (story.autoNext && story.time() == waitStartTime) story.Resume();
}

void TypedTextBehaviour::onDestroyed() {
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    timers.removeCallback({this, &TypedTextBehaviour::typeWord});
    timers.removeCallback({this, &TypedTextBehaviour::continueStory});
}

}  // namespace client
