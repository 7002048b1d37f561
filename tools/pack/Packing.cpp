#include "tools/pack/Packing.h"

#include "engine/app/Files.h"
#include "engine/assets/AssetKind.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"

#include <algorithm>

namespace tools {
namespace {

using engine::ContentToZip;
using engine::Json;

/// Collects the paths of all files in a folder and its subfolders. `prefix` is put in front of each path.
void collectFilePaths(const std::string& folder, const std::string& prefix, std::vector<std::string>& paths) {
    for (const std::string& file : engine::files::filesIn(folder))
        paths.push_back(prefix + file.substr(file.rfind('/') + 1));
    for (const std::string& subfolder : engine::files::foldersIn(folder))
        collectFilePaths(subfolder, prefix + subfolder.substr(subfolder.rfind('/') + 1) + "/", paths);
}

std::vector<std::string> filePathsIn(const std::string& folder) {
    if (!engine::files::folderExists(folder)) throw engine::FileError("there is no folder '{}'", folder);
    std::vector<std::string> paths;
    collectFilePaths(folder, "", paths);
    return paths;
}

/// Moves the files that `orderText` lists to the front, in the order of that list.
void moveToFront(const std::string& orderText, std::vector<ContentToZip>& files) {
    auto nextPosition = files.begin();
    for (const std::string_view line : engine::text::split(orderText, "\n")) {
        const std::string_view name = engine::text::trim(line);
        if (name.empty()) continue;
        const auto listedFile = std::find_if(nextPosition, files.end(),
                                             [&](const ContentToZip& file) { return file.name == name; });
        if (listedFile == files.end())
            throw engine::ArgumentError("order.txt names '{}', which isn't there", name);
        std::rotate(nextPosition, listedFile, listedFile + 1);
        ++nextPosition;
    }
}

}  // namespace

std::vector<ContentToZip> readFolder(const std::string& folder) {
    std::vector<ContentToZip> contents;
    for (const std::string& name : filePathsIn(folder))
        contents.push_back({name, engine::files::read(folder + "/" + name)});
    return contents;
}

std::string makeBundle(const std::string& folder) {
    std::vector<ContentToZip> files = readFolder(folder);
    const auto orderFile = std::find_if(files.begin(), files.end(),
                                        [](const ContentToZip& file) { return file.name == "order.txt"; });
    if (orderFile != files.end()) {
        const std::string text = orderFile->bytes;
        files.erase(orderFile);
        moveToFront(text, files);
    }

    Json assets{Json::List()};
    for (const ContentToZip& file : files) {
        const engine::AssetKind* kind = engine::AssetKind::findByFileName(file.name);
        if (!kind) throw engine::ArgumentError("'{}' has an unknown kind of asset", file.name);
        assets.add(
            Json{Json::Members()}.set("name", file.name).set("kind", kind->name).set("file", file.name));
    }
    files.insert(files.begin(), {"bundle.json", Json{Json::Members()}.set("assets", assets).write()});
    return engine::makeZip(files);
}

std::string makeFileList(const std::string& folder) {
    std::string list;
    for (const std::string& name : filePathsIn(folder)) {
        const std::string bytes = engine::files::read(folder + "/" + name);
        list += fmt::format("/{},{},{},1,0\n", name, engine::toHex(engine::md5(bytes)), bytes.size());
    }
    return list;
}

void writePackage(const std::string& folder, const std::string& file) {
    using engine::files::fullPath;
    std::vector<engine::FileToZip> filesToPack;
    for (const std::string& name : filePathsIn(folder)) {
        const std::string path = folder + "/" + name;
        // If an earlier call has written `file` into this folder, it isn't packed.
        if (fullPath(path) != fullPath(file)) filesToPack.push_back({name, path});
    }
    if (filesToPack.empty()) throw engine::ArgumentError("there is nothing in '{}'", folder);
    engine::files::makeFolder(fullPath(file + "/.."));
    engine::writeZip(file, filesToPack);
}

}  // namespace tools
