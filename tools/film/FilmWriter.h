#pragma once

#include "engine/image/Image.h"

#include <memory>
#include <span>
#include <string>

/// Makes an mp4 file out of pictures, for the sample game and for tests. What fails throws.
class FilmWriter {
public:
    static constexpr int soundRate = 48000;

    struct Options {
        int width = 0;  ///< even, like the height
        int height = 0;
        int rate = 30;  ///< pictures a second
        bool hasSound = false;
        /// From 0, which loses nothing, to 51, which is as small as it gets.
        int loss = 22;
        bool isSlow = false;  ///< takes its time and makes a smaller file
    };
    FilmWriter(const std::string& path, const Options& options);
    ~FilmWriter();

    void add(const engine::Image& picture);
    /// One channel, from -1 to 1.
    void addSound(std::span<const float> samples);
    /// The file is complete when this returns.
    void finish();

private:
    struct Parts;
    const std::unique_ptr<Parts> parts;
};
