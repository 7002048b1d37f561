#include "client/core/crypto/CryptoBase.h"

#include "engine/core/Cipher.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Text.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace client {

using engine::Bytes;
using engine::Cipher;

std::optional<Bytes> CryptoBase::EncryptEx(const Bytes&, const std::string&) const {
    return std::nullopt;
}
std::optional<Bytes> CryptoBase::DecryptEx(const Bytes&, const std::string&) const {
    return std::nullopt;
}

std::optional<std::string> CryptoBase::Encrypt(const std::string& data, const std::string& password,
                                               bool isHex) const {
    const auto bytes = EncryptEx(Bytes{data}, password);
    if (!bytes) return std::nullopt;
    return isHex ? ByteToHex(*bytes) : std::optional(engine::toBase64(bytes->data));
}

std::optional<std::string> CryptoBase::Decrypt(const std::string& data, const std::string& password,
                                               bool isHex) const {
    const auto encryptedBytes = isHex ? HexToByte(data) : std::optional(Bytes{engine::fromBase64(data)});
    if (!encryptedBytes) return std::nullopt;
    const auto plainBytes = DecryptEx(*encryptedBytes, password);
    if (!plainBytes) return std::nullopt;
    return engine::fromUtf8(plainBytes->data);
}

std::optional<std::string> CryptoBase::ByteToHex(const Bytes& bytes) {
    if (bytes.data.empty()) return std::nullopt;
    return engine::toUpperHex(bytes.data);
}

std::optional<Bytes> CryptoBase::HexToByte(const std::string& text) {
    if (text.empty() || text.size() % 2 != 0) return std::nullopt;
    if (text.find_first_not_of("0123456789ABCDEF") != text.npos) return std::nullopt;
    return Bytes{engine::fromHex(text)};
}

const RC4Crypto RC4Crypto::RC4{};

std::string RC4Crypto::GetKey(const std::string& password, std::int32_t stateSize) {
    if (stateSize <= 0) return {};
    const auto size = static_cast<std::size_t>(stateSize);
    std::string state(size, '\0');
    for (std::size_t i = 0; i < size; ++i) state[i] = static_cast<char>(i);
    if (password.empty()) return state;
    std::size_t j = 0;
    for (std::size_t i = 0; i < size; ++i) {
        const auto keyByte = static_cast<unsigned char>(password[i % password.size()]);
        j = (j + static_cast<unsigned char>(state[i]) + keyByte) % size;
        std::swap(state[i], state[j]);
    }
    return state;
}

std::optional<Bytes> RC4Crypto::EncryptEx(const Bytes& data, const std::string& password) const {
    std::string state = GetKey(password, 256);
    Bytes output = data;
    unsigned char i = 0;
    unsigned char j = 0;
    for (char& byte : output.data) {
        ++i;
        j = static_cast<unsigned char>(j + state[i]);
        std::swap(state[i], state[j]);
        byte = static_cast<char>(byte ^ state[static_cast<unsigned char>(state[i] + state[j])]);
    }
    return output;
}

std::string RC4Crypto::Encrypt(const Bytes& bytes) {
    return engine::toBase64(bytes.data);
}
Bytes RC4Crypto::Decrypt(const std::string& text) {
    return {engine::fromBase64(text)};
}

std::string RC4Crypto::ConvertStringToHex(const std::string& sourceText, const std::string& separator) {
    std::string text;
    for (const char16_t unit : engine::text::toUtf16Units(sourceText))
        text += fmt::format("{:02X}", static_cast<unsigned>(unit)) + separator;
    return text;
}

std::string RC4Crypto::ConvertHexToString(const std::string& hexText, const std::string& separator) {
    const std::string digits = separator.empty() ? hexText : engine::text::replaceAll(hexText, separator, "");
    std::string text;
    for (const char code : engine::fromHex(digits))
        text += engine::text::fromCharacter(static_cast<unsigned char>(code));
    return text;
}

Bytes StringEncrypt::MakeMD5(const Bytes& original) {
    return {engine::md5(original.data)};
}

Bytes StringEncrypt::Encrypt(const Bytes& original, const Bytes& key) {
    return {Cipher(Cipher::Kind::tripleDes, engine::md5(key.data)).encrypt(original.data)};
}
Bytes StringEncrypt::Decrypt(const Bytes& encrypted, const Bytes& key) {
    return {Cipher(Cipher::Kind::tripleDes, engine::md5(key.data)).decrypt(encrypted.data)};
}
std::string StringEncrypt::Encrypt(const std::string& original, const std::string& key) {
    return engine::toBase64(Encrypt(Bytes{original}, Bytes{key}).data);
}
std::string StringEncrypt::Decrypt(const std::string& encrypted, const std::string& key) {
    return engine::fromUtf8(Decrypt(Bytes{engine::fromBase64(encrypted)}, Bytes{key}).data);
}

std::string EncryptUtil::convertToMd5(const std::string& sourceStr) {
    return engine::toHex(engine::md5(sourceStr));
}

void DESKey::setPassWord(const std::string& sKey) {
    key = sKey;
    iv = sKey;
}
Bytes DESKey::Encrypt(const Bytes& inputByteArray) const {
    return {Cipher(Cipher::Kind::des, key, {.padding = Cipher::Padding::zeros}).encrypt(inputByteArray.data)};
}
Bytes DESKey::Decrypt(const Bytes& inputByteArray) const {
    return {Cipher(Cipher::Kind::des, key, {.padding = Cipher::Padding::zeros}).decrypt(inputByteArray.data)};
}

}  // namespace client
