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
        shader = Asset::keep(std::make_unique<Shader>(
            Shader::Source{.name = "Video",
                           .blend = Shader::Blend::alpha,
                           .properties = {{"_MainTex", Handle<Texture>()}, {"_Size", Vector4(1, 1, 0, 0)}},
                           .fragment = R"(
vec4 shade() {
    vec2 place = (uv - 0.5) / _Size.xy + 0.5;
    vec2 outside = abs(place - 0.5);
    return max(outside.x, outside.y) > 0.5 ? vec4(0.0) : sampled(_MainTex, place);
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
    playing = isRunning = false;
    position = latestPictureEnd = 0;
    shownPictureNumber = 0;
    picture = nullptr;
    needsRedraw = true;
    if (sound) sound->destroy();
    if (source) source->destroy();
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
    if (!stream || std::exchange(playing, true)) return;
    if (position > 0 && stream->isOver()) end();
    waited = 0;
}

void VideoPlayer::pause() {
    wasPlayedOrPaused = true;
    playing = false;
    hear(false);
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
    hear(false);
}

void VideoPlayer::onLateUpdate() {
    if (ownClip.isObjectDestroyed() && stream) close();
    if (playing) advance();
    draw();
    // Called last, since the callback may destroy this VideoPlayer or give it another video.
    if (const auto message = stream ? stream->takeFailure() : std::nullopt) failed(*message);
}

void VideoPlayer::advance() {
    const double step = Clock::getInstance().realFrameTime();
    stream->isLooping = isLooping;
    std::optional<VideoStream::Picture> next;
    if (isRunning) {
        position += step;
        next = stream->due(position);
        // One long frame of the game doesn't mean that the server is too slow, so it counts only in part.
        waited = next || stream->isNextPictureReady() ? 0 : waited + std::min(step, maxPictureDelay / 4);
        if (waited > maxPictureDelay) isRunning = false;
    } else if ((next = stream->next())) {
        position = next->time;
        waited = 0;
        isRunning = true;
    }
    if (next) {
        latestPictureEnd = next->end;
        shownPictureNumber = next->number;
        show(std::move(next->image));
    } else if (stream->isOver() && position >= latestPictureEnd) {
        playing = isLooping && latestPictureEnd > 0 && !stream->hasThreadEnded();
        if (playing) end();
    }
    hear(playing && isRunning);
    if (isRunning) stream->synchroniseSound(position, maxSoundOffset + step);
}

void VideoPlayer::show(Image image) {
    if (!picture) {
        picture = std::make_unique<Texture>("video", Image());
        picture->hasMipmaps = false;
    }
    picture->image(std::move(image));
    needsRedraw = true;
}

void VideoPlayer::draw() {
    if (!ownTarget) return;
    const auto info = stream ? stream->info() : std::nullopt;
    const float shape = info ? info->shape : 1;
    const float targetAspectRatio =
        static_cast<float>(ownTarget->width()) / static_cast<float>(ownTarget->height());
    const bool fillsWidth = ownFit == Fit::width;
    if (stream)
        stream->maxWidth = fillsWidth ? ownTarget->width()
                                      : static_cast<int>(static_cast<float>(ownTarget->height()) * shape);
    if (!needsRedraw && !(picture && ownTarget->isBlank())) return;
    needsRedraw = false;
    if (!picture) return ownTarget->fill(Texture("", Image(1, 1)));
    if (!look || !look->shader()) look = std::make_unique<Material>(videoShader());
    look->repeats = false;
    look->set("_Size", fillsWidth ? Vector4(1, targetAspectRatio / shape, 0, 0)
                                  : Vector4(shape / targetAspectRatio, 1, 0, 0));
    ownTarget->fill(*picture, *look);
}

void VideoPlayer::hear(bool on) {
    if (!on) {
        if (source) source->stop();
        return;
    }
    const auto info = stream->info();
    if (!info || !info->hasSound) return;
    if (!sound)
        sound = AudioClip::fed("video", VideoFile::soundChannelCount, VideoFile::sampleRate,
                               [stream = stream](std::span<float> samples) { stream->readSound(samples); });
    if (!source) source = object().add<AudioSource>();
    source->clip(sound);
    if (!source->isPlaying()) source->play();
}

}  // namespace engine
