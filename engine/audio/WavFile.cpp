#include "engine/audio/WavFile.h"

#include "engine/app/Files.h"
#include "engine/audio/SoundFile.h"
#include "engine/core/ByteReader.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <limits>

namespace engine {
namespace {

enum class SampleKind { bits8, bits16, bits24, bits32, float32 };

std::size_t bytesPerSample(SampleKind kind) {
    constexpr std::array<std::size_t, 5> sizes{1, 2, 3, 4, 4};
    return sizes[static_cast<std::size_t>(kind)];
}

SampleKind sampleKind(std::uint16_t encoding, std::uint16_t bits) {
    constexpr std::uint16_t integerEncoding = 1;
    constexpr std::uint16_t floatEncoding = 3;
    if (encoding == integerEncoding && bits == 8) return SampleKind::bits8;
    if (encoding == integerEncoding && bits == 16) return SampleKind::bits16;
    if (encoding == integerEncoding && bits == 24) return SampleKind::bits24;
    if (encoding == integerEncoding && bits == 32) return SampleKind::bits32;
    if (encoding == floatEncoding && bits == 32) return SampleKind::float32;
    throw FormatError("the WAV file has coding {} with {} bits, which is unknown", encoding, bits);
}

template <class T>
T numberAt(const char* bytes) {
    T value;
    std::memcpy(&value, bytes, sizeof(T));
    return value;
}

float sampleAt(const char* bytes, SampleKind kind) {
    switch (kind) {
        case SampleKind::bits8: return (static_cast<float>(numberAt<std::uint8_t>(bytes)) - 128) / 128;
        case SampleKind::bits16: return static_cast<float>(numberAt<std::int16_t>(bytes)) / 32768;
        case SampleKind::bits24: {
            const int highByte = numberAt<std::int8_t>(bytes + 2);
            return static_cast<float>(highByte * 65536 + numberAt<std::uint16_t>(bytes)) / 8388608;
        }
        case SampleKind::bits32: return static_cast<float>(numberAt<std::int32_t>(bytes)) / 2147483648.0f;
        case SampleKind::float32: break;
    }
    const auto value = numberAt<float>(bytes);
    return std::isfinite(value) ? value : 0;
}

class WavFile : public SoundFile {
public:
    explicit WavFile(const SharedBytes& bytes) : bytes(bytes) {
        ByteReader reader(*bytes);
        reader.readBytes(12);  // "RIFF", a size that some programs don't fill in, "WAVE"
        while (sampleBytes.data() == nullptr) {
            const std::string_view chunkName = reader.readBytes(4);
            const auto size = reader.read<std::uint32_t>();
            const std::string_view content = reader.readBytes(size);
            if (chunkName == "fmt ") readFormat(content);
            if (chunkName == "data") sampleBytes = content;
            if (size % 2 && reader.remaining()) reader.readBytes(1);
        }
        if (ownFormat.channels <= 0 || ownFormat.sampleRate <= 0)
            throw FormatError("the WAV file has {} channels and {} frames a second", ownFormat.channels,
                              ownFormat.sampleRate);
        const std::size_t frames =
            sampleBytes.size() / (bytesPerSample(kind) * static_cast<std::size_t>(ownFormat.channels));
        if (frames > std::numeric_limits<std::int32_t>::max()) throw FormatError("the WAV file is too long");
        ownFormat.frames = static_cast<std::int32_t>(frames);
    }

    void read(std::int32_t firstFrame, std::span<float> samples) override {
        const std::size_t sampleCount = sampleBytes.size() / bytesPerSample(kind);
        std::size_t sampleIndex =
            static_cast<std::size_t>(firstFrame) * static_cast<std::size_t>(ownFormat.channels);
        for (float& sample : samples) {
            sample = sampleIndex < sampleCount
                         ? sampleAt(sampleBytes.data() + sampleIndex * bytesPerSample(kind), kind)
                         : 0;
            ++sampleIndex;
        }
    }

private:
    void readFormat(std::string_view content) {
        ByteReader reader(content);
        auto encoding = reader.read<std::uint16_t>();
        ownFormat.channels = reader.read<std::uint16_t>();
        ownFormat.sampleRate = reader.read<std::int32_t>();
        reader.readBytes(6);  // skips the bytes per second and the bytes per frame
        const auto bits = reader.read<std::uint16_t>();
        constexpr std::uint16_t extensibleEncoding = 0xFFFE;
        if (encoding == extensibleEncoding) {
            reader.readBytes(8);
            encoding = reader.read<std::uint16_t>();
        }
        kind = sampleKind(encoding, bits);
    }

    SharedBytes bytes;
    std::string_view sampleBytes;
    SampleKind kind = SampleKind::bits16;
};

}  // namespace

std::unique_ptr<SoundFile> openWav(const SoundFile::SharedBytes& bytes) {
    return std::make_unique<WavFile>(bytes);
}

std::unique_ptr<SoundFile> SoundFile::open(const SharedBytes& bytes) {
    if (bytes->starts_with("OggS")) return openOgg(bytes);
    if (bytes->starts_with("RIFF") && bytes->substr(0, 12).ends_with("WAVE")) return openWav(bytes);
    throw FormatError("it is neither a WAV nor an Ogg file");
}

WavWriter::WavWriter(const std::string& path, std::int32_t channels, std::int32_t sampleRate)
    : file(nullptr, &std::fclose), channels(channels), sampleRate(sampleRate) {
    if (const auto folder = std::filesystem::path(path).parent_path(); !folder.empty())
        files::makeFolder(folder.string());
    file.reset(std::fopen(path.c_str(), "wb"));
    if (!file) throw FileError("{}: {}", path, std::strerror(errno));
    writeHeader();
}

void WavWriter::write(std::span<const float> samples) {
    constexpr std::uint32_t maxBytes = std::numeric_limits<std::uint32_t>::max() - 36;
    if (samples.size() > (maxBytes - dataSize) / 2) return;
    std::string encodedSamples;
    encodedSamples.reserve(samples.size() * 2);
    for (const float sample : samples)
        appendNumber(encodedSamples,
                     static_cast<std::int16_t>(std::lrint(std::clamp(sample, -1.0f, 1.0f) * 32767)));
    std::fwrite(encodedSamples.data(), 1, encodedSamples.size(), file.get());
    dataSize += static_cast<std::uint32_t>(encodedSamples.size());
    std::fseek(file.get(), 0, SEEK_SET);
    writeHeader();
    std::fseek(file.get(), 0, SEEK_END);
}

void WavWriter::writeHeader() {
    std::string header = "RIFF";
    appendNumber<std::uint32_t>(header, 36 + dataSize);
    header += "WAVEfmt ";
    appendNumber<std::uint32_t>(header, 16);
    appendNumber<std::uint16_t>(header, 1);
    appendNumber(header, static_cast<std::uint16_t>(channels));
    appendNumber(header, sampleRate);
    appendNumber(header, sampleRate * channels * 2);
    appendNumber(header, static_cast<std::uint16_t>(channels * 2));
    appendNumber<std::uint16_t>(header, 16);
    header += "data";
    appendNumber(header, dataSize);
    std::fwrite(header.data(), 1, header.size(), file.get());
    std::fflush(file.get());
}

}  // namespace engine
