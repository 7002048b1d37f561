#include "client/media/ChatProxy.h"

#include "client/config/ByteArray.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/media/AudioClipCompressor.h"
#include "client/media/AudioManager.h"
#include "client/media/WAV.h"
#include "client/proto/messages/Proto50105008.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Log.h"
#include "engine/math/Rounding.h"

#include <algorithm>

namespace client {
namespace {

// A voice message begins with this number if it was recorded with the microphone. If it begins with another
// number, it contains a WAV file of a speech recogniser.
constexpr std::int32_t microphoneVoiceType = 1;
/// Longer voice messages are stopped a second after this time, because all other sounds are mute while a
/// message plays.
constexpr double maxVoiceSeconds = 60;

engine::AudioClip* readZippedWav(std::string_view zippedWav) {
    const WAV file(AudioClipCompressor::unzip(zippedWav));
    if (file.LeftChannel.empty()) return nullptr;
    const auto sampleCount = static_cast<std::int32_t>(file.LeftChannel.size());
    auto& clip = engine::AudioClip::make("chatSound", sampleCount, 1, file.Frequency);
    clip.samples(file.LeftChannel);
    return &clip;
}

/// Null if the message has no sound.
engine::AudioClip* readVoiceMessage(std::string_view content) {
    ByteArray reader(content);
    const bool isFromMicrophone = reader.readInt32() == microphoneVoiceType;
    const std::string voice = reader.readByteList();
    return isFromMicrophone ? AudioClipCompressor::DecompressAudioClip(voice) : readZippedWav(voice);
}

/// `statedSeconds` is the length that the sender has given. It may be wrong, so the length of the clip limits
/// it.
std::int32_t voiceMessageSeconds(const engine::AudioClip& clip, double statedSeconds) {
    return statedSeconds > 0
               ? engine::truncated(std::min({statedSeconds, double{clip.length()}, maxVoiceSeconds}))
               : 0;
}

}  // namespace

void ChatProxy::init() {
    addMessageHandler(&ChatProxy::returnVoiceMsg);
}

void ChatProxy::returnVoiceMsg(const Proto50105008& message) {
    engine::AudioClip* clip = nullptr;
    if (!engine::runGuarded("a voice message", [&] { clip = readVoiceMessage(message.content); }) || !clip)
        return;
    const std::int32_t voiceLength = voiceMessageSeconds(*clip, message.voice_length);
    AudioManager::play(clip, voiceLength);
    MsgUtil::callFunc(EventNames::CHAT_PLAY_SOUND, fmt::format("{}_{}", message.voice_id, voiceLength));
}

}  // namespace client
