#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

struct evp_pkey_st;

namespace tools {

/// The Ed25519 key of whoever publishes, who keeps it to himself. It signs what brings code to the players;
/// client/core/SignedFile.h tells how.
class SigningKey {
public:
    SigningKey();  ///< a new one
    /// A private key as OpenSSL writes it, "-----BEGIN PRIVATE KEY-----". Throws a std::runtime_error for any
    /// other file.
    explicit SigningKey(const std::string& file);

    /// The setting "codePatchKey".
    std::string publicHalf() const;
    /// Of this file for this version, as the version file carries it.
    std::string sign(std::string_view kind, std::int64_t version, std::string_view file) const;

private:
    std::shared_ptr<evp_pkey_st> key;
};

}  // namespace tools
