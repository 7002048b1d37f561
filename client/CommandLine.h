#pragma once

#include "engine/app/Platform.h"

#include <span>
#include <string>

namespace client {

/// How the client was started. The README explains it.
struct CommandLine {
    engine::Platform platform = engine::Platform::windowsPlayer;
    std::string settings;
    std::string package;
    std::string data = "data";
    int width = 1280;
    int height = 720;
    bool isHeadless = false;
    std::string play;
    std::string gallery;  ///< in place of the game, see Gallery.h

    /// The arguments come without the program's name. Throws an ArgumentError that explains the mistake.
    static CommandLine read(std::span<const char* const> arguments);
};

}  // namespace client
