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

/// Decodes a video file. The caller gets the pictures from decodeNextPicture(). The sound that is read
/// meanwhile is passed to a callback. The file may come from an untrusted server, so only a few well-known
/// formats are read, and other files to which it refers are never opened.
///
/// An object may be used by one thread only. Include this header only from engine/video.
class VideoFile {
public:
    static constexpr int sampleRate = 48000;  ///< samples per second and channel
    static constexpr int soundChannelCount = 2;

    struct Picture {
        Image image;
        double time = 0;  ///< seconds from the beginning
        double end = 0;
        std::int64_t number = 0;  ///< counted from 1
    };
    /// Called with a piece of the sound: interleaved samples, and the time of the first one in seconds.
    using SoundCallback = std::function<void(double time, std::span<const float> samples)>;

    /// Reads the beginning of the file. Throws an error if it isn't a video. When another thread sets
    /// `isStopped` to true and calls VideoBytes::stop(), all functions of this object return soon.
    VideoFile(std::shared_ptr<VideoBytes> bytes, SoundCallback onSound, const std::atomic<bool>& isStopped);
    ~VideoFile();

    double length() const;      ///< seconds, 0 if the file doesn't contain it
    float aspectRatio() const;  ///< width of the pictures divided by their height
    bool hasSound() const;

    /// Returns the next picture, or nothing at the end. If it is much wider than the given number of pixels,
    /// it is made smaller. Pictures that end before `earliestTime` are skipped, except every tenth and the
    /// last.
    std::optional<Picture> decodeNextPicture(double earliestTime, int maxWidth);
    /// Reads the next part of the file to get more sound. Pictures in this part are stored for
    /// decodeNextPicture(). Returns false at the end of the file, or if too many pictures are stored.
    bool readAhead();
    void rewind();

    /// Why the file ended too early; empty if it didn't.
    const std::string& failure() const;

private:
    struct State;
    const std::unique_ptr<State> state;
};

}  // namespace engine
