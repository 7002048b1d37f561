#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// The raw digest: 16 and 32 bytes. As the usual text: toHex(md5(bytes)).
std::string md5(std::string_view bytes);
std::string sha256(std::string_view bytes);

/// For files and streams that come in pieces.
class Digest {
public:
    enum class Kind { md5, sha256 };

    explicit Digest(Kind kind);
    Digest(Digest&&) noexcept;
    Digest& operator=(Digest&&) noexcept;
    ~Digest();

    void add(std::string_view bytes);
    /// The digest of all these bytes. May be called only once.
    std::string finish();

private:
    struct State;
    std::unique_ptr<State> state;
};

/// The raw digest of a file of any size. Throws when it can't be read.
std::string digestOfFile(const std::string& path, Digest::Kind kind);

/// The common CRC-32. For bytes that come in pieces, `before` is the result for the pieces before.
std::uint32_t crc32(std::string_view bytes, std::uint32_t before = 0);

}  // namespace engine
