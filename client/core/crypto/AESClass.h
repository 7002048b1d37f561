#pragma once

#include "engine/core/Cipher.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <optional>
#include <string>

namespace client {

/// The texts that go to and come from the centre server, and AES for whoever else needs it. Any thread.
///
/// A token is eight characters, the Base64 of the enciphered text, and eight more: the sixteen are its key.
/// That hides nothing from anybody who knows it; it only has to be spoken.
class AESClass : public engine::Permanent {
public:
    using Mode = engine::Cipher::Mode;
    using Padding = engine::Cipher::Padding;

    /// The token of a text; empty for an empty one.
    static std::string randomKeyAndEncryContent(const std::string& content);
    /// The text in a token. Whatever is none comes back unchanged, since servers also answer in the clear.
    static std::string getDecryptPhpContent(const std::string& content);

    /// Draws from all characters but the last one. An empty alphabet means digits and letters.
    static std::string getRandomChats(std::int32_t num, const std::string& priStr = {});

    // The key's bytes: 16, 24 or 32. Nothing comes of nothing.

    static std::optional<std::string> AesEncrypt(const std::string& str, const std::string& key,
                                                 Mode mode = Mode::ecb, Padding pad = Padding::pkcs7);
    static std::optional<std::string> AesDecrypt(const std::string& str, const std::string& key,
                                                 Mode mode = Mode::ecb, Padding pad = Padding::pkcs7);
    static std::optional<engine::Bytes> AesEncrypt(const engine::Bytes& toEncryptArray,
                                                   const std::string& key, Mode mode = Mode::ecb,
                                                   Padding pad = Padding::pkcs7);
    /// What doesn't fit the key gives none, and a line for the developers.
    static std::optional<engine::Bytes> AesDecrypt(const engine::Bytes& toEncryptArray,
                                                   const std::string& key, Mode mode = Mode::ecb,
                                                   Padding pad = Padding::pkcs7);

    /// "a=1&b=2" as {"a":"1","b":"2"}. A piece without "=" is left out.
    static std::string decodeSdkStrToJson(const std::string& str);
    static std::string decodeSdkStrToJson(const engine::OrderedMap<std::string, std::string>& dic);
};

}  // namespace client
