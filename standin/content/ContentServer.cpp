#include "standin/content/ContentServer.h"

#include <openssl/evp.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <optional>

namespace standin {
namespace {

namespace fs = std::filesystem;

std::optional<std::string> read(const std::string& path) {
    if (!fs::is_regular_file(path)) return {};
    std::ifstream file(path, std::ios::binary);
    std::string bytes(fs::file_size(path), '\0');
    file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    return bytes;
}

std::string md5(const std::string& bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &length, EVP_md5(), nullptr);
    std::string text;
    for (unsigned int i = 0; i < length; ++i)
        for (const int digit : {digest[i] >> 4, digest[i] & 15}) text += "0123456789abcdef"[digit];
    return text;
}

constexpr const char* versionFile = "/version_android.txt";
constexpr const char* listFile = "/all_android.data";
constexpr const char* switchFile = "/update_control.txt";

bool isListed(const std::string& path) {
    return !path.starts_with("/_app/") && !path.starts_with("/Tolk/") && path != versionFile &&
           path != listFile && path != switchFile;
}

}  // namespace

ContentServer::ContentServer(std::string folder, const Publication& publication, int port, std::string root)
    : folder(std::move(folder)),
      root(std::move(root)),
      server(port, [this](const Request& request) { return answer(request); }) {
    publish(publication);
}

void ContentServer::publish(const Publication& publication) {
    std::vector<std::string> paths;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file()) paths.push_back(entry.path().string().substr(folder.size()));
    std::ranges::sort(paths);

    std::string newList;
    for (std::size_t i = 0; i < paths.size(); ++i) {
        if (!isListed(paths[i])) continue;
        const std::string bytes = read(folder + paths[i]).value_or("");
        const bool isMandatory = std::ranges::any_of(
            publication.mandatory, [&](const std::string& start) { return paths[i].starts_with(start); });
        newList += paths[i] + "," + md5(bytes) + "," + std::to_string(bytes.size()) + "," +
                   (isMandatory ? "2," : "1,") + std::to_string(std::min<std::size_t>(i, 32767)) + "\n";
    }
    const std::string newVersions = "{\"res\":" + std::to_string(publication.res) +
                                    ",\"app\":" + std::to_string(publication.app) +
                                    ",\"dll\":" + std::to_string(publication.dll) +
                                    (publication.settings.empty() ? "" : "," + publication.settings) + "}";
    const std::lock_guard lock(mutex);
    list = newList;
    versions = newVersions;
}

Answer ContentServer::answer(const Request& request) {
    if (request.method != "GET") return {405};
    if (!request.path.starts_with(root + "/") || request.path.find("/..") != std::string::npos) return {404};
    const std::string path = request.path.substr(root.size());
    if (const auto bytes = read(folder + path)) return {200, *bytes};
    const std::lock_guard lock(mutex);
    if (path == versionFile) return {200, versions};
    if (path == listFile) return {200, list};
    if (path == switchFile) return {200, R"({"ShowVersion":0,"CheckAllow":1})"};
    return {404};
}

}  // namespace standin
