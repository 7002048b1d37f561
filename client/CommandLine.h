#pragma once

#include "engine/app/Platform.h"

#include <span>
#include <string>

namespace client {

/// The options on the client's command line. docs/running.md explains them.
struct CommandLine {
    engine::Platform platform = engine::Platform::windowsPlayer;
    std::string settingsFile;
    std::string packagePath;
    std::string dataFolder = "data";
    int width = 1280;
    int height = 720;
    bool isHeadless = false;
    std::string recordingFile;
    std::string toolkitBundle;  ///< file with pictures; if set, fillWidgetGallery() runs instead of the game

    /// `arguments` doesn't include the program's name. Throws an ArgumentError that explains what is wrong.
    static CommandLine read(std::span<const char* const> arguments);
};

}  // namespace client
