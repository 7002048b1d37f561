#pragma once

#include "engine/core/Value.h"

#include <string>

namespace client {

/// RSA encryption and signatures. Keys are XML, digests are MD5, and texts are encrypted as UTF-16LE. Bytes
/// that are passed as a text are in Base64. If a function fails, it throws.
class RSAClass {
public:
    static void RSAKey(std::string& xmlKeys, std::string& xmlPublicKey);

    static std::string RSAEncrypt(const std::string& plaintext, const std::string& xmlPublicKey);
    static std::string RSAEncrypt(const engine::Bytes& plainBytes, const std::string& xmlPublicKey);
    static std::string RSADecrypt(const std::string& encryptedText, const std::string& xmlPrivateKey);
    static std::string RSADecrypt(const engine::Bytes& encryptedBytes, const std::string& xmlPrivateKey);

    /// The digest of a text, which is first converted to GB2312.
    static bool GetHash(const std::string& text, engine::Bytes& digest);
    static bool GetHash(const std::string& text, std::string& digestInBase64);
    static bool GetFileHash(const std::string& path, engine::Bytes& digest);
    static bool GetFileHash(const std::string& path, std::string& digestInBase64);

    static bool SignatureFormatter(const std::string& xmlPrivateKey, const engine::Bytes& digest,
                                   engine::Bytes& signature);
    static bool SignatureFormatter(const std::string& xmlPrivateKey, const engine::Bytes& digest,
                                   std::string& signatureInBase64);
    static bool SignatureFormatter(const std::string& xmlPrivateKey, const std::string& digestInBase64,
                                   engine::Bytes& signature);
    static bool SignatureFormatter(const std::string& xmlPrivateKey, const std::string& digestInBase64,
                                   std::string& signatureInBase64);

    /// True if the signature fits the digest.
    static bool SignatureDeformatter(const std::string& xmlPublicKey, const engine::Bytes& digest,
                                     const engine::Bytes& signature);
    static bool SignatureDeformatter(const std::string& xmlPublicKey, const std::string& digestInBase64,
                                     const engine::Bytes& signature);
    static bool SignatureDeformatter(const std::string& xmlPublicKey, const engine::Bytes& digest,
                                     const std::string& signatureInBase64);
    static bool SignatureDeformatter(const std::string& xmlPublicKey, const std::string& digestInBase64,
                                     const std::string& signatureInBase64);
};

}  // namespace client
