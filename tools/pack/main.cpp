#include "engine/EngineClasses.h"
#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/image/Image.h"
#include "tools/pack/Packing.h"
#include "tools/publish/Publication.h"
#include "tools/publish/SigningKey.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <iterator>
#include <string_view>

// Converts folders of texts and media into the files that the client reads.

namespace {

using Path = const std::string&;

constexpr struct {
    std::string_view name;
    void (*run)(Path folder, Path output);
} commands[]{
    {"bundle", [](Path folder, Path file) { engine::files::write(file, tools::makeBundle(folder)); }},
    {"package", tools::writePackage},
    {"list", [](Path folder, Path file) { engine::files::write(file, tools::makeFileList(folder)); }},
    {"scripts",
     [](Path folder, Path output) {
         const tools::ScriptPack pack = tools::makeScriptPack(folder);
         engine::files::write(output + "/casual.gl", pack.scripts);
         engine::files::write(output + "/casualDes.gl", pack.index);
     }},
    {"photograph",
     [](Path picture, Path file) {
         const auto image = engine::Image::decode(engine::files::read(picture));
         engine::files::write(file, tools::makeJpeg(image));
     }},
    {"tables", [](Path folder, Path output) { tools::convertTables(folder, output); }},
    {"publish",
     [](Path folder, Path keyFile) {
         if (engine::files::fullPath(keyFile).starts_with(engine::files::fullPath(folder) + "/"))
             throw engine::ArgumentError("{} is a private key, but lies in the folder to publish", keyFile);
         // If there is a version file already, its other members are kept.
         const std::string versionFilePath = folder + tools::versionFile;
         engine::Json versions = engine::files::exists(versionFilePath)
                                     ? engine::Json::read(engine::files::readText(versionFilePath))
                                     : engine::Json(engine::Json::Members());
         const tools::SigningKey signingKey(keyFile);
         const tools::GeneratedFiles generatedFiles = tools::publish(
             folder, {.res = std::max<std::int64_t>(std::time(nullptr), versions["res"].toInt64() + 1),
                      .app = versions["app"].toInt64(),
                      .dll = versions["dll"].toInt64(),
                      .signingKey = &signingKey});
         const engine::Json newVersions = engine::Json::read(generatedFiles.versionJson);
         for (const auto& [name, value] : newVersions.members()) versions.set(name, value);
         engine::files::write(folder + tools::contentListFile, generatedFiles.contentList);
         engine::files::write(versionFilePath, versions.write());
     }},
};

}  // namespace

int main(int count, char** arguments) {
    const auto* const command = std::ranges::find(commands, count == 4 ? arguments[1] : "",
                                                  [](const auto& candidate) { return candidate.name; });
    if (command == std::end(commands)) {
        std::fputs(
            "usage: pack bundle FOLDER FILE        packs the assets in FOLDER as a bundle\n"
            "       pack package FOLDER FILE       packs FOLDER as an application package\n"
            "       pack list FOLDER FILE          lists the files in FOLDER, for an application package\n"
            "       pack scripts FOLDER OUTPUT     packs the scripts in FOLDER into the folder OUTPUT\n"
            "       pack photograph PICTURE FILE   converts a picture to a JPEG file\n"
            "       pack tables FOLDER OUTPUT      converts the tables that the client itself reads\n"
            "       pack publish FOLDER KEY        lists and signs what a content server has in FOLDER;\n"
            "                                      the file KEY has the private key\n",
            stderr);
        return 2;
    }
    try {
        engine::registerEngineClasses();
        command->run(arguments[2], arguments[3]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "pack: %s\n", error.what());
        return 1;
    }
}
