#pragma once

#include "engine/audio/SoundFile.h"

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace engine {

/// The samples of a clip, for all threads that play, decode and record them. They may outlive the clip while
/// something still plays or records them. Inside this folder only.
class Sound {
public:
    using Feed = std::function<void(std::span<float> samples)>;

    /// Silent until write(). Throws for a size that makes no sense, as the other constructors do.
    explicit Sound(const SoundFormat& format);
    /// The feed writes the samples while they are played. Such a sound has 0 frames and no end.
    Sound(const SoundFormat& format, Feed feed);
    /// Stays compressed until load().
    static std::shared_ptr<Sound> inFile(std::string bytes);

    const SoundFormat format;
    bool isFed() const { return isFeed; }

    /// Decodes a short sound, once for all voices that play it, and returns null. A long one isn't decoded
    /// here: each voice gets a SoundFile of its own, and reads from that while it plays.
    std::unique_ptr<SoundFile> load();

    /// Frames outside the sound are left out by write(), and silent in read().
    void write(std::int32_t firstFrame, std::span<const float> samples);
    void read(std::int32_t firstFrame, std::span<float> samples);
    /// All samples. The sound stays decoded from then on.
    std::vector<float> all();

    /// The next samples of a feed.
    void readFeed(std::span<float> samples);
    /// When this returns, the feed isn't called any more.
    void endFeed();

private:
    Sound(const SoundFormat& format, SoundFile::Bytes file);
    void decode();  ///< call it with the lock held

    const bool isFeed = false;
    std::mutex mutex;
    std::vector<float> samples;
    SoundFile::Bytes file;  ///< none once it is decoded
    Feed feed;
};

}  // namespace engine
