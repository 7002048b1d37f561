#pragma once

#include "engine/core/Value.h"

#include <optional>
#include <string>

namespace client {

/// The base class of stream ciphers. It can also write the encrypted bytes as text.
class CryptoBase {
public:
    enum EncoderMode { Base64Encoder = 0, HexEncoder = 1 };
    static inline EncoderMode Mode = Base64Encoder;

    virtual ~CryptoBase() = default;

    virtual std::optional<engine::Bytes> EncryptEx(const engine::Bytes& data,
                                                   const std::string& password) const;
    virtual std::optional<engine::Bytes> DecryptEx(const engine::Bytes& data,
                                                   const std::string& password) const;

    std::optional<std::string> Encrypt(const std::string& data, const std::string& password) const {
        return Encrypt(data, password, Mode == HexEncoder);
    }
    std::optional<std::string> Encrypt(const std::string& data, const std::string& password,
                                       bool isHex) const;
    std::optional<std::string> Decrypt(const std::string& data, const std::string& password) const {
        return Decrypt(data, password, Mode == HexEncoder);
    }
    std::optional<std::string> Decrypt(const std::string& data, const std::string& password,
                                       bool isHex) const;

    /// These convert to and from hexadecimal text in upper case. Empty or wrong input gives std::nullopt.
    static std::optional<std::string> ByteToHex(const engine::Bytes& bytes);
    static std::optional<engine::Bytes> HexToByte(const std::string& text);
};

/// The cipher RC4. Encrypting and decrypting are the same operation.
class RC4Crypto : public CryptoBase {
public:
    static const RC4Crypto RC4;

    std::optional<engine::Bytes> EncryptEx(const engine::Bytes& data,
                                           const std::string& password) const override;
    std::optional<engine::Bytes> DecryptEx(const engine::Bytes& data,
                                           const std::string& password) const override {
        return EncryptEx(data, password);
    }

    /// Returns the cipher's initial state for this password.
    static std::string GetKey(const std::string& password, std::int32_t stateSize);

    using CryptoBase::Decrypt;
    using CryptoBase::Encrypt;
    /// These only convert to and from Base64, and don't encrypt.
    static std::string Encrypt(const engine::Bytes& bytes);
    static engine::Bytes Decrypt(const std::string& text);

    /// Writes the code of each character in hexadecimal, with the separator behind it: "41-42-" for "AB".
    static std::string ConvertStringToHex(const std::string& sourceText, const std::string& separator = {});
    static std::string ConvertHexToString(const std::string& hexText, const std::string& separator = {});
};

/// The cipher triple DES. Its key is the MD5 of the key that the caller passes.
class StringEncrypt {
public:
    static std::string Encrypt(const std::string& original, const std::string& key);
    static std::string Decrypt(const std::string& encrypted, const std::string& key);
    static engine::Bytes Encrypt(const engine::Bytes& original, const engine::Bytes& key);
    static engine::Bytes Decrypt(const engine::Bytes& encrypted, const engine::Bytes& key);
    static engine::Bytes MakeMD5(const engine::Bytes& original);
};

class EncryptUtil {
public:
    /// The MD5 of the text, as 32 lower-case hexadecimal digits.
    static std::string convertToMd5(const std::string& sourceStr);
};

/// The cipher DES in ECB mode, so `iv` isn't used. Zeros fill the last block, and stay after decrypting.
class DESKey {
public:
    void setPassWord(const std::string& sKey);
    engine::Bytes Encrypt(const engine::Bytes& inputByteArray) const;
    engine::Bytes Decrypt(const engine::Bytes& inputByteArray) const;

    std::string key;
    std::string iv;
};

}  // namespace client
