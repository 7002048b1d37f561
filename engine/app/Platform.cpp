#include "engine/app/Platform.h"

#include <atomic>

namespace engine {
namespace {

struct Name {
    Platform kind;
    std::string_view name;
};

constexpr Name namedPlatforms[] = {
    {Platform::windowsPlayer, "windows"}, {Platform::windowsEditor, "windows-editor"},
    {Platform::android, "android"},       {Platform::iphone, "ios"},
    {Platform::macosPlayer, "macos"},     {Platform::macosEditor, "macos-editor"},
    {Platform::other, "other"},
};

std::atomic<Platform> currentPlatform = Platform::windowsPlayer;

}  // namespace

Platform platform() {
    return currentPlatform;
}
void platform(Platform kind) {
    currentPlatform = kind;
}

bool isPhone(Platform kind) {
    return kind == Platform::android || kind == Platform::iphone;
}
bool isWindows(Platform kind) {
    return kind == Platform::windowsPlayer || kind == Platform::windowsEditor;
}
bool isApple(Platform kind) {
    return kind == Platform::iphone || kind == Platform::macosPlayer || kind == Platform::macosEditor;
}

std::string_view platformName(Platform kind) {
    for (const Name& entry : namedPlatforms)
        if (entry.kind == kind) return entry.name;
    return "other";
}

std::optional<Platform> platformFromName(std::string_view name) {
    for (const Name& entry : namedPlatforms)
        if (entry.name == name) return entry.kind;
    return std::nullopt;
}

std::string platformNames() {
    std::string allNames;
    for (const Name& entry : namedPlatforms) allNames.append(allNames.empty() ? "" : ", ").append(entry.name);
    return allNames;
}

}  // namespace engine
