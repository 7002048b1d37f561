#include "client/CommandLine.h"

#include "engine/core/Error.h"

#include <cstdio>
#include <string_view>

namespace client {
namespace {

using engine::ArgumentError;

constexpr const char* usage =
    "usage: client --settings FILE [OPTION...]\n"
    "  --settings FILE   the hosts, keys and accounts of your servers, like sample/settings.json\n"
    "  --platform NAME   the kind of device that the client acts as, by default windows\n"
    "  --package PATH    the files that come with the application; on android the application package\n"
    "  --data DIR        the folder in which the client writes, by default data\n"
    "  --size 1280x720   the size of the window, in pixels\n"
    "  --headless        runs without a screen\n"
    "  --play FILE       a recording that plays the game in place of a person\n"
    "  --toolkit FILE    shows the engine's widgets instead of the game, with the pictures of this bundle\n"
    "docs/running.md explains them.";

engine::Platform readPlatform(const std::string& name) {
    if (const auto platform = engine::platformFromName(name)) return *platform;
    throw ArgumentError("--platform {}: choose one of {}", name, engine::platformNames());
}

void readWindowSize(const std::string& size, CommandLine& options) {
    char trailingCharacter = 0;
    if (std::sscanf(size.c_str(), "%5dx%5d%c", &options.width, &options.height, &trailingCharacter) != 2 ||
        options.width <= 0 || options.height <= 0)
        throw ArgumentError("--size {}: write the width and height like 1280x720", size);
}

}  // namespace

CommandLine CommandLine::read(std::span<const char* const> arguments) {
    CommandLine options;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view name = arguments[i];
        if (name == "--headless") {
            options.isHeadless = true;
            continue;
        }
        const std::string value = i + 1 < arguments.size() ? arguments[++i] : "";
        if (name == "--platform")
            options.platform = readPlatform(value);
        else if (name == "--size")
            readWindowSize(value, options);
        else if (name == "--settings")
            options.settingsFile = value;
        else if (name == "--package")
            options.packagePath = value;
        else if (name == "--data")
            options.dataFolder = value;
        else if (name == "--play")
            options.recordingFile = value;
        else if (name == "--toolkit")
            options.toolkitBundle = value;
        else
            throw ArgumentError("there is no option {}\n{}", name, usage);
        if (value.empty()) throw ArgumentError("{} needs a value", name);
    }
    if (options.settingsFile.empty()) throw ArgumentError("--settings is missing\n{}", usage);
    // This path is so deep because on Windows the resource folder lies two levels above the package.
    if (options.packagePath.empty()) options.packagePath = options.dataFolder + "/game/client/package";
    return options;
}

}  // namespace client
