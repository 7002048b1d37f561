#pragma once

#include "engine/core/Shared.h"

#include <string>
#include <unordered_map>

namespace engine {
class Value;
}

namespace client {

class LoadRequest;

/// On desktop Windows resources can lie in packaged archives; the packaged table "/configs/gameInfo.os" says
/// which one lies where. Nobody asks for that table, so every resource lies by itself. Main thread only.
class PackFileManager : public engine::Permanent {
public:
    static PackFileManager& getInstance();

    /// Reads the table, if there can be one. Then comes the event "FILE_PACK_INIT".
    void initPackConfig();
    /// The archive that holds a resource; empty when it lies there by itself.
    std::string getPackFileName(const std::string& resName) const;

private:
    PackFileManager() = default;
    void onFileLoaded(LoadRequest& lr, const engine::Value& param);
    void onLoadError(LoadRequest& lr);

    std::unordered_map<std::string, std::string> packDic;
    bool isAsked = false;
};

}  // namespace client
