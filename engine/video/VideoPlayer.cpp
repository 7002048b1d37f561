#include "engine/video/VideoPlayer.h"

#include "engine/app/Clock.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/video/VideoBytes.h"
#include "engine/video/VideoStream.h"

#include <algorithm>
#include <utility>

namespace engine {
namespace {

/// In seconds. If the next picture is missing for longer than this, the video pauses until the picture has
/// arrived. During a shorter delay, the time of the video goes on.
constexpr double maxPictureDelay = 0.3;
constexpr double maxSoundOffset = 0.1;

/// A shader that draws the picture with its own proportions, and leaves the rest of the target transparent.
Handle<Shader> videoShader() {
    static Handle<Shader> shader;
    if (!shader)
        shader = Asset::giveToEngine(std::make_unique<Shader>(Shader::Source{
            .name = "Video",
            .blend = Shader::Blend::alpha,
            .properties = {{"_MainTex", Handle<Texture>()}, {"_PictureSize", Vector4(1, 1, 0, 0)}},
            .fragmentSource = R"(
vec4 shade() {
    vec2 picturePosition = (uv - 0.5) / _PictureSize.xy + 0.5;
    vec2 offsetFromCentre = abs(picturePosition - 0.5);
    return max(offsetFromCentre.x, offsetFromCentre.y) > 0.5 ? vec4(0.0) : sampled(_MainTex, picturePosition);
}
)"}));
    return shader;
}

}  // namespace

VideoPlayer::VideoPlayer() = default;
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::url(const std::string& address) {
    close();
    ownUrl = address;
    ownClip = nullptr;
}

void VideoPlayer::clip(Handle<VideoClip> clip) {
    close();
    ownUrl.clear();
    ownClip = clip;
}

void VideoPlayer::target(Handle<RenderTexture> texture) {
    ownTarget = texture;
    needsRedraw = true;
}

void VideoPlayer::fit(Fit side) {
    ownFit = side;
    needsRedraw = true;
}

/// Ends the video and resets this VideoPlayer, as if it hadn't played anything yet.
void VideoPlayer::close() {
    if (stream) stream->stop();
    stream = nullptr;
    ownIsPlaying = isRunning = false;
    position = latestPictureEnd = 0;
    shownPictureNumber = 0;
    pictureTexture = nullptr;
    needsRedraw = true;
    if (soundClip) soundClip->destroy();
    if (audioSource) audioSource->destroy();
}

void VideoPlayer::prepare() {
    if (stream && stream->hasThreadEnded()) close();
    if (stream) return;
    if (ownClip) {
        stream = VideoStream::start([bytes = ownClip->bytes] { return VideoBytes::fromMemory(bytes); });
    } else if (!ownClip.isObjectDestroyed() && !ownUrl.empty()) {
        stream = VideoStream::start([address = ownUrl] { return VideoBytes::open(address); });
    }
}

void VideoPlayer::play() {
    wasPlayedOrPaused = true;
    prepare();
    if (!stream || std::exchange(ownIsPlaying, true)) return;
    if (position > 0 && stream->isOver()) end();
    pictureDelay = 0;
}

void VideoPlayer::pause() {
    wasPlayedOrPaused = true;
    ownIsPlaying = false;
    switchSound(false);
}

void VideoPlayer::stop() {
    pause();
    if (stream) end();
    shownPictureNumber = 0;
}

/// Called when the video is over or stopped. Goes back to the first picture.
void VideoPlayer::end() {
    stream->restart();
    isRunning = false;
    position = latestPictureEnd = 0;
}

double VideoPlayer::length() const {
    const auto info = stream ? stream->info() : std::nullopt;
    return info ? info->length : 0;
}

void VideoPlayer::stopAll() {
    VideoStream::stopAll();
}

void VideoPlayer::onStarted() {
    if (playsOnAwake && !wasPlayedOrPaused) play();
}

void VideoPlayer::onDisabled() {
    switchSound(false);
}

void VideoPlayer::onLateUpdate() {
    if (ownClip.isObjectDestroyed() && stream) close();
    if (ownIsPlaying) advance();
    draw();
    // Called last, since the callback may destroy this VideoPlayer or give it another video.
    if (const auto message = stream ? stream->takeFailure() : std::nullopt) failed(*message);
}

void VideoPlayer::advance() {
    const double elapsedSeconds = Clock::getInstance().realFrameTime();
    stream->isLooping = isLooping;
    std::optional<VideoStream::Picture> newPicture;
    if (isRunning) {
        position += elapsedSeconds;
        newPicture = stream->takeDuePicture(position);
        // One long frame of the game doesn't mean that the server is too slow, so it counts only in part.
        pictureDelay = newPicture || stream->isNextPictureReady()
                           ? 0
                           : pictureDelay + std::min(elapsedSeconds, maxPictureDelay / 4);
        if (pictureDelay > maxPictureDelay) isRunning = false;
    } else if ((newPicture = stream->takeNextPicture())) {
        position = newPicture->time;
        pictureDelay = 0;
        isRunning = true;
    }
    if (newPicture) {
        latestPictureEnd = newPicture->end;
        shownPictureNumber = newPicture->number;
        show(std::move(newPicture->image));
    } else if (stream->isOver() && position >= latestPictureEnd) {
        ownIsPlaying = isLooping && latestPictureEnd > 0 && !stream->hasThreadEnded();
        if (ownIsPlaying) end();
    }
    switchSound(ownIsPlaying && isRunning);
    if (isRunning) stream->synchroniseSound(position, maxSoundOffset + elapsedSeconds);
}

void VideoPlayer::show(Image image) {
    if (!pictureTexture) {
        pictureTexture = std::make_unique<Texture>("video", Image());
        pictureTexture->hasMipmaps = false;
    }
    pictureTexture->image(std::move(image));
    needsRedraw = true;
}

void VideoPlayer::draw() {
    if (!ownTarget) return;
    const auto info = stream ? stream->info() : std::nullopt;
    const float aspectRatio = info ? info->aspectRatio : 1;
    const float targetAspectRatio =
        static_cast<float>(ownTarget->width()) / static_cast<float>(ownTarget->height());
    const bool fillsWidth = ownFit == Fit::width;
    if (stream)
        stream->maxWidth = fillsWidth
                               ? ownTarget->width()
                               : static_cast<int>(static_cast<float>(ownTarget->height()) * aspectRatio);
    if (!needsRedraw && !(pictureTexture && ownTarget->isBlank())) return;
    needsRedraw = false;
    if (!pictureTexture) return ownTarget->fill(Texture("", Image(1, 1)));
    if (!pictureMaterial || !pictureMaterial->shader())
        pictureMaterial = std::make_unique<Material>(videoShader());
    pictureMaterial->repeatsTextures = false;
    pictureMaterial->set("_PictureSize", fillsWidth ? Vector4(1, targetAspectRatio / aspectRatio, 0, 0)
                                                    : Vector4(aspectRatio / targetAspectRatio, 1, 0, 0));
    ownTarget->fill(*pictureTexture, *pictureMaterial);
}

void VideoPlayer::switchSound(bool isOn) {
    if (!isOn) {
        if (audioSource) audioSource->stop();
        return;
    }
    const auto info = stream->info();
    if (!info || !info->hasSound) return;
    if (!soundClip)
        soundClip = AudioClip::makeFromCallback(
            "video", VideoFile::soundChannelCount, VideoFile::sampleRate,
            [stream = stream](std::span<float> samples) { stream->readSound(samples); });
    if (!audioSource) audioSource = object().add<AudioSource>();
    audioSource->clip(soundClip);
    if (!audioSource->isPlaying()) audioSource->play();
}

}  // namespace engine
