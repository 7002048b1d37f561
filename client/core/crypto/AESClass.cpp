#include "client/core/crypto/AESClass.h"

#include "client/core/LogManager.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/MainThread.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"

namespace client {
namespace {

constexpr char randomStr[] = "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
constexpr std::size_t halfKeyLength = 8;

engine::Cipher cipher(const std::string& key, AESClass::Mode mode, AESClass::Padding pad) {
    return {engine::Cipher::Kind::aes, key, {.mode = mode, .padding = pad}};
}

}  // namespace

std::string AESClass::getRandomChats(std::int32_t num, const std::string& characters) {
    const std::string_view alphabet =
        characters.empty() ? std::string_view(randomStr) : std::string_view(characters);
    std::string randomText;
    for (std::int32_t i = 0; i < num; ++i)
        randomText += alphabet[static_cast<std::size_t>(
            engine::random::integer(0, static_cast<std::int32_t>(alphabet.size()) - 1))];
    return randomText;
}

std::string AESClass::randomKeyAndEncryContent(const std::string& content) {
    if (content.empty()) return {};
    const std::string prefix = getRandomChats(halfKeyLength);
    const std::string suffix = getRandomChats(halfKeyLength);
    return prefix + *AesEncrypt(content, prefix + suffix) + suffix;
}

std::string AESClass::getDecryptPhpContent(const std::string& content) {
    if (content.size() <= 2 * halfKeyLength) return content;
    const std::string prefix = content.substr(0, halfKeyLength);
    const std::string suffix = content.substr(content.size() - halfKeyLength);
    try {
        const std::string ciphertext = engine::fromBase64(
            std::string_view(content).substr(halfKeyLength, content.size() - 2 * halfKeyLength));
        const std::string plaintext = cipher(prefix + suffix, Mode::ecb, Padding::pkcs7).decrypt(ciphertext);
        if (engine::fromUtf8(plaintext) == plaintext) return plaintext;
    } catch (const engine::Error&) {
        // The server has answered in plain text.
    }
    return content;
}

std::optional<std::string> AESClass::AesEncrypt(const std::string& str, const std::string& key, Mode mode,
                                                Padding pad) {
    const auto bytes = AesEncrypt(engine::Bytes{str}, key, mode, pad);
    if (!bytes) return std::nullopt;
    return engine::toBase64(bytes->data);
}

std::optional<std::string> AESClass::AesDecrypt(const std::string& str, const std::string& key, Mode mode,
                                                Padding pad) {
    if (str.empty()) return std::nullopt;
    const auto bytes = AesDecrypt(engine::Bytes{engine::fromBase64(str)}, key, mode, pad);
    if (!bytes) return std::nullopt;
    return engine::fromUtf8(bytes->data);
}

std::optional<engine::Bytes> AESClass::AesEncrypt(const engine::Bytes& plainBytes, const std::string& key,
                                                  Mode mode, Padding pad) {
    if (plainBytes.data.empty()) return std::nullopt;
    return engine::Bytes{cipher(key, mode, pad).encrypt(plainBytes.data)};
}

std::optional<engine::Bytes> AESClass::AesDecrypt(const engine::Bytes& encryptedBytes, const std::string& key,
                                                  Mode mode, Padding pad) {
    if (encryptedBytes.data.empty()) return std::nullopt;
    try {
        return engine::Bytes{cipher(key, mode, pad).decrypt(encryptedBytes.data)};
    } catch (const engine::Error& error) {
        // Logs only the first bytes, which show what kind of file it was. A bundle has millions of bytes.
        constexpr std::size_t maxBytesLogged = 200;
        std::string line = std::string(error.what()) + "\nDe fail: ";
        for (const char byte : std::string_view(encryptedBytes.data).substr(0, maxBytesLogged))
            line += std::to_string(static_cast<unsigned char>(byte)) + ",";
        // LogManager is for the main thread only, but large files are decrypted in the background.
        if (engine::mainThread::isCurrent())
            LogManager::getInstance().showLog(line);
        else
            engine::mainThread::post([line] { LogManager::getInstance().showLog(line); });
        return std::nullopt;
    }
}

std::string AESClass::decodeSdkStrToJson(const std::string& str) {
    engine::OrderedMap<std::string, std::string> members;
    for (const std::string_view assignment : engine::text::split(str, "&")) {
        const std::size_t equalsIndex = assignment.find('=');
        if (equalsIndex != assignment.npos)
            members.set(assignment.substr(0, equalsIndex), std::string(assignment.substr(equalsIndex + 1)));
    }
    return decodeSdkStrToJson(members);
}

std::string AESClass::decodeSdkStrToJson(const engine::OrderedMap<std::string, std::string>& members) {
    engine::Json json{engine::Json::Members()};
    for (const auto& [name, value] : members) json.set(name, value);
    return json.write();
}

}  // namespace client
