#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// A published file that brings code to the client: "res", the list of the content, which has the digests of
/// the scripts; "dll", the code patch; or "app", the application package. An attacker in the network could
/// answer in place of the content server. Therefore the publisher signs these files, and the version file has
/// the signature beside the version:
///
///     {"res": 41, "resSign": "3q2+7wAB...==", "dll": 6, "dllSign": "...", "app": 3, "appSign": "..."}
///
/// Each distribution channel has its own application package. "appSign" contains the signatures of all these
/// packages, with blanks between them.
///
/// The setting "codePatchKey" is the public half of the publisher's Ed25519 key. While it is empty, all
/// signatures count as wrong. These commands make the key, then a signature:
///
///     openssl genpkey -algorithm ed25519 -out secret.pem
///     openssl pkey -in secret.pem -pubout       # the setting is the line between the first and the last
///     printf 'dll 6 %s' $(sha256sum < FILE | cut -c -64) > signed.txt
///     openssl pkeyutl -sign -inkey secret.pem -rawin -in signed.txt | base64 -w 0
///
/// `pack publish FOLDER secret.pem` signs a folder of content: it writes the list and the version file, but
/// keeps the versions "dll" and "app" that are already in the version file.
struct SignedFile {
    std::string_view kind;  ///< "res", "dll" or "app"
    std::int64_t version;
    std::string_view signature;  ///< empty if the file was published without a signature

    /// True if the publisher has signed exactly this file for this version. `sha256` is the digest of the
    /// file as raw bytes, so that the caller can read a large file in pieces. Any thread may call this.
    bool hasValidSignature(std::string_view sha256) const;
};

}  // namespace client
