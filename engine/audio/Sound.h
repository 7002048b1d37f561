#pragma once

#include "engine/audio/SoundFile.h"

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace engine {

/// What a clip holds, for all threads that play, decode and record it. It may outlive the clip for as long as
/// somebody plays it. Inside this folder only.
class Sound {
public:
    using Feed = std::function<void(std::span<float> samples)>;

    /// Silent until it is written to. Throws for a size that makes no sense, as the others do.
    explicit Sound(const SoundFormat& format);
    /// A feed has 0 frames and no end.
    Sound(const SoundFormat& format, Feed feed);
    /// Stays compressed until load().
    static std::shared_ptr<Sound> inFile(std::string bytes);

    const SoundFormat format;
    bool isFed() const { return isFeed; }

    /// Decodes a short one, once for all who play it. A long one is read by each player from its own
    /// SoundFile, which then comes back.
    std::unique_ptr<SoundFile> load();

    /// What lies outside is left out, or is silent.
    void write(std::int32_t firstFrame, std::span<const float> samples);
    void read(std::int32_t firstFrame, std::span<float> samples);
    /// Decodes it for good.
    std::vector<float> all();

    /// The next samples of a feed.
    void readFeed(std::span<float> samples);
    /// When this returns, the feed isn't called any more.
    void endFeed();

private:
    Sound(const SoundFormat& format, SoundFile::Bytes file);
    void decode();  ///< with the lock

    const bool isFeed = false;
    std::mutex mutex;
    std::vector<float> samples;
    SoundFile::Bytes file;  ///< none once it is decoded
    Feed feed;
};

}  // namespace engine
