#pragma once

#include "engine/core/Zip.h"

#include <string>
#include <vector>

namespace engine {
class Image;
}

namespace tools {

/// Reads all files in a folder and its subfolders. Their names are their paths in the folder.
std::vector<engine::ContentToZip> readFolder(const std::string& folder);

/// Makes a bundle of all files in a folder and its subfolders. The assets' names are their paths in the
/// folder, and the files' endings determine their kinds. Assets are sorted by name, with a folder's own files
/// before those in its subfolders. Those that the file "order.txt" lists, one in each line, come first. Many
/// callers use only the first asset of a bundle.
std::string makeBundle(const std::string& folder);

/// Writes all files of a folder into a zip archive, which the client can read like an Android package.
void writePackage(const std::string& folder, const std::string& file);

/// Makes the list of all files in a folder and its subfolders that the client reads from its application
/// package. Each line has the path in the folder, the MD5 digest, the size, and two numbers that only matter
/// in the list of the content server.
std::string makeFileList(const std::string& folder);

/// Packed scripts, as the client reads them. Each script is one gzip member, and the index has their
/// positions.
struct ScriptPack {
    std::string scripts;
    std::string index;
};
/// Packs all "*.lua" files in a folder and its subfolders. Scripts are found by their names without the
/// folder, so no two of them may have the same name. A compiled protobuf schema, "*.pb", becomes a script
/// that returns its bytes.
ScriptPack makeScriptPack(const std::string& folder);

/// Encodes a picture without transparency as a JPEG file, which is much smaller than a PNG file.
std::string makeJpeg(const engine::Image& image);

/// Converts each table in a folder, like "lang.txt", and writes it into the folder `output` as "lang.byte".
/// client/config/tables/ConfigTable.h explains the texts.
void convertTables(const std::string& folder, const std::string& output);

}  // namespace tools
