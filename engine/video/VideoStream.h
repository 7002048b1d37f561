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

/// A video on its way: a thread of its own reads and decodes it, a little ahead of whoever shows it. No call
/// here waits, neither for a disk nor for a server. Times go on when the film begins again. Inside this
/// folder only.
class VideoStream {
public:
    using Source = std::function<std::shared_ptr<VideoBytes>()>;
    using Picture = VideoFile::Picture;

    /// The thread asks for the source; what that throws is the failure.
    static std::shared_ptr<VideoStream> start(Source source);
    /// Nobody needs it any more. The thread ends by itself.
    void stop();
    /// Stops all of them and waits for their threads.
    static void stopAll();
    /// To the beginning: the next picture is the first one, at 0 s.
    void restart();

    struct Film {
        double length = 0;
        float shape = 1;
        bool hasSound = false;
    };
    /// None before its beginning was read.
    std::optional<Film> film() const;

    /// The next picture, whenever it is due.
    std::optional<Picture> next();
    /// The latest one that is due. Earlier ones are dropped.
    std::optional<Picture> due(double time);
    /// Another one lies ready.
    bool hasMore() const;
    /// All were taken, and no other comes before restart().
    bool isOver() const;
    /// The thread has given up; only another stream may help.
    bool isBroken() const;
    /// What went wrong, told once.
    std::optional<std::string> takeFailure();

    std::atomic<bool> isLooping = false;
    std::atomic<int> widest = 0;  ///< in pixels, that anybody sees of it; 0 for all

    /// The next samples. For the thread of the mix.
    void readSound(std::span<float> samples);
    /// Brings the sound to this time when it is farther away than that.
    void alignSound(double time, double tolerance);

private:
    void work(const Source& source);
    void decode(VideoFile& file);
    void endRound(VideoFile& file);
    void addSound(double time, std::span<const float> samples);
    void fail(const std::string& reason);

    // With the lock.
    bool wantsPicture() const;
    bool wantsSound() const;
    std::int64_t soundEnd() const;

    std::atomic<bool> isStopped = false;

    mutable std::mutex mutex;  // guards what follows
    std::condition_variable changed;
    std::shared_ptr<VideoBytes> bytes;
    std::optional<Film> ownFilm;
    std::deque<Picture> pictures;
    double position = 0;  ///< at which they are looked at
    double roundStart = 0;
    bool hasEnded = false;
    bool hasGivenUp = false;
    bool mustRestart = false;
    std::optional<std::string> failure;
    bool hasFailed = false;
    std::deque<float> sound;
    std::int64_t soundPlace = 0;  ///< of its first frame, counted from 0 s
    std::int64_t silence = 0;     ///< frames before that

    // The thread's own.
    double roundEnd = 0;
    bool canReadAhead = true;
};

}  // namespace engine
