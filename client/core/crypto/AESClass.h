#pragma once

#include "engine/core/Cipher.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <optional>
#include <string>

namespace client {

/// Encrypts and decrypts the texts to and from the centre server, and has AES for other uses. Thread-safe.
///
/// Such an encrypted text is called a token. It has three parts: eight characters, the ciphertext in Base64,
/// and eight more characters. These sixteen characters are the key, so anybody can decrypt a token. The
/// centre server expects this format.
class AESClass : public engine::Permanent {
public:
    using Mode = engine::Cipher::Mode;
    using Padding = engine::Cipher::Padding;

    /// Encrypts a text for the centre server. An empty text stays empty.
    static std::string randomKeyAndEncryContent(const std::string& content);
    /// Decrypts an answer of the centre server. An answer that isn't encrypted is returned unchanged.
    static std::string getDecryptPhpContent(const std::string& content);

    /// Returns `num` random characters of `characters`, or digits and letters if it is empty. The last
    /// character of `characters` is never chosen, unless it is the only one.
    static std::string getRandomChats(std::int32_t num, const std::string& characters = {});

    // The key must have 16, 24 or 32 bytes. An empty input gives std::nullopt.

    static std::optional<std::string> AesEncrypt(const std::string& str, const std::string& key,
                                                 Mode mode = Mode::ecb, Padding pad = Padding::pkcs7);
    static std::optional<std::string> AesDecrypt(const std::string& str, const std::string& key,
                                                 Mode mode = Mode::ecb, Padding pad = Padding::pkcs7);
    static std::optional<engine::Bytes> AesEncrypt(const engine::Bytes& plainBytes, const std::string& key,
                                                   Mode mode = Mode::ecb, Padding pad = Padding::pkcs7);
    /// Returns std::nullopt if the bytes can't be decrypted with this key, and adds a line to LogManager.
    static std::optional<engine::Bytes> AesDecrypt(const engine::Bytes& encryptedBytes,
                                                   const std::string& key, Mode mode = Mode::ecb,
                                                   Padding pad = Padding::pkcs7);

    /// Turns "a=1&b=2" into {"a":"1","b":"2"}. A part without "=" is left out.
    static std::string decodeSdkStrToJson(const std::string& str);
    static std::string decodeSdkStrToJson(const engine::OrderedMap<std::string, std::string>& members);
};

}  // namespace client
