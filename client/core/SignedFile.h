#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// A published file that brings code: "res", the list of the content, which has the digests of the scripts;
/// "dll", the code patch; or "app", the application package. An attacker in the network could answer in place
/// of the content server. Therefore the publisher signs these files, and the version file has the signature
/// beside the version:
///
///     {"res": 41, "resSign": "3q2+7wAB...==", "dll": 6, "dllSign": "...", "app": 3, "appSign": "..."}
///
/// Each channel has a package of its own; their signatures stand in "appSign" with blanks between them.
///
/// The setting "codePatchKey" is the public half of the publisher's Ed25519 key; while it is empty, no file
/// is genuine. These commands make the key, then a signature:
///
///     openssl genpkey -algorithm ed25519 -out secret.pem
///     openssl pkey -in secret.pem -pubout       # the setting is the line between the first and the last
///     printf 'dll 6 %s' $(sha256sum < FILE | cut -c -64) > signed.txt
///     openssl pkeyutl -sign -inkey secret.pem -rawin -in signed.txt | base64 -w 0
///
/// `pack publish FOLDER secret.pem` does it for a folder of content: it writes the list and the version file,
/// which keeps the versions "dll" and "app" that it had.
struct SignedFile {
    std::string_view kind;  ///< "res", "dll" or "app"
    std::int64_t version;
    std::string_view signature;  ///< empty when none was published

    /// Whether the publisher made exactly this file for exactly this version. Takes the file's raw SHA-256,
    /// so that a large one can be read in pieces. Any thread.
    bool isGenuine(std::string_view sha256) const;
};

}  // namespace client
