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

/// Decodes a video file: its pictures when they are asked for, its sound as it comes along. The file may come
/// from strangers, so only a few well-known formats are read, and files that it refers to are never opened.
/// One thread only. Inside this folder only.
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
    /// Called with interleaved samples, and with the time of the first one in seconds.
    using Sound = std::function<void(double time, std::span<const float> samples)>;

    /// Reads the beginning of the file. Throws if it is no video. Once `isStopped` is true, every call
    /// ends soon.
    VideoFile(std::shared_ptr<VideoBytes> bytes, Sound sound, const std::atomic<bool>& isStopped);
    ~VideoFile();

    double length() const;  ///< seconds, 0 when the file doesn't tell
    float shape() const;    ///< width of the pictures divided by their height
    bool hasSound() const;

    /// The next picture, not much wider than `widest`; none at the end. Pictures that are over before
    /// `earliest` are left out, except every tenth and the last.
    std::optional<Picture> next(double earliest, int widest);
    /// Reads on in the file to get more sound, and keeps the pictures on the way for next(). False if too
    /// many of them are waiting, and at the end.
    bool readAhead();
    /// Goes back to the beginning.
    void rewind();

    /// Why the file ended too early; empty if it didn't.
    const std::string& failure() const;

private:
    struct Parts;
    const std::unique_ptr<Parts> parts;
};

}  // namespace engine
