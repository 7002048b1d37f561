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

/// Reads and decodes a video on a thread of its own, a little ahead of the VideoPlayer. Except stopAll(), no
/// function waits for a disk or a server. When the video loops, the times of its pictures keep growing.
/// Include this header only from engine/video.
class VideoStream {
public:
    using VideoOpener = std::function<std::shared_ptr<VideoBytes>()>;
    using Picture = VideoFile::Picture;

    /// Starts the thread, which calls `opener` to open the video. If that throws an error, takeFailure()
    /// returns the reason.
    static std::shared_ptr<VideoStream> start(VideoOpener opener);
    /// Makes the thread end soon, without waiting for it.
    void stop();
    /// Stops all streams and waits for their threads.
    static void stopAll();
    /// Goes back to the beginning: the next picture is the first one, at 0 s.
    void restart();

    struct VideoInfo {
        double length = 0;
        float aspectRatio = 1;
        bool hasSound = false;
    };
    /// Empty until the beginning of the file has been read.
    std::optional<VideoInfo> info() const;

    /// Returns the next picture, even if its time hasn't come yet. Returns nothing if it isn't decoded yet.
    std::optional<Picture> takeNextPicture();
    /// Returns the latest picture that is due at this time, if there is a new one, and removes earlier ones.
    std::optional<Picture> takeDuePicture(double time);
    bool isNextPictureReady() const;
    /// Whether the video is over: there are no more pictures until restart() is called.
    bool isOver() const;
    /// Whether the decoding thread has ended, for example after an error. Then restart() doesn't help, and
    /// the video needs a new VideoStream.
    bool hasThreadEnded() const;
    /// Returns the reason if the video has failed, but only once.
    std::optional<std::string> takeFailure();

    std::atomic<bool> isLooping = false;
    /// In pixels. Pictures that are much wider are made smaller. 0 means no limit.
    std::atomic<int> maxWidth = 0;

    /// Fills `samples` with the next part of the sound. Called on the thread that mixes all sounds.
    void readSound(std::span<float> samples);
    /// Moves the sound to this time if it is off by more than the tolerance. Both are in seconds.
    void synchroniseSound(double time, double tolerance);

private:
    void runDecodingThread(const VideoOpener& opener);
    void decode(VideoFile& file);
    void handleFileEnd(VideoFile& file);
    void addSound(double time, std::span<const float> samples);
    void fail(const std::string& reason);

    // Lock `mutex` before calling these functions.
    bool needsPicture() const;
    bool needsSound() const;
    std::int64_t soundEnd() const;

    std::atomic<bool> isStopped = false;

    mutable std::mutex mutex;  // guards the members below
    std::condition_variable stateChanged;
    std::shared_ptr<VideoBytes> bytes;
    std::optional<VideoInfo> ownInfo;
    std::deque<Picture> pictures;
    double position = 0;   ///< the time that the VideoPlayer has reached
    double loopStart = 0;  ///< time at which the current round of a loop begins
    bool hasReachedFileEnd = false;
    bool ownHasThreadEnded = false;
    bool mustRestart = false;
    std::optional<std::string> failure;
    bool wasFailureReported = false;
    std::deque<float> bufferedSound;
    std::int64_t soundStart =
        0;  ///< time at which `bufferedSound` begins, as a number of samples per channel
    std::int64_t silenceLength =
        0;  ///< length of the silence before `bufferedSound`, also in samples per channel

    // Only the decoding thread uses these.
    double decodedSeconds = 0;  ///< seconds of the current round of a loop that have been decoded
    bool canReadAhead = true;
};

}  // namespace engine
