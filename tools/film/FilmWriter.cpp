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

int checked(int result, const char* what) {
    if (result >= 0) return result;
    std::array<char, AV_ERROR_MAX_STRING_SIZE> text{};
    av_strerror(result, text.data(), text.size());
    throw engine::Error("{}: {}", what, text.data());
}

}  // namespace

struct FilmWriter::Parts {
    struct Track {
        AVStream* stream = nullptr;
        AVCodecContext* codec = nullptr;
        AVFrame* frame = av_frame_alloc();
        std::int64_t time = 0;

        ~Track() {
            av_frame_free(&frame);
            avcodec_free_context(&codec);
        }
    };

    AVFormatContext* format = nullptr;
    AVPacket* packet = av_packet_alloc();
    Track videoTrack;
    Track sound;
    SwsContext* scaler = nullptr;
    std::vector<float> waiting;

    Parts(const std::string& path, const Options& options) {
        av_log_set_level(AV_LOG_ERROR);
        checked(avformat_alloc_output_context2(&format, nullptr, "mp4", path.c_str()), path.c_str());
        addVideoTrack(options);
        if (options.hasSound) addSoundTrack();
        checked(avio_open(&format->pb, path.c_str(), AVIO_FLAG_WRITE), path.c_str());
        AVDictionary* settings = nullptr;
        av_dict_set(&settings, "movflags", "+faststart", 0);  // the video can play while it is downloaded
        const int result = avformat_write_header(format, &settings);
        av_dict_free(&settings);
        checked(result, path.c_str());
    }
    ~Parts() {
        sws_freeContext(scaler);
        av_packet_free(&packet);
        if (format) avio_closep(&format->pb);
        avformat_free_context(format);
    }

    void open(Track& track, const AVCodec* codec) {
        if (format->oformat->flags & AVFMT_GLOBALHEADER) track.codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        checked(avcodec_open2(track.codec, codec, nullptr), codec->name);
        track.stream = avformat_new_stream(format, nullptr);
        checked(avcodec_parameters_from_context(track.stream->codecpar, track.codec), codec->name);
        track.stream->time_base = track.codec->time_base;
    }

    void addVideoTrack(const Options& options) {
        const AVCodec* codec = avcodec_find_encoder_by_name("libx264");
        if (!codec) throw engine::Error("this FFmpeg writes no H.264");
        videoTrack.codec = avcodec_alloc_context3(codec);
        AVCodecContext& made = *videoTrack.codec;
        made.width = options.width;
        made.height = options.height;
        made.time_base = {1, options.rate};
        made.framerate = {options.rate, 1};
        made.pix_fmt = AV_PIX_FMT_YUV420P;
        made.colorspace = AVCOL_SPC_BT709;
        made.color_primaries = AVCOL_PRI_BT709;
        made.color_trc = AVCOL_TRC_BT709;
        made.color_range = AVCOL_RANGE_MPEG;
        made.thread_count = 4;
        av_opt_set_int(made.priv_data, "crf", options.loss, 0);
        av_opt_set(made.priv_data, "preset", options.makesSmallFile ? "medium" : "veryfast", 0);
        open(videoTrack, codec);

        videoTrack.frame->format = made.pix_fmt;
        videoTrack.frame->width = made.width;
        videoTrack.frame->height = made.height;
        checked(av_frame_get_buffer(videoTrack.frame, 0), "a picture");
        scaler = sws_getContext(made.width, made.height, AV_PIX_FMT_RGBA, made.width, made.height,
                                made.pix_fmt, SWS_BICUBIC | SWS_ACCURATE_RND, nullptr, nullptr, nullptr);
        const int* colours = sws_getCoefficients(SWS_CS_ITU709);
        sws_setColorspaceDetails(scaler, colours, 1, colours, 0, 0, 1 << 16, 1 << 16);
    }

    void addSoundTrack() {
        const AVCodec* codec = avcodec_find_encoder(AV_CODEC_ID_AAC);
        sound.codec = avcodec_alloc_context3(codec);
        sound.codec->sample_fmt = AV_SAMPLE_FMT_FLTP;
        sound.codec->sample_rate = soundSampleRate;
        sound.codec->time_base = {1, soundSampleRate};
        sound.codec->bit_rate = 96000;
        av_channel_layout_default(&sound.codec->ch_layout, 1);
        open(sound, codec);

        sound.frame->format = sound.codec->sample_fmt;
        sound.frame->nb_samples = sound.codec->frame_size;
        sound.frame->ch_layout = sound.codec->ch_layout;
        checked(av_frame_get_buffer(sound.frame, 0), "some sound");
    }

    /// Encodes a frame and writes the result. Without a frame, writes everything that the encoder still
    /// keeps.
    void encode(Track& track, const AVFrame* frame) {
        checked(avcodec_send_frame(track.codec, frame), track.codec->codec->name);
        while (avcodec_receive_packet(track.codec, packet) == 0) {
            if (&track == &videoTrack) packet->duration = 1;  // or the last picture would have no duration
            av_packet_rescale_ts(packet, track.codec->time_base, track.stream->time_base);
            packet->stream_index = track.stream->index;
            checked(av_interleaved_write_frame(format, packet), "the file");
        }
    }
};

FilmWriter::FilmWriter(const std::string& path, const Options& options)
    : parts(std::make_unique<Parts>(path, options)) {}
FilmWriter::~FilmWriter() = default;

void FilmWriter::add(const engine::Image& picture) {
    Parts::Track& videoTrack = parts->videoTrack;
    if (picture.width() != videoTrack.codec->width || picture.height() != videoTrack.codec->height)
        throw engine::Error("a picture of {} x {} doesn't fit", picture.width(), picture.height());
    checked(av_frame_make_writable(videoTrack.frame), "a picture");
    // The first row of an Image is the lowest one, but that of a video frame is the highest.
    const int row = picture.width() * 4;
    const std::uint8_t* const top = picture.data().data() + std::ptrdiff_t{row} * (picture.height() - 1);
    const std::uint8_t* const from[]{top};
    const int steps[]{-row};
    sws_scale(parts->scaler, from, steps, 0, picture.height(), videoTrack.frame->data,
              videoTrack.frame->linesize);
    videoTrack.frame->pts = videoTrack.time++;
    parts->encode(videoTrack, videoTrack.frame);
}

void FilmWriter::addSound(std::span<const float> samples) {
    Parts::Track& sound = parts->sound;
    std::vector<float>& waiting = parts->waiting;
    waiting.insert(waiting.end(), samples.begin(), samples.end());
    const auto count = static_cast<std::size_t>(sound.codec->frame_size);
    std::size_t done = 0;
    for (; waiting.size() - done >= count; done += count) {
        checked(av_frame_make_writable(sound.frame), "some sound");
        std::copy_n(waiting.data() + done, count, reinterpret_cast<float*>(sound.frame->data[0]));
        sound.frame->pts = sound.time;
        sound.time += static_cast<std::int64_t>(count);
        parts->encode(sound, sound.frame);
    }
    waiting.erase(waiting.begin(), waiting.begin() + static_cast<std::ptrdiff_t>(done));
}

void FilmWriter::finish() {
    parts->encode(parts->videoTrack, nullptr);
    if (parts->sound.codec) parts->encode(parts->sound, nullptr);
    checked(av_write_trailer(parts->format), "the file");
    checked(avio_closep(&parts->format->pb), "the file");
}
