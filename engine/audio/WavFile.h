#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <span>
#include <string>

namespace engine {

/// Writes samples from -1 to 1 as a WAV file of 16 bits. The file is complete after each write(), so it can
/// be opened during a recording. Samples beyond 4 GB, which is about six hours, are left out.
class WavWriter {
public:
    /// Throws a FileError if the file can't be written.
    WavWriter(const std::string& path, std::int32_t channels, std::int32_t sampleRate);

    void write(std::span<const float> samples);

private:
    void writeHeader();

    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file;
    std::int32_t channels;
    std::int32_t sampleRate;
    std::uint32_t dataSize = 0;  ///< size of the samples in the file
};

}  // namespace engine
