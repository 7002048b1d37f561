#pragma once

#include "client/resource/loader/LoadRequest.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// What a window or an act wants to have loaded before it shows.
struct PreLoadData {
    std::int32_t type = 0;  ///< see LoadFileType
    std::string resName;
};

/// Loads files before they are needed. They stay in the loader's cache for their keep time, with nobody to
/// own them. Main thread only.
class PreLoadManager : public engine::Permanent {
public:
    static PreLoadManager& getInstance();

    void preLoadScene(std::int32_t sceneId);
    void preLoadImage(const std::string& str);
    void preLoadEffect(const std::string& str);
    /// The callback comes when the bundle is there; a later one for it takes the place of an earlier one.
    void preLoadEffect(const std::string& str, const engine::VoidCallback& onLoaded);
    /// Any file. Then comes the event, if it has a name, with the path.
    void preLoadData(std::int32_t resType, const std::string& url, float keepTime,
                     const std::string& eventStr);

    /// While the player's level lies in this section, the file is kept for as long as preLoadData() says
    /// then.
    void setUrlKeepTime(const std::string& url, std::int32_t resType, std::int32_t minSectionLv,
                        std::int32_t MaxSectionLv);
    /// -1 when nobody says for how long.
    float getUrlKeepTime(const std::string& url, std::int32_t resType) const;

private:
    PreLoadManager() = default;

    void onLoaded(LoadRequest& lr, const engine::Value& paramObj);
    void onEffectLoaded(LoadRequest& lr, const engine::Value& paramObj);
    void onPreDataLoaded(LoadRequest& lr, const engine::Value& key);

    struct PreLoadDataStruct {
        float keepTime = 0;
        std::int32_t minSectionLv = 0;
        std::int32_t MaxSectionLv = 0;
    };
    std::unordered_map<std::string, engine::VoidCallback> callBackDic;  // by path
    std::unordered_map<std::string, PreLoadDataStruct> keepTimeDic;  // by file type and path, like the next
    std::unordered_map<std::string, std::vector<std::string>> eventDic;
};

}  // namespace client
