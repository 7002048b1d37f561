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

/// Plays a video with its sound into a render texture, which any number of widgets may show. It runs on real
/// time, also while the game stands still, and pauses while its object is hidden. No frame waits for it: if
/// the machine is too slow, pictures are left out; if a server stalls, the video waits. Main thread only.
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

    /// http, https, file:// and a full path, a plain path, or jar:file://PACKAGE!/assets/MEMBER. The format
    /// is recognised by the bytes, not by the name. Setting an address or a clip replaces the other, and ends
    /// what was playing.
    const std::string& url() const { return ownUrl; }
    void url(const std::string& address);
    const Handle<VideoClip>& clip() const { return ownClip; }
    void clip(Handle<VideoClip> clip);

    /// Transparent until the first picture is there. It may be resized and released while the video plays.
    const Handle<RenderTexture>& target() const { return ownTarget; }
    void target(Handle<RenderTexture> texture);
    /// The side of the target that the picture fills. The picture keeps its shape and lies in the middle.
    Fit fit() const { return ownFit; }
    void fit(Fit side);

    bool isLooping = false;
    /// Plays from the component's first frame on, unless play(), pause() or stop() was called before.
    bool playsOnAwake = true;
    /// Called with the reason if a video can't be played or breaks off. The pictures up to there are shown.
    Callback<void(const std::string& message)> failed;

    /// Opens the video, so that play() shows a picture at once. Does nothing without an address or a clip.
    void prepare();
    /// Plays from the beginning, or from where it was paused, as soon as there is a picture.
    void play();
    void pause();
    /// Back to the beginning. The latest picture stays.
    void stop();
    bool isPlaying() const { return playing; }

    double length() const;  ///< seconds, 0 while it isn't known
    /// The number of the picture that is shown, from 1; 0 while none was shown.
    std::int64_t frame() const { return shownFrame; }

    /// Stops the threads of all players and waits for them. For the end of the process.
    static void stopAll();

protected:
    void onStarted() override;
    void onLateUpdate() override;
    void onDisabled() override;
    void onMarkedDestroyed() override { close(); }

private:
    void close();
    void goOn();
    void end();
    void show(Image image);
    void draw();
    void hear(bool on);

    std::string ownUrl;
    Handle<VideoClip> ownClip;
    Handle<RenderTexture> ownTarget;
    Fit ownFit = Fit::width;
    bool wasTold = false;

    std::shared_ptr<VideoStream> stream;
    bool playing = false;
    bool isRunning = false;  ///< the time of the video moves on; false while pictures are missing
    double position = 0;     ///< seconds; keeps growing when the video loops
    double lastEnd = 0;      ///< when the latest picture is over
    double waited = 0;       ///< seconds without a next picture
    std::int64_t shownFrame = 0;

    std::unique_ptr<Texture> picture;
    std::unique_ptr<Material> look;
    bool isStale = false;  ///< the target must be drawn again

    Handle<AudioSource> source;
    Handle<AudioClip> sound;
};

}  // namespace engine
