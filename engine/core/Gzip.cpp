#include "engine/core/Gzip.h"

#include "engine/core/Error.h"

#include <zlib.h>

#include <algorithm>
#include <limits>

namespace engine {
namespace {

constexpr int gzipWindowBits = 15 + 16;

/// Gives zlib the next bytes, at most 4 GiB. The cast is safe: zlib only reads the bytes, although it takes a
/// pointer that isn't const.
void setInput(z_stream& stream, std::string_view bytes) {
    const std::size_t size = std::min<std::size_t>(bytes.size(), std::numeric_limits<uInt>::max());
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(size);
}

class GzipUnpacker {
public:
    explicit GzipUnpacker(std::string_view packed) : packed(packed) {
        if (inflateInit2(&stream, gzipWindowBits) != Z_OK) throw Error("gzip can't start");
    }
    ~GzipUnpacker() { inflateEnd(&stream); }
    GzipUnpacker(const GzipUnpacker&) = delete;
    GzipUnpacker& operator=(const GzipUnpacker&) = delete;

    /// Unpacks up to `maxNewBytes` more bytes of the current gzip member and adds them to the result. Returns
    /// false at the end of the member.
    bool unpack(std::string& result, std::size_t maxNewBytes) {
        const std::size_t targetSize = result.size() + maxNewBytes;
        while (result.size() < targetSize) {
            // The result grows step by step, since `maxNewBytes` may be far larger than the unpacked data.
            const std::size_t previousSize = result.size();
            const std::size_t growth =
                std::min(targetSize - previousSize, std::max<std::size_t>(previousSize, 64 << 10));
            result.resize(previousSize + std::min<std::size_t>(growth, 1 << 30));
            setInput(stream, packed);
            stream.next_out = reinterpret_cast<Bytef*>(result.data() + previousSize);
            stream.avail_out = static_cast<uInt>(result.size() - previousSize);

            const uInt inputSize = stream.avail_in;
            const int status = inflate(&stream, Z_NO_FLUSH);
            packed.remove_prefix(inputSize - stream.avail_in);
            result.resize(result.size() - stream.avail_out);
            if (status == Z_STREAM_END) return false;
            if (status == Z_BUF_ERROR)
                throw FormatError("gzip data was cut after {} unpacked bytes", result.size());
            if (status != Z_OK) throw FormatError("damaged gzip data");
        }
        return true;
    }

    /// Continues with the next gzip member. Returns false if there is none.
    bool startNextMember() { return packed.starts_with("\x1f\x8b") && inflateReset(&stream) == Z_OK; }

private:
    z_stream stream{};
    std::string_view packed;
};

}  // namespace

std::string gzip(std::string_view bytes) {
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipWindowBits, 8, Z_DEFAULT_STRATEGY) !=
        Z_OK)
        throw Error("gzip can't start");
    std::string packed(deflateBound(&stream, bytes.size()), 0);
    std::size_t packedSize = 0;
    int status = Z_OK;
    while (status == Z_OK) {
        setInput(stream, bytes);
        const uInt inputSize = stream.avail_in;
        const uInt outputSpace = static_cast<uInt>(
            std::min<std::size_t>(packed.size() - packedSize, std::numeric_limits<uInt>::max()));
        stream.next_out = reinterpret_cast<Bytef*>(packed.data() + packedSize);
        stream.avail_out = outputSpace;
        status = deflate(&stream, inputSize == bytes.size() ? Z_FINISH : Z_NO_FLUSH);
        bytes.remove_prefix(inputSize - stream.avail_in);
        packedSize += outputSpace - stream.avail_out;
    }
    deflateEnd(&stream);
    if (status != Z_STREAM_END) throw Error("gzip failed with status {}", status);
    packed.resize(packedSize);
    return packed;
}

std::string gunzip(std::string_view packed, std::size_t maxUnpackedBytes) {
    maxUnpackedBytes = std::min(maxUnpackedBytes, std::numeric_limits<std::size_t>::max() / 2);
    std::string result;
    GzipUnpacker unpacker(packed);
    do {
        // Requests one byte more than allowed, to find out whether the data goes on.
        if (unpacker.unpack(result, maxUnpackedBytes - result.size() + 1) || result.size() > maxUnpackedBytes)
            throw FormatError("gzip data unpacks to more than {} bytes", maxUnpackedBytes);
    } while (unpacker.startNextMember());
    return result;
}

std::string gunzipPart(std::string_view packed, std::size_t offset, std::size_t length) {
    if (offset > packed.size()) throw FormatError("no gzip data at {}, only {} bytes", offset, packed.size());
    std::string result;
    GzipUnpacker(packed.substr(offset)).unpack(result, length);
    if (result.size() < length)
        throw FormatError("gzip data at {} unpacks to {} bytes, not to {}", offset, result.size(), length);
    return result;
}

}  // namespace engine
