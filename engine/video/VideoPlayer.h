#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/Callback.h"
#include "engine/render/RenderTexture.h"
#include "engine/scene/Component.h"
#include "engine/video/VideoClip.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace engine {

class AudioClip;
class AudioSource;
class Material;
class VideoStream;

/// Plays a video with its sound into a render texture, which any number of widgets may show. The video runs
/// on real time, also while the game's clock is stopped, and pauses while the scene object of the VideoPlayer
/// is hidden. Frames of the game never wait for the video: if the machine is too slow, pictures are skipped,
/// and if a server is too slow, the video pauses. Main thread only.
///
///     auto& player = object.add<VideoPlayer>();
///     player.target(RenderTexture::make(1280, 720, 0));
///     player.url("https://example.com/dusk.mp4");
///     player.play();
class VideoPlayer final : public Component {
public:
    enum class Fit : std::int32_t { width = 0, height = 1 };

    VideoPlayer();
    ~VideoPlayer() override;

    /// The video's address: http, https, file:// with a full path, a path, or
    /// jar:file://PACKAGE!/assets/MEMBER. The format is recognised by the bytes, not by the name. Setting an
    /// address or a clip removes the other one, and ends the current video.
    const std::string& url() const { return ownUrl; }
    void url(const std::string& address);
    const Handle<VideoClip>& clip() const { return ownClip; }
    void clip(Handle<VideoClip> clip);

    /// The texture that gets the pictures. It is transparent until the first picture is decoded, and may be
    /// resized and released while the video plays.
    const Handle<RenderTexture>& target() const { return ownTarget; }
    void target(Handle<RenderTexture> texture);
    /// Whether the picture fills the target's width or height. It keeps its proportions, and is centred.
    Fit fit() const { return ownFit; }
    void fit(Fit side);

    bool isLooping = false;
    /// Plays from the component's first frame on, unless play(), pause() or stop() was called before.
    bool playsOnAwake = true;
    /// Called with the reason if a video can't be played or ends too early. In the second case, all pictures
    /// before the error are shown.
    Callback<void(const std::string& message)> failed;

    /// Opens the video, so that play() shows a picture at once. Does nothing without an address or a clip.
    void prepare();
    /// Plays from the beginning, or from where it was paused, as soon as there is a picture.
    void play();
    void pause();
    /// Stops the video and goes back to its beginning. The target keeps the latest picture.
    void stop();
    bool isPlaying() const { return ownIsPlaying; }

    double length() const;  ///< seconds, 0 while it isn't known
    /// Number of the latest shown picture, counted from 1. It is 0 before the first one and after stop().
    std::int64_t frame() const { return shownPictureNumber; }

    /// Stops the threads of all VideoPlayers and waits for them. Call this at the end of the process.
    static void stopAll();

protected:
    void onStarted() override;
    void onLateUpdate() override;
    void onDisabled() override;
    void onMarkedDestroyed() override { close(); }

private:
    void close();
    void advance();
    void end();
    void show(Image image);
    void draw();
    void switchSound(bool isOn);  ///< starts or stops the sound

    std::string ownUrl;
    Handle<VideoClip> ownClip;
    Handle<RenderTexture> ownTarget;
    Fit ownFit = Fit::width;
    bool wasPlayedOrPaused = false;

    std::shared_ptr<VideoStream> stream;
    bool ownIsPlaying = false;
    bool isRunning = false;  ///< whether the time of the video goes on; false while it waits for pictures
    double position = 0;     ///< time of the video in seconds; keeps growing when the video loops
    double latestPictureEnd = 0;
    double pictureDelay = 0;  ///< seconds for which the next picture has been missing
    std::int64_t shownPictureNumber = 0;

    std::unique_ptr<Texture> pictureTexture;
    std::unique_ptr<Material> pictureMaterial;
    bool needsRedraw = false;

    Handle<AudioSource> audioSource;
    Handle<AudioClip> soundClip;
};

}  // namespace engine
