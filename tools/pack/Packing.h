#pragma once

#include "engine/core/Zip.h"

#include <string>
#include <vector>

namespace engine {
class Image;
}

namespace tools {

/// All files in a folder and below it, named by their paths in it.
std::vector<engine::ZipInput> allIn(const std::string& folder);

/// A bundle of all files in a folder and below it, named by their paths in it. Their endings tell the kinds.
/// They come in the order of their names, but first those that "order.txt" lists, a line each, since the
/// first asset is the one that a bundle is built around.
std::string makeBundle(const std::string& folder);

/// Writes the folder as it is into one zip archive, which is what an Android package is to the client.
void writePackage(const std::string& folder, const std::string& file);

/// A list of all files in a folder and below it, as the client reads it: a line each with the path from the
/// folder on, the MD5, the size, and two numbers that only matter in the content server's list.
std::string makeFileList(const std::string& folder);

/// Scripts as the client reads them: one gzip member each, and an index with their places.
struct ScriptPack {
    std::string scripts;
    std::string index;
};
/// All "*.lua" files in a folder and below it, known by their names alone, so no two may be called the same.
/// A compiled protobuf schema, "*.pb", becomes a script that returns its bytes.
ScriptPack makeScriptPack(const std::string& folder);

/// For pictures without transparency; much smaller than a PNG file.
std::string makeJpeg(const engine::Image& image);

/// Writes each "lang.txt" in a folder as the table "lang.byte" into the other one.
/// client/config/tables/ConfigTable.h tells the text forms.
void makeTables(const std::string& folder, const std::string& output);

}  // namespace tools
