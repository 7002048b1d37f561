#pragma once

#include "client/resource/loader/LoadRequest.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// A file that must be loaded before an act of the story is shown.
struct PreLoadData {
    std::int32_t type = 0;  ///< see LoadFileType
    std::string resName;
};

/// Loads files before they are needed, and keeps them in LoadManager's cache for some time. Main thread only.
class PreLoadManager : public engine::Permanent {
public:
    static PreLoadManager& getInstance();

    void preLoadScene(std::int32_t sceneId);
    void preLoadImage(const std::string& path);
    void preLoadEffect(const std::string& path);
    /// Calls back when the bundle is loaded. A later callback for the same bundle replaces an earlier one.
    void preLoadEffect(const std::string& path, const engine::VoidCallback& callback);
    /// Loads any file, then raises the event `eventStr` with the path, unless `eventStr` is empty. `keepTime`
    /// has no effect without setUrlKeepTime().
    void preLoadData(std::int32_t resType, const std::string& url, float keepTime,
                     const std::string& eventStr);

    /// Sets a range of player levels for a file. The `keepTime` that a later call of preLoadData() sets for
    /// this file is only used while the player's level is in the range.
    void setUrlKeepTime(const std::string& url, std::int32_t resType, std::int32_t minSectionLv,
                        std::int32_t MaxSectionLv);
    /// For how many seconds the file stays in LoadManager's cache after its last use. -1 if no time is set
    /// for the player's current level.
    float getUrlKeepTime(const std::string& url, std::int32_t resType) const;

private:
    PreLoadManager() = default;

    void onLoaded(LoadRequest& request, const engine::Value& paramObj);
    void onEffectLoaded(LoadRequest& request, const engine::Value& paramObj);
    void onPreDataLoaded(LoadRequest& request, const engine::Value& key);

    struct PreLoadDataStruct {
        float keepTime = 0;
        std::int32_t minSectionLv = 0;
        std::int32_t MaxSectionLv = 0;
    };
    std::unordered_map<std::string, engine::VoidCallback> callBackDic;  // by path
    std::unordered_map<std::string, PreLoadDataStruct> keepTimeDic;     // keys are file type and path
    std::unordered_map<std::string, std::vector<std::string>> eventDic;
};

}  // namespace client
