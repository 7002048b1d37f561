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
    constexpr double farthest = 1e9;  // a damaged file may contain any time
    return std::llround(std::clamp(seconds, -farthest, farthest) * VideoFile::sampleRate);
}

/// Remembers the threads of all streams, so that stopAll() can end them.
struct DecodingThreads {
    struct One {
        std::weak_ptr<VideoStream> stream;
        std::future<void> end;
    };
    std::mutex mutex;
    std::list<One> running;

    static DecodingThreads& getInstance() {
        static DecodingThreads& instance = *new DecodingThreads;
        return instance;
    }
    DecodingThreads() {
        std::atexit(&VideoStream::stopAll);  // for programs that don't call stopAll() themselves
    }
    void add(One one) {
        const std::lock_guard lock(mutex);
        std::erase_if(running, [](const One& other) {
            return other.end.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        });
        running.push_back(std::move(one));
    }
    void stop() {
        const std::lock_guard lock(mutex);
        for (const One& one : running)
            if (const auto stream = one.stream.lock()) stream->stop();
        running.clear();  // the destructors of the futures wait until the threads have ended
    }
};

}  // namespace

std::shared_ptr<VideoStream> VideoStream::start(VideoOpener source) {
    const auto stream = std::make_shared<VideoStream>();
    DecodingThreads::getInstance().add(
        {stream, std::async(std::launch::async, [stream = stream, source = std::move(source)]() mutable {
             stream->work(source);
             // Releases the stream and the video's bytes now. Otherwise the future would keep them until
             // another stream starts.
             source = nullptr;
             stream.reset();
         })});
    return stream;
}

void VideoStream::stop() {
    isStopped = true;
    const std::lock_guard lock(mutex);
    if (bytes) bytes->stop();
    changed.notify_all();
}

void VideoStream::stopAll() {
    DecodingThreads::getInstance().stop();
}

void VideoStream::restart() {
    const std::lock_guard lock(mutex);
    mustRestart = true;
    pictures.clear();
    sound.clear();
    position = 0;
    hasReachedFileEnd = false;
    changed.notify_all();
}

std::optional<VideoStream::VideoInfo> VideoStream::info() const {
    const std::lock_guard lock(mutex);
    return ownInfo;
}

std::optional<VideoStream::Picture> VideoStream::next() {
    std::unique_lock lock(mutex);
    if (pictures.empty()) return std::nullopt;
    Picture picture = std::move(pictures.front());
    pictures.pop_front();
    position = picture.time;
    lock.unlock();  // unlocked before the notification, so that the woken thread needn't wait for the lock
    changed.notify_all();
    return picture;
}

std::optional<VideoStream::Picture> VideoStream::due(double time) {
    std::deque<Picture> dropped;  // the pictures in it are freed after the lock is released
    std::unique_lock lock(mutex);
    position = time;
    while (!pictures.empty() && pictures.front().time <= time) {
        dropped.push_back(std::move(pictures.front()));
        pictures.pop_front();
    }
    lock.unlock();
    if (dropped.empty()) return std::nullopt;
    changed.notify_all();
    return std::move(dropped.back());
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

void VideoStream::work(const VideoOpener& source) {
    try {
        std::shared_ptr<VideoBytes> opened = source();
        {
            const std::lock_guard lock(mutex);
            bytes = opened;
            if (isStopped) bytes->stop();
        }
        VideoFile file(
            std::move(opened),
            [this](double time, std::span<const float> samples) { addSound(time, samples); }, isStopped);
        {
            const std::lock_guard lock(mutex);
            ownInfo = {file.length(), file.shape(), file.hasSound()};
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
        changed.wait(lock, [this] { return isStopped || mustRestart || needsPicture() || needsSound(); });
        if (isStopped) return;
        if (std::exchange(mustRestart, false)) {
            loopStart = decodedSeconds = 0;
            sound.clear();
            soundStart = silence = 0;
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
        auto picture = file.next(earliest, maxWidth);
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
    return soundStart + static_cast<std::int64_t>(sound.size()) / VideoFile::soundChannelCount;
}

void VideoStream::addSound(double time, std::span<const float> samples) {
    constexpr std::int64_t channels = VideoFile::soundChannelCount;
    const std::lock_guard lock(mutex);
    const std::int64_t place = toSoundFrames(loopStart + time);
    std::int64_t gap = place - soundEnd();
    if (std::abs(gap) <= maxIgnoredSoundGap) gap = 0;
    if (gap > 0) {
        sound.insert(sound.end(), static_cast<std::size_t>(std::min(gap, maxBufferedSound) * channels), 0.0f);
    } else if (gap < 0) {
        // These samples begin before the end of the stored sound, for example if the previous round of a loop
        // had more sound than pictures. They replace the stored samples of the same time. Those whose time
        // has been played already are skipped.
        const auto over = std::min(static_cast<std::size_t>(-gap * channels), sound.size());
        sound.resize(sound.size() - over);
        const auto late = static_cast<std::size_t>(-gap * channels) - over;
        samples = samples.subspan(std::min(late, samples.size()));
    }
    if (soundEnd() - soundStart < maxBufferedSound) sound.insert(sound.end(), samples.begin(), samples.end());
}

void VideoStream::readSound(std::span<float> samples) {
    constexpr std::int64_t channels = VideoFile::soundChannelCount;
    const std::lock_guard lock(mutex);
    const auto silentSoundFrames =
        std::min<std::int64_t>(silence, static_cast<std::int64_t>(samples.size()) / channels);
    silence -= silentSoundFrames;
    std::fill_n(samples.begin(), silentSoundFrames * channels, 0.0f);
    samples = samples.subspan(static_cast<std::size_t>(silentSoundFrames * channels));
    const auto count = static_cast<std::ptrdiff_t>(std::min(samples.size(), sound.size()));
    std::copy_n(sound.begin(), count, samples.begin());
    std::fill(samples.begin() + count, samples.end(), 0.0f);
    sound.erase(sound.begin(), sound.begin() + count);
    soundStart += count / channels;
    if (soundEnd() - soundStart < minBufferedSound) changed.notify_all();
}

void VideoStream::synchroniseSound(double time, double tolerance) {
    const std::lock_guard lock(mutex);
    const std::int64_t wanted = toSoundFrames(time);
    const std::int64_t ahead = soundStart - silence - wanted;
    if (std::abs(ahead) <= toSoundFrames(tolerance)) return;
    silence = std::max<std::int64_t>(soundStart - wanted, 0);
    if (wanted <= soundStart) return;
    const auto late = std::min(static_cast<std::size_t>((wanted - soundStart) * VideoFile::soundChannelCount),
                               sound.size());
    sound.erase(sound.begin(), sound.begin() + static_cast<std::ptrdiff_t>(late));
    // Skips no more than the decoded sound. After a long sleep of the phone, `wanted` may be much later, but
    // the pictures continue from where they were, and the sound must do the same.
    soundStart += static_cast<std::int64_t>(late) / VideoFile::soundChannelCount;
}

}  // namespace engine
