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
    SigningKey();  ///< makes a new key
    /// Reads a private key as OpenSSL writes it, "-----BEGIN PRIVATE KEY-----". Throws a std::runtime_error
    /// for any other file.
    explicit SigningKey(const std::string& file);

    /// The public key, as the client's setting "codePatchKey" needs it.
    std::string publicKey() const;
    /// Signs this version of a file. Returns the signature in the form that the version file needs.
    std::string sign(std::string_view kind, std::int64_t version, std::string_view fileBytes) const;

private:
    std::shared_ptr<evp_pkey_st> key;
};

}  // namespace tools
