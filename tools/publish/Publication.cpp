#include "tools/publish/Publication.h"

#include "tools/publish/Digests.h"
#include "tools/publish/SigningKey.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string_view>

namespace tools {
namespace {

namespace fs = std::filesystem;

std::string readFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::string bytes(fs::file_size(path), '\0');
    if (!file.read(bytes.data(), static_cast<std::streamsize>(bytes.size())))
        throw std::runtime_error("can't read " + path);
    return bytes;
}

bool belongsInContentList(const std::string& path) {
    return !path.starts_with("/_app/") && !path.starts_with("/Tolk/") && !path.ends_with(".web") &&
           path != versionFile && path != contentListFile && path != updateControlFile;
}

/// File names from an old archive may have another encoding than UTF-8. Phones would read them as other
/// names, and request files that don't exist.
bool isUtf8(const std::string& path) {
    const auto isSurrogate = [](char32_t character) { return character >= 0xD800 && character < 0xE000; };
    try {
        return std::ranges::none_of(fs::path(path).u32string(), isSurrogate);
    } catch (const std::runtime_error&) {
        return false;
    }
}

/// File systems allow names of 255 bytes, and while a phone stores a file, it adds an ending like
/// "_QZ.4194304-12345.new".
constexpr std::size_t maxFileNameBytes = 225;

/// Throws if a phone couldn't store a file with this path in its local folder.
void checkPath(const std::string& path) {
    if (path.size() - (path.rfind('/') + 1) > maxFileNameBytes)
        throw std::invalid_argument("no phone can keep a name of more than " +
                                    std::to_string(maxFileNameBytes) + " bytes: " + path);
    constexpr std::string_view clientFiles[]{"/update.data",    "/signed.data",    "/resVersion.txt",
                                             "/appVersion.txt", "/dllVersion.txt", "/codeVersion.txt",
                                             "/codeSign.txt",   "/unpackFile.txt"};
    const std::string topLevelName =
        path.substr(0, path.find('/', 1));  // a folder with such a name is refused, too
    if (std::ranges::count(clientFiles, topLevelName) > 0 ||
        (topLevelName.starts_with("/ms_") && topLevelName.ends_with(".apk")))
        throw std::invalid_argument("the client has a file of its own with this name: " + topLevelName);
}

std::string makeContentList(const std::string& folder, const std::vector<std::string>& paths,
                            const std::vector<std::string>& mandatoryPrefixes) {
    std::string list;
    for (std::size_t i = 0; i < paths.size(); ++i) {
        if (!belongsInContentList(paths[i])) continue;
        if (paths[i].find_first_of(",\r\n") != std::string::npos || !isUtf8(paths[i]))
            throw std::invalid_argument(
                "a file's name can't have commas, line breaks or bytes that aren't UTF-8: " + paths[i]);
        checkPath(paths[i]);
        // While a phone downloads this file, it stores its progress in files whose names have these endings.
        for (const char* ending : {"_", "_QZ"})
            if (std::ranges::binary_search(paths, paths[i] + ending))
                throw std::invalid_argument("the client uses the name " + paths[i] + ending +
                                            " while it downloads " + paths[i]);
        const std::string bytes = readFile(folder + paths[i]);
        const bool isMandatory = std::ranges::any_of(
            mandatoryPrefixes, [&](const std::string& prefix) { return paths[i].starts_with(prefix); });
        list += paths[i] + "," + hexDigest(EVP_md5(), bytes) + "," + std::to_string(bytes.size()) +
                (isMandatory ? ",2," : ",1,") + std::to_string(std::min<std::size_t>(i, 32767)) + "\n";
    }
    return list;
}

/// Signs the first file whose path begins with `pathPrefix`, or all such files. Returns the signatures as a
/// member of the version file, with blanks between them, or an empty text if there is no such file.
std::string signMatchingFiles(const std::string& folder, const std::vector<std::string>& paths,
                              const char* pathPrefix, bool signsAllMatches, const SigningKey& key,
                              const std::string& kind, std::int64_t version) {
    std::string signatures;
    for (const std::string& path : paths) {
        if (!path.starts_with(pathPrefix) || (!signsAllMatches && !signatures.empty())) continue;
        signatures += (signatures.empty() ? "" : " ") + key.sign(kind, version, readFile(folder + path));
    }
    return signatures.empty() ? "" : ",\"" + kind + "Sign\":\"" + signatures + "\"";
}

}  // namespace

GeneratedFiles publish(const std::string& folder, const Publication& publication) {
    std::vector<std::string> paths;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        // A link that leads out of the folder could publish any file of this machine, even the publisher's
        // private key.
        if (entry.is_symlink() && *fs::relative(entry, folder).begin() == "..")
            throw std::invalid_argument(entry.path().string() + " is a link that leads out of the folder");
        if (!entry.is_regular_file()) continue;
        paths.push_back("/" + entry.path().lexically_relative(folder).generic_string());
    }
    std::ranges::sort(paths);

    GeneratedFiles generatedFiles{
        .versionJson = "{\"res\":" + std::to_string(publication.res) + ",\"app\":" +
                       std::to_string(publication.app) + ",\"dll\":" + std::to_string(publication.dll),
        .contentList = makeContentList(folder, paths, publication.mandatoryPrefixes)};
    if (const SigningKey* const key = publication.signingKey)
        generatedFiles.versionJson +=
            ",\"resSign\":\"" + key->sign("res", publication.res, generatedFiles.contentList) + "\"" +
            signMatchingFiles(folder, paths, "/Tolk/", false, *key, "dll", publication.dll) +
            signMatchingFiles(folder, paths, "/_app/", true, *key, "app", publication.app);
    generatedFiles.versionJson +=
        (publication.extraVersionMembers.empty() ? "" : "," + publication.extraVersionMembers) + "}";
    return generatedFiles;
}

}  // namespace tools
