#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// An RSA key for PKCS#1 v1.5. It is read from and written as an XML text with the elements Modulus, Exponent
/// and, for a private key, P, Q, DP, DQ, InverseQ and D, each in Base64. All functions throw FormatError if
/// the key or the bytes can't be used.
class RsaKey {
public:
    static RsaKey generate();
    explicit RsaKey(std::string_view xml);

    std::string publicKeyXml() const;
    std::string privateKeyXml() const;

    /// `bytes` must be at least 11 bytes shorter than the key: a 2048-bit key encrypts up to 245 bytes.
    std::string encrypt(std::string_view bytes) const;
    std::string decrypt(std::string_view bytes) const;

    /// Both functions need the 16-byte MD5 digest of the signed data.
    std::string sign(std::string_view md5Digest) const;
    bool verify(std::string_view md5Digest, std::string_view signature) const;

private:
    struct Key;
    explicit RsaKey(std::shared_ptr<const Key> key);
    std::shared_ptr<const Key> key;
};

}  // namespace engine
