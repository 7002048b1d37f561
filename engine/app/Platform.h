#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// The kind of device that this process acts as. It is chosen at the start and not by the compiler, so that a
/// desktop can run the code for phones, too.
enum class Platform { windowsPlayer, windowsEditor, android, iphone, macosPlayer, macosEditor, other };

/// Any thread may ask. main() sets it before anything else runs; by default it is the Windows player.
Platform platform();
void platform(Platform kind);

bool isPhone(Platform kind = platform());
bool isWindows(Platform kind = platform());  ///< player and editor
bool isApple(Platform kind = platform());    ///< iPhone, macOS player and editor

/// As the command line and the log call it: "android", "windows-editor".
std::string_view platformName(Platform kind = platform());
std::optional<Platform> platformNamed(std::string_view name);
/// All names, "windows, windows-editor, android…", for the message about a wrong one.
std::string platformNames();

}  // namespace engine
