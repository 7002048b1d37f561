#include "client/media/ChatRecordSound.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindChatRecordSound(const engine::script::Module& module) {
    module.bindClass<ChatRecordSound>("ChatRecordSound")
        .constructors<ChatRecordSound()>()
        .function<&ChatRecordSound::getInstance>("getInstance")
        .method<&ChatRecordSound::startRecord>("startRecord")
        .method<&ChatRecordSound::stopRecord>("stopRecord")
        .method<&ChatRecordSound::setVoiceWord>("setVoiceWord")
        .method<&ChatRecordSound::clear>("clear")
        .method<&ChatRecordSound::clearAudioClipMemory>("clearAudioClipMemory")
        .getter<&ChatRecordSound::soundByte>("soundByte")
        .getter<&ChatRecordSound::voiceTime>("voiceTime")
        .getter<&ChatRecordSound::voiceWord>("voiceWord")
        .field<&ChatRecordSound::MicrophoneChannel>("MicrophoneChannel")
        .field<&ChatRecordSound::isCanRecord>("isCanRecord");
}

}  // namespace client
