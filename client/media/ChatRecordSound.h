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

/// Records a voice message of the player for the chat. The scripts start and stop the recording, wait for the
/// event "VOICE_DONE", and send the voice and its words. Main thread only.
class ChatRecordSound : public engine::Shared {
public:
    static const std::shared_ptr<ChatRecordSound>& getInstance();

    /// Records for up to 30 seconds. Without a microphone, the player gets a message, and isCanRecord is 0.
    void startRecord();
    void stopRecord();

    /// The voice of the last recording, compressed for sending. No value after clear().
    const std::optional<std::string>& soundByte() const { return baseing; }
    float voiceTime() const { return voiceLen; }  ///< seconds
    /// Sets the words that a speech recogniser has understood in the current recording. They may arrive later
    /// than the voice. Only calls with the index 0 have an effect.
    void setVoiceWord(std::int32_t index, const std::string& text);
    const std::string& voiceWord() const { return _voiceWord; }

    void clear();
    /// Stops a recording and deletes its sound.
    void clearAudioClipMemory();

    std::int32_t MicrophoneChannel = 1;  ///< how many channels the last recording has
    std::int32_t isCanRecord = 0;

private:
    engine::Handle<engine::AudioClip> recording;  ///< null if nothing is being recorded
    std::string microphoneName;
    double beginRecordTime = 0;
    std::optional<std::string> baseing;
    float voiceLen = 0;
    std::string _voiceWord;
};

}  // namespace client
