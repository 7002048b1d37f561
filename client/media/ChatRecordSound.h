#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace engine {
class AudioClip;
}

namespace client {

/// Records what the player says into the chat. The scripts start and stop it, wait for the event
/// "VOICE_DONE", and send what it has. Main thread only.
class ChatRecordSound : public engine::Shared {
public:
    static const std::shared_ptr<ChatRecordSound>& getInstance();

    /// Up to half a minute. Without a microphone the player is told, and isCanRecord is 0.
    void startRecord();
    void stopRecord();

    /// The voice of the last recording, packed for sending; none after clear().
    const std::optional<std::string>& soundByte() const { return baseing; }
    float voiceTime() const { return voiceLen; }  ///< seconds
    /// What a speech recogniser has understood since the last start; it may come later than the voice. Only
    /// index 0 counts.
    void setVoiceWord(std::int32_t index, const std::string& text);
    const std::string& voiceWord() const { return _voiceWord; }

    void clear();
    /// Ends a recording, whose sound is lost.
    void clearAudioClipMemory();

    std::int32_t MicrophoneChannel = 1;  ///< how many channels the last recording has
    std::int32_t isCanRecord = 0;

private:
    engine::Handle<engine::AudioClip> recording;  ///< while it goes on
    std::string microphone;
    double beginRecordTime = 0;
    std::optional<std::string> baseing;
    float voiceLen = 0;
    std::string _voiceWord;
};

}  // namespace client
