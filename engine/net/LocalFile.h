#pragma once

#include <string>

namespace engine {

/// The whole file behind an address that needs no server: file:// with a full path, a plain path, or a member
/// of a zip archive, jar:file://PACKAGE!/MEMBER. Any thread may call; an exception when there is none.
std::string readLocalFile(const std::string& address);

}  // namespace engine
