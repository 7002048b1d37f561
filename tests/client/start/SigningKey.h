#pragma once

#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"

#include <fmt/core.h>
#include <openssl/evp.h>
#include <openssl/x509.h>

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace client {

/// What the publisher keeps to himself: signs files that bring code.
class SigningKey {
public:
    /// The setting "codePatchKey".
    std::string publicHalf() const {
        unsigned char* bytes = nullptr;
        const int length = i2d_PUBKEY(key.get(), &bytes);
        const std::string text =
            engine::toBase64({reinterpret_cast<char*>(bytes), static_cast<std::size_t>(length)});
        OPENSSL_free(bytes);
        return text;
    }

    std::string sign(std::string_view kind, std::int64_t version, std::string_view file) const {
        const std::string text = fmt::format("{} {} {}", kind, version, engine::toHex(engine::sha256(file)));
        std::string signature(64, 0);
        std::size_t length = signature.size();
        const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> signing(EVP_MD_CTX_new(),
                                                                              &EVP_MD_CTX_free);
        EVP_DigestSignInit(signing.get(), nullptr, nullptr, nullptr, key.get());
        EVP_DigestSign(signing.get(), reinterpret_cast<unsigned char*>(signature.data()), &length,
                       reinterpret_cast<const unsigned char*>(text.data()), text.size());
        return engine::toBase64(signature);
    }

private:
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key{EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"),
                                                            &EVP_PKEY_free};
};

}  // namespace client
