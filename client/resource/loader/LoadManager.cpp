#include "client/resource/loader/LoadManager.h"

#include "client/core/EventsDefine.h"
#include "client/core/LogManager.h"
#include "client/core/MsgUtil.h"
#include "client/core/RecordeBundles.h"
#include "client/resource/FileLists.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/LoadParam.h"
#include "client/resource/loader/PreLoadManager.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Memory.h"
#include "engine/net/WebRequest.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

constexpr float secondsBetweenRetries = 10;
constexpr float secondsBetweenEventListenerCleanups = 0.1f;
constexpr float secondsBetweenCacheCleanups = 140;
constexpr float secondsBetweenAssetUnloads = 160;
constexpr std::int32_t maxRetries = 9;
constexpr std::int32_t mainSocketId = 1;

/// This text in a path shows that the caller has put the path together wrongly. Such paths are logged.
constexpr std::string_view wrongPathMark = "***";

std::string withBundleSuffix(const std::string& name) {
    return name.find('.') == name.npos ? UrlManager::fixFileSuffix(name) : name;
}

/// Whether the file lists have a newer copy of this file. An identical copy in the local folder doesn't count
/// as newer than the packaged file.
bool isOutdated(const std::string& url, const LoadParam& loadedFile) {
    const std::int32_t newestLoadType = UrlManager::isNewestFileInInlay(url);
    if (!loadedFile.isFromPackage) return loadedFile.isFromLocalFolder && newestLoadType != 1;
    const FileLists& lists = FileLists::getInstance();
    return newestLoadType == 2 ||
           (newestLoadType == 1 && lists.getLocalFileVo(url)->md5() != lists.getInlayFileVo(url)->md5());
}

}  // namespace

LoadManager& LoadManager::getInstance() {
    static LoadManager& instance = *new LoadManager;
    return instance;
}

LoadManager::LoadManager()
    : fileTypeGroups{{{.loadingLimit = 5, .pause = 0},      // all types that aren't listed below
                      {.loadingLimit = 2, .pause = 0.05f},  // pictures, atlases, fonts, videos
                      {.loadingLimit = 1, .pause = 0.05f},  // bundles of models and scenes, manifests
                      {.loadingLimit = 5, .pause = 0},      // maps, archives
                      {.loadingLimit = 3, .pause = 0},      // no file type uses this group
                      {.loadingLimit = 3, .pause = 0}}} {   // pictures in scenes
    MsgUtil::addEventListener(EventsDefine::CONNECT_SUCCESS, {this, &LoadManager::onSocketConnected});
}

std::int32_t LoadManager::getLoadType(std::int32_t fileType) {
    switch (fileType) {
        case LoadFileType::IMG:
        case LoadFileType::ATLAS:
        case LoadFileType::FONT:
        case LoadFileType::VIDEO: return LOADER_TYPE_T;
        case LoadFileType::MOTOR3D:
        case LoadFileType::AB_MANIFEST:
        case LoadFileType::SCENE_AB: return LOADER_TYPE_U;
        case LoadFileType::MAP:
        case LoadFileType::ZIP: return LOADER_TYPE_M;
        case LoadFileType::IMG_SCENE: return LOADER_TYPE_S;
        default: return LOADER_TYPE_N;
    }
}

void LoadManager::Load(std::int32_t fileType, UrlRef url, CompleteCallback completeFun, Options options) {
    if (url.empty() || (options.errMaxNum > 0 && comparedErrorMap(url, options.errMaxNum))) return;
    if (url.find(wrongPathMark) != url.npos) engine::log::info("加载路径有问题：{} , type:{}", url, fileType);
    RecordeBundles::getInstance().Recorde(url);

    const auto makeRequest = [&] {
        const auto request = engine::make<LoadRequest>(url, fileType, options.priority.value_or(50),
                                                       options.isReal.value_or(false), options.timestamp);
        request->isThrowError = options.isThrowError;
        request->timeOut = options.timeOut;
        request->maxBytes = options.maxBytes;
        return request;
    };

    std::vector<Request> earlierRequests;  // earlier requests for this path, whose callers join the new one
    if (const auto found = asset_map.find(url); found != asset_map.end()) {
        CacheEntry& cacheEntry = found->second;
        if (cacheEntry.loadedFile->checkRes()) {
            if (!completeFun) return;
            cacheEntry.loadedFile->addKeepTime();
            if (!cacheEntry.finishedRequest)
                asyncRequestData.push_back(cacheEntry.finishedRequest = makeRequest());
            cacheEntry.finishedRequest->AddRequester(completeFun, options.customParam);
            return;
        }
        if (cacheEntry.finishedRequest)
            earlierRequests.push_back(std::exchange(cacheEntry.finishedRequest, nullptr));
        evictFromCache(found);
    }
    if (const Request* failedRequest = errorLoadingDic.find(url)) {
        earlierRequests.push_back(*failedRequest);
        errorLoadingDic.remove(url);
    }

    Request request = findRequest(url);
    if (!request) addToQueue(request = makeRequest());
    for (const Request& earlierRequest : earlierRequests) request->CopyRequester(*earlierRequest);
    const float preLoadKeepTime = PreLoadManager::getInstance().getUrlKeepTime(url, fileType);
    request->keepTime(preLoadKeepTime > 0 ? preLoadKeepTime : options.keepTime.value_or(60));
    request->AddRequester(completeFun, options.customParam, options.errorFun, options.proFun);
    startLoad(engine::realSeconds() + checkExeTime);
}

LoadManager::Request LoadManager::findRequest(UrlRef url) const {
    if (const auto position = queuePositions.find(url); position != queuePositions.end())
        return waitForLoading.at(position->second);
    const auto found = std::ranges::find(loading, url, [](const Request& request) { return request->url(); });
    return found == loading.end() ? nullptr : *found;
}

void LoadManager::addToQueue(const Request& request) {
    auto position = enqueue(request);
    // For each lower priority, the first request also moves behind all others of the same priority. This
    // looks odd, but must not change, because existing content relies on this order.
    while (++position != waitForLoading.end()) {
        const Request movedRequest = position->second;
        waitForLoading.erase(position);
        position = enqueue(movedRequest);
    }
    ++fileTypeGroupOf(*request).waitingCount;
}

LoadManager::RequestQueue::iterator LoadManager::enqueue(const Request& request) {
    const QueuePosition position{request->priority, ++lastQueueNumber};
    queuePositions[request->url()] = position;
    return waitForLoading.emplace(position, request).first;
}

LoadManager::Request LoadManager::dequeue(RequestQueue::iterator position) {
    const Request request = position->second;
    --fileTypeGroupOf(*request).waitingCount;
    queuePositions.erase(request->url());
    waitForLoading.erase(position);
    return request;
}

void LoadManager::startLoad(double deadline) {
    const double now = engine::realSeconds();
    const auto canAnyGroupStartLoad = [&] {
        return std::ranges::any_of(fileTypeGroups, [now](const FileTypeGroup& group) {
            return group.waitingCount > 0 && group.canStartLoad(now);
        });
    };
    auto position = waitForLoading.begin();
    while (position != waitForLoading.end() && canAnyGroupStartLoad()) {
        FileTypeGroup& group = fileTypeGroupOf(*position->second);
        if (!group.canStartLoad(now)) {
            ++position;
            continue;
        }
        const QueuePosition lastPosition = position->first;
        const Request request = dequeue(position);
        ++group.loading;
        loading.push_back(request);
        request->startLoad();  // may add a request to the queue, for the archive that contains the file
        if (engine::realSeconds() > deadline) return;
        position = waitForLoading.upper_bound(lastPosition);
    }
}

void LoadManager::OnFrame(float /*deltaTime*/) {
    const double deadline = engine::realSeconds() + checkExeTime;
    if (!callBackCallers(deadline)) return;
    const bool wasLoading = !loading.empty();
    if (!checkRunningLoads(deadline)) return;
    if (!waitForLoading.empty())
        startLoad(deadline);
    else if (!wasLoading)
        runPeriodicTasks();
}

bool LoadManager::callBackCallers(double deadline) {
    // Requests that are added during the callbacks wait for the next OnFrame(). But callers who join the
    // current request are called back now.
    for (std::size_t count = asyncRequestData.size(); count > 0; --count) {
        const Request request = asyncRequestData.front();
        if (cacheEntryOf(request)) {
            request->CompleteCallBack(deadline);
            if (request->getRequestListCount() > 0) return false;  // the others are called in the next frame
            if (CacheEntry* cacheEntry = cacheEntryOf(request)) cacheEntry->finishedRequest = nullptr;
            request->clear();
        }
        asyncRequestData.pop_front();
        if (engine::realSeconds() > deadline) return false;
    }
    return true;
}

LoadManager::CacheEntry* LoadManager::cacheEntryOf(const Request& request) {
    const auto cacheEntry = asset_map.find(request->url());
    return cacheEntry != asset_map.end() && cacheEntry->second.finishedRequest == request
               ? &cacheEntry->second
               : nullptr;
}

bool LoadManager::checkRunningLoads(double deadline) {
    for (std::size_t i = 0; i < loading.size();) {
        const Request request = loading[i];
        const LoadRequest::State state = request->Check();
        if (state == LoadRequest::running) {
            request->ProcessCallBack();
        } else {
            removeLoadingRequest(request);
            setNextLoadTime(request);
            state == LoadRequest::finished ? doWhenLoaded(request) : doWhenFailed(request);
        }
        if (i < loading.size() && loading[i] == request) ++i;
        if (engine::realSeconds() > deadline) return false;
    }
    return true;
}

void LoadManager::removeLoadingRequest(const Request& request) {
    std::erase(loading, request);
    --fileTypeGroupOf(*request).loading;
}

void LoadManager::setNextLoadTime(const Request& request) {
    // The pause keeps the game from stuttering. While the loading screen is shown, it would only make the
    // player wait.
    const bool isLoadingScreenShown =
        WindowMananger::getInstance().isWindowShowing(WindowDefine::LoadingScreenWindow);
    FileTypeGroup& group = fileTypeGroupOf(*request);
    group.loadMark = engine::realSeconds() + (isLoadingScreenShown ? 0 : group.pause);
}

void LoadManager::doWhenLoaded(const Request& request) {
    const std::string& url = request->url();
    error_map.erase(url);
    errorLoadingTimeDic.erase(url);
    if (url.find(wrongPathMark) != url.npos) LogManager::getInstance().showLog("错误加载：" + url);
    asset_map[url] = {request->getResource(), request};
    asyncRequestData.push_back(request);
}

void LoadManager::doWhenFailed(const Request& request) {
    ++error_map[request->url()];
    // Stored before the callbacks, because these may cancel the next try.
    errorLoadingDic.set(request->url(), request);
    request->ErrorCallBack();
    request->clear();
}

void LoadManager::runPeriodicTasks() {
    const double now = engine::realSeconds();
    if (now > _lastCheckErrorLoadTime) {
        _lastCheckErrorLoadTime = now + secondsBetweenRetries;
        onSocketConnected({});
    }
    if (now > lastDisposeEventTime) {
        lastDisposeEventTime = now + secondsBetweenEventListenerCleanups;
        MsgUtil::checkDispose();
    }
    if (now > lastDisposeTime) {
        disposeAsset();
    } else if (now > lastUnloadTime) {
        lastUnloadTime = now + secondsBetweenAssetUnloads;
        UnloadUnusedAssets();
    }
}

void LoadManager::onSocketConnected(const engine::Value& socketId) {
    if (socketId.asInt32() == mainSocketId) {
        // Files that failed while the connection was down may be available again.
        error_map.clear();
        errorLoadingTimeDic.clear();
    }
    std::vector<Request> requests;
    for (const auto& [position, request] : waitForLoading) requests.push_back(request);
    for (const auto& [url, request] : std::exchange(errorLoadingDic, {})) {
        if (++errorLoadingTimeDic[url] <= maxRetries) {
            requests.push_back(request);
            ++fileTypeGroupOf(*request).waitingCount;
        } else {
            cancelRequest(request);
        }
    }
    sort(std::move(requests));
}

void LoadManager::sort(std::vector<Request> requests) {
    // An exchange sort, which also changes the order of equal priorities. A stable sort would be wrong,
    // because existing content relies on this order.
    std::vector<std::int32_t> priorities;
    for (const Request& request : requests) priorities.push_back(request->priority);
    std::ranges::sort(priorities, std::greater());
    for (std::size_t i = 0; i < requests.size(); ++i)
        for (std::size_t j = i + 1; requests[i]->priority < priorities[i]; ++j)
            if (requests[i]->priority < requests[j]->priority) std::swap(requests[i], requests[j]);

    waitForLoading.clear();
    for (const Request& request : requests) enqueue(request);
}

std::shared_ptr<LoadParam> LoadManager::getResource(UrlRef url, const std::string& ownerTag) {
    const auto found = asset_map.find(url);
    if (found == asset_map.end()) return nullptr;
    found->second.loadedFile->getOut(ownerTag);
    return found->second.loadedFile;
}

void LoadManager::returnResource(const std::shared_ptr<LoadParam>& returnedFile, const std::string& ownerTag,
                                 bool removeNow) {
    if (!returnedFile) return;
    const std::shared_ptr<LoadParam> loadedFile = returnedFile;
    loadedFile->returnTo(ownerTag);
    onFileReturned(loadedFile, removeNow);
}

void LoadManager::returnResource(const std::shared_ptr<M3dLoadParam>& returnedFile,
                                 const std::string& ownerTag, const std::string& modelName,
                                 const engine::Handle<engine::SceneObject>& instance, bool removeNow) {
    if (!returnedFile) return;
    const std::shared_ptr<M3dLoadParam> loadedFile = returnedFile;
    loadedFile->returnTo(ownerTag, modelName, instance);
    onFileReturned(loadedFile, removeNow);
}

void LoadManager::onFileReturned(const std::shared_ptr<LoadParam>& loadedFile, bool removeNow) {
    const auto cacheEntry = asset_map.find(loadedFile->url);
    if (cacheEntry == asset_map.end() || cacheEntry->second.loadedFile != loadedFile) {
        // This file is no longer in the cache, so it must be destroyed here after its last use.
        if (!loadedFile->haveEle() && !loadedFile->isDestroyed()) loadedFile->Destroy();
    } else if (removeNow && loadedFile->checkDispose(true) && !cacheEntry->second.hasWaitingCallers()) {
        removeFromCache(cacheEntry)->Destroy();
    }
}

std::shared_ptr<LoadParam> LoadManager::removeFromCache(Cache::iterator cacheEntry) {
    const CacheEntry removedEntry = std::move(cacheEntry->second);
    asset_map.erase(cacheEntry);
    if (removedEntry.finishedRequest) cancelRequest(removedEntry.finishedRequest);
    return removedEntry.loadedFile;
}

void LoadManager::evictFromCache(Cache::iterator cacheEntry) {
    const auto loadedFile = removeFromCache(cacheEntry);
    if (!loadedFile->haveEle())
        loadedFile->Destroy();  // otherwise it is destroyed when its last owner returns it
}

void LoadManager::removeLoad(UrlRef url, CompleteCallback completeFun) {
    const Request request = findRequest(url);
    if (const auto position = queuePositions.find(url); position != queuePositions.end()) {
        if (request->DelRequester(completeFun)) dequeue(waitForLoading.find(position->second));
        return;
    }
    if (request && request->DelRequester(completeFun) && request->isAsyncComplete()) {
        removeLoadingRequest(request);
        request->clear();
    }
    // A failed load is tried again as long as another caller waits for the file.
    const Request* failedRequest = errorLoadingDic.find(url);
    if (!failedRequest || (*failedRequest)->DelRequester(completeFun)) removeErrorMapUrl(url);
}

bool LoadManager::isLoading(UrlRef url, CompleteCallback completeFun) const {
    const Request request = findRequest(url);
    return request && request->hasCompleteFun(completeFun);
}

bool LoadManager::comparedErrorMap(UrlRef url, std::int32_t errMaxNum) const {
    const auto failureCount = error_map.find(url);
    return failureCount != error_map.end() && failureCount->second >= errMaxNum;
}

void LoadManager::removeErrorMapUrl(UrlRef url) {
    error_map.erase(url);
    errorLoadingTimeDic.erase(url);
    if (const Request* failedRequest = errorLoadingDic.find(url)) {
        const Request request = *failedRequest;
        errorLoadingDic.remove(request->url());
        cancelRequest(request);
    }
}

void LoadManager::clearError() {
    error_map.clear();
    for (const auto& [url, request] : std::exchange(errorLoadingDic, {})) cancelRequest(request);
}

void LoadManager::clearAllLoading() {
    while (!waitForLoading.empty()) cancelRequest(dequeue(waitForLoading.begin()));
    while (!loading.empty()) {
        const Request request = loading.front();
        removeLoadingRequest(request);
        cancelRequest(request);
    }
    while (!errorLoadingDic.empty()) removeErrorMapUrl(Request(errorLoadingDic.begin()->second)->url());
}

void LoadManager::cancelRequest(const Request& request) {
    if (const std::int32_t callerCount = request->getRequestListCount())
        engine::log::info("{} is loaded no more; {} waited for it", request->url(), callerCount);
    request->clear();
}

void LoadManager::addNeverDisposeRes(const std::string& name) {
    neverDisposeRes.insert(withBundleSuffix(name));
}
void LoadManager::removeNeverDisposeRes(const std::string& name) {
    neverDisposeRes.erase(withBundleSuffix(name));
}

std::int32_t LoadManager::disposeAsset(bool ignoresKeepTime, const std::vector<std::int32_t>& fileTypes,
                                       bool removeAll) {
    lastDisposeTime = engine::realSeconds() + secondsBetweenCacheCleanups;
    const std::int32_t count = freeCachedFiles(ignoresKeepTime, fileTypes, false, removeAll);
    engine::WebRequest::clearCookies();
    return count;
}

void LoadManager::UnloadUnusedAssets(bool ignoresKeepTime, const std::vector<std::int32_t>& fileTypes,
                                     bool removeAll) {
    const std::int64_t memoryBefore = engine::memoryInUseKiB();
    disposeAsset(ignoresKeepTime, fileTypes, removeAll);
    engine::log::info("memory: {} KiB before, {} KiB after", memoryBefore, engine::memoryInUseKiB());
}

std::int32_t LoadManager::onCheckDispose(bool ignoresKeepTime, const std::vector<std::int32_t>& fileTypes,
                                         bool removeAll) {
    return freeCachedFiles(ignoresKeepTime, fileTypes, removeAll, removeAll);
}

std::int32_t LoadManager::freeCachedFiles(bool ignoresKeepTime, const std::vector<std::int32_t>& fileTypes,
                                          bool includesFilesInUse, bool removeAll) {
    std::vector<std::string> unusedPaths;
    for (const auto& [url, cacheEntry] : asset_map) {
        LoadParam& loadedFile = *cacheEntry.loadedFile;
        if (!loadedFile.checkDispose(ignoresKeepTime, includesFilesInUse)) continue;
        if (!fileTypes.empty() && std::ranges::count(fileTypes, loadedFile.fileType) == 0) continue;
        if (neverDisposeRes.contains(loadedFile.fileName()) || neverDisposeRes.contains(url)) continue;
        if (!includesFilesInUse && cacheEntry.hasWaitingCallers())
            engine::log::info("该资源正在异步加载中。先不销毁  {}", url);
        else
            unusedPaths.push_back(url);
    }
    for (const std::string& url : unusedPaths) removeFromCache(asset_map.find(url))->Destroy(removeAll);
    return static_cast<std::int32_t>(unusedPaths.size());
}

void LoadManager::RemoveResourceNowAll(UrlRef url, bool unloadAllLoadedObjects) {
    if (const auto cacheEntry = asset_map.find(url); cacheEntry != asset_map.end()) {
        removeFromCache(cacheEntry)->Destroy(unloadAllLoadedObjects);
    } else if (const auto position = queuePositions.find(url); position != queuePositions.end()) {
        cancelRequest(dequeue(waitForLoading.find(position->second)));
    } else if (const Request request = findRequest(url)) {
        removeLoadingRequest(request);
        setNextLoadTime(request);
        cancelRequest(request);
    }
}

void LoadManager::RemoveAsyncRequestData(UrlRef url) {
    const auto cacheEntry = asset_map.find(url);
    if (cacheEntry != asset_map.end() && cacheEntry->second.finishedRequest)
        cancelRequest(std::exchange(cacheEntry->second.finishedRequest, nullptr));
}

void LoadManager::clearAllRes() {
    while (!asset_map.empty()) removeFromCache(asset_map.begin())->Destroy(true);
}

void LoadManager::removeOlderCopiesFromCache() {
    for (auto next = asset_map.begin(); next != asset_map.end();) {
        const auto cacheEntry = next++;
        const auto& [url, entry] = *cacheEntry;
        if (!entry.hasWaitingCallers() && isOutdated(url, *entry.loadedFile)) evictFromCache(cacheEntry);
    }
}

void LoadManager::showResList() const {
    for (const auto& [url, cacheEntry] : asset_map)
        if (cacheEntry.loadedFile->haveEle())
            engine::log::info("Res:{}   {}", url, cacheEntry.loadedFile->getRefNum());
}

}  // namespace client
