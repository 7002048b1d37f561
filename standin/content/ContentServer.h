#pragma once

#include "standin/content/WebServer.h"
#include "tools/publish/Publication.h"

#include <mutex>
#include <string>

namespace standin {

using tools::Publication;

/// A stand-in for the content server. It serves the files of a folder, the list of these files, the version
/// file, and the file that switches updates on. tools::publish() makes the list and the version file. If the
/// folder has its own, the server sends that one. Any thread may call.
class ContentServer {
public:
    explicit ContentServer(std::string folder, const Publication& publication = {}, int port = 0,
                           std::string urlPrefix = "/qzResources");

    /// Makes the list and the version file again, from the files that the folder has now.
    void publish(const Publication& publication);

    WebServer& webServer() { return server; }
    /// The path with which clients request a file.
    std::string path(const std::string& file) const { return urlPrefix + file; }

private:
    Answer answer(const Request& request);

    const std::string folder;
    const std::string urlPrefix;
    std::mutex mutex;  // guards `generatedFiles`
    tools::GeneratedFiles generatedFiles;
    WebServer server;  // last, so that its threads end before the other members are destroyed
};

}  // namespace standin
