#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

struct evp_pkey_st;

namespace tools {

/// The publisher's secret Ed25519 key. It signs the files that bring code to the players, see
/// client/core/SignedFile.h.
class SigningKey {
public:
    SigningKey();  ///< a new one
    /// A private key as OpenSSL writes it, "-----BEGIN PRIVATE KEY-----". Throws a std::runtime_error for any
    /// other file.
    explicit SigningKey(const std::string& file);

    /// The setting "codePatchKey".
    std::string publicHalf() const;
    /// The signature of this file for this version, as the version file has it.
    std::string sign(std::string_view kind, std::int64_t version, std::string_view file) const;

private:
    std::shared_ptr<evp_pkey_st> key;
};

}  // namespace tools
