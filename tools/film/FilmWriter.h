#pragma once

#include "engine/image/Image.h"

#include <memory>
#include <span>
#include <string>

/// Writes pictures and sound into an mp4 file, for the sample game and for tests. All functions throw if they
/// fail.
class FilmWriter {
public:
    static constexpr int soundSampleRate = 48000;

    struct Options {
        int width = 0;  ///< an even number, like the height
        int height = 0;
        int framesPerSecond = 30;
        bool hasSound = false;
        /// How much quality the compression may lose: 0 for none, 51 for the smallest file.
        int qualityLoss = 22;
        bool makesSmallFile = false;  ///< compresses longer, for a smaller file
    };
    FilmWriter(const std::string& path, const Options& options);
    ~FilmWriter();

    void addPicture(const engine::Image& picture);
    /// Adds samples from -1 to 1, in one channel.
    void addSound(std::span<const float> samples);
    /// The file is complete when this returns.
    void finish();

private:
    struct Encoder;
    const std::unique_ptr<Encoder> encoder;
};
