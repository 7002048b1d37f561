#include "client/resource/loader/LoadRequest.h"

#include "client/core/Deployment.h"
#include "client/resource/CWebUpdateVo.h"
#include "client/resource/FileListLoadParam.h"
#include "client/resource/FileLists.h"
#include "client/resource/PackFileManager.h"
#include "client/resource/UnpackFileManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/AnimationCalculusLoadParam.h"
#include "client/resource/holders/AtlasLoadParam.h"
#include "client/resource/holders/AudioLoadParam.h"
#include "client/resource/holders/BinrayLoadParam.h"
#include "client/resource/holders/ConfigLoadParam.h"
#include "client/resource/holders/ControllerLoadParam.h"
#include "client/resource/holders/FontLoadParam.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/holders/LightMapLoadParam.h"
#include "client/resource/holders/LuaPackLoadParam.h"
#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/holders/ManifestLoadParam.h"
#include "client/resource/holders/PlayableLoadParam.h"
#include "client/resource/holders/ProfileLoadParam.h"
#include "client/resource/holders/SceneABLoadParam.h"
#include "client/resource/holders/ShaderLoadParam.h"
#include "client/resource/holders/TextureLoadParam.h"
#include "client/resource/holders/VideoLoadParam.h"
#include "client/resource/holders/ZipLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/resource/loader/LoadFileType.h"
#include "client/resource/loader/LoadManager.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/net/WebRequest.h"

#include <algorithm>

namespace client {
namespace {

using engine::make;
using engine::WebRequest;

double gameSeconds() {
    return engine::Clock::getInstance().gameSeconds();
}

/// For UrlManager::getVersionTimestamp(): adds the current time to the address, so that no cache can answer.
constexpr std::int32_t timestampTypeCurrentTime = 1;

/// Tables that are written in Lua count as scripts, too.
bool isScript(std::int32_t fileType, const std::string& url) {
    return fileType == LoadFileType::LUA || url.find("/lua/") != url.npos;
}

/// Whether the player may need the file at once: for a message box during the update, or for the login.
bool isNeededImmediately(const std::string& url) {
    return FileLists::getInstance().isUpdateEnd == 0 || UrlManager::isStartupResource(url);
}

/// Whether an older copy of the file may be used if the newest can't be loaded: for files that are needed at
/// once, and for all files before the content server's list is loaded. Scripts must always be the newest.
bool mayUseOlderCopy(std::int32_t fileType, const std::string& url) {
    if (UrlManager::serverRes() || isScript(fileType, url)) return false;
    return !FileLists::getInstance().webFileParam || isNeededImmediately(url);
}

}  // namespace

LoadRequest::LoadRequest(std::string url, std::int32_t type, std::int32_t priority, bool isReal,
                         std::int32_t timestamp)
    : fileType(type), priority(priority), _url(std::move(url)), _isReal(isReal), _timestamp(timestamp) {}

const std::string& LoadRequest::requestURl() {
    if (_realUrl.empty()) {
        if (_isReal) {
            _realUrl = _url;
        } else {
            _us = UrlManager::GetRealResourcesRootPath(_url, false);
            _realUrl = _us.rsUrl;
        }
        // Only addresses on servers get a version query. It requests the version of the loaded file lists,
        // because the server may already have a newer one.
        if (_isReal || _us.type == 2)
            _realUrl += _isReal || _timestamp != 0 ? UrlManager::getVersionTimestamp(_timestamp)
                                                   : UrlManager::versionTimestamp;
    }
    return _realUrl;
}

void LoadRequest::AddRequester(const DownCompleteDelegate& completeFun, const engine::Value& customParam,
                               const ErrorDelegate& errorFun, const ProcessDelegate& proFun) {
    static std::uint64_t lastCallerNumber = 0;
    requestersList.emplace_hint(requestersList.end(), ++lastCallerNumber,
                                Requester{completeFun, errorFun, proFun, customParam});
}

bool LoadRequest::hasCompleteFun(const DownCompleteDelegate& completeFun) const {
    return std::ranges::any_of(
        requestersList, [&](const auto& requester) { return requester.second.completeFun == completeFun; });
}

bool LoadRequest::DelRequester(const DownCompleteDelegate& completeFun) {
    const auto found = std::ranges::find_if(
        requestersList, [&](const auto& requester) { return requester.second.completeFun == completeFun; });
    if (found != requestersList.end()) requestersList.erase(found);
    return requestersList.empty();
}

void LoadRequest::CopyRequester(const LoadRequest& src) {
    requestersList.insert(src.requestersList.begin(), src.requestersList.end());
}

void LoadRequest::ErrorCallBack() {
    for (auto requester = requestersList.end(); requester != requestersList.begin();) {
        const std::uint64_t callerNumber = (--requester)->first;
        try {
            requester->second.errorFun(*this);
        } catch (const std::exception& error) {
            engine::log::error("{}  ErrorDelegate exception : {}", requestURl(), error.what());
        }
        requester = requestersList.lower_bound(callerNumber);  // the callback may have removed callers
    }
}

void LoadRequest::ProcessCallBack() {
    for (auto requester = requestersList.begin(); requester != requestersList.end() && _wwwObj;) {
        const std::uint64_t callerNumber = requester->first;
        requester->second.processFun(*this, _wwwObj->progress());
        requester = requestersList.upper_bound(callerNumber);
    }
}

bool LoadRequest::CompleteCallBack(double deadline) {
    while (!requestersList.empty()) {
        const Requester requester = std::move(requestersList.begin()->second);
        requestersList.erase(requestersList.begin());
        requester.completeFun(*this, requester.customParam);
        if (engine::Clock::getInstance().realSeconds() > deadline) return false;
    }
    return true;
}

void LoadRequest::clear() {
    if (_wwwObj) _wwwObj->dispose();
    _wwwObj = nullptr;
    discardPartialResult();
}

void LoadRequest::discardPartialResult() {
    zipBytes.reset();
    if (isFinished || !_param) return;
    _param->Destroy();
    _param = nullptr;
}

bool LoadRequest::isAsyncComplete() const {
    return !_param || _param->isDone();
}

void LoadRequest::startLoad() {
    _realUrl.clear();  // the newest copy may be in another place than at the last try
    fetch();
}

void LoadRequest::fetch() {
    discardPartialResult();
    startTime = gameSeconds();
    arrivedFraction = 0;
    isTimeOut = false;
    std::string address = requestURl();
    if (!_isReal && _us.type == 0) {
        const std::string archive = PackFileManager::getInstance().getPackFileName(_url);
        if (!archive.empty()) {
            loadFromType = LOAD_ZIP;
            LoadManager::getInstance().Load(
                LoadFileType::ZIP, UrlManager::GetInlayFilePath(archive), {this, &LoadRequest::onZipLoaded},
                {.errorFun = {this, &LoadRequest::onZipLoadedError}, .isReal = true});
            return;
        }
        const auto alias = UnpackFileManager::getInstance().getInlayFilePath(_url);
        if (alias && !alias->empty()) address = *alias;
    }
    isBackLoad = !_isReal && _us.type == 2;
    loadFromType = LOAD_NORMAL;
    _wwwObj = getLoadHandler(fileType, address);
}

std::shared_ptr<WebRequest> LoadRequest::getLoadHandler(std::int32_t type, const std::string& address) {
    // On Android, a video may be too large for the memory, so it is downloaded into a temporary file.
    const bool mayBeTooLargeForMemory = type == LoadFileType::VIDEO && isBackLoad &&
                                        engine::platform() == engine::Platform::android &&
                                        !UrlManager::isPathTraversal(_url);
    videoDownloadPath =
        mayBeTooLargeForMemory ? engine::files::temporaryPathFor(UrlManager::ResourcesRootPath() + _url) : "";
    engine::WebRequestOptions options{.outputPath = videoDownloadPath, .needsMd5 = needsDigestCheck()};
    if (isBackLoad && options.needsMd5)
        // The server may already have a newer version, which may be longer than the listed one. So a file
        // that is loaded into memory may always have up to 64 MB.
        options.maxBytes = std::max<std::int64_t>(FileLists::getInstance().getWebFileVo(_url)->maxBytes(),
                                                  videoDownloadPath.empty() ? 64 << 20 : 0);
    else if (type == LoadFileType::JSON || type == LoadFileType::FILE_LIST || type == LoadFileType::IMG)
        // These are version files, file lists and pictures of players, whose sizes aren't in the file lists.
        options.maxBytes = maxBytes.value_or(64 << 20);
    return WebRequest::get(address, options);
}

void LoadRequest::onZipLoaded(LoadRequest& request, const engine::Value& /*customParam*/) {
    if (const HeldFile<ZipLoadParam> zip(request, "zip"); zip) zipBytes = zip->getZipByte(_url);
}

void LoadRequest::onZipLoadedError(LoadRequest& request) {
    std::string reason;
    if (const auto& webRequest = request.wwwObj())
        reason = fmt::format(",url: {}{}{}", request.requestURl(), request.isTimeOut ? ", is time out ," : "",
                             webRequest->error());
    engine::log::error("{}  Load zip error:{}{}", engine::Clock::getInstance().realTime(), request.url(),
                       reason);
    startTime = gameSeconds() - TIME_OUT - 1;  // so that the next Check() reports a timeout
}

LoadRequest::State LoadRequest::Check() {
    const State state = loadFromType == LOAD_ZIP ? checkArchiveLoad() : checkWebRequest();
    const bool isResultUnusable = state == failed || (state == finished && _param->isWrongFileType);
    if (isResultUnusable && isBackLoad && mayUseOlderCopy(fileType, _url)) {
        // This network may block the content server, or a login page of the network may have answered in its
        // place. So the copy in the package is tried.
        clear();
        _us = UrlManager::getResByType(_url, 0);
        _realUrl = _us.rsUrl;
        fetch();
        return running;
    }
    isFinished = state == finished;
    return state;
}

LoadRequest::State LoadRequest::checkArchiveLoad() {
    if (zipBytes && !_param) genResource();
    if (_param && _param->isDone()) return finished;
    // The file isn't being decoded: it is damaged, or files of its type can't be loaded from an archive.
    if (_param && !_param->isDecoding()) return failed;
    return checkTimeOut(" out time! zip load. ") ? failed : running;
}

LoadRequest::State LoadRequest::checkWebRequest() {
    if (!_wwwObj) return failed;
    if (!_wwwObj->error().empty()) return fail(_wwwObj->error());
    if (const float loadedFraction = _wwwObj->progress(); loadedFraction > arrivedFraction) {
        arrivedFraction = loadedFraction;
        startTime = gameSeconds();
    }
    if (checkTimeOut(" load out time!")) return failed;
    if (!_wwwObj->isDone()) return keepsThePlayerWaiting() ? fail("it is stuck on the way") : running;
    if (!_param) {
        try {
            if (needsDigestCheck() && !acceptIfDigestMatches()) return onDigestMismatch();
        } catch (const engine::FileError& error) {
            return fail(error.what());
        }
        if (isBackLoad) saveToSd();
        genResource();
    }
    if (_param->isDecoding()) return running;
    if (_param->isLocalCopyDamaged) return loadFromElsewhere();
    return _param->isDone() ? finished : fail("it can't be used");
}

LoadRequest::State LoadRequest::onDigestMismatch() {
    FileLists& lists = FileLists::getInstance();
    if (loadsFromLocalFolder()) {
        lists.deleteLocalFile(_url);
        return loadFromElsewhere();
    }
    // The file may have been published during play, after the file lists were loaded. So a newer list is
    // requested, except for scripts and videos. Scripts must all be of one version, and a listed video is
    // only stored if it has the digest in the current list.
    if (!isScript(fileType, _url) && videoDownloadPath.empty() && lists.requestNewerList()) return running;
    // A cache in the network may have sent an older version. With the current time, no cache can answer.
    if (_timestamp != timestampTypeCurrentTime) {
        _timestamp = timestampTypeCurrentTime;
        return restart();
    }
    return fail("it isn't the published file");
}

LoadRequest::State LoadRequest::loadFromElsewhere() {
    engine::log::error("the local copy of {} wasn't what was published", _url);
    return restart();
}

LoadRequest::State LoadRequest::restart() {
    clear();
    startLoad();
    return running;
}

LoadRequest::State LoadRequest::fail(std::string_view reason) const {
    if (isThrowError) engine::log::error("{} load error: {}", _realUrl, reason);
    return failed;
}

bool LoadRequest::checkTimeOut(std::string_view message) {
    // While the phone sleeps, or the player answers a call, nothing can arrive. So this time doesn't count.
    constexpr double maxFrameSecondsWithoutSleep = 5;
    const double now = gameSeconds();
    const double sleptSeconds =
        std::max(engine::Clock::getInstance().frameSeconds() - maxFrameSecondsWithoutSleep, 0.0);
    startTime = std::min(startTime + sleptSeconds, now);
    if (now - startTime <= timeOut.value_or(TIME_OUT)) return false;
    engine::log::error("{}{}", requestURl(), message);
    isTimeOut = true;
    return true;
}

bool LoadRequest::keepsThePlayerWaiting() const {
    constexpr double maxSecondsWithoutProgress = 5;
    return gameSeconds() - startTime > maxSecondsWithoutProgress && isBackLoad && isNeededImmediately(_url) &&
           FileLists::getInstance().getInlayFileVo(_url)->hasDigest();
}

bool LoadRequest::needsDigestCheck() const {
    if (_isReal || _us.type == 0) return false;
    return !videoDownloadPath.empty() || isScript(fileType, _url) ||
           !Deployment::getInstance().codePatchKey.empty();
}

bool LoadRequest::acceptIfDigestMatches() const {
    FileLists& lists = FileLists::getInstance();
    const std::string& md5 = _wwwObj->md5();
    if (videoDownloadPath.empty()) return lists.isFileAllowed(_url, md5, _us.type, isScript(fileType, _url));
    const std::string& listedMd5 = lists.getWebFileVo(_url)->md5();
    const bool isPublishedVideo = lists.isFileAllowed(_url, md5, _us.type, false) &&
                                  (listedMd5.empty() || engine::text::equalIgnoringCase(listedMd5, md5));
    if (isPublishedVideo)
        engine::files::rename(videoDownloadPath, UrlManager::ResourcesRootPath() + _url);
    else
        engine::files::remove(videoDownloadPath);
    return isPublishedVideo;
}

void LoadRequest::saveToSd() {
    FileLists& lists = FileLists::getInstance();
    // Before the file lists are loaded, nobody can tell whether the content server has sent the right file.
    if (UrlManager::serverRes() || !lists.fileVersionLoaded || UrlManager::isNewestFileInInlay(_url) != 2)
        return;
    if (UrlManager::isPathTraversal(_url)) {
        engine::log::warn("{} isn't kept: it would lie outside the local folder", _url);
        return;
    }
    auto vo = lists.getWebFileVo(_url);
    try {
        if (vo->md5().empty()) {
            // An unlisted file may be forged, and once stored it would never be requested again.
            const auto& signedList = lists.signedFileList;
            if (!Deployment::getInstance().codePatchKey.empty() &&
                !(signedList && signedList->list().find(_url)))
                return;
            vo = make<CWebUpdateVo>();
            vo->md5(CWebUpdateVo::unlistedDigest);
            vo->size(static_cast<std::int64_t>(
                videoDownloadPath.empty() ? _wwwObj->bytes().size()
                                          : engine::files::fileSize(UrlManager::ResourcesRootPath() + _url)));
        }
        vo->path(_url);
        if (videoDownloadPath.empty())
            lists.SetVoLoadOver(vo, _wwwObj->bytes());
        else
            lists.onFileStored(vo);
    } catch (const std::exception& error) {
        engine::log::info("保存文件到SD卡出错：{} md5:{} exception:{}", _url, vo->md5(), error.what());
    }
}

void LoadRequest::genResource() {
    _param = genLoadParam();
    _param->url = _url;
    _param->fileType = fileType;
    _param->keepTime(_keepTime);
    _param->isFromPackage = !_isReal && _us.type == 0;
    _param->isFromLocalFolder = loadsFromLocalFolder();
    // If decoding throws an exception, `_param` stays without content.
    engine::runGuarded(_url, [this] {
        if (loadFromType == LOAD_ZIP)
            _param->initByBytes(std::move(*std::exchange(zipBytes, std::nullopt)));
        else
            _param->decodeFromWww(*_wwwObj);
    });
}

std::shared_ptr<LoadParam> LoadRequest::genLoadParam() const {
    switch (fileType) {
        case LoadFileType::IMG:
        case LoadFileType::MAP: return make<TextureLoadParam>();
        case LoadFileType::IMG_SCENE: return make<TextureLoadSceneParam>();
        case LoadFileType::TXT:
        case LoadFileType::JSON: return make<JsonLoadParam>();
        case LoadFileType::BINARY: return make<BinrayLoadParam>();
        case LoadFileType::MOTOR3D: return make<M3dLoadParam>();
        case LoadFileType::LUA: return make<LuaPackLoadParam>();
        case LoadFileType::CONFIG_FILE: return make<ConfigLoadParam>();
        case LoadFileType::SHADER: return make<ShaderLoadParam>();
        case LoadFileType::MATS: return make<MaterialLoadParam>();
        case LoadFileType::ATLAS: return make<AtlasLoadParam>();
        case LoadFileType::FONT: return make<FontLoadParam>();
        case LoadFileType::AUDIO: return make<AudioLoadParam>();
        case LoadFileType::VIDEO: return make<VideoLoadParam>();
        case LoadFileType::PROFILE: return make<ProfileLoadParam>();
        case LoadFileType::PLAYABLE: return make<PlayableLoadParam>();
        case LoadFileType::ANIMATION_CALCULUS: return make<AnimationCalculusLoadParam>();
        case LoadFileType::CONTROLLER: return make<ControllerLoadParam>();
        case LoadFileType::AB_MANIFEST: return make<ManifestLoadParam>();
        case LoadFileType::SCENE_AB: return make<SceneABLoadParam>();
        case LoadFileType::LIGHTMAP: return make<LightMapLoadParam>();
        case LoadFileType::FILE_LIST: return make<FileListLoadParam>();
        case LoadFileType::ZIP: return make<ZipLoadParam>();
        default: return make<LoadParam>();
    }
}

}  // namespace client
