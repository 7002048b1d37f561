#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// An RSA key for PKCS#1 v1.5, read from and written as an XML text with the elements Modulus, Exponent and,
/// for a private key, P, Q, DP, DQ, InverseQ and D, each in Base64.
/// Everything here throws FormatError when the key or the bytes can't be used.
class RsaKey {
public:
    static RsaKey generate();
    explicit RsaKey(std::string_view xml);

    std::string publicXml() const;
    std::string privateXml() const;

    /// The bytes must be at least 11 fewer than the key has: with 2048 bits at most 245.
    std::string encrypt(std::string_view bytes) const;
    std::string decrypt(std::string_view bytes) const;

    /// For an MD5 digest of 16 bytes.
    std::string sign(std::string_view md5Digest) const;
    bool verify(std::string_view md5Digest, std::string_view signature) const;

private:
    struct Key;
    explicit RsaKey(std::shared_ptr<const Key> key);
    std::shared_ptr<const Key> key;
};

}  // namespace engine
