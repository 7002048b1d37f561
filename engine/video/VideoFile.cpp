#include "engine/video/VideoFile.h"

#include "engine/core/Error.h"
#include "engine/video/VideoBytes.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <utility>
#include <vector>

namespace engine {
namespace {

// The formats that are accepted. FFmpeg knows hundreds, but some are lists of other files, and many are
// poorly maintained.
constexpr const char* containers = "mov,mp4,matroska,webm";
constexpr const char* acceptedCodecs = "h264,hevc,vp8,vp9,libdav1d,mpeg4,aac,mp3float,opus,vorbis,pcm_s16le";

constexpr int maxPictureSide = 4096;
constexpr std::int64_t maxPixels = std::int64_t{maxPictureSide} * maxPictureSide;
constexpr std::size_t maxUndecodedPackets = 240;
constexpr std::size_t maxUndecodedBytes = 16 << 20;
/// On a slow machine, late pictures are skipped. Every tenth of them is shown, so that the video still moves.
constexpr int maxSkippedPictures = 9;

/// A deleter that calls the FFmpeg function `free`, which takes either the pointer or the pointer's address.
template <auto free>
struct Deleter {
    template <class T>
    void operator()(T* thing) const {
        if constexpr (std::is_invocable_v<decltype(free), T**>)
            free(&thing);
        else
            free(thing);
    }
};
using Packet = std::unique_ptr<AVPacket, Deleter<av_packet_free>>;
using Frame = std::unique_ptr<AVFrame, Deleter<av_frame_free>>;
using Codec = std::unique_ptr<AVCodecContext, Deleter<avcodec_free_context>>;
using Format = std::unique_ptr<AVFormatContext, Deleter<avformat_close_input>>;
using Scaler = std::unique_ptr<SwsContext, Deleter<sws_freeContext>>;
using Resampler = std::unique_ptr<SwrContext, Deleter<swr_free>>;

std::string reason(int error) {
    std::array<char, AV_ERROR_MAX_STRING_SIZE> text{};
    av_strerror(error, text.data(), text.size());
    return text.data();
}

int checked(int result, const char* what) {
    if (result < 0) throw Error("{}: {}", what, reason(result));
    return result;
}

/// Returns the pointer, which FFmpeg has just made, or throws if it is null.
template <class T>
T* there(T* made) {
    if (!made) throw std::bad_alloc();
    return made;
}

}  // namespace

struct VideoFile::Parts {
    const std::shared_ptr<VideoBytes> bytes;
    const Sound sound;
    const std::atomic<bool>& isStopped;
    std::int64_t place = 0;
    std::string reasonForFailedRead;

    struct Reader {
        AVIOContext* context = nullptr;
        ~Reader() {
            if (context) av_freep(&context->buffer);
            avio_context_free(&context);
        }
    } reader;  // must outlive `format`
    Format format;
    AVStream* videoStream = nullptr;
    AVStream* track = nullptr;  ///< the stream with the sound; null if the file has no sound
    double start = 0;
    double secondsPerPicture = 0;

    Codec pictures;  ///< decodes the pictures
    Codec samples;   ///< decodes the sound; null if there is none, or if it can't be decoded
    Scaler scaler;
    Resampler resampler;
    Packet packet{there(av_packet_alloc())};
    Frame frame{there(av_frame_alloc())};
    Frame late{there(av_frame_alloc())};  ///< the latest picture that was skipped
    std::vector<std::uint8_t> rows;
    std::vector<float> converted;

    std::deque<Packet> waiting;  ///< pictures that have been read but not decoded
    std::size_t undecodedBytes = 0;
    bool isAtEnd = false;
    bool decoderHasAllPictures = false;  ///< the decoder has got all pictures of the file
    std::string failure;
    double time = 0;  ///< of the latest picture, in seconds
    std::int64_t number = 0;
    int skippedPictures = 0;  ///< number of pictures that were skipped since the latest shown one

    Parts(std::shared_ptr<VideoBytes> bytes, Sound sound, const std::atomic<bool>& isStopped)
        : bytes(std::move(bytes)), sound(std::move(sound)), isStopped(isStopped) {
        open();
    }

    static int read(void* self, std::uint8_t* into, int size) noexcept {
        Parts& parts = *static_cast<Parts*>(self);
        if (parts.isStopped) return AVERROR_EXIT;
        try {
            const std::size_t count = parts.bytes->read(
                parts.place, {reinterpret_cast<char*>(into), static_cast<std::size_t>(size)});
            parts.place += static_cast<std::int64_t>(count);
            return count > 0 ? static_cast<int>(count) : AVERROR_EOF;
        } catch (const std::exception& error) {
            parts.reasonForFailedRead = error.what();
            return AVERROR(EIO);
        }
    }
    static std::int64_t seek(void* self, std::int64_t offset, int from) noexcept {
        Parts& parts = *static_cast<Parts*>(self);
        const std::optional<std::int64_t> length = parts.bytes->length();
        if (from & AVSEEK_SIZE) return length.value_or(AVERROR(ENOSYS));
        if ((from & ~AVSEEK_FORCE) == SEEK_END && !length) return AVERROR(ENOSYS);
        const std::int64_t origin = (from & ~AVSEEK_FORCE) == SEEK_CUR   ? parts.place
                                    : (from & ~AVSEEK_FORCE) == SEEK_END ? *length
                                                                         : 0;
        if (offset < -origin) return AVERROR(EINVAL);
        return parts.place = origin + offset;
    }

    /// Throws the reason why the bytes couldn't be read or, if there is none, FFmpeg's message.
    [[noreturn]] void refuse(int error) const {
        throw Error("{}", reasonForFailedRead.empty() ? reason(error) : reasonForFailedRead);
    }

    void open() {
        av_log_set_level(AV_LOG_QUIET);  // failures are thrown instead
        constexpr int bufferSize = 1 << 16;
        reader.context = there(avio_alloc_context(static_cast<std::uint8_t*>(there(av_malloc(bufferSize))),
                                                  bufferSize, 0, this, &read, nullptr, &seek));
        AVFormatContext* made = there(avformat_alloc_context());
        made->pb = reader.context;
        made->format_whitelist = av_strdup(containers);
        made->codec_whitelist = av_strdup(acceptedCodecs);
        made->io_open = [](AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
            return AVERROR(EPERM);
        };
        // If avformat_open_input() fails, it also frees `made`.
        if (const int error = avformat_open_input(&made, nullptr, nullptr, nullptr); error < 0) refuse(error);
        format.reset(made);
        findStreams();
        pictures = openDecoder(*videoStream);
        try {
            if (track) samples = openDecoder(*track);
        } catch (const Error&) {
            // The sound can't be decoded, so the video plays without it.
        }
        if (format->start_time != AV_NOPTS_VALUE)
            start = static_cast<double>(format->start_time) / AV_TIME_BASE;
        const double rate = av_q2d(av_guess_frame_rate(format.get(), videoStream, nullptr));
        secondsPerPicture = rate >= 1 && rate <= 1000 ? 1 / rate : 0.04;
    }

    void findStreams() {
        // avformat_find_stream_info() decodes some pictures, so it also needs the limit for their size.
        std::vector<AVDictionary*> options(format->nb_streams);
        for (AVDictionary*& each : options) av_dict_set_int(&each, "max_pixels", maxPixels, 0);
        const int result = avformat_find_stream_info(format.get(), options.data());
        for (AVDictionary*& each : options) av_dict_free(&each);
        if (result < 0) refuse(result);

        const auto best = [this](AVMediaType kind) -> AVStream* {
            const int index = av_find_best_stream(format.get(), kind, -1, -1, nullptr, 0);
            return index < 0 ? nullptr : format->streams[index];
        };
        videoStream = best(AVMEDIA_TYPE_VIDEO);
        if (!videoStream || videoStream->disposition & AV_DISPOSITION_ATTACHED_PIC)
            throw Error("it has no picture");
        const auto [width, height] = std::pair(videoStream->codecpar->width, videoStream->codecpar->height);
        if (width < 1 || height < 1 || std::max(width, height) > maxPictureSide)
            throw Error("its pictures have {} x {} pixels", width, height);
        track = best(AVMEDIA_TYPE_AUDIO);
        for (unsigned i = 0; i < format->nb_streams; ++i)
            if (format->streams[i] != videoStream && format->streams[i] != track)
                format->streams[i]->discard = AVDISCARD_ALL;
    }

    static Codec openDecoder(const AVStream& stream) {
        const AVCodec* codec = avcodec_find_decoder(stream.codecpar->codec_id);
        if (!codec) throw Error("there is no decoder for {}", avcodec_get_name(stream.codecpar->codec_id));
        Codec made(there(avcodec_alloc_context3(codec)));
        checked(avcodec_parameters_to_context(made.get(), stream.codecpar), codec->name);
        made->pkt_timebase = stream.time_base;
        made->codec_whitelist = av_strdup(acceptedCodecs);
        made->max_pixels = maxPixels;
        made->thread_count = 2;
        checked(avcodec_open2(made.get(), codec, nullptr), codec->name);
        return made;
    }

    double frameTime(const AVStream& stream, double otherwise) const {
        const std::int64_t stamp = frame->best_effort_timestamp;
        return stamp == AV_NOPTS_VALUE ? otherwise
                                       : static_cast<double>(stamp) * av_q2d(stream.time_base) - start;
    }

    /// Reads the next packet of the file: stores a picture, or decodes sound. Returns false at the end.
    bool readPacket() {
        if (isAtEnd) return false;
        if (const int error = av_read_frame(format.get(), packet.get()); error < 0) {
            isAtEnd = true;
            if (error != AVERROR_EOF || !reasonForFailedRead.empty())
                failure = reasonForFailedRead.empty() ? reason(error) : reasonForFailedRead;
            return false;
        }
        if (packet->stream_index == videoStream->index) {
            undecodedBytes += static_cast<std::size_t>(packet->size);
            waiting.push_back(std::exchange(packet, Packet(there(av_packet_alloc()))));
        } else {
            if (samples && packet->stream_index == track->index) decodeSound();
            av_packet_unref(packet.get());
        }
        return true;
    }

    void decodeSound() {
        avcodec_send_packet(samples.get(), packet.get());
        while (avcodec_receive_frame(samples.get(), frame.get()) == 0) {
            // With a rate that makes no sense, a few bytes could become minutes of sound.
            if (frame->sample_rate < 4000 || frame->sample_rate > 384000) continue;
            AVChannelLayout out{};
            av_channel_layout_default(&out, 2);
            if (!resampler || hasSoundFormatChanged()) {
                SwrContext* made = nullptr;
                swr_alloc_set_opts2(&made, &out, AV_SAMPLE_FMT_FLT, sampleRate, &frame->ch_layout,
                                    static_cast<AVSampleFormat>(frame->format), frame->sample_rate, 0,
                                    nullptr);
                resampler.reset(made);
                if (!made || swr_init(made) < 0) {
                    resampler.reset();
                    continue;
                }
                soundFormat = {frame->format, frame->sample_rate, frame->ch_layout.nb_channels};
            }
            const int most = swr_get_out_samples(resampler.get(), frame->nb_samples);
            if (most <= 0) continue;
            converted.resize(static_cast<std::size_t>(most) * soundChannelCount);
            auto* to = reinterpret_cast<std::uint8_t*>(converted.data());
            const int count =
                swr_convert(resampler.get(), &to, most,
                            const_cast<const std::uint8_t**>(frame->extended_data), frame->nb_samples);
            if (count > 0)
                sound(frameTime(*track, 0),
                      {converted.data(), static_cast<std::size_t>(count) * soundChannelCount});
        }
    }
    std::array<int, 3> soundFormat{};
    bool hasSoundFormatChanged() const {
        return soundFormat != std::array{frame->format, frame->sample_rate, frame->ch_layout.nb_channels};
    }

    std::optional<Picture> next(double earliest, int maxWidth) {
        while (!isStopped) {
            const int result = avcodec_receive_frame(pictures.get(), frame.get());
            if (result == 0) {
                time = frameTime(*videoStream, time + secondsPerPicture);
                ++number;
                if (time + secondsPerPicture < earliest && skippedPictures < maxSkippedPictures) {
                    ++skippedPictures;
                    std::swap(frame, late);
                    continue;
                }
                return picture(maxWidth);
            }
            if (result == AVERROR_EOF || decoderHasAllPictures) {
                // The last picture stays on the screen, so it is returned even if it was skipped before.
                if (skippedPictures == 0) return checkEnd();
                std::swap(frame, late);
                return picture(maxWidth);
            }
            if (waiting.empty() && readPacket()) continue;
            decoderHasAllPictures = waiting.empty();
            // If a packet can't be decoded, only its picture is missing.
            avcodec_send_packet(pictures.get(), decoderHasAllPictures ? nullptr : waiting.front().get());
            if (decoderHasAllPictures) continue;
            undecodedBytes -= static_cast<std::size_t>(waiting.front()->size);
            waiting.pop_front();
        }
        return std::nullopt;
    }

    Picture picture(int maxWidth) {
        skippedPictures = 0;
        return {convert(maxWidth), time, time + secondsPerPicture, number};
    }

    /// FFmpeg reports no error when a file was cut off, so its length is compared with the declared one.
    std::nullopt_t checkEnd() {
        const double end = time + secondsPerPicture,
                     declaredEnd =
                         static_cast<double>(videoStream->duration) * av_q2d(videoStream->time_base);
        if (failure.empty() && end + 0.5 < declaredEnd)
            failure = fmt::format("it ends after {:.1f} of {:.1f} s", end, declaredEnd);
        return std::nullopt;
    }

    Image convert(int maxWidth) {
        int width = frame->width, height = frame->height;
        if (std::max(width, height) > maxPictureSide)
            throw Error("a picture has {} x {} pixels", width, height);
        // A picture that is only a little too wide isn't scaled here, since the graphics card does it faster.
        if (maxWidth > 0 && maxWidth < width / 4 * 3) {
            height = std::max(static_cast<int>(std::int64_t{height} * maxWidth / width), 1);
            width = maxWidth;
        }
        scaler.reset(sws_getCachedContext(scaler.release(), frame->width, frame->height,
                                          static_cast<AVPixelFormat>(frame->format), width, height,
                                          AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr));
        if (!scaler) throw Error("its pixel format is unknown");
        // If the file names no colour space, BT.709 is used for large pictures, and BT.601 for small ones.
        const int colours = frame->colorspace != AVCOL_SPC_UNSPECIFIED ? frame->colorspace
                            : frame->height >= 720                     ? SWS_CS_ITU709
                                                                       : SWS_CS_ITU601;
        sws_setColorspaceDetails(scaler.get(), sws_getCoefficients(colours),
                                 frame->color_range == AVCOL_RANGE_JPEG, sws_getCoefficients(SWS_CS_DEFAULT),
                                 1, 0, 1 << 16, 1 << 16);
        // The scaler is fastest when it may write whole groups of pixels, so each row in `rows` has some
        // unused bytes at its end. An Image has none, and begins with the lowest row.
        const std::size_t length = static_cast<std::size_t>(width) * 4;
        const std::size_t room = (length + 127) / 64 * 64;
        rows.resize(room * static_cast<std::size_t>(height));
        std::uint8_t* const to[]{rows.data()};
        const int steps[]{static_cast<int>(room)};
        sws_scale(scaler.get(), frame->data, frame->linesize, 0, frame->height, to, steps);
        std::vector<std::uint8_t> data;
        data.reserve(length * static_cast<std::size_t>(height));
        for (int row = height - 1; row >= 0; --row) {
            const std::uint8_t* const begin = rows.data() + room * static_cast<std::size_t>(row);
            data.insert(data.end(), begin, begin + length);
        }
        return Image(width, height, std::move(data));
    }

    void rewind() {
        waiting.clear();
        undecodedBytes = 0;
        const std::int64_t first = videoStream->start_time == AV_NOPTS_VALUE ? 0 : videoStream->start_time;
        const int error = av_seek_frame(format.get(), videoStream->index, first, AVSEEK_FLAG_BACKWARD);
        if (error < 0) refuse(error);
        avcodec_flush_buffers(pictures.get());
        if (samples) avcodec_flush_buffers(samples.get());
        resampler.reset();
        isAtEnd = decoderHasAllPictures = false;
        failure.clear();
        reasonForFailedRead.clear();
        time = 0;
        number = 0;
        skippedPictures = 0;
    }
};

VideoFile::VideoFile(std::shared_ptr<VideoBytes> bytes, Sound sound, const std::atomic<bool>& isStopped)
    : parts(std::make_unique<Parts>(std::move(bytes), std::move(sound), isStopped)) {}
VideoFile::~VideoFile() = default;

double VideoFile::length() const {
    const std::int64_t length = parts->format->duration;
    return length == AV_NOPTS_VALUE ? 0 : static_cast<double>(length) / AV_TIME_BASE;
}

float VideoFile::shape() const {
    const AVCodecParameters& picture = *parts->videoStream->codecpar;
    // In some videos, the pixels are wider or narrower than a square.
    const double pixel =
        av_q2d(av_guess_sample_aspect_ratio(parts->format.get(), parts->videoStream, nullptr));
    const double width = picture.width * (pixel > 0.1 && pixel < 10 ? pixel : 1);
    return static_cast<float>(width / picture.height);
}

bool VideoFile::hasSound() const {
    return parts->samples != nullptr;
}

std::optional<VideoFile::Picture> VideoFile::next(double earliest, int maxWidth) {
    return parts->next(earliest, maxWidth);
}
bool VideoFile::readAhead() {
    return parts->waiting.size() < maxUndecodedPackets && parts->undecodedBytes < maxUndecodedBytes &&
           parts->readPacket();
}
void VideoFile::rewind() {
    parts->rewind();
}
const std::string& VideoFile::failure() const {
    return parts->failure;
}

}  // namespace engine
