#include "engine/app/Application.h"

#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"

#include <SDL.h>

#include <algorithm>

namespace engine {
namespace {

bool isWebAddress(const std::string& address) {
    const auto startsWith = [&](std::string_view scheme) {
        return std::equal(scheme.begin(), scheme.end(), address.begin(),
                          address.begin() + std::min(address.size(), scheme.size()),
                          [](char expected, char given) { return expected == SDL_tolower(given); });
    };
    const auto isPlain = [](unsigned char character) { return character > ' ' && character != 127; };
    return (startsWith("http://") || startsWith("https://")) && std::ranges::all_of(address, isPlain);
}

}  // namespace

Application& Application::getInstance() {
    static Application& instance = *new Application;
    return instance;
}

void Application::dataPath(const std::string& path) {
    data = files::fullPath(path);
}

std::string Application::packagedAssetsPath() const {
    if (!packagedAssets.empty()) return packagedAssets;
    if (platform() == Platform::android) return "jar:file://" + data + "!/assets";
    return data + (platform() == Platform::iphone ? "/Raw" : "/StreamingAssets");
}

void Application::packagedAssetsPath(const std::string& path) {
    packagedAssets = files::fullPath(path);
}

void Application::persistentDataPath(const std::string& path) {
    persistent = files::fullPath(path);
    files::makeFolder(persistent);
}

void Application::openUrl(const std::string& address) {
    if (!isWebAddress(address)) {
        log::warn("not a web address, so it isn't opened: {}", address);
        return;
    }
    // Starts the system's own opener with the address as its one argument.
    if (SDL_OpenURL(address.c_str()) != 0) log::warn("no browser for {}: {}", address, SDL_GetError());
}

void Application::openFile(const std::string& path) {
    log::plain("the system would now open {}", path);
}

}  // namespace engine
