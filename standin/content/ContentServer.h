#pragma once

#include "standin/content/WebServer.h"
#include "tools/publish/Publication.h"

#include <mutex>
#include <string>

namespace standin {

using tools::Publication;

/// Serves a folder as the content server does: its files, the list of them, the version file and the switch
/// of the update. In the folder, "/a/b.txt" is what clients know as "/a/b.txt". "/_app/" and "/Tolk/" are
/// served but not listed. A file of the folder takes the place of a made one of its name. Any thread may
/// call.
class ContentServer {
public:
    explicit ContentServer(std::string folder, const Publication& publication = {}, int port = 0,
                           std::string root = "/qzResources");

    /// The list is made of what the folder holds now.
    void publish(const Publication& publication);

    WebServer& web() { return server; }
    /// The path under which clients ask for a file.
    std::string path(const std::string& file) const { return root + file; }

private:
    Answer answer(const Request& request);

    const std::string folder;
    const std::string root;
    std::mutex mutex;  // guards the two texts
    tools::PublicFiles files;
    WebServer server;  // last: it asks for the others
};

}  // namespace standin
