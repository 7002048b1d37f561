#pragma once

#include "engine/video/VideoFile.h"

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>

namespace engine {

/// Reads and decodes a video on a thread of its own, a little ahead of the player. No call but stopAll()
/// waits, neither for a disk nor for a server. The times keep growing when the video loops. Inside this
/// folder only.
class VideoStream {
public:
    using Source = std::function<std::shared_ptr<VideoBytes>()>;
    using Picture = VideoFile::Picture;

    /// The new thread calls `source`. If that throws, takeFailure() returns the reason.
    static std::shared_ptr<VideoStream> start(Source source);
    /// Makes the thread end soon, without waiting for it.
    void stop();
    /// Stops all streams and waits for their threads.
    static void stopAll();
    /// Goes back to the beginning: the next picture is the first one, at 0 s.
    void restart();

    struct Film {
        double length = 0;
        float shape = 1;
        bool hasSound = false;
    };
    /// None until the beginning of the file has been read.
    std::optional<Film> film() const;

    /// The next picture, even if it isn't due yet. None if it isn't decoded yet.
    std::optional<Picture> next();
    /// The latest picture that is due at this time. Earlier ones are dropped.
    std::optional<Picture> due(double time);
    /// Whether another picture is ready.
    bool hasMore() const;
    /// Whether all pictures were taken, and no other comes before restart().
    bool isOver() const;
    /// Whether the thread has given up. Then restart() doesn't help, only another stream.
    bool isBroken() const;
    /// What went wrong. Returned only once.
    std::optional<std::string> takeFailure();

    std::atomic<bool> isLooping = false;
    std::atomic<int> widest = 0;  ///< pictures needn't be wider, in pixels; 0 for no limit

    /// Writes the next samples. Called on the thread that mixes.
    void readSound(std::span<float> samples);
    /// Moves the sound to this time if it is off by more than the tolerance. Both are in seconds.
    void alignSound(double time, double tolerance);

private:
    void work(const Source& source);
    void decode(VideoFile& file);
    void finishLoop(VideoFile& file);
    void addSound(double time, std::span<const float> samples);
    void fail(const std::string& reason);

    // To be called with the lock held.
    bool wantsPicture() const;
    bool wantsSound() const;
    std::int64_t soundEnd() const;

    std::atomic<bool> isStopped = false;

    mutable std::mutex mutex;  // guards what follows
    std::condition_variable changed;
    std::shared_ptr<VideoBytes> bytes;
    std::optional<Film> ownFilm;
    std::deque<Picture> pictures;
    double position = 0;  ///< the time that the player has reached
    double loopStart = 0;
    bool hasEnded = false;
    bool hasGivenUp = false;
    bool mustRestart = false;
    std::optional<std::string> failure;
    bool hasFailed = false;
    std::deque<float> sound;
    std::int64_t soundPlace = 0;  ///< of the first frame in `sound`, in frames from 0 s
    std::int64_t silence = 0;     ///< frames of silence that are played before `sound`

    // For the decoding thread only.
    double loopEnd = 0;
    bool canReadAhead = true;
};

}  // namespace engine
