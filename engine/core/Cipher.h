#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// A block cipher with its key, to keep and use for any number of messages. Any thread may use it.
///
///     const Cipher cipher(Cipher::Kind::des, key, {.mode = Cipher::Mode::cbc, .iv = iv});
class Cipher {
public:
    enum class Kind {
        aes,       ///< 16, 24 or 32 key bytes
        des,       ///< 8
        tripleDes  ///< 16 or 24
    };
    enum class Mode { ecb, cbc };
    /// `zeros` fills the last block with zero bytes if it isn't full; decrypt() leaves them at the end.
    enum class Padding { pkcs7, zeros };

    struct Options {
        Mode mode = Mode::ecb;
        Padding padding = Padding::pkcs7;
        std::string_view iv = {};  ///< For CBC, one block; empty means zeros.
    };

    /// Throws ArgumentError for a key or iv of a wrong length.
    Cipher(Kind kind, std::string_view key, Options options);
    Cipher(Kind kind, std::string_view key) : Cipher(kind, key, Options()) {}

    std::string encrypt(std::string_view bytes) const;
    /// Throws FormatError when length or padding show that the bytes weren't enciphered with this key.
    std::string decrypt(std::string_view bytes) const;

private:
    std::string run(std::string_view bytes, bool encrypting) const;

    struct Key;
    std::shared_ptr<const Key> key;
};

}  // namespace engine
