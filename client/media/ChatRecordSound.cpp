#include "client/media/ChatRecordSound.h"

#include "client/config/LanUtil.h"
#include "client/core/MsgUtil.h"
#include "client/media/AudioClipCompressor.h"
#include "client/ui/windows/OperateAlert.h"
#include "engine/app/Clock.h"
#include "engine/audio/Microphone.h"

#include <algorithm>

namespace client {
namespace {

constexpr const char* VOICE_DONE = "VOICE_DONE";
constexpr std::int32_t noMicrophoneTextId = 171039;
constexpr float maxRecordingSeconds = 30;

}  // namespace

const std::shared_ptr<ChatRecordSound>& ChatRecordSound::getInstance() {
    static const auto& instance = *new auto(engine::make<ChatRecordSound>());
    return instance;
}

void ChatRecordSound::startRecord() {
    clearAudioClipMemory();
    _voiceWord.clear();
    const auto devices = engine::microphone::devices();
    if (!devices.empty()) {
        microphoneName = devices[0];
        recording = engine::microphone::record(microphoneName, maxRecordingSeconds,
                                               AudioClipCompressor::samplesPerSecond);
    }
    isCanRecord = recording ? 1 : 0;
    if (!recording) return OperateAlert::show(LanUtil::getValue(noMicrophoneTextId));
    beginRecordTime = engine::Clock::getInstance().realSeconds();
    MicrophoneChannel = recording->channels();
}

void ChatRecordSound::stopRecord() {
    if (!recording) return;
    baseing = AudioClipCompressor::CompressAudioClip(*recording);
    const double seconds = engine::Clock::getInstance().realSeconds() - beginRecordTime;
    voiceLen = std::min(static_cast<float>(seconds), maxRecordingSeconds);
    clearAudioClipMemory();
    MsgUtil::callFunc(VOICE_DONE);
}

void ChatRecordSound::setVoiceWord(std::int32_t index, const std::string& text) {
    if (index != 0) return;
    _voiceWord = text;
    if (baseing) MsgUtil::callFunc(VOICE_DONE);
}

void ChatRecordSound::clear() {
    clearAudioClipMemory();
    baseing.reset();
}

void ChatRecordSound::clearAudioClipMemory() {
    if (!recording) return;
    recording->destroy();
    engine::microphone::stop(microphoneName);
}

}  // namespace client
