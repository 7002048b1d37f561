#include "tools/film/FilmWriter.h"

#include "engine/core/Error.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

namespace {

int throwOnError(int result, const char* context) {
    if (result >= 0) return result;
    std::array<char, AV_ERROR_MAX_STRING_SIZE> text{};
    av_strerror(result, text.data(), text.size());
    throw engine::Error("{}: {}", context, text.data());
}

}  // namespace

struct FilmWriter::Encoder {
    struct Track {
        AVStream* stream = nullptr;
        AVCodecContext* codec = nullptr;
        AVFrame* frame = av_frame_alloc();
        std::int64_t nextTimestamp = 0;

        ~Track() {
            av_frame_free(&frame);
            avcodec_free_context(&codec);
        }
    };

    AVFormatContext* format = nullptr;
    AVPacket* packet = av_packet_alloc();
    Track videoTrack;
    Track soundTrack;
    SwsContext* scaler = nullptr;
    std::vector<float> waitingSamples;

    Encoder(const std::string& path, const Options& options) {
        av_log_set_level(AV_LOG_ERROR);
        throwOnError(avformat_alloc_output_context2(&format, nullptr, "mp4", path.c_str()), path.c_str());
        addVideoTrack(options);
        if (options.hasSound) addSoundTrack();
        throwOnError(avio_open(&format->pb, path.c_str(), AVIO_FLAG_WRITE), path.c_str());
        AVDictionary* settings = nullptr;
        av_dict_set(&settings, "movflags", "+faststart", 0);  // the video can play while it is downloaded
        const int result = avformat_write_header(format, &settings);
        av_dict_free(&settings);
        throwOnError(result, path.c_str());
    }
    ~Encoder() {
        sws_freeContext(scaler);
        av_packet_free(&packet);
        if (format) avio_closep(&format->pb);
        avformat_free_context(format);
    }

    void open(Track& track, const AVCodec* codec) {
        if (format->oformat->flags & AVFMT_GLOBALHEADER) track.codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        throwOnError(avcodec_open2(track.codec, codec, nullptr), codec->name);
        track.stream = avformat_new_stream(format, nullptr);
        throwOnError(avcodec_parameters_from_context(track.stream->codecpar, track.codec), codec->name);
        track.stream->time_base = track.codec->time_base;
    }

    void addVideoTrack(const Options& options) {
        const AVCodec* codec = avcodec_find_encoder_by_name("libx264");
        if (!codec) throw engine::Error("this FFmpeg writes no H.264");
        videoTrack.codec = avcodec_alloc_context3(codec);
        AVCodecContext& codecContext = *videoTrack.codec;
        codecContext.width = options.width;
        codecContext.height = options.height;
        codecContext.time_base = {1, options.framesPerSecond};
        codecContext.framerate = {options.framesPerSecond, 1};
        codecContext.pix_fmt = AV_PIX_FMT_YUV420P;
        codecContext.colorspace = AVCOL_SPC_BT709;
        codecContext.color_primaries = AVCOL_PRI_BT709;
        codecContext.color_trc = AVCOL_TRC_BT709;
        codecContext.color_range = AVCOL_RANGE_MPEG;
        codecContext.thread_count = 4;
        av_opt_set_int(codecContext.priv_data, "crf", options.qualityLoss, 0);
        av_opt_set(codecContext.priv_data, "preset", options.makesSmallFile ? "medium" : "veryfast", 0);
        open(videoTrack, codec);

        videoTrack.frame->format = codecContext.pix_fmt;
        videoTrack.frame->width = codecContext.width;
        videoTrack.frame->height = codecContext.height;
        throwOnError(av_frame_get_buffer(videoTrack.frame, 0), "a picture");
        scaler = sws_getContext(codecContext.width, codecContext.height, AV_PIX_FMT_RGBA, codecContext.width,
                                codecContext.height, codecContext.pix_fmt, SWS_BICUBIC | SWS_ACCURATE_RND,
                                nullptr, nullptr, nullptr);
        const int* colourCoefficients = sws_getCoefficients(SWS_CS_ITU709);
        sws_setColorspaceDetails(scaler, colourCoefficients, 1, colourCoefficients, 0, 0, 1 << 16, 1 << 16);
    }

    void addSoundTrack() {
        const AVCodec* codec = avcodec_find_encoder(AV_CODEC_ID_AAC);
        soundTrack.codec = avcodec_alloc_context3(codec);
        soundTrack.codec->sample_fmt = AV_SAMPLE_FMT_FLTP;
        soundTrack.codec->sample_rate = soundSampleRate;
        soundTrack.codec->time_base = {1, soundSampleRate};
        soundTrack.codec->bit_rate = 96000;
        av_channel_layout_default(&soundTrack.codec->ch_layout, 1);
        open(soundTrack, codec);

        soundTrack.frame->format = soundTrack.codec->sample_fmt;
        soundTrack.frame->nb_samples = soundTrack.codec->frame_size;
        soundTrack.frame->ch_layout = soundTrack.codec->ch_layout;
        throwOnError(av_frame_get_buffer(soundTrack.frame, 0), "some sound");
    }

    /// Encodes a frame and writes the result. Without a frame, writes everything that the encoder still
    /// keeps.
    void encode(Track& track, const AVFrame* frame) {
        throwOnError(avcodec_send_frame(track.codec, frame), track.codec->codec->name);
        while (avcodec_receive_packet(track.codec, packet) == 0) {
            if (&track == &videoTrack) packet->duration = 1;  // or the last picture would have no duration
            av_packet_rescale_ts(packet, track.codec->time_base, track.stream->time_base);
            packet->stream_index = track.stream->index;
            throwOnError(av_interleaved_write_frame(format, packet), "the file");
        }
    }
};

FilmWriter::FilmWriter(const std::string& path, const Options& options)
    : encoder(std::make_unique<Encoder>(path, options)) {}
FilmWriter::~FilmWriter() = default;

void FilmWriter::addPicture(const engine::Image& picture) {
    Encoder::Track& videoTrack = encoder->videoTrack;
    if (picture.width() != videoTrack.codec->width || picture.height() != videoTrack.codec->height)
        throw engine::Error("a picture of {} x {} doesn't fit", picture.width(), picture.height());
    throwOnError(av_frame_make_writable(videoTrack.frame), "a picture");
    // The first row of an Image is the lowest one, but that of a video frame is the highest.
    const int rowBytes = picture.width() * 4;
    const std::uint8_t* const topRow =
        picture.data().data() + std::ptrdiff_t{rowBytes} * (picture.height() - 1);
    const std::uint8_t* const sourcePlanes[]{topRow};
    const int sourceStrides[]{-rowBytes};
    sws_scale(encoder->scaler, sourcePlanes, sourceStrides, 0, picture.height(), videoTrack.frame->data,
              videoTrack.frame->linesize);
    videoTrack.frame->pts = videoTrack.nextTimestamp++;
    encoder->encode(videoTrack, videoTrack.frame);
}

void FilmWriter::addSound(std::span<const float> samples) {
    Encoder::Track& soundTrack = encoder->soundTrack;
    std::vector<float>& waitingSamples = encoder->waitingSamples;
    waitingSamples.insert(waitingSamples.end(), samples.begin(), samples.end());
    const auto frameSize = static_cast<std::size_t>(soundTrack.codec->frame_size);
    std::size_t encodedCount = 0;
    for (; waitingSamples.size() - encodedCount >= frameSize; encodedCount += frameSize) {
        throwOnError(av_frame_make_writable(soundTrack.frame), "some sound");
        std::copy_n(waitingSamples.data() + encodedCount, frameSize,
                    reinterpret_cast<float*>(soundTrack.frame->data[0]));
        soundTrack.frame->pts = soundTrack.nextTimestamp;
        soundTrack.nextTimestamp += static_cast<std::int64_t>(frameSize);
        encoder->encode(soundTrack, soundTrack.frame);
    }
    waitingSamples.erase(waitingSamples.begin(),
                         waitingSamples.begin() + static_cast<std::ptrdiff_t>(encodedCount));
}

void FilmWriter::finish() {
    encoder->encode(encoder->videoTrack, nullptr);
    if (encoder->soundTrack.codec) encoder->encode(encoder->soundTrack, nullptr);
    throwOnError(av_write_trailer(encoder->format), "the file");
    throwOnError(avio_closep(&encoder->format->pb), "the file");
}
