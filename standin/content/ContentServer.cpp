#include "standin/content/ContentServer.h"

#include <filesystem>
#include <fstream>
#include <optional>
#include <utility>

namespace standin {
namespace {

namespace fs = std::filesystem;

std::optional<std::string> readFile(const std::string& path) {
    if (!fs::is_regular_file(path)) return {};
    std::ifstream file(path, std::ios::binary);
    std::string bytes(fs::file_size(path), '\0');
    file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    return bytes;
}

}  // namespace

ContentServer::ContentServer(std::string folder, const Publication& publication, int port,
                             std::string urlPrefix)
    : folder(std::move(folder)),
      urlPrefix(std::move(urlPrefix)),
      server(port, [this](const Request& request) { return answer(request); }) {
    publish(publication);
}

void ContentServer::publish(const Publication& publication) {
    tools::GeneratedFiles newFiles = tools::publish(folder, publication);
    const std::lock_guard lock(mutex);
    generatedFiles = std::move(newFiles);
}

Answer ContentServer::answer(const Request& request) {
    if (request.method != "GET") return {405};
    if (!request.path.starts_with(urlPrefix + "/") || request.path.find("/..") != std::string::npos)
        return {404};
    const std::string path = request.path.substr(urlPrefix.size());
    if (const auto bytes = readFile(folder + path)) return {200, *bytes};
    const std::lock_guard lock(mutex);
    if (path == tools::versionFile) return {200, generatedFiles.versionJson};
    if (path == tools::contentListFile) return {200, generatedFiles.contentList};
    if (path == tools::updateControlFile) return {200, R"({"ShowVersion":0,"CheckAllow":1})"};
    return {404};
}

}  // namespace standin
