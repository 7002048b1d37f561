#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// The kind of device that this process acts as. It is chosen at the start and not by the compiler, so that a
/// desktop can run the code for phones, too.
enum class Platform { windowsPlayer, windowsEditor, android, iphone, macosPlayer, macosEditor, other };

/// main() sets the platform before the game starts. The default is windowsPlayer. Any thread may read it.
Platform platform();
void platform(Platform kind);

bool isPhone(Platform kind = platform());
bool isWindows(Platform kind = platform());
bool isApple(Platform kind = platform());

/// The platform's name on the command line and in the log, like "android" or "windows-editor".
std::string_view platformName(Platform kind = platform());
std::optional<Platform> platformFromName(std::string_view name);
/// All names, "windows, windows-editor, android…", for the error message about an unknown name.
std::string platformNames();

}  // namespace engine
