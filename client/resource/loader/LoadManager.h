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
    engine::Value customParam = {};  ///< passed to `completeFun`
    ErrorDelegate errorFun = {};
    ProcessDelegate proFun = {};
    std::optional<std::int32_t> priority = {};  ///< requests with a larger one start first; 50 by default
    std::optional<float> keepTime = {};         ///< seconds in the cache after the last use; 60 by default
    std::optional<bool> isReal = {};            ///< the path is a full address
    std::optional<float> timeOut = {};          ///< if set, replaces LoadRequest::TIME_OUT
    std::int32_t timestamp = 0;                 ///< see UrlManager::getVersionTimestamp()
    std::int32_t errMaxNum = 3;                 ///< refuse a path that failed this often; 0: never refuse
    bool isThrowError = true;                   ///< whether a failed download is logged; a timeout always is
    /// Maximum size in bytes, only for the types JSON, FILE_LIST and IMG; 64 MB by default.
    std::optional<std::int64_t> maxBytes = {};

    LoadOptions withDefaults(std::int32_t defaultPriority, float defaultKeepTime,
                             bool defaultIsReal = false) const {
        LoadOptions options = *this;
        options.priority = priority.value_or(defaultPriority);
        options.keepTime = keepTime.value_or(defaultKeepTime);
        options.isReal = isReal.value_or(defaultIsReal);
        return options;
    }
};

/// Loads all resources. A caller requests a path and is called back in a later frame. All callers who need
/// the file share it, each under an owner tag. It is freed some time after the last one has returned it.
///
///     loader.LoadImg("/images/bag.png", {this, &Bag::onPicture});
///
///     void Bag::onPicture(LoadRequest& request, const engine::Value&) {
///         picture = HeldFile<TextureLoadParam>(request, "Bag");  // its destructor returns the file
///     }
///
/// A failed load is tried again automatically, but not for ever. Its callers are called back when it
/// succeeds. There is only one request for a path at any time: later callers join it. Main thread only.
/// Callbacks may call all functions of this class.
class LoadManager : public engine::Permanent {
public:
    static LoadManager& getInstance();

    using UrlRef = const std::string&;
    using CompleteCallback = const DownCompleteDelegate&;
    using Options = const LoadOptions&;

    /// Loads a file. An empty path is refused without a callback, and so is a path that has failed too often.
    void Load(std::int32_t fileType, UrlRef url, CompleteCallback completeFun, Options options = {});

    // The next functions call Load() for one type of file, with that type's usual `priority` and `keepTime`.

    void LoadImg(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::IMG, url, completeFun, options.withDefaults(2, 5));
    }
    void LoadImgScene(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::IMG_SCENE, url, completeFun, options.withDefaults(2, 5));
    }
    void LoadLightMap(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::LIGHTMAP, url, completeFun, options.withDefaults(199, 5));
    }
    void LoadMap(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::MAP, url, completeFun, options.withDefaults(200, 60));
    }
    void LoadTxt(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::TXT, url, completeFun, options.withDefaults(300, 0));
    }
    void LoadLua(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::LUA, url, completeFun, options.withDefaults(300, 0));
    }
    void LoadMotorAB(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::MOTOR3D, url, completeFun, options.withDefaults(50, 60));
    }
    void LoadSceneAB(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::SCENE_AB, url, completeFun, options.withDefaults(50, 60));
    }
    void LoadABManifest(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::AB_MANIFEST, url, completeFun, options.withDefaults(50, 60));
    }
    void LoadShader(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::SHADER, url, completeFun, options.withDefaults(300, 60));
    }
    void LoadMats(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::MATS, url, completeFun, options.withDefaults(300, 60));
    }
    /// Loads an atlas of the user interface.
    void LoadModuleResource(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::ATLAS, url, completeFun, options.withDefaults(2, 60));
    }
    void LoadJson(UrlRef address, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::JSON, address, completeFun, options.withDefaults(300, 0, true));
    }
    void LoadFileList(UrlRef address, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::FILE_LIST, address, completeFun, options.withDefaults(300, 0, true));
    }
    /// Loads a file as raw bytes.
    void LoadMpt(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::BINARY, url, completeFun, options.withDefaults(300, 0));
    }
    void LoadAudio(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::AUDIO, url, completeFun, options.withDefaults(2, 30));
    }
    void LoadFont(UrlRef address, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::FONT, address, completeFun, options.withDefaults(400, 0, true));
    }
    void LoadProfile(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::PROFILE, url, completeFun, options.withDefaults(401, 0));
    }
    void LoadController(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::CONTROLLER, url, completeFun, options.withDefaults(402, 0));
    }
    void LoadAnim(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::ANIM, url, completeFun, options.withDefaults(403, 0));
    }
    void LoadPlayable(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::PLAYABLE, url, completeFun, options.withDefaults(403, 0));
    }
    void LoadVideo(UrlRef url, CompleteCallback completeFun, Options options = {}) {
        Load(LoadFileType::VIDEO, url, completeFun, options.withDefaults(2, 5));
    }

    /// Returns a loaded file, or null. The file counts as in use under `ownerTag` until
    /// returnResource().
    std::shared_ptr<LoadParam> getResource(UrlRef url, const std::string& ownerTag);
    std::shared_ptr<LoadParam> getResource(const LoadRequest& request, const std::string& ownerTag) {
        return getResource(request.url(), ownerTag);
    }
    /// Ends one use of a file; null is ignored. With `removeNow`, an unused file is freed at once.
    void returnResource(const std::shared_ptr<LoadParam>& returnedFile, const std::string& ownerTag,
                        bool removeNow = false);
    /// The same for a bundle of models. Also puts an instance back into its pool, see M3dLoadParam.
    void returnResource(const std::shared_ptr<M3dLoadParam>& returnedFile, const std::string& ownerTag,
                        const std::string& modelName, const engine::Handle<engine::SceneObject>& instance,
                        bool removeNow = false);
    bool hasResource(UrlRef url) const { return asset_map.contains(url); }
    bool hasResource(const LoadRequest& request) const { return hasResource(request.url()); }

    /// Cancels the load for this caller. If the file has arrived already, the caller is still called back.
    void removeLoad(UrlRef url, CompleteCallback completeFun);
    bool isLoading(UrlRef url, CompleteCallback completeFun) const;

    /// Whether the path has failed so often that a load with this `errMaxNum` would be refused.
    bool comparedErrorMap(UrlRef url, std::int32_t errMaxNum = 3) const;
    /// Forgets the failures of a path and doesn't try it again. Its callers won't be called back.
    void removeErrorMapUrl(UrlRef url);
    void clearError();
    /// Cancels all loads, for instance at the logout.
    void clearAllLoading();

    /// Adds a file that disposeAsset() never frees, by its name without folders. The file extension of a
    /// bundle may be left out.
    void addNeverDisposeRes(const std::string& name);
    void removeNeverDisposeRes(const std::string& name);
    /// Like addNeverDisposeRes(), but takes the whole path of the file.
    void addNerverDisposeUrl(UrlRef url) { neverDisposeRes.insert(url); }

    /// Frees the files that nobody has used for longer than their `keepTime`, and returns their number. If
    /// `ignoresKeepTime` is true, also frees files that were in use until recently. If `fileTypes` isn't
    /// empty, only files of these types are freed. `removeAll` has no effect.
    std::int32_t disposeAsset(bool ignoresKeepTime = false, const std::vector<std::int32_t>& fileTypes = {},
                              bool removeAll = false);
    /// Calls disposeAsset() and logs the used memory before and after it.
    void UnloadUnusedAssets(bool ignoresKeepTime = false, const std::vector<std::int32_t>& fileTypes = {},
                            bool removeAll = false);
    /// Like disposeAsset(), but doesn't postpone the next automatic cleanup. `removeAll` also frees files in
    /// use.
    std::int32_t onCheckDispose(bool ignoresKeepTime = false, const std::vector<std::int32_t>& fileTypes = {},
                                bool removeAll = false);
    /// Frees the file of this path, even if it is in use, or cancels its load.
    void RemoveResourceNowAll(UrlRef url, bool unloadAllLoadedObjects);
    void RemoveAsyncRequestData(UrlRef url);
    void clearAllRes();
    /// Removes files from the cache if the file lists have a newer copy, so that the next request loads the
    /// newer one. Callers that use the older copy keep it.
    void removeOlderCopiesFromCache();
    /// Logs the files that are in use.
    void showResList() const;

    /// Calls back callers, checks running loads and starts new ones. To be called at least once per frame.
    void OnFrame(float deltaTime = 0);

    /// Seconds that one call of OnFrame() may take.
    float checkExeTime = 9999;

private:
    LoadManager();

    using Request = std::shared_ptr<LoadRequest>;

    /// Groups of file types that share a limit of parallel loads, see getLoadType().
    enum { LOADER_TYPE_N, LOADER_TYPE_T, LOADER_TYPE_U, LOADER_TYPE_M, LOADER_TYPE_B, LOADER_TYPE_S };
    struct FileTypeGroup {
        std::int32_t loadingLimit;  ///< how many files load at the same time
        float pause;                ///< seconds between loads; ignored while the loading screen is shown
        double loadMark = -1;       ///< the next load isn't started before this real time
        std::int32_t waitingCount = 0;
        std::int32_t loading = 0;

        bool canStartLoad(double now) const { return loading < loadingLimit && now >= loadMark; }
    };
    static std::int32_t getLoadType(std::int32_t fileType);
    FileTypeGroup& fileTypeGroupOf(const LoadRequest& request) {
        return fileTypeGroups[getLoadType(request.fileType)];
    }

    /// Position of a request in the queue: larger priorities first, then smaller numbers.
    struct QueuePosition {
        std::int32_t priority;
        std::uint64_t queueNumber;
        bool operator<(const QueuePosition& other) const {
            return priority != other.priority ? priority > other.priority : queueNumber < other.queueNumber;
        }
    };
    using RequestQueue = std::map<QueuePosition, Request>;

    /// The waiting or running request for a path; null when there is none.
    Request findRequest(UrlRef url) const;
    /// Adds a new request to the queue.
    void addToQueue(const Request& request);
    RequestQueue::iterator enqueue(const Request& request);
    Request dequeue(RequestQueue::iterator position);
    void sort(std::vector<Request> requests);
    void startLoad(double deadline);

    // The parts of OnFrame(). The first two return false if the time for this call is over.
    bool callBackCallers(double deadline);  ///< calls back the callers whose files are loaded
    bool checkRunningLoads(double deadline);
    void runPeriodicTasks();

    void removeLoadingRequest(const Request& request);
    void setNextLoadTime(const Request& request);
    void doWhenLoaded(const Request& request);
    void doWhenFailed(const Request& request);
    void onSocketConnected(const engine::Value& socketId);
    /// Cancels a request without calling back its callers.
    void cancelRequest(const Request& request);
    /// Frees files in the cache, and returns their number.
    std::int32_t freeCachedFiles(bool ignoresKeepTime, const std::vector<std::int32_t>& fileTypes,
                                 bool includesFilesInUse, bool removeAll);

    struct CacheEntry {
        std::shared_ptr<LoadParam> loadedFile;
        Request finishedRequest = {};  ///< the request whose callers are called back next, or null
        bool hasWaitingCallers() const {
            return finishedRequest && finishedRequest->getRequestListCount() > 0;
        }
    };
    using Cache = std::unordered_map<std::string, CacheEntry>;
    /// The cache entry that has this request as its `finishedRequest`. Null if the request was cancelled.
    CacheEntry* cacheEntryOf(const Request& request);
    std::shared_ptr<LoadParam> removeFromCache(Cache::iterator cacheEntry);
    /// Removes a file from the cache, so that the next request loads it again. Callers that use it keep it.
    void evictFromCache(Cache::iterator cacheEntry);
    /// Must be called after an owner has returned a file, because the file may have to be freed then.
    void onFileReturned(const std::shared_ptr<LoadParam>& loadedFile, bool removeNow);

    // Each path is in only one of these: waiting, loading, failed or cached.
    RequestQueue waitForLoading;
    std::unordered_map<std::string, QueuePosition> queuePositions;
    std::vector<Request> loading;
    engine::OrderedMap<std::string, Request> errorLoadingDic;  // failed requests that will be tried again
    Cache asset_map;

    std::deque<Request> asyncRequestData;  // requests whose callers are called back next, in this order

    std::unordered_map<std::string, std::int32_t> error_map;  // failures since the last success
    // how often a failed file was requested again
    std::unordered_map<std::string, std::int32_t> errorLoadingTimeDic;
    std::unordered_set<std::string> neverDisposeRes;

    std::array<FileTypeGroup, 6> fileTypeGroups;
    std::uint64_t lastQueueNumber = 0;

    // Real times at which the tasks of runPeriodicTasks() are due.
    double _lastCheckErrorLoadTime = 0;
    double lastDisposeEventTime = 0;
    double lastDisposeTime = 140;
    double lastUnloadTime = 160;
};

}  // namespace client
