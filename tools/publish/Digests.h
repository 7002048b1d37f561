#pragma once

#include <openssl/evp.h>

#include <string>
#include <string_view>

namespace tools {

/// The digest of these bytes as hexadecimal digits, with lower-case letters.
inline std::string hexDigest(const EVP_MD* algorithm, std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &length, algorithm, nullptr);
    std::string text;
    for (unsigned int i = 0; i < length; ++i)
        for (const int digit : {digest[i] >> 4, digest[i] & 15}) text += "0123456789abcdef"[digit];
    return text;
}

}  // namespace tools
