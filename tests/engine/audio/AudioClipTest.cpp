#include "engine/audio/AudioSource.h"
#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "tests/engine/audio/Tones.h"
#include "tools/sound/OggFile.h"

#include <gtest/gtest.h>

#include <cstring>

namespace engine {
namespace {

class AudioClipTest : StoppedClock, public testing::Test {
protected:
    ~AudioClipTest() override { Asset::disposeAll(); }
};

struct Wav {
    std::uint16_t formatTag = 1;
    std::uint16_t bitsPerSample = 16;
    std::string data;
    std::int32_t sampleRate = 8000;
    std::uint16_t channels = 1;

    std::string encode() const {
        std::string bytes = "RIFF....WAVELIST";
        const auto add = [&bytes](auto number) {
            bytes.append(reinterpret_cast<const char*>(&number), sizeof(number));
        };
        add(std::uint32_t{3});
        bytes += "odd ";  // this chunk has 3 bytes and is padded to an even length
        bytes += "fmt ";
        add(std::uint32_t{16});
        add(formatTag);
        add(channels);
        add(sampleRate);
        add(std::uint32_t{0});
        add(std::uint16_t{0});
        add(bitsPerSample);
        bytes += "data";
        add(static_cast<std::uint32_t>(data.size()));
        return bytes + data;
    }
};

TEST_F(AudioClipTest, wavFilesOfAllUsualSampleFormatsAreRead) {
    using namespace std::string_literals;
    const std::vector<float> expected{0.5f, -1};
    const Wav files[]{
        {1, 8, "\xC0\x00"s},
        {1, 16, "\x00\x40\x00\x80"s},
        {1, 24, "\x00\x00\x40\x00\x00\x80"s},
        {1, 32, "\x00\x00\x00\x40\x00\x00\x00\x80"s},
        {3, 32, "\x00\x00\x00\x3F\x00\x00\x80\xBF"s},
    };
    for (const Wav& file : files) {
        const AudioClip& clip = AudioClip::fromBytes("tone", file.encode());
        EXPECT_EQ(clip.samples(), expected) << file.formatTag << " " << file.bitsPerSample;
        EXPECT_EQ(clip.frames(), 2);
        EXPECT_EQ(clip.sampleRate(), 8000);
    }
    Wav stereo = files[1];
    stereo.channels = 2;
    EXPECT_EQ(AudioClip::fromBytes("tone", stereo.encode()).frames(), 1);
}

TEST_F(AudioClipTest, anOggFileIsDecodedToItsOriginalSound) {
    const std::vector<float> original = sineWave(30000, 2, 44100, 440);
    const AudioClip& clip = AudioClip::fromBytes("tone", encodeOgg(original, 2, 44100));
    EXPECT_EQ(clip.frames(), 30000);
    EXPECT_EQ(clip.channels(), 2);
    EXPECT_EQ(clip.sampleRate(), 44100);
    const std::vector<float> decoded = clip.samples();
    ASSERT_EQ(decoded.size(), original.size());
    for (std::size_t i = 1000; i < decoded.size(); ++i) ASSERT_NEAR(decoded[i], original[i], 0.05f) << i;
}

/// Reads these bytes as a clip and plays it. They may be damaged.
void readAndPlayClip(const std::string& bytes) {
    try {
        AudioClip& clip = AudioClip::fromBytes("damaged", bytes);
        auto& source = SceneObject::make("speaker").add<AudioSource>();
        source.clip(clip);
        source.isLooping(true);
        source.play();
        for (const float sample : AudioOutput::getInstance().renderSamples(0.01))
            ASSERT_LE(std::abs(sample), 1);
        clip.destroy();
        source.object().destroyNow();
        Asset::freeDestroyed();
    } catch (const Error&) {  // expected for a damaged file
    }
}

TEST_F(AudioClipTest, playingTruncatedOrDamagedSoundFilesNeverCrashes) {
    Wav wav{1, 16, "12345678"};
    for (const std::string& file : {wav.encode(), encodeOgg(sineWave(2000, 1, 8000, 440), 1, 8000)}) {
        for (std::size_t i = 0; i < file.size(); i += i < 200 ? 1 : 13) {
            readAndPlayClip(file.substr(0, i));
            std::string damaged = file;
            damaged[i] = static_cast<char>(~damaged[i]);
            readAndPlayClip(damaged);
        }
    }
}

/// Replaces the length that an Ogg file declares. It is in the last page, whose checksum is calculated again.
std::string replaceDeclaredOggLength(std::string ogg, std::int64_t frames) {
    const std::size_t lastPageStart = ogg.rfind("OggS");
    std::memcpy(&ogg[lastPageStart + 6], &frames, sizeof(frames));
    std::memset(&ogg[lastPageStart + 22], 0, 4);
    std::uint32_t checksum = 0;
    for (std::size_t i = lastPageStart; i < ogg.size(); ++i) {
        checksum ^= static_cast<std::uint32_t>(static_cast<std::uint8_t>(ogg[i])) << 24;
        for (int bit = 0; bit < 8; ++bit) checksum = checksum << 1 ^ (checksum >> 31 ? 0x04C11DB7u : 0u);
    }
    std::memcpy(&ogg[lastPageStart + 22], &checksum, sizeof(checksum));
    return ogg;
}

TEST_F(AudioClipTest, soundFilesWithAWrongSizeAreRefused) {
    const std::string ogg = encodeOgg(sineWave(100000, 1, 8000, 440), 1, 8000);
    EXPECT_EQ(AudioClip::fromBytes("", replaceDeclaredOggLength(ogg, 99900)).frames(), 99900);
    for (const std::int64_t frames : {std::int64_t{2000000000}, std::int64_t{1} << 40})
        EXPECT_THROW(AudioClip::fromBytes("", replaceDeclaredOggLength(ogg, frames)), FormatError) << frames;
    const std::string wav = Wav{1, 16, "12345678"}.encode();
    for (const std::uint32_t size : {9u, 0x7FFFFFFFu, 0x80000000u, 0xFFFFFFF8u}) {
        std::string wavWithWrongSize = wav;
        std::memcpy(&wavWithWrongSize[wavWithWrongSize.size() - 12], &size, sizeof(size));
        EXPECT_THROW(AudioClip::fromBytes("", wavWithWrongSize), FormatError) << size;
    }
    EXPECT_THROW(AudioClip::fromBytes("", Wav{1, 16, "", 0}.encode()), Error);
    EXPECT_THROW(AudioClip::fromBytes("", "an MP3"), FormatError);
    EXPECT_THROW(AudioClip::make("", -1, 1, 8000), ArgumentError);
    EXPECT_THROW(AudioClip::make("", 2000000000, 8, 8000), ArgumentError);
}

TEST_F(AudioClipTest, samplesWrittenOutsideAClipAreIgnored) {
    AudioClip& clip = AudioClip::make("made", 3, 2, 8000);
    clip.samples(std::vector{0.1f, 0.2f, 0.3f, 0.4f}, 2);
    clip.samples(std::vector{9.0f, 9.0f}, 3);
    clip.samples(std::vector{9.0f, 9.0f}, -1);
    EXPECT_EQ(clip.samples(), (std::vector{0.0f, 0.0f, 0.0f, 0.0f, 0.1f, 0.2f}));
    EXPECT_FLOAT_EQ(clip.length(), 3 / 8000.0f);
}

}  // namespace
}  // namespace engine
