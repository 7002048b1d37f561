#include "tools/sound/OggFile.h"

#include "engine/core/Error.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>

namespace {

struct Encoder {
    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state state;
    vorbis_block block;
    ogg_stream_state stream;
    std::string encodedBytes;

    Encoder(std::int32_t channels, std::int32_t sampleRate) {
        vorbis_info_init(&info);
        constexpr float quality = 0.5f;  // possible values: -0.1 to 1
        if (vorbis_encode_init_vbr(&info, channels, sampleRate, quality) != 0) {
            vorbis_info_clear(&info);
            throw engine::Error("no Ogg file has {} channels with {} frames a second", channels, sampleRate);
        }
        vorbis_comment_init(&comment);
        vorbis_analysis_init(&state, &info);
        vorbis_block_init(&state, &block);
        ogg_stream_init(&stream, 1);
    }
    ~Encoder() {
        ogg_stream_clear(&stream);
        vorbis_block_clear(&block);
        vorbis_dsp_clear(&state);
        vorbis_comment_clear(&comment);
        vorbis_info_clear(&info);
    }
    Encoder(const Encoder&) = delete;
    Encoder& operator=(const Encoder&) = delete;

    void appendPages(int (*takePage)(ogg_stream_state*, ogg_page*)) {
        ogg_page page;
        while (takePage(&stream, &page) != 0) {
            encodedBytes.append(reinterpret_cast<const char*>(page.header),
                                static_cast<std::size_t>(page.header_len));
            encodedBytes.append(reinterpret_cast<const char*>(page.body),
                                static_cast<std::size_t>(page.body_len));
        }
    }

    void writeHeader() {
        ogg_packet headerPackets[3];
        vorbis_analysis_headerout(&state, &comment, &headerPackets[0], &headerPackets[1], &headerPackets[2]);
        for (ogg_packet& headerPacket : headerPackets) ogg_stream_packetin(&stream, &headerPacket);
        appendPages(&ogg_stream_flush);
    }

    void writeReadyPackets() {
        ogg_packet packet;
        while (vorbis_analysis_blockout(&state, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            while (vorbis_bitrate_flushpacket(&state, &packet) != 0) {
                ogg_stream_packetin(&stream, &packet);
                appendPages(&ogg_stream_pageout);
            }
        }
    }
};

}  // namespace

std::string encodeOgg(std::span<const float> samples, std::int32_t channels, std::int32_t sampleRate) {
    Encoder encoder(channels, sampleRate);
    encoder.writeHeader();
    const auto channelCount = static_cast<std::size_t>(channels);
    while (!samples.empty()) {
        const std::size_t frameCount = std::min<std::size_t>(samples.size() / channelCount, 1024);
        float** const buffer = vorbis_analysis_buffer(&encoder.state, static_cast<int>(frameCount));
        for (std::size_t frame = 0; frame < frameCount; ++frame)
            for (std::size_t channel = 0; channel < channelCount; ++channel)
                buffer[channel][frame] = samples[frame * channelCount + channel];
        vorbis_analysis_wrote(&encoder.state, static_cast<int>(frameCount));
        encoder.writeReadyPackets();
        samples = samples.subspan(frameCount * channelCount);
    }
    vorbis_analysis_wrote(&encoder.state, 0);  // 0 ends the sound
    encoder.writeReadyPackets();
    return std::move(encoder.encodedBytes);
}
