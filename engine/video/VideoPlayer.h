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
/// time, also while the game stands still, and rests while its object is hidden. No frame waits for it: a
/// server that stalls or a machine that is too slow costs pictures. Main thread only.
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

    /// http, https, file:// and a full path, a plain path, or jar:file://PACKAGE!/assets/MEMBER. The bytes
    /// tell what it is, not its name. Of address and clip the last one given counts; it ends what was
    /// playing.
    const std::string& url() const { return ownUrl; }
    void url(const std::string& address);
    const Handle<VideoClip>& clip() const { return ownClip; }
    void clip(Handle<VideoClip> clip);

    /// Transparent until the first picture is there. It may be resized and released while the video plays.
    const Handle<RenderTexture>& target() const { return ownTarget; }
    void target(Handle<RenderTexture> texture);
    /// The side of the target that the picture fills. It keeps its shape and lies in the middle.
    Fit fit() const { return ownFit; }
    void fit(Fit side);

    bool isLooping = false;
    /// From its first frame on, unless somebody has said something else by then.
    bool playsOnAwake = true;
    /// Hears why a video can't be played, or breaks off. Nothing else changes.
    Callback<void(const std::string& message)> failed;

    /// Opens it, so that play() shows a picture at once. Harmless without a source.
    void prepare();
    /// From the beginning, or from where it was paused; as soon as there is a picture.
    void play();
    void pause();
    /// Back to the beginning. The latest picture stays.
    void stop();
    bool isPlaying() const { return playing; }

    double length() const;  ///< seconds, 0 while it isn't known
    /// The number of the picture that is shown, from 1; 0 while none was shown.
    std::int64_t frame() const { return shownFrame; }

    /// Ends what all players read and decode, and waits for that. For the end of the process.
    static void stopAll();

protected:
    void onStarted() override;
    void onLateUpdate() override;
    void onDisabled() override;
    void onVanished() override { close(); }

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
    bool isRunning = false;  ///< the time of the video; not while it waits for pictures
    double position = 0;     ///< seconds, over all rounds
    double lastEnd = 0;      ///< of the latest picture
    double waited = 0;       ///< for the next one
    std::int64_t shownFrame = 0;

    std::unique_ptr<Texture> picture;
    std::unique_ptr<Material> look;
    bool isStale = false;  ///< the target shows something else

    Handle<AudioSource> source;
    Handle<AudioClip> sound;
};

}  // namespace engine
