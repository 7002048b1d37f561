#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// A block cipher with its key, which can encrypt and decrypt any number of messages. Any thread may use it.
///
///     const Cipher cipher(Cipher::Kind::des, key, {.mode = Cipher::Mode::cbc, .iv = iv});
class Cipher {
public:
    enum class Kind {
        aes,       ///< with 16, 24 or 32 key bytes
        des,       ///< with 8 key bytes
        tripleDes  ///< with 16 or 24 key bytes
    };
    enum class Mode { ecb, cbc };
    /// With `zeros`, encrypt() fills the last block with zero bytes if it isn't full, and decrypt() doesn't
    /// remove them.
    enum class Padding { pkcs7, zeros };

    struct Options {
        Mode mode = Mode::ecb;
        Padding padding = Padding::pkcs7;
        std::string_view iv = {};  ///< The initialization vector for CBC, one block long. Empty means zeros.
    };

    /// Throws ArgumentError for a key or iv of a wrong length.
    Cipher(Kind kind, std::string_view key, Options options);
    Cipher(Kind kind, std::string_view key) : Cipher(kind, key, Options()) {}

    std::string encrypt(std::string_view bytes) const;
    /// Throws FormatError if the length or the padding shows that the bytes weren't encrypted with this key.
    std::string decrypt(std::string_view bytes) const;

private:
    std::string applyCipher(std::string_view bytes, bool encrypts) const;

    struct Parameters;
    std::shared_ptr<const Parameters> parameters;
};

}  // namespace engine
