#pragma once

#include <string>

namespace engine {

/// Reads a file from an address that needs no server: file:// with a full path, a plain path, or a member of
/// a zip archive, jar:file://PACKAGE!/MEMBER. Any thread may call this. Throws if there is no such file.
std::string readLocalFile(const std::string& address);

}  // namespace engine
