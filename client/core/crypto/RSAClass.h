#pragma once

#include "engine/core/Value.h"

#include <string>

namespace client {

/// RSA encryption and signatures. Keys are XML, digests are MD5, and texts are encrypted as UTF-16LE. Bytes
/// that are passed as a text are in Base64. If a function fails, it throws.
class RSAClass {
public:
    static void RSAKey(std::string& xmlKeys, std::string& xmlPublicKey);

    static std::string RSAEncrypt(const std::string& encryptString, const std::string& xmlPublicKey);
    static std::string RSAEncrypt(const engine::Bytes& EncryptString, const std::string& xmlPublicKey);
    static std::string RSADecrypt(const std::string& decryptString, const std::string& xmlPrivateKey);
    static std::string RSADecrypt(const engine::Bytes& DecryptString, const std::string& xmlPrivateKey);

    /// The digest of a text, which is first converted to GB2312.
    static bool GetHash(const std::string& strSource, engine::Bytes& HashData);
    static bool GetHash(const std::string& strSource, std::string& strHashData);
    static bool GetFileHash(const std::string& path, engine::Bytes& HashData);
    static bool GetFileHash(const std::string& path, std::string& strHashData);

    static bool SignatureFormatter(const std::string& strKeyPrivate, const engine::Bytes& HashbyteSignature,
                                   engine::Bytes& EncryptedSignatureData);
    static bool SignatureFormatter(const std::string& strKeyPrivate, const engine::Bytes& HashbyteSignature,
                                   std::string& strEncryptedSignatureData);
    static bool SignatureFormatter(const std::string& strKeyPrivate, const std::string& strHashbyteSignature,
                                   engine::Bytes& EncryptedSignatureData);
    static bool SignatureFormatter(const std::string& strKeyPrivate, const std::string& strHashbyteSignature,
                                   std::string& strEncryptedSignatureData);

    /// True if the signature fits the digest.
    static bool SignatureDeformatter(const std::string& strKeyPublic,
                                     const engine::Bytes& HashbyteDeformatter,
                                     const engine::Bytes& DeformatterData);
    static bool SignatureDeformatter(const std::string& strKeyPublic, const std::string& digestInBase64,
                                     const engine::Bytes& DeformatterData);
    static bool SignatureDeformatter(const std::string& strKeyPublic,
                                     const engine::Bytes& HashbyteDeformatter,
                                     const std::string& signatureInBase64);
    static bool SignatureDeformatter(const std::string& strKeyPublic, const std::string& digestInBase64,
                                     const std::string& signatureInBase64);
};

}  // namespace client
