#include "engine/video/VideoClasses.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/Class.h"
#include "engine/video/VideoPlayer.h"

namespace engine {

void registerVideoClasses() {
    AssetKind::add({.name = "videoClip",
                    .fileExtensions = ".mp4 .webm",
                    .read = &VideoClip::read,
                    .canReadOnAnyThread = true});

    describe<VideoPlayer, Component>("VideoPlayer")
        .property<std::string, &VideoPlayer::url, &VideoPlayer::url>("url")
        .property<Handle<VideoClip>, &VideoPlayer::clip, &VideoPlayer::clip>("clip")
        .property<Handle<RenderTexture>, &VideoPlayer::target, &VideoPlayer::target>("target")
        .property<VideoPlayer::Fit, &VideoPlayer::fit, &VideoPlayer::fit>("fit")
        .field<&VideoPlayer::isLooping>("isLooping")
        .field<&VideoPlayer::playsOnAwake>("playsOnAwake");
}

}  // namespace engine
