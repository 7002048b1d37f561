#include "engine/audio/SoundFile.h"
#include "engine/core/Error.h"

#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <limits>

namespace engine {
namespace {

class OggFile : public SoundFile {
public:
    explicit OggFile(const SharedBytes& bytes) : bytes(bytes) {
        const ov_callbacks callbacks{&OggFile::readBytes, &OggFile::seek, nullptr, &OggFile::tell};
        if (ov_open_callbacks(this, &decoder, nullptr, 0, callbacks) != 0)
            throw FormatError("the Ogg file holds no sound that can be read");
        const ogg_int64_t frames = ov_pcm_total(&decoder, -1);
        const vorbis_info* info = ov_info(&decoder, -1);
        // A packet of an Ogg file takes at least two bytes, and has at most 4096 frames.
        constexpr ogg_int64_t maxFramesPerByte = 2048;
        const bool isUsable = info && info->channels > 0 && info->rate > 0 && frames >= 0 &&
                              info->rate <= std::numeric_limits<std::int32_t>::max() &&
                              frames <= std::numeric_limits<std::int32_t>::max() &&
                              frames <= static_cast<ogg_int64_t>(bytes->size()) * maxFramesPerByte;
        // A file with several sounds isn't accepted, because their rates and channels could differ.
        const bool hasOneStream = ov_streams(&decoder) == 1;
        if (!isUsable || !hasOneStream) {
            ov_clear(&decoder);
            throw FormatError(hasOneStream ? "the Ogg file has a length or rate that makes no sense"
                                           : "the Ogg file holds several sounds");
        }
        ownFormat = {static_cast<std::int32_t>(frames), info->channels,
                     static_cast<std::int32_t>(info->rate)};
    }
    ~OggFile() override { ov_clear(&decoder); }
    OggFile(const OggFile&) = delete;
    OggFile& operator=(const OggFile&) = delete;

    void read(std::int32_t firstFrame, std::span<float> samples) override {
        const auto channels = static_cast<std::size_t>(ownFormat.channels);
        if (firstFrame != nextFrameIndex && ov_pcm_seek(&decoder, firstFrame) != 0) {
            std::ranges::fill(samples, 0.0f);
            return;
        }
        nextFrameIndex = firstFrame;
        while (!samples.empty()) {
            float** decoded = nullptr;
            const auto wantedFrames =
                static_cast<int>(std::min<std::size_t>(samples.size() / channels, 4096));
            const long frameCount = ov_read_float(&decoder, &decoded, wantedFrames, nullptr);
            if (frameCount == OV_HOLE) continue;  // a damaged page: continue after it
            if (frameCount <= 0) break;
            for (long frame = 0; frame < frameCount; ++frame)
                for (std::size_t channel = 0; channel < channels; ++channel)
                    samples[static_cast<std::size_t>(frame) * channels + channel] = decoded[channel][frame];
            samples = samples.subspan(static_cast<std::size_t>(frameCount) * channels);
            nextFrameIndex += frameCount;
        }
        std::ranges::fill(samples, 0.0f);
    }

private:
    static OggFile& fromPointer(void* file) { return *static_cast<OggFile*>(file); }

    static std::size_t readBytes(void* target, std::size_t size, std::size_t count, void* file) {
        OggFile& self = fromPointer(file);
        const std::size_t byteCount = std::min(size * count, self.bytes->size() - self.bytePosition);
        std::memcpy(target, self.bytes->data() + self.bytePosition, byteCount);
        self.bytePosition += byteCount;
        return size ? byteCount / size : 0;
    }
    static int seek(void* file, ogg_int64_t offset, int origin) {
        OggFile& self = fromPointer(file);
        const auto end = static_cast<ogg_int64_t>(self.bytes->size());
        const ogg_int64_t originPosition = origin == SEEK_SET   ? 0
                                           : origin == SEEK_CUR ? static_cast<ogg_int64_t>(self.bytePosition)
                                                                : end;
        if (offset < -originPosition || offset > end - originPosition) return -1;
        self.bytePosition = static_cast<std::size_t>(originPosition + offset);
        return 0;
    }
    static long tell(void* file) { return static_cast<long>(fromPointer(file).bytePosition); }

    SharedBytes bytes;
    std::size_t bytePosition = 0;
    OggVorbis_File decoder{};
    ogg_int64_t nextFrameIndex = 0;  ///< the frame that the decoder gives next
};

}  // namespace

std::unique_ptr<SoundFile> openOgg(const SoundFile::SharedBytes& bytes) {
    return std::make_unique<OggFile>(bytes);
}

}  // namespace engine
