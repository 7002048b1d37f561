#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// What kind of device this process plays. Chosen when it starts, never by the compiler, so that a desktop
/// walks the phone's roads, too.
enum class Platform { windowsPlayer, windowsEditor, android, iphone, macosPlayer, macosEditor, other };

/// Any thread may ask. main() sets it before anything else runs; unset it is the Windows player.
Platform platform();
void platform(Platform kind);

bool isPhone(Platform kind = platform());
bool isWindows(Platform kind = platform());  ///< player and editor
bool isApple(Platform kind = platform());    ///< iPhone, macOS player and editor

/// As the command line and the log call it: "android", "windows-editor".
std::string_view platformName(Platform kind = platform());
std::optional<Platform> platformNamed(std::string_view name);
/// "windows, windows-editor, android…", for those who have to choose.
std::string platformNames();

}  // namespace engine
