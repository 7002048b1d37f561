#pragma once

#include "client/resource/loader/LoadFileType.h"
#include "client/resource/loader/LoadRequest.h"
#include "engine/core/Handle.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Shared.h"

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace engine {
class SceneObject;
}

namespace client {

class LoadParam;
class M3dLoadParam;

/// Optional settings of a load.
struct LoadOptions {
    engine::Value customParam = {};  ///< passed to the completion callback
    ErrorDelegate errorFun = {};
    ProcessDelegate proFun = {};
    std::optional<std::int32_t> priority = {};  ///< larger ones start first; 50 by default
    std::optional<float> keepTime = {};         ///< seconds to keep it after its last use; 60 by default
    std::optional<bool> isReal = {};            ///< the path is a full address
    std::optional<float> timeOut = {};          ///< in place of LoadRequest::TIME_OUT
    std::int32_t timestamp = 0;                 ///< see UrlManager::getVersionTimestamp()
    std::int32_t errMaxNum = 3;  ///< refuse a path that has failed so often; never with 0 or less
    bool isThrowError = true;    ///< log it when the download fails
    /// Limit for a file whose size isn't known before; 64 MB by default.
    std::optional<std::int64_t> mostBytes = {};

    LoadOptions withDefaults(std::int32_t usualPriority, float usualKeepTime,
                             bool usualIsReal = false) const {
        LoadOptions options = *this;
        options.priority = priority.value_or(usualPriority);
        options.keepTime = keepTime.value_or(usualKeepTime);
        options.isReal = isReal.value_or(usualIsReal);
        return options;
    }
};

/// Loads all resources. A caller asks for a path and is called back in a later frame. The file is shared by
/// all who need it, each under an owner tag, and freed some time after the last one has given it back.
///
///     loader.LoadImg("/images/bag.png", {this, &Bag::onPicture});
///
///     void Bag::onPicture(LoadRequest& request, const engine::Value&) {
///         picture = Held<TextureLoadParam>(request, "Bag");  // gives it back by itself
///     }
///
/// A failed load is tried again automatically, and its callers are called back when it succeeds. A path has
/// one request at any time, which later callers join. Main thread only; callbacks may use the whole loader.
class LoadManager : public engine::Permanent {
public:
    static LoadManager& getInstance();

    using Url = const std::string&;
    using Complete = const DownCompleteDelegate&;
    using Options = const LoadOptions&;

    /// An empty path and one that has failed too often are refused, without a callback.
    void Load(std::int32_t fileType, Url url, Complete completeFun, Options options = {});

    // The same for one kind, with its usual priority and keep time.

    void LoadImg(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::IMG, url, done, options.withDefaults(2, 5));
    }
    void LoadImgScene(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::IMG_SCENE, url, done, options.withDefaults(2, 5));
    }
    void LoadLightMap(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::LIGHTMAP, url, done, options.withDefaults(199, 5));
    }
    void LoadMap(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::MAP, url, done, options.withDefaults(200, 60));
    }
    void LoadTxt(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::TXT, url, done, options.withDefaults(300, 0));
    }
    void LoadLua(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::LUA, url, done, options.withDefaults(300, 0));
    }
    void LoadMotorAB(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::MOTOR3D, url, done, options.withDefaults(50, 60));
    }
    void LoadSceneAB(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::SCENE_AB, url, done, options.withDefaults(50, 60));
    }
    void LoadABManifest(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::AB_MANIFEST, url, done, options.withDefaults(50, 60));
    }
    void LoadShader(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::SHADER, url, done, options.withDefaults(300, 60));
    }
    void LoadMats(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::MATS, url, done, options.withDefaults(300, 60));
    }
    /// An atlas of the UI.
    void LoadModuleResource(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::ATLAS, url, done, options.withDefaults(2, 60));
    }
    void LoadJson(Url address, Complete done, Options options = {}) {
        Load(LoadFileType::JSON, address, done, options.withDefaults(300, 0, true));
    }
    void LoadFileList(Url address, Complete done, Options options = {}) {
        Load(LoadFileType::FILE_LIST, address, done, options.withDefaults(300, 0, true));
    }
    /// Raw bytes.
    void LoadMpt(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::BINARY, url, done, options.withDefaults(300, 0));
    }
    void LoadAudio(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::AUDIO, url, done, options.withDefaults(2, 30));
    }
    void LoadFont(Url address, Complete done, Options options = {}) {
        Load(LoadFileType::FONT, address, done, options.withDefaults(400, 0, true));
    }
    void LoadProfile(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::PROFILE, url, done, options.withDefaults(401, 0));
    }
    void LoadController(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::CONTROLLER, url, done, options.withDefaults(402, 0));
    }
    void LoadAnim(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::ANIM, url, done, options.withDefaults(403, 0));
    }
    void LoadPlayable(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::PLAYABLE, url, done, options.withDefaults(403, 0));
    }
    void LoadVideo(Url url, Complete done, Options options = {}) {
        Load(LoadFileType::VIDEO, url, done, options.withDefaults(2, 5));
    }

    /// Takes a loaded file under the owner tag `charge` until returnResource(). Null when it isn't loaded.
    std::shared_ptr<LoadParam> getResource(Url url, const std::string& charge);
    std::shared_ptr<LoadParam> getResource(const LoadRequest& lr, const std::string& charge) {
        return getResource(lr.url(), charge);
    }
    /// Gives a file back; null is ignored. With removeNow it is freed at once if nobody else uses it.
    void returnResource(const std::shared_ptr<LoadParam>& lp, const std::string& charge,
                        bool removeNow = false);
    /// The same together with an instance of a model, see M3dLoadParam.
    void returnResource(const std::shared_ptr<M3dLoadParam>& lp, const std::string& charge,
                        const std::string& modelStrm, const engine::Handle<engine::SceneObject>& go,
                        bool removeNow = false);
    bool hasResource(Url url) const { return asset_map.contains(url); }
    bool hasResource(const LoadRequest& lr) const { return hasResource(lr.url()); }

    /// Cancels the load for this caller. If the file has arrived already, the caller is still called back.
    void removeLoad(Url url, Complete completeFun);
    bool isLoading(Url url, Complete completeFun) const;

    /// Whether a load with this limit would be refused.
    bool comparedErrorMap(Url url, std::int32_t errMaxNum = 3) const;
    /// Forgets the failures of a path. Callers who wait for its next try won't be called back.
    void removeErrorMapUrl(Url url);
    void clearError();
    /// Cancels all loads, for instance at the logout.
    void clearAllLoading();

    /// Files that disposeAsset() never frees, by name without folders; one without an ending is a bundle.
    void addNeverDisposeRes(const std::string& name);
    void removeNeverDisposeRes(const std::string& name);
    /// The same for a whole path.
    void addNerverDisposeUrl(Url url) { neverDisposeRes.insert(url); }

    /// Frees files that nobody uses any more and returns how many. `delNoUse` includes those whose keep time
    /// isn't over, `checkTypes` limits it to these kinds, `removeAll` is passed to LoadParam::Destroy().
    std::int32_t disposeAsset(bool delNoUse = false, const std::vector<std::int32_t>& checkTypes = {},
                              bool removeAll = false);
    /// The same, with a line in the log about the memory.
    void UnloadUnusedAssets(bool delNoUse = false, const std::vector<std::int32_t>& checkTypes = {},
                            bool removeAll = false);
    /// The same, but doesn't delay the next regular disposeAsset(). With removeAll also frees files in use.
    std::int32_t onCheckDispose(bool delNoUse = false, const std::vector<std::int32_t>& checkTypes = {},
                                bool removeAll = false);
    /// Frees the file of a path, also when it is in use, or cancels its load.
    void RemoveResourceNowAll(Url url, bool unloadAllLoadedObjects);
    void RemoveAsyncRequestData(Url url);
    void clearAllRes();
    /// Removes files from the cache where the file lists have a newer copy, so that the next request loads
    /// that. Callers who use the older one keep it.
    void forgetOlderCopies();
    /// Logs the files that are in use.
    void showResList() const;

    /// One tick; to be called at least once in every frame.
    void OnFrame(float deltaTime = 0);

    /// Seconds that one tick may take.
    float checkExeTime = 9999;

private:
    LoadManager();

    using Request = std::shared_ptr<LoadRequest>;

    /// Kinds of files that share a limit, see getLoadType().
    enum { LOADER_TYPE_N, LOADER_TYPE_T, LOADER_TYPE_U, LOADER_TYPE_M, LOADER_TYPE_B, LOADER_TYPE_S };
    struct Group {
        std::int32_t loadingLimit;  ///< how many load at the same time
        float pause;                ///< seconds after each load, except behind the loading screen
        double loadMark = -1;       ///< real time from which the next one may start
        std::int32_t waiting = 0;
        std::int32_t loading = 0;

        bool canStart(double now) const { return loading < loadingLimit && now >= loadMark; }
    };
    static std::int32_t getLoadType(std::int32_t fileType);
    Group& groupOf(const LoadRequest& request) { return groups[getLoadType(request.fileType)]; }

    /// Place of a waiting request: the larger priority comes first, then the smaller number.
    struct Place {
        std::int32_t priority;
        std::uint64_t number;
        bool operator<(const Place& other) const {
            return priority != other.priority ? priority > other.priority : number < other.number;
        }
    };
    using Waiting = std::map<Place, Request>;

    /// The waiting or running request for a path; null when there is none.
    Request findRequest(Url url) const;
    void wait(const Request& request);
    Waiting::iterator enqueue(const Request& request);
    Request stopWaiting(Waiting::iterator place);
    void sort(std::vector<Request> requests);
    void startLoad(double loadStartTime);

    // The parts of a tick. The first two return false when its time is over.
    bool answer(double end);
    bool checkLoading(double end);
    void doHousekeeping();

    void stopLoading(const Request& request);
    void setNextLoadTime(const Request& request);
    void doWhenLoaded(const Request& re);
    void doWhenFailed(const Request& re);
    void onSocketConnected(const engine::Value& bc);
    void drop(const Request& request);
    std::int32_t sweep(bool delNoUse, const std::vector<std::int32_t>& checkTypes, bool inUseToo,
                       bool removeAll);

    struct Cached {
        std::shared_ptr<LoadParam> holder;
        Request answer = {};  ///< has the callers for the next tick; null when there are none
        bool isAwaited() const { return answer && answer->getRequestListCount() > 0; }
    };
    using Cache = std::unordered_map<std::string, Cached>;
    /// The cache entry with this answer; null when the answer was dropped.
    Cached* cachedWith(const Request& answer);
    std::shared_ptr<LoadParam> uncache(Cache::iterator cached);
    /// Removes a file from the cache, so that the next request loads it anew. Those who use it keep it.
    void forget(Cache::iterator cached);
    /// To be called after one use of a file was given back.
    void onReturned(const std::shared_ptr<LoadParam>& holder, bool removeNow);

    // A path is in one of these places.
    Waiting waitForLoading;
    std::unordered_map<std::string, Place> waitingPlaces;
    std::vector<Request> loading;
    engine::OrderedMap<std::string, Request> errorLoadingDic;  // failed, to be tried again
    Cache asset_map;

    std::deque<Request> asyncRequestData;  // the answers in their order, also dropped ones

    std::unordered_map<std::string, std::int32_t> error_map;            // failures since the last success
    std::unordered_map<std::string, std::int32_t> errorLoadingTimeDic;  // tries after a failure
    std::unordered_set<std::string> neverDisposeRes;

    std::array<Group, 6> groups;
    std::uint64_t placeCount = 0;

    // Real times at which the housekeeping is due.
    double _lastCheckErrorLoadTime = 0;
    double lastDisposeEventTime = 0;
    double lastDisposeTime = 140;
    double lastUnloadTime = 160;
};

}  // namespace client
