#include "tools/publish/SigningKey.h"

#include "tools/publish/Digests.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509.h>

#include <cstdio>
#include <stdexcept>

namespace tools {
namespace {

const unsigned char* toUnsignedBytes(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.data());
}

std::string toBase64(std::string_view bytes) {
    // EVP_EncodeBlock() writes one byte more, a zero at the end.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), toUnsignedBytes(bytes),
                    static_cast<int>(bytes.size()));
    text.pop_back();
    return text;
}

}  // namespace

SigningKey::SigningKey() : key(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"), &EVP_PKEY_free) {}

SigningKey::SigningKey(const std::string& file) {
    if (std::FILE* const pem = std::fopen(file.c_str(), "r")) {
        key.reset(PEM_read_PrivateKey(pem, nullptr, nullptr, nullptr), &EVP_PKEY_free);
        std::fclose(pem);
    }
    if (!key || EVP_PKEY_get_id(key.get()) != EVP_PKEY_ED25519)
        throw std::runtime_error(file + " is no private Ed25519 key");
}

std::string SigningKey::publicKey() const {
    unsigned char* bytes = nullptr;
    const int length = i2d_PUBKEY(key.get(), &bytes);
    const std::string text =
        toBase64({reinterpret_cast<const char*>(bytes), static_cast<std::size_t>(length)});
    OPENSSL_free(bytes);
    return text;
}

std::string SigningKey::sign(std::string_view kind, std::int64_t version, std::string_view fileBytes) const {
    const std::string text =
        std::string(kind) + " " + std::to_string(version) + " " + hexDigest(EVP_sha256(), fileBytes);
    std::string signature(64, '\0');
    std::size_t length = signature.size();
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> digestContext(EVP_MD_CTX_new(),
                                                                                &EVP_MD_CTX_free);
    if (EVP_DigestSignInit(digestContext.get(), nullptr, nullptr, nullptr, key.get()) != 1 ||
        EVP_DigestSign(digestContext.get(), reinterpret_cast<unsigned char*>(signature.data()), &length,
                       toUnsignedBytes(text), text.size()) != 1)
        throw std::runtime_error("the key doesn't sign");
    return toBase64(signature);
}

}  // namespace tools
