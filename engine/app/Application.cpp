#include "engine/app/Application.h"

#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

#include <SDL.h>

#include <algorithm>

namespace engine {
namespace {

/// True for web pages, and for addresses that open another application, like "market://details?id=1" and
/// "tel:110". False for addresses that could open files or folders of this device, like "help:/etc/passwd",
/// "trash:///" and "shell:startup": they contain no host, phone number or mail address.
bool opensPageOrApplication(const std::string& address) {
    static constexpr std::string_view contactSchemes[]{"mailto", "sms", "tel"};
    // Addresses that begin with these words are refused even if they name a host, because they open files or
    // run code.
    static constexpr std::string_view refusedSchemes[]{
        "admin", "archive",  "content", "data", "file",     "intent",     "javascript",
        "nfs",   "resource", "sftp",    "smb",  "vbscript", "view-source"};
    const std::string lowerAddress = text::toLowerCase(address);
    const std::string scheme = lowerAddress.substr(0, lowerAddress.find(':'));
    const std::string_view afterScheme = std::string_view(lowerAddress).substr(scheme.size());
    const auto schemeIsIn = [&](const auto& list) {
        return std::ranges::find(list, scheme) != std::end(list);
    };
    const auto isPrintable = [](unsigned char character) { return character > ' ' && character != 127; };
    const auto isSchemeCharacter = [](char character) {
        return (character >= 'a' && character <= 'z') || (character >= '0' && character <= '9') ||
               character == '+' || character == '-' || character == '.';
    };
    const bool hasHost = afterScheme.starts_with("://") && afterScheme.size() > 3 && afterScheme[3] != '/';
    if (!std::ranges::all_of(lowerAddress, isPrintable) ||
        !(hasHost || (schemeIsIn(contactSchemes) && afterScheme.size() > 1)))
        return false;
    if (scheme == "http" || scheme == "https") return true;
    constexpr std::size_t minSchemeLength = 2;  // in "c:", a single letter means a disk
    return scheme.size() >= minSchemeLength && scheme[0] >= 'a' &&
           std::ranges::all_of(scheme, isSchemeCharacter) &&
           // A browser may open the file in an address like "browser://file:///x".
           !schemeIsIn(refusedSchemes) && afterScheme.find("file:") == afterScheme.npos;
}

}  // namespace

Application& Application::getInstance() {
    static Application& instance = *new Application;
    return instance;
}

void Application::dataPath(const std::string& path) {
    dataFolder = files::fullPath(path);
}

std::string Application::packagedAssetsPath() const {
    if (!packagedAssetsFolder.empty()) return packagedAssetsFolder;
    if (platform() == Platform::android) return "jar:file://" + dataFolder + "!/assets";
    return dataFolder + (platform() == Platform::iphone ? "/Raw" : "/StreamingAssets");
}

void Application::packagedAssetsPath(const std::string& path) {
    packagedAssetsFolder = files::fullPath(path);
}

void Application::persistentDataPath(const std::string& path) {
    persistentDataFolder = files::fullPath(path);
    files::makeFolder(persistentDataFolder);
}

void Application::openUrl(const std::string& address) {
    if (!opensPageOrApplication(address)) {
        log::warn("it leads to no page and no other application, so it isn't opened: {}", address);
        return;
    }
    // SDL opens the address without a shell, so the address can't run shell commands.
    if (SDL_OpenURL(address.c_str()) != 0) log::warn("nobody opens {}: {}", address, SDL_GetError());
}

void Application::openFileWithSystem(const std::string& path) {
    log::info("the system would now open {}", path);
}

}  // namespace engine
