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
constexpr const char* acceptedContainers = "mov,mp4,matroska,webm";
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
    void operator()(T* pointer) const {
        if constexpr (std::is_invocable_v<decltype(free), T**>)
            free(&pointer);
        else
            free(pointer);
    }
};
using Packet = std::unique_ptr<AVPacket, Deleter<av_packet_free>>;
using Frame = std::unique_ptr<AVFrame, Deleter<av_frame_free>>;
using Codec = std::unique_ptr<AVCodecContext, Deleter<avcodec_free_context>>;
using Format = std::unique_ptr<AVFormatContext, Deleter<avformat_close_input>>;
using Scaler = std::unique_ptr<SwsContext, Deleter<sws_freeContext>>;
using Resampler = std::unique_ptr<SwrContext, Deleter<swr_free>>;

std::string errorMessage(int error) {
    std::array<char, AV_ERROR_MAX_STRING_SIZE> text{};
    av_strerror(error, text.data(), text.size());
    return text.data();
}

int checked(int result, const char* what) {
    if (result < 0) throw Error("{}: {}", what, errorMessage(result));
    return result;
}

/// Returns the pointer, which FFmpeg has just made, or throws if it is null.
template <class T>
T* notNull(T* pointer) {
    if (!pointer) throw std::bad_alloc();
    return pointer;
}

}  // namespace

struct VideoFile::State {
    const std::shared_ptr<VideoBytes> bytes;
    const SoundCallback onSound;
    const std::atomic<bool>& isStopped;
    std::int64_t readPosition = 0;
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
    AVStream* soundStream = nullptr;  ///< null if the file has no sound
    double startSeconds = 0;
    double secondsPerPicture = 0;

    Codec pictureDecoder;
    Codec soundDecoder;  ///< null if there is none, or if it can't be decoded
    Scaler scaler;
    Resampler resampler;
    Packet packet{notNull(av_packet_alloc())};
    Frame frame{notNull(av_frame_alloc())};
    Frame skippedFrame{notNull(av_frame_alloc())};  ///< the latest picture that was skipped
    std::vector<std::uint8_t> scaledRows;
    std::vector<float> resampledSound;

    std::deque<Packet> undecodedPackets;  ///< pictures that have been read but not decoded
    std::size_t undecodedBytes = 0;
    bool isAtEnd = false;
    bool decoderHasAllPictures = false;  ///< the decoder has got all pictures of the file
    std::string failure;
    double pictureTime = 0;  ///< of the latest picture, in seconds
    std::int64_t pictureNumber = 0;
    int skippedPictures = 0;  ///< number of pictures that were skipped since the latest shown one

    State(std::shared_ptr<VideoBytes> bytes, SoundCallback onSound, const std::atomic<bool>& isStopped)
        : bytes(std::move(bytes)), onSound(std::move(onSound)), isStopped(isStopped) {
        open();
    }

    static int read(void* self, std::uint8_t* buffer, int size) noexcept {
        State& state = *static_cast<State*>(self);
        if (state.isStopped) return AVERROR_EXIT;
        try {
            const std::size_t count = state.bytes->read(
                state.readPosition, {reinterpret_cast<char*>(buffer), static_cast<std::size_t>(size)});
            state.readPosition += static_cast<std::int64_t>(count);
            return count > 0 ? static_cast<int>(count) : AVERROR_EOF;
        } catch (const std::exception& error) {
            state.reasonForFailedRead = error.what();
            return AVERROR(EIO);
        }
    }
    static std::int64_t seek(void* self, std::int64_t offset, int whence) noexcept {
        State& state = *static_cast<State*>(self);
        const std::optional<std::int64_t> length = state.bytes->length();
        if (whence & AVSEEK_SIZE) return length.value_or(AVERROR(ENOSYS));
        if ((whence & ~AVSEEK_FORCE) == SEEK_END && !length) return AVERROR(ENOSYS);
        const std::int64_t origin = (whence & ~AVSEEK_FORCE) == SEEK_CUR   ? state.readPosition
                                    : (whence & ~AVSEEK_FORCE) == SEEK_END ? *length
                                                                           : 0;
        if (offset < -origin) return AVERROR(EINVAL);
        return state.readPosition = origin + offset;
    }

    /// Throws the reason why the bytes couldn't be read or, if there is none, FFmpeg's message.
    [[noreturn]] void throwReadError(int error) const {
        throw Error("{}", reasonForFailedRead.empty() ? errorMessage(error) : reasonForFailedRead);
    }

    void open() {
        av_log_set_level(AV_LOG_QUIET);  // failures are thrown instead
        constexpr int bufferSize = 1 << 16;
        reader.context =
            notNull(avio_alloc_context(static_cast<std::uint8_t*>(notNull(av_malloc(bufferSize))), bufferSize,
                                       0, this, &read, nullptr, &seek));
        AVFormatContext* formatContext = notNull(avformat_alloc_context());
        formatContext->pb = reader.context;
        formatContext->format_whitelist = av_strdup(acceptedContainers);
        formatContext->codec_whitelist = av_strdup(acceptedCodecs);
        formatContext->io_open = [](AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
            return AVERROR(EPERM);
        };
        // If avformat_open_input() fails, it also frees `formatContext`.
        if (const int error = avformat_open_input(&formatContext, nullptr, nullptr, nullptr); error < 0)
            throwReadError(error);
        format.reset(formatContext);
        findStreams();
        pictureDecoder = openDecoder(*videoStream);
        try {
            if (soundStream) soundDecoder = openDecoder(*soundStream);
        } catch (const Error&) {
            // The sound can't be decoded, so the video plays without it.
        }
        if (format->start_time != AV_NOPTS_VALUE)
            startSeconds = static_cast<double>(format->start_time) / AV_TIME_BASE;
        const double frameRate = av_q2d(av_guess_frame_rate(format.get(), videoStream, nullptr));
        secondsPerPicture = frameRate >= 1 && frameRate <= 1000 ? 1 / frameRate : 0.04;
    }

    void findStreams() {
        // avformat_find_stream_info() decodes some pictures, so it also needs the limit for their size.
        std::vector<AVDictionary*> options(format->nb_streams);
        for (AVDictionary*& streamOptions : options)
            av_dict_set_int(&streamOptions, "max_pixels", maxPixels, 0);
        const int result = avformat_find_stream_info(format.get(), options.data());
        for (AVDictionary*& streamOptions : options) av_dict_free(&streamOptions);
        if (result < 0) throwReadError(result);

        const auto findBestStream = [this](AVMediaType mediaType) -> AVStream* {
            const int index = av_find_best_stream(format.get(), mediaType, -1, -1, nullptr, 0);
            return index < 0 ? nullptr : format->streams[index];
        };
        videoStream = findBestStream(AVMEDIA_TYPE_VIDEO);
        if (!videoStream || videoStream->disposition & AV_DISPOSITION_ATTACHED_PIC)
            throw Error("it has no picture");
        const auto [width, height] = std::pair(videoStream->codecpar->width, videoStream->codecpar->height);
        if (width < 1 || height < 1 || std::max(width, height) > maxPictureSide)
            throw Error("its pictures have {} x {} pixels", width, height);
        soundStream = findBestStream(AVMEDIA_TYPE_AUDIO);
        for (unsigned i = 0; i < format->nb_streams; ++i)
            if (format->streams[i] != videoStream && format->streams[i] != soundStream)
                format->streams[i]->discard = AVDISCARD_ALL;
    }

    static Codec openDecoder(const AVStream& stream) {
        const AVCodec* codec = avcodec_find_decoder(stream.codecpar->codec_id);
        if (!codec) throw Error("there is no decoder for {}", avcodec_get_name(stream.codecpar->codec_id));
        Codec decoder(notNull(avcodec_alloc_context3(codec)));
        checked(avcodec_parameters_to_context(decoder.get(), stream.codecpar), codec->name);
        decoder->pkt_timebase = stream.time_base;
        decoder->codec_whitelist = av_strdup(acceptedCodecs);
        decoder->max_pixels = maxPixels;
        decoder->thread_count = 2;
        checked(avcodec_open2(decoder.get(), codec, nullptr), codec->name);
        return decoder;
    }

    double frameTime(const AVStream& stream, double fallbackTime) const {
        const std::int64_t timestamp = frame->best_effort_timestamp;
        return timestamp == AV_NOPTS_VALUE
                   ? fallbackTime
                   : static_cast<double>(timestamp) * av_q2d(stream.time_base) - startSeconds;
    }

    /// Reads the next packet of the file: stores a picture, or decodes sound. Returns false at the end.
    bool readPacket() {
        if (isAtEnd) return false;
        if (const int error = av_read_frame(format.get(), packet.get()); error < 0) {
            isAtEnd = true;
            if (error != AVERROR_EOF || !reasonForFailedRead.empty())
                failure = reasonForFailedRead.empty() ? errorMessage(error) : reasonForFailedRead;
            return false;
        }
        if (packet->stream_index == videoStream->index) {
            undecodedBytes += static_cast<std::size_t>(packet->size);
            undecodedPackets.push_back(std::exchange(packet, Packet(notNull(av_packet_alloc()))));
        } else {
            if (soundDecoder && packet->stream_index == soundStream->index) decodeSound();
            av_packet_unref(packet.get());
        }
        return true;
    }

    void decodeSound() {
        avcodec_send_packet(soundDecoder.get(), packet.get());
        while (avcodec_receive_frame(soundDecoder.get(), frame.get()) == 0) {
            // With a rate that makes no sense, a few bytes could become minutes of sound.
            if (frame->sample_rate < 4000 || frame->sample_rate > 384000) continue;
            AVChannelLayout stereoLayout{};
            av_channel_layout_default(&stereoLayout, 2);
            if (!resampler || hasSoundFormatChanged()) {
                SwrContext* newResampler = nullptr;
                swr_alloc_set_opts2(&newResampler, &stereoLayout, AV_SAMPLE_FMT_FLT, sampleRate,
                                    &frame->ch_layout, static_cast<AVSampleFormat>(frame->format),
                                    frame->sample_rate, 0, nullptr);
                resampler.reset(newResampler);
                if (!newResampler || swr_init(newResampler) < 0) {
                    resampler.reset();
                    continue;
                }
                soundFormat = {frame->format, frame->sample_rate, frame->ch_layout.nb_channels};
            }
            const int maxSampleCount = swr_get_out_samples(resampler.get(), frame->nb_samples);
            if (maxSampleCount <= 0) continue;
            resampledSound.resize(static_cast<std::size_t>(maxSampleCount) * soundChannelCount);
            auto* output = reinterpret_cast<std::uint8_t*>(resampledSound.data());
            const int count =
                swr_convert(resampler.get(), &output, maxSampleCount,
                            const_cast<const std::uint8_t**>(frame->extended_data), frame->nb_samples);
            if (count > 0)
                onSound(frameTime(*soundStream, 0),
                        {resampledSound.data(), static_cast<std::size_t>(count) * soundChannelCount});
        }
    }
    std::array<int, 3> soundFormat{};
    bool hasSoundFormatChanged() const {
        return soundFormat != std::array{frame->format, frame->sample_rate, frame->ch_layout.nb_channels};
    }

    std::optional<Picture> decodeNextPicture(double earliestTime, int maxWidth) {
        while (!isStopped) {
            const int result = avcodec_receive_frame(pictureDecoder.get(), frame.get());
            if (result == 0) {
                pictureTime = frameTime(*videoStream, pictureTime + secondsPerPicture);
                ++pictureNumber;
                if (pictureTime + secondsPerPicture < earliestTime && skippedPictures < maxSkippedPictures) {
                    ++skippedPictures;
                    std::swap(frame, skippedFrame);
                    continue;
                }
                return makePicture(maxWidth);
            }
            if (result == AVERROR_EOF || decoderHasAllPictures) {
                // The last picture stays on the screen, so it is returned even if it was skipped before.
                if (skippedPictures == 0) return checkEnd();
                std::swap(frame, skippedFrame);
                return makePicture(maxWidth);
            }
            if (undecodedPackets.empty() && readPacket()) continue;
            decoderHasAllPictures = undecodedPackets.empty();
            // If a packet can't be decoded, only its picture is missing.
            avcodec_send_packet(pictureDecoder.get(),
                                decoderHasAllPictures ? nullptr : undecodedPackets.front().get());
            if (decoderHasAllPictures) continue;
            undecodedBytes -= static_cast<std::size_t>(undecodedPackets.front()->size);
            undecodedPackets.pop_front();
        }
        return std::nullopt;
    }

    Picture makePicture(int maxWidth) {
        skippedPictures = 0;
        return {convertFrame(maxWidth), pictureTime, pictureTime + secondsPerPicture, pictureNumber};
    }

    /// FFmpeg reports no error when a file was cut off, so its length is compared with the declared one.
    std::nullopt_t checkEnd() {
        const double end = pictureTime + secondsPerPicture,
                     declaredEnd =
                         static_cast<double>(videoStream->duration) * av_q2d(videoStream->time_base);
        if (failure.empty() && end + 0.5 < declaredEnd)
            failure = fmt::format("it ends after {:.1f} of {:.1f} s", end, declaredEnd);
        return std::nullopt;
    }

    Image convertFrame(int maxWidth) {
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
        const int colourSpace = frame->colorspace != AVCOL_SPC_UNSPECIFIED ? frame->colorspace
                                : frame->height >= 720                     ? SWS_CS_ITU709
                                                                           : SWS_CS_ITU601;
        sws_setColorspaceDetails(scaler.get(), sws_getCoefficients(colourSpace),
                                 frame->color_range == AVCOL_RANGE_JPEG, sws_getCoefficients(SWS_CS_DEFAULT),
                                 1, 0, 1 << 16, 1 << 16);
        // The scaler is fastest when it may write whole groups of pixels, so each row in `scaledRows` has
        // some unused bytes at its end. An Image has none, and begins with the lowest row.
        const std::size_t rowBytes = static_cast<std::size_t>(width) * 4;
        const std::size_t paddedRowBytes = (rowBytes + 127) / 64 * 64;
        scaledRows.resize(paddedRowBytes * static_cast<std::size_t>(height));
        std::uint8_t* const targetPlanes[]{scaledRows.data()};
        const int rowStrides[]{static_cast<int>(paddedRowBytes)};
        sws_scale(scaler.get(), frame->data, frame->linesize, 0, frame->height, targetPlanes, rowStrides);
        std::vector<std::uint8_t> data;
        data.reserve(rowBytes * static_cast<std::size_t>(height));
        for (int row = height - 1; row >= 0; --row) {
            const std::uint8_t* const begin =
                scaledRows.data() + paddedRowBytes * static_cast<std::size_t>(row);
            data.insert(data.end(), begin, begin + rowBytes);
        }
        return Image(width, height, std::move(data));
    }

    void rewind() {
        undecodedPackets.clear();
        undecodedBytes = 0;
        const std::int64_t startTimestamp =
            videoStream->start_time == AV_NOPTS_VALUE ? 0 : videoStream->start_time;
        const int error =
            av_seek_frame(format.get(), videoStream->index, startTimestamp, AVSEEK_FLAG_BACKWARD);
        if (error < 0) throwReadError(error);
        avcodec_flush_buffers(pictureDecoder.get());
        if (soundDecoder) avcodec_flush_buffers(soundDecoder.get());
        resampler.reset();
        isAtEnd = decoderHasAllPictures = false;
        failure.clear();
        reasonForFailedRead.clear();
        pictureTime = 0;
        pictureNumber = 0;
        skippedPictures = 0;
    }
};

VideoFile::VideoFile(std::shared_ptr<VideoBytes> bytes, SoundCallback onSound,
                     const std::atomic<bool>& isStopped)
    : state(std::make_unique<State>(std::move(bytes), std::move(onSound), isStopped)) {}
VideoFile::~VideoFile() = default;

double VideoFile::length() const {
    const std::int64_t length = state->format->duration;
    return length == AV_NOPTS_VALUE ? 0 : static_cast<double>(length) / AV_TIME_BASE;
}

float VideoFile::aspectRatio() const {
    const AVCodecParameters& codecParameters = *state->videoStream->codecpar;
    // In some videos, the pixels are wider or narrower than a square.
    const double pixelAspectRatio =
        av_q2d(av_guess_sample_aspect_ratio(state->format.get(), state->videoStream, nullptr));
    const double width =
        codecParameters.width * (pixelAspectRatio > 0.1 && pixelAspectRatio < 10 ? pixelAspectRatio : 1);
    return static_cast<float>(width / codecParameters.height);
}

bool VideoFile::hasSound() const {
    return state->soundDecoder != nullptr;
}

std::optional<VideoFile::Picture> VideoFile::decodeNextPicture(double earliestTime, int maxWidth) {
    return state->decodeNextPicture(earliestTime, maxWidth);
}
bool VideoFile::readAhead() {
    return state->undecodedPackets.size() < maxUndecodedPackets &&
           state->undecodedBytes < maxUndecodedBytes && state->readPacket();
}
void VideoFile::rewind() {
    state->rewind();
}
const std::string& VideoFile::failure() const {
    return state->failure;
}

}  // namespace engine
