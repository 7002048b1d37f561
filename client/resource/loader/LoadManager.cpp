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

double realSeconds() {
    return engine::Clock::getInstance().realSeconds();
}

std::string withBundleSuffix(const std::string& name) {
    return name.find('.') == name.npos ? UrlManager::fixFileSuffix(name) : name;
}

/// Whether the file lists have a newer copy of this file. An identical copy in the local folder doesn't count
/// as newer than the packaged file.
bool isOutdated(const std::string& url, const LoadParam& copy) {
    const std::int32_t newest = UrlManager::isNewestFileInInlay(url);
    if (!copy.isFromPackage) return copy.isFromLocalFolder && newest != 1;
    const FileLists& lists = FileLists::getInstance();
    return newest == 2 ||
           (newest == 1 && lists.getLocalFileVo(url)->md5() != lists.getInlayFileVo(url)->md5());
}

}  // namespace

LoadManager& LoadManager::getInstance() {
    static LoadManager& instance = *new LoadManager;
    return instance;
}

LoadManager::LoadManager()
    : groups{{{.loadingLimit = 5, .pause = 0},      // all types that aren't listed below
              {.loadingLimit = 2, .pause = 0.05f},  // pictures, atlases, fonts, videos
              {.loadingLimit = 1, .pause = 0.05f},  // bundles of models and scenes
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
    if (url.find(wrongPathMark) != url.npos)
        engine::log::plain("加载路径有问题：{} , type:{}", url, fileType);
    RecordeBundles::getInstance().Recorde(url);

    const auto makeRequest = [&] {
        const auto request = engine::make<LoadRequest>(url, fileType, options.priority.value_or(50),
                                                       options.isReal.value_or(false), options.timestamp);
        request->isThrowError = options.isThrowError;
        request->timeOut = options.timeOut;
        request->maxBytes = options.maxBytes;
        return request;
    };

    std::vector<Request> others;  // earlier requests for this path, whose callers join the new one
    if (const auto found = asset_map.find(url); found != asset_map.end()) {
        Cached& cached = found->second;
        if (cached.holder->checkRes()) {
            if (!completeFun) return;
            cached.holder->addKeepTime();
            if (!cached.answer) asyncRequestData.push_back(cached.answer = makeRequest());
            cached.answer->AddRequester(completeFun, options.customParam);
            return;
        }
        if (cached.answer) others.push_back(std::exchange(cached.answer, nullptr));
        forget(found);
    }
    if (const Request* failed = errorLoadingDic.find(url)) {
        others.push_back(*failed);
        errorLoadingDic.remove(url);
    }

    Request request = findRequest(url);
    if (!request) wait(request = makeRequest());
    for (const Request& other : others) request->CopyRequester(*other);
    const float preLoadKeepTime = PreLoadManager::getInstance().getUrlKeepTime(url, fileType);
    request->keepTime(preLoadKeepTime > 0 ? preLoadKeepTime : options.keepTime.value_or(60));
    request->AddRequester(completeFun, options.customParam, options.errorFun, options.proFun);
    startLoad(realSeconds() + checkExeTime);
}

LoadManager::Request LoadManager::findRequest(UrlRef url) const {
    if (const auto place = queuePositions.find(url); place != queuePositions.end())
        return waitForLoading.at(place->second);
    const auto found = std::ranges::find(loading, url, [](const Request& request) { return request->url(); });
    return found == loading.end() ? nullptr : *found;
}

void LoadManager::wait(const Request& request) {
    auto place = enqueue(request);
    // For each lower priority, the first request also moves behind all others of the same priority. This
    // looks odd, but must not change, because existing content relies on this order.
    while (++place != waitForLoading.end()) {
        const Request first = place->second;
        waitForLoading.erase(place);
        place = enqueue(first);
    }
    ++fileTypeGroupOf(*request).waiting;
}

LoadManager::Waiting::iterator LoadManager::enqueue(const Request& request) {
    const Place place{request->priority, ++lastQueueNumber};
    queuePositions[request->url()] = place;
    return waitForLoading.emplace(place, request).first;
}

LoadManager::Request LoadManager::dequeue(Waiting::iterator place) {
    const Request request = place->second;
    --fileTypeGroupOf(*request).waiting;
    queuePositions.erase(request->url());
    waitForLoading.erase(place);
    return request;
}

void LoadManager::startLoad(double loadStartTime) {
    const double now = realSeconds();
    const auto canAnyGroupStartLoad = [&] {
        return std::ranges::any_of(groups, [now](const FileTypeGroup& group) {
            return group.waiting > 0 && group.canStartLoad(now);
        });
    };
    auto place = waitForLoading.begin();
    while (place != waitForLoading.end() && canAnyGroupStartLoad()) {
        FileTypeGroup& group = fileTypeGroupOf(*place->second);
        if (!group.canStartLoad(now)) {
            ++place;
            continue;
        }
        const Place last = place->first;
        const Request request = dequeue(place);
        ++group.loading;
        loading.push_back(request);
        request->startLoad();  // may add a request to the queue, for the archive that contains the file
        if (realSeconds() > loadStartTime) return;
        place = waitForLoading.upper_bound(last);
    }
}

void LoadManager::OnFrame(float /*deltaTime*/) {
    const double end = realSeconds() + checkExeTime;
    if (!answer(end)) return;
    const bool wasLoading = !loading.empty();
    if (!checkRunningLoads(end)) return;
    if (!waitForLoading.empty())
        startLoad(end);
    else if (!wasLoading)
        runPeriodicTasks();
}

bool LoadManager::answer(double end) {
    // Requests that are added during the callbacks wait for the next OnFrame(). But callers who join the
    // current request are called back now.
    for (std::size_t count = asyncRequestData.size(); count > 0; --count) {
        const Request request = asyncRequestData.front();
        if (cacheEntryOf(request)) {
            request->CompleteCallBack(end);
            if (request->getRequestListCount() > 0) return false;  // the others are called in the next frame
            if (Cached* cached = cacheEntryOf(request)) cached->answer = nullptr;
            request->clear();
        }
        asyncRequestData.pop_front();
        if (realSeconds() > end) return false;
    }
    return true;
}

LoadManager::Cached* LoadManager::cacheEntryOf(const Request& answer) {
    const auto cached = asset_map.find(answer->url());
    return cached != asset_map.end() && cached->second.answer == answer ? &cached->second : nullptr;
}

bool LoadManager::checkRunningLoads(double end) {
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
        if (realSeconds() > end) return false;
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
    group.loadMark = realSeconds() + (isLoadingScreenShown ? 0 : group.pause);
}

void LoadManager::doWhenLoaded(const Request& re) {
    const std::string& url = re->url();
    error_map.erase(url);
    errorLoadingTimeDic.erase(url);
    if (url.find(wrongPathMark) != url.npos) LogManager::getInstance().showLog("错误加载：" + url);
    asset_map[url] = {re->getResource(), re};
    asyncRequestData.push_back(re);
}

void LoadManager::doWhenFailed(const Request& re) {
    ++error_map[re->url()];
    // Stored before the callbacks, because these may cancel the next try.
    errorLoadingDic.set(re->url(), re);
    re->ErrorCallBack();
    re->clear();
}

void LoadManager::runPeriodicTasks() {
    const double now = realSeconds();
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

void LoadManager::onSocketConnected(const engine::Value& bc) {
    if (bc.asInt32() == mainSocketId) {
        // Files that failed while the connection was down may be available again.
        error_map.clear();
        errorLoadingTimeDic.clear();
    }
    std::vector<Request> requests;
    for (const auto& [place, request] : waitForLoading) requests.push_back(request);
    for (const auto& [url, request] : std::exchange(errorLoadingDic, {})) {
        if (++errorLoadingTimeDic[url] <= maxRetries) {
            requests.push_back(request);
            ++fileTypeGroupOf(*request).waiting;
        } else {
            drop(request);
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

std::shared_ptr<LoadParam> LoadManager::getResource(UrlRef url, const std::string& charge) {
    const auto found = asset_map.find(url);
    if (found == asset_map.end()) return nullptr;
    found->second.holder->getOut(charge);
    return found->second.holder;
}

void LoadManager::returnResource(const std::shared_ptr<LoadParam>& lp, const std::string& charge,
                                 bool removeNow) {
    if (!lp) return;
    const std::shared_ptr<LoadParam> holder = lp;
    holder->returnTo(charge);
    onFileReturned(holder, removeNow);
}

void LoadManager::returnResource(const std::shared_ptr<M3dLoadParam>& lp, const std::string& charge,
                                 const std::string& modelStrm, const engine::Handle<engine::SceneObject>& go,
                                 bool removeNow) {
    if (!lp) return;
    const std::shared_ptr<M3dLoadParam> holder = lp;
    holder->returnTo(charge, modelStrm, go);
    onFileReturned(holder, removeNow);
}

void LoadManager::onFileReturned(const std::shared_ptr<LoadParam>& holder, bool removeNow) {
    const auto cached = asset_map.find(holder->url);
    if (cached == asset_map.end() || cached->second.holder != holder) {
        // This file is no longer in the cache, so it must be destroyed here after its last use.
        if (!holder->haveEle() && !holder->isDestroyed()) holder->Destroy();
    } else if (removeNow && holder->checkDispose(true) && !cached->second.hasWaitingCallers()) {
        removeFromCache(cached)->Destroy();
    }
}

std::shared_ptr<LoadParam> LoadManager::removeFromCache(Cache::iterator cached) {
    const Cached removed = std::move(cached->second);
    asset_map.erase(cached);
    if (removed.answer) drop(removed.answer);
    return removed.holder;
}

void LoadManager::forget(Cache::iterator cached) {
    const auto holder = removeFromCache(cached);
    if (!holder->haveEle()) holder->Destroy();  // otherwise it is destroyed when its last owner returns it
}

void LoadManager::removeLoad(UrlRef url, CompleteCallback completeFun) {
    const Request request = findRequest(url);
    if (const auto place = queuePositions.find(url); place != queuePositions.end()) {
        if (request->DelRequester(completeFun)) dequeue(waitForLoading.find(place->second));
        return;
    }
    if (request && request->DelRequester(completeFun) && request->isAsyncComplete()) {
        removeLoadingRequest(request);
        request->clear();
    }
    // A failed load is tried again as long as another caller waits for the file.
    const Request* failed = errorLoadingDic.find(url);
    if (!failed || (*failed)->DelRequester(completeFun)) removeErrorMapUrl(url);
}

bool LoadManager::isLoading(UrlRef url, CompleteCallback completeFun) const {
    const Request request = findRequest(url);
    return request && request->hasCompleteFun(completeFun);
}

bool LoadManager::comparedErrorMap(UrlRef url, std::int32_t errMaxNum) const {
    const auto failures = error_map.find(url);
    return failures != error_map.end() && failures->second >= errMaxNum;
}

void LoadManager::removeErrorMapUrl(UrlRef url) {
    error_map.erase(url);
    errorLoadingTimeDic.erase(url);
    if (const Request* found = errorLoadingDic.find(url)) {
        const Request request = *found;
        errorLoadingDic.remove(request->url());
        drop(request);
    }
}

void LoadManager::clearError() {
    error_map.clear();
    for (const auto& [url, request] : std::exchange(errorLoadingDic, {})) drop(request);
}

void LoadManager::clearAllLoading() {
    while (!waitForLoading.empty()) drop(dequeue(waitForLoading.begin()));
    while (!loading.empty()) {
        const Request request = loading.front();
        removeLoadingRequest(request);
        drop(request);
    }
    while (!errorLoadingDic.empty()) removeErrorMapUrl(Request(errorLoadingDic.begin()->second)->url());
}

void LoadManager::drop(const Request& request) {
    if (const std::int32_t callers = request->getRequestListCount())
        engine::log::plain("{} is loaded no more; {} waited for it", request->url(), callers);
    request->clear();
}

void LoadManager::addNeverDisposeRes(const std::string& name) {
    neverDisposeRes.insert(withBundleSuffix(name));
}
void LoadManager::removeNeverDisposeRes(const std::string& name) {
    neverDisposeRes.erase(withBundleSuffix(name));
}

std::int32_t LoadManager::disposeAsset(bool delNoUse, const std::vector<std::int32_t>& checkTypes,
                                       bool removeAll) {
    lastDisposeTime = realSeconds() + secondsBetweenCacheCleanups;
    const std::int32_t count = sweep(delNoUse, checkTypes, false, removeAll);
    engine::WebRequest::clearCookies();
    return count;
}

void LoadManager::UnloadUnusedAssets(bool delNoUse, const std::vector<std::int32_t>& checkTypes,
                                     bool removeAll) {
    const std::int64_t before = engine::memoryInUseKiB();
    disposeAsset(delNoUse, checkTypes, removeAll);
    engine::log::plain("memory: {} KiB before, {} KiB after", before, engine::memoryInUseKiB());
}

std::int32_t LoadManager::onCheckDispose(bool delNoUse, const std::vector<std::int32_t>& checkTypes,
                                         bool removeAll) {
    return sweep(delNoUse, checkTypes, removeAll, removeAll);
}

std::int32_t LoadManager::sweep(bool delNoUse, const std::vector<std::int32_t>& checkTypes,
                                bool includesFilesInUse, bool removeAll) {
    std::vector<std::string> unused;
    for (const auto& [url, cached] : asset_map) {
        LoadParam& holder = *cached.holder;
        if (!holder.checkDispose(delNoUse, includesFilesInUse)) continue;
        if (!checkTypes.empty() && std::ranges::count(checkTypes, holder.fileType) == 0) continue;
        if (neverDisposeRes.contains(holder.fileName()) || neverDisposeRes.contains(url)) continue;
        if (!includesFilesInUse && cached.hasWaitingCallers())
            engine::log::plain("该资源正在异步加载中。先不销毁  {}", url);
        else
            unused.push_back(url);
    }
    for (const std::string& url : unused) removeFromCache(asset_map.find(url))->Destroy(removeAll);
    return static_cast<std::int32_t>(unused.size());
}

void LoadManager::RemoveResourceNowAll(UrlRef url, bool unloadAllLoadedObjects) {
    if (const auto cached = asset_map.find(url); cached != asset_map.end()) {
        removeFromCache(cached)->Destroy(unloadAllLoadedObjects);
    } else if (const auto place = queuePositions.find(url); place != queuePositions.end()) {
        drop(dequeue(waitForLoading.find(place->second)));
    } else if (const Request request = findRequest(url)) {
        removeLoadingRequest(request);
        setNextLoadTime(request);
        drop(request);
    }
}

void LoadManager::RemoveAsyncRequestData(UrlRef url) {
    const auto cached = asset_map.find(url);
    if (cached != asset_map.end() && cached->second.answer)
        drop(std::exchange(cached->second.answer, nullptr));
}

void LoadManager::clearAllRes() {
    while (!asset_map.empty()) removeFromCache(asset_map.begin())->Destroy(true);
}

void LoadManager::removeOlderCopiesFromCache() {
    for (auto next = asset_map.begin(); next != asset_map.end();) {
        const auto cached = next++;
        const auto& [url, copy] = *cached;
        if (!copy.hasWaitingCallers() && isOutdated(url, *copy.holder)) forget(cached);
    }
}

void LoadManager::showResList() const {
    for (const auto& [url, cached] : asset_map)
        if (cached.holder->haveEle()) engine::log::plain("Res:{}   {}", url, cached.holder->getRefNum());
}

}  // namespace client
