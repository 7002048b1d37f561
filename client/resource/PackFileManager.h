#pragma once

#include "engine/core/Shared.h"

#include <string>
#include <unordered_map>

namespace engine {
class Value;
}

namespace client {

class LoadRequest;

/// Finds out which archive of the package contains a resource, on desktop Windows. The packaged table
/// "/configs/gameInfo.os" lists the archives. The game never calls initPackConfig(), so no archive is known,
/// and every resource is a file of its own. Main thread only.
class PackFileManager : public engine::Permanent {
public:
    static PackFileManager& getInstance();

    /// On Windows, loads the table "gameInfo.os" and then raises the event "FILE_PACK_INIT".
    void initPackConfig();
    /// The archive that holds a resource; empty when the resource is a file of its own.
    std::string getPackFileName(const std::string& resName) const;

private:
    PackFileManager() = default;
    void onFileLoaded(LoadRequest& request, const engine::Value& param);
    void onLoadError(LoadRequest& request);

    std::unordered_map<std::string, std::string> packDic;
    bool isInitialized = false;
};

}  // namespace client
