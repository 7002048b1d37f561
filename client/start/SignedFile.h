#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// A published file that brings code: the code patch, "dll" in the version file, or the application package,
/// "app". The content server speaks plain HTTP, so anybody on the way can answer in its place. Therefore the
/// publisher signs such a file, and the version file carries the signature beside the version:
///
///     {"dll": 6, "dllSign": "3q2+7wAB...==", "app": 3, "appSign": "..."}
///
/// The setting "codePatchKey" is the public half of the publisher's Ed25519 key; while it is empty, no file
/// is genuine. This makes the key, then a signature:
///
///     openssl genpkey -algorithm ed25519 -out secret.pem
///     openssl pkey -in secret.pem -pubout       # the setting is the line between the first and the last
///     printf 'dll 6 %s' $(sha256sum < FILE | cut -c -64) > signed.txt
///     openssl pkeyutl -sign -inkey secret.pem -rawin -in signed.txt | base64 -w 0
struct SignedFile {
    std::string_view kind;  ///< "dll" or "app"
    std::int64_t version;
    std::string_view signature;  ///< empty when none was published

    /// Whether the publisher made exactly this file for exactly this version. Takes the file's raw SHA-256,
    /// so that a large one can be read in pieces. Any thread.
    bool isGenuine(std::string_view sha256) const;
};

}  // namespace client
