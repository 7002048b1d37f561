#pragma once

#include "engine/image/Image.h"

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>

namespace engine {

class VideoBytes;

/// Takes a video file apart: its pictures when they are asked for, its sound as it comes along. Strangers may
/// have sent the file, so it is taken for nothing but one of a few well-known kinds, and what it names is
/// never opened. One thread only. Inside this folder only.
class VideoFile {
public:
    static constexpr int soundRate = 48000;
    static constexpr int soundChannels = 2;

    struct Picture {
        Image image;
        double time = 0;  ///< seconds from the beginning
        double end = 0;
        std::int64_t number = 0;  ///< from 1
    };
    /// Gets interleaved samples, and the time of the first one.
    using Sound = std::function<void(double time, std::span<const float> samples)>;

    /// Reads its beginning. Throws for what is no video. Once `isStopped`, everything ends soon.
    VideoFile(std::shared_ptr<VideoBytes> bytes, Sound sound, const std::atomic<bool>& isStopped);
    ~VideoFile();

    double length() const;  ///< seconds, 0 when the file doesn't tell
    float shape() const;    ///< of its pictures: width by height
    bool hasSound() const;

    /// The next picture, not much wider than `widest`; none at the end. Those that are over before `earliest`
    /// are left out, except now and then one.
    std::optional<Picture> next(double earliest, int widest);
    /// Goes on in the file for its sound, and keeps the pictures on the way for later. False when they are
    /// many, and at the end.
    bool readAhead();
    /// To the beginning.
    void rewind();

    /// Why the end came early; empty when it didn't.
    const std::string& failure() const;

private:
    struct Parts;
    const std::unique_ptr<Parts> parts;
};

}  // namespace engine
