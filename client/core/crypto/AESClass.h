#pragma once

#include "engine/core/Cipher.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <optional>
#include <string>

namespace client {

/// Enciphers and deciphers the texts to and from the centre server, and has AES for other uses. Any thread.
///
/// Such a text is a token: eight characters, the Base64 of the enciphered text, and eight more. The sixteen
/// are the key, so a token isn't secret: it is only the format that the centre server expects.
class AESClass : public engine::Permanent {
public:
    using Mode = engine::Cipher::Mode;
    using Padding = engine::Cipher::Padding;

    /// The token of a text; empty for an empty one.
    static std::string randomKeyAndEncryContent(const std::string& content);
    /// The text in a token. Anything else is returned unchanged, since servers also answer in plain text.
    static std::string getDecryptPhpContent(const std::string& content);

    /// Random characters of `priStr`, or digits and letters if it is empty. The last one is never drawn.
    static std::string getRandomChats(std::int32_t num, const std::string& priStr = {});

    // The key has 16, 24 or 32 bytes. Empty input gives none.

    static std::optional<std::string> AesEncrypt(const std::string& str, const std::string& key,
                                                 Mode mode = Mode::ecb, Padding pad = Padding::pkcs7);
    static std::optional<std::string> AesDecrypt(const std::string& str, const std::string& key,
                                                 Mode mode = Mode::ecb, Padding pad = Padding::pkcs7);
    static std::optional<engine::Bytes> AesEncrypt(const engine::Bytes& toEncryptArray,
                                                   const std::string& key, Mode mode = Mode::ecb,
                                                   Padding pad = Padding::pkcs7);
    /// None for bytes that can't be deciphered with this key. That is logged for the developers.
    static std::optional<engine::Bytes> AesDecrypt(const engine::Bytes& toEncryptArray,
                                                   const std::string& key, Mode mode = Mode::ecb,
                                                   Padding pad = Padding::pkcs7);

    /// "a=1&b=2" as {"a":"1","b":"2"}. A piece without "=" is left out.
    static std::string decodeSdkStrToJson(const std::string& str);
    static std::string decodeSdkStrToJson(const engine::OrderedMap<std::string, std::string>& dic);
};

}  // namespace client
