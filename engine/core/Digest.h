#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// The raw digests, of 16 bytes for MD5 and 32 for SHA-256. toHex(md5(bytes)) is the usual text.
std::string md5(std::string_view bytes);
std::string sha256(std::string_view bytes);

/// Computes the digest of bytes that arrive in pieces, like those of a file or a stream.
class Digest {
public:
    enum class Kind { md5, sha256 };

    explicit Digest(Kind kind);
    Digest(Digest&&) noexcept;
    Digest& operator=(Digest&&) noexcept;
    ~Digest();

    void add(std::string_view bytes);
    /// The raw digest of all added bytes. May be called only once.
    std::string finish();

private:
    struct State;
    std::unique_ptr<State> state;
};

/// The raw digest of a file of any size. Throws Error if the file can't be read.
std::string digestOfFile(const std::string& path, Digest::Kind kind);

/// The common CRC-32. If the bytes arrive in pieces, `previousChecksum` is the checksum of the previous
/// pieces.
std::uint32_t crc32(std::string_view bytes, std::uint32_t previousChecksum = 0);

}  // namespace engine
