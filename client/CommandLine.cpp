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
    "  --gallery FILE    shows the engine's widgets instead of the game, with the pictures of this bundle\n"
    "README.md explains them under \"Starting the client\".";

engine::Platform readPlatform(const std::string& name) {
    if (const auto platform = engine::platformFromName(name)) return *platform;
    throw ArgumentError("--platform {}: choose one of {}", name, engine::platformNames());
}

void readWindowSize(const std::string& size, CommandLine& line) {
    char rest = 0;
    if (std::sscanf(size.c_str(), "%5dx%5d%c", &line.width, &line.height, &rest) != 2 || line.width <= 0 ||
        line.height <= 0)
        throw ArgumentError("--size {}: write the width and height like 1280x720", size);
}

}  // namespace

CommandLine CommandLine::read(std::span<const char* const> arguments) {
    CommandLine line;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view name = arguments[i];
        if (name == "--headless") {
            line.isHeadless = true;
            continue;
        }
        const std::string value = i + 1 < arguments.size() ? arguments[++i] : "";
        if (name == "--platform")
            line.platform = readPlatform(value);
        else if (name == "--size")
            readWindowSize(value, line);
        else if (name == "--settings")
            line.settings = value;
        else if (name == "--package")
            line.package = value;
        else if (name == "--data")
            line.data = value;
        else if (name == "--play")
            line.play = value;
        else if (name == "--gallery")
            line.gallery = value;
        else
            throw ArgumentError("there is no option {}\n{}", name, usage);
        if (value.empty()) throw ArgumentError("{} needs a value", name);
    }
    if (line.settings.empty()) throw ArgumentError("--settings is missing\n{}", usage);
    // This path is so deep because on Windows the resource folder lies two levels above the package.
    if (line.package.empty()) line.package = line.data + "/game/client/package";
    return line;
}

}  // namespace client
