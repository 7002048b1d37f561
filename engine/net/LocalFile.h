#pragma once

#include <string>

namespace engine {

/// The whole file behind an address that needs no server: file:// with a full path, a plain path, or a member
/// of a zip archive, jar:file://PACKAGE!/MEMBER. Any thread may call. Throws if there is no such file.
std::string readLocalFile(const std::string& address);

}  // namespace engine
