#include "engine/video/VideoStream.h"

#include "engine/core/Log.h"
#include "engine/video/VideoBytes.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <future>
#include <list>
#include <utility>

namespace engine {
namespace {

// How much is decoded before the VideoPlayer needs it. Sound is counted in samples per channel.
constexpr std::size_t maxReadyPictures = 3;
constexpr std::int64_t minBufferedSound = VideoFile::sampleRate / 2;
constexpr std::int64_t maxBufferedSound = VideoFile::sampleRate * 10;
/// Times in video files are rounded, so a gap in the sound is ignored if it has no more samples than this.
constexpr std::int64_t maxIgnoredSoundGap = VideoFile::sampleRate / 100;

/// A sound frame has one sample for each channel.
std::int64_t toSoundFrames(double seconds) {
    constexpr double maxSeconds = 1e9;  // a damaged file may contain any time
    return std::llround(std::clamp(seconds, -maxSeconds, maxSeconds) * VideoFile::sampleRate);
}

/// Remembers the threads of all streams, so that stopAll() can end them.
struct DecodingThreads {
    struct RunningThread {
        std::weak_ptr<VideoStream> stream;
        std::future<void> end;
    };
    std::mutex mutex;
    std::list<RunningThread> threads;

    static DecodingThreads& getInstance() {
        static DecodingThreads& instance = *new DecodingThreads;
        return instance;
    }
    DecodingThreads() {
        std::atexit(&VideoStream::stopAll);  // for programs that don't call stopAll() themselves
    }
    void add(RunningThread thread) {
        const std::lock_guard lock(mutex);
        std::erase_if(threads, [](const RunningThread& oldThread) {
            return oldThread.end.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        });
        threads.push_back(std::move(thread));
    }
    void stop() {
        const std::lock_guard lock(mutex);
        for (const RunningThread& thread : threads)
            if (const auto stream = thread.stream.lock()) stream->stop();
        threads.clear();  // the destructors of the futures wait until the threads have ended
    }
};

}  // namespace

std::shared_ptr<VideoStream> VideoStream::start(VideoOpener opener) {
    const auto stream = std::make_shared<VideoStream>();
    DecodingThreads::getInstance().add(
        {stream, std::async(std::launch::async, [stream = stream, opener = std::move(opener)]() mutable {
             stream->runDecodingThread(opener);
             // Releases the stream and the video's bytes now. Otherwise the future would keep them until
             // another stream starts.
             opener = nullptr;
             stream.reset();
         })});
    return stream;
}

void VideoStream::stop() {
    isStopped = true;
    const std::lock_guard lock(mutex);
    if (bytes) bytes->stop();
    stateChanged.notify_all();
}

void VideoStream::stopAll() {
    DecodingThreads::getInstance().stop();
}

void VideoStream::restart() {
    const std::lock_guard lock(mutex);
    mustRestart = true;
    pictures.clear();
    bufferedSound.clear();
    position = 0;
    hasReachedFileEnd = false;
    stateChanged.notify_all();
}

std::optional<VideoStream::VideoInfo> VideoStream::info() const {
    const std::lock_guard lock(mutex);
    return ownInfo;
}

std::optional<VideoStream::Picture> VideoStream::takeNextPicture() {
    std::unique_lock lock(mutex);
    if (pictures.empty()) return std::nullopt;
    Picture picture = std::move(pictures.front());
    pictures.pop_front();
    position = picture.time;
    lock.unlock();  // unlocked before the notification, so that the woken thread needn't wait for the lock
    stateChanged.notify_all();
    return picture;
}

std::optional<VideoStream::Picture> VideoStream::takeDuePicture(double time) {
    std::deque<Picture> duePictures;  // the pictures in it are freed after the lock is released
    std::unique_lock lock(mutex);
    position = time;
    while (!pictures.empty() && pictures.front().time <= time) {
        duePictures.push_back(std::move(pictures.front()));
        pictures.pop_front();
    }
    lock.unlock();
    if (duePictures.empty()) return std::nullopt;
    stateChanged.notify_all();
    return std::move(duePictures.back());
}

bool VideoStream::isNextPictureReady() const {
    const std::lock_guard lock(mutex);
    return !pictures.empty();
}

bool VideoStream::isOver() const {
    const std::lock_guard lock(mutex);
    return pictures.empty() && (hasReachedFileEnd || ownHasThreadEnded);
}

bool VideoStream::hasThreadEnded() const {
    const std::lock_guard lock(mutex);
    return ownHasThreadEnded;
}

std::optional<std::string> VideoStream::takeFailure() {
    const std::lock_guard lock(mutex);
    return std::exchange(failure, std::nullopt);
}

void VideoStream::fail(const std::string& reason) {
    const std::lock_guard lock(mutex);
    // A damaged video fails again in every round of a loop. Only the first failure is reported.
    if (!std::exchange(wasFailureReported, true)) failure = reason;
}

void VideoStream::runDecodingThread(const VideoOpener& opener) {
    try {
        std::shared_ptr<VideoBytes> openedBytes = opener();
        {
            const std::lock_guard lock(mutex);
            bytes = openedBytes;
            if (isStopped) bytes->stop();
        }
        VideoFile file(
            std::move(openedBytes),
            [this](double time, std::span<const float> samples) { addSound(time, samples); }, isStopped);
        {
            const std::lock_guard lock(mutex);
            ownInfo = {file.length(), file.aspectRatio(), file.hasSound()};
        }
        decode(file);
    } catch (const std::exception& error) {
        fail(error.what());
    }
    const std::lock_guard lock(mutex);
    ownHasThreadEnded = true;
}

bool VideoStream::needsPicture() const {
    return !hasReachedFileEnd && pictures.size() < maxReadyPictures;
}

bool VideoStream::needsSound() const {
    return !hasReachedFileEnd && ownInfo->hasSound && canReadAhead &&
           soundEnd() - soundStart < minBufferedSound;
}

/// Decodes whenever there are too few pictures or too little sound, until the stream is stopped.
void VideoStream::decode(VideoFile& file) {
    while (true) {
        std::unique_lock lock(mutex);
        stateChanged.wait(lock,
                          [this] { return isStopped || mustRestart || needsPicture() || needsSound(); });
        if (isStopped) return;
        if (std::exchange(mustRestart, false)) {
            loopStart = decodedSeconds = 0;
            bufferedSound.clear();
            soundStart = silenceLength = 0;
            lock.unlock();
            file.rewind();
            canReadAhead = true;
            continue;
        }
        const bool needsOnlySound = !needsPicture();
        const double earliest = position - loopStart;
        lock.unlock();

        if (needsOnlySound) {
            canReadAhead = file.readAhead();
            continue;
        }
        auto picture = file.decodeNextPicture(earliest, maxWidth);
        canReadAhead = true;
        if (!picture) {
            handleFileEnd(file);
            continue;
        }
        decodedSeconds = std::max(decodedSeconds, picture->end);
        lock.lock();
        if (mustRestart) continue;
        picture->time += loopStart;
        picture->end += loopStart;
        pictures.push_back(std::move(*picture));
    }
}

void VideoStream::handleFileEnd(VideoFile& file) {
    if (isStopped) return;
    if (!file.failure().empty()) fail(file.failure());
    // A video without a single picture doesn't loop, or the thread would search for one for ever.
    if (decodedSeconds == 0) fail("none of its pictures can be decoded");
    const bool startsAgain = isLooping && decodedSeconds > 0;
    if (startsAgain) file.rewind();
    const std::lock_guard lock(mutex);
    if (mustRestart) return;
    hasReachedFileEnd = !startsAgain;
    if (startsAgain) loopStart += std::exchange(decodedSeconds, 0);
}

std::int64_t VideoStream::soundEnd() const {
    return soundStart + static_cast<std::int64_t>(bufferedSound.size()) / VideoFile::soundChannelCount;
}

void VideoStream::addSound(double time, std::span<const float> samples) {
    constexpr std::int64_t channelCount = VideoFile::soundChannelCount;
    const std::lock_guard lock(mutex);
    const std::int64_t startFrame = toSoundFrames(loopStart + time);
    std::int64_t gap = startFrame - soundEnd();
    if (std::abs(gap) <= maxIgnoredSoundGap) gap = 0;
    if (gap > 0) {
        bufferedSound.insert(bufferedSound.end(),
                             static_cast<std::size_t>(std::min(gap, maxBufferedSound) * channelCount), 0.0f);
    } else if (gap < 0) {
        // These samples begin before the end of the stored sound, for example if the previous round of a loop
        // had more sound than pictures. They replace the stored samples of the same time. Those whose time
        // has been played already are skipped.
        const auto overlap = std::min(static_cast<std::size_t>(-gap * channelCount), bufferedSound.size());
        bufferedSound.resize(bufferedSound.size() - overlap);
        const auto lateSamples = static_cast<std::size_t>(-gap * channelCount) - overlap;
        samples = samples.subspan(std::min(lateSamples, samples.size()));
    }
    if (soundEnd() - soundStart < maxBufferedSound)
        bufferedSound.insert(bufferedSound.end(), samples.begin(), samples.end());
}

void VideoStream::readSound(std::span<float> samples) {
    constexpr std::int64_t channelCount = VideoFile::soundChannelCount;
    const std::lock_guard lock(mutex);
    const auto silentSoundFrames =
        std::min<std::int64_t>(silenceLength, static_cast<std::int64_t>(samples.size()) / channelCount);
    silenceLength -= silentSoundFrames;
    std::fill_n(samples.begin(), silentSoundFrames * channelCount, 0.0f);
    samples = samples.subspan(static_cast<std::size_t>(silentSoundFrames * channelCount));
    const auto count = static_cast<std::ptrdiff_t>(std::min(samples.size(), bufferedSound.size()));
    std::copy_n(bufferedSound.begin(), count, samples.begin());
    std::fill(samples.begin() + count, samples.end(), 0.0f);
    bufferedSound.erase(bufferedSound.begin(), bufferedSound.begin() + count);
    soundStart += count / channelCount;
    if (soundEnd() - soundStart < minBufferedSound) stateChanged.notify_all();
}

void VideoStream::synchroniseSound(double time, double tolerance) {
    const std::lock_guard lock(mutex);
    const std::int64_t targetFrame = toSoundFrames(time);
    const std::int64_t framesAhead = soundStart - silenceLength - targetFrame;
    if (std::abs(framesAhead) <= toSoundFrames(tolerance)) return;
    silenceLength = std::max<std::int64_t>(soundStart - targetFrame, 0);
    if (targetFrame <= soundStart) return;
    const auto skippedSamples =
        std::min(static_cast<std::size_t>((targetFrame - soundStart) * VideoFile::soundChannelCount),
                 bufferedSound.size());
    bufferedSound.erase(bufferedSound.begin(),
                        bufferedSound.begin() + static_cast<std::ptrdiff_t>(skippedSamples));
    // Skips no more than the decoded sound. After a long sleep of the phone, `targetFrame` may be much later,
    // but the pictures continue from where they were, and the sound must do the same.
    soundStart += static_cast<std::int64_t>(skippedSamples) / VideoFile::soundChannelCount;
}

}  // namespace engine
