#include "client/update/CWebUpdateResMgr.h"

#include "client/core/Deployment.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/SignedFile.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/UnpackFileManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/loader/LoadFileType.h"
#include "client/resource/loader/LoadManager.h"
#include "client/sdk/C_GameReported.h"
#include "client/ui/windows/MessageBox.h"
#include "client/update/CWebUpdateAppMgr.h"
#include "client/update/CWebUpdateBackMgr.h"
#include "client/update/CWebUpdateDown.h"
#include "client/update/CWebUpdateDown3.h"
#include "client/update/WebReqState.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Background.h"
#include "engine/core/Digest.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/net/WebRequest.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace client {
namespace {

const std::string updateCharge = "AutoUpdate";

/// Stands in the local list for the digest of a file that no list names.
constexpr std::string_view unknownDigest = "T0";

/// Before the player is asked.
constexpr std::int32_t mostRereads = 2;

/// Between two looks for a newer list during play. A file may arrive on the server just before its list.
constexpr double secondsBetweenLooks = 5;
/// After a list that can't be used, which may have megabytes.
constexpr double secondsAfterBadList = 60;

bool isListSigned() {
    return !Deployment::getInstance().codePatchKey.empty();
}

bool isPublishers(std::string_view list, std::int64_t version, std::string_view signature) {
    return SignedFile{"res", version, signature}.isGenuine(engine::sha256(list));
}

/// By this the content server gives out the files of that version.
std::string stampOf(std::int64_t version) {
    return "?a=" + std::to_string(version);
}

/// The first line of the stored list.
std::string headOf(std::int64_t version, const std::string& signature) {
    return fmt::format("{} {}\n", version, signature);
}

/// So that also a start without an update can tell what is genuine.
void keepSignedList(std::string_view list, std::int64_t version, const std::string& signature) {
    const std::string file = CWebUpdateDefine::localSignedList();
    const std::string text = headOf(version, signature).append(list);
    if (engine::files::exists(file) && engine::files::read(file) == text) return;
    LuaUtil::saveFileToLocale(file, text);
}

/// Null when there is none, or none with this beginning.
std::shared_ptr<FileListLoadParam> readSignedList(const std::string& wantedHead = {}) {
    const std::string file = CWebUpdateDefine::localSignedList();
    if (!engine::files::exists(file)) return nullptr;
    const std::string text = engine::files::read(file);
    if (!text.starts_with(wantedHead)) return nullptr;
    const std::size_t end = std::min(text.find('\n'), text.size());
    const auto head = engine::text::split(std::string_view(text).substr(0, end), " ");
    const std::string_view list = std::string_view(text).substr(std::min(end + 1, text.size()));
    const auto version = engine::tryReadNumber<std::int64_t>(head.front());
    if (!version || !isPublishers(list, *version, head.back())) {
        engine::log::error("{} isn't the publisher's list", file);
        return nullptr;
    }
    auto holder = engine::make<FileListLoadParam>();
    holder->initByText(std::string(list), false);
    if (holder->isBroken()) return nullptr;
    UrlManager::versionTimestamp = stampOf(*version);
    return holder;
}

std::shared_ptr<CWebUpdateVo> find(const std::shared_ptr<FileListLoadParam>& holder, const std::string& url) {
    const auto* entry = holder ? holder->list().find(url) : nullptr;
    return entry ? *entry : nullptr;
}

const engine::Json& jsonOf(const std::shared_ptr<LoadParam>& holder) {
    const auto json = std::dynamic_pointer_cast<JsonLoadParam>(holder);
    if (!json || !json->jsonObj().isObject()) throw engine::FormatError("it is no JSON object");
    return json->jsonObj();
}

std::shared_ptr<FileListLoadParam> listOf(const std::shared_ptr<LoadParam>& holder) {
    const auto list = std::dynamic_pointer_cast<FileListLoadParam>(holder);
    if (!list || list->isBroken()) throw engine::FormatError("it is no list of files");
    return list;
}

/// A missing or empty file leaves the version as it is, any other text than a number is 0.
void readLocalVersion(const std::string& path, std::int64_t& version) {
    engine::guarded(path, [&] {
        const std::string text = LuaUtil::ReadLocalFile(path).value_or("");
        if (!text.empty()) version = engine::tryReadNumber<std::int64_t>(text).value_or(0);
    });
}

/// One that makes no sense counts as missing.
std::int32_t setting(const engine::Json& file, const char* key, std::int32_t ifMissing,
                     std::int32_t largest = std::numeric_limits<std::int32_t>::max()) {
    const auto value = engine::tryReadNumber<std::int32_t>(file[key].toText());
    return value && *value > 0 ? std::min(*value, largest) : ifMissing;
}

}  // namespace

CWebUpdateResMgr& CWebUpdateResMgr::getInstance() {
    static CWebUpdateResMgr& instance = *new CWebUpdateResMgr;
    return instance;
}

CWebUpdateResMgr::CWebUpdateResMgr() : auo(engine::make<CWebUpdateVo>()) {
    auo->size(-1);
}

void CWebUpdateResMgr::load(const Source& source) {
    LoadManager& loader = LoadManager::getInstance();
    const auto done = [=, this, &loader](LoadRequest& request, const engine::Value&) {
        const auto holder = loader.getResource(request, updateCharge);
        try {
            source.use(holder);
        } catch (const engine::FormatError& error) {
            engine::log::error("{}: {}", source.address, error.what());
            loader.returnResource(holder, updateCharge, true);
            return retry(source);
        }
        // Whoever needs a list later on keeps it.
        if (source.fileType == LoadFileType::JSON) loader.returnResource(holder, updateCharge, true);
        (this->*source.next)();
    };
    const auto failed = [=, this, &loader](LoadRequest& request) {
        loader.removeErrorMapUrl(request.url());  // or the loader would try again by itself
        // Nobody wants to wait for that three times.
        if (request.isTimeOut) rereads = mostRereads;
        retry(source);
    };
    loader.Load(
        source.fileType, source.address, done,
        {.errorFun = failed, .priority = 300, .keepTime = 0, .isReal = true, .timestamp = source.timestamp});
}

void CWebUpdateResMgr::retry(Source source) {
    if (--source.tries > 0) return load(source);
    engine::log::error("the update can't read {}", source.address);
    if (source.lost) return source.lost();
    (this->*source.next)();
}

/// While a version is being switched, what comes from the server doesn't fit together.
void CWebUpdateResMgr::readAgain() {
    if (++rereads > mostRereads) return askForRetry(LangDefine::updateFailed);
    FrameTimerManager::getInstance().delayCall(1, [this](float) { onLoadWebVersion(); });
}

void CWebUpdateResMgr::askForRetry(std::int32_t text) {
    rereads = 0;
    // Something newer may have been published meanwhile, so version and list are read again, too.
    MessageBox{.des = LangDefine::getValue(text),
               .onSubClick = [this](const engine::Value&) { onLoadWebVersion(); }}
        .open();
}

void CWebUpdateResMgr::checkWebUpdate() {
    isSkipped = false;
    begin();
}

void CWebUpdateResMgr::skipCheckUpdate() {
    engine::log::plain("skipCheckUpdate");
    isSkipped = true;
    begin();
}

void CWebUpdateResMgr::begin() {
    inlayResVersion = webResVersion = inlayDllVersion = webDllVersion = localResVersion = 0;
    isUpdateEnd = 0;
    fileVersionLoaded = false;
    curLoadedSize = 0;
    rereads = 0;
    LoadManager::getInstance().clearError();
    engine::log::plain("update: serverRes {}", UrlManager::serverRes());
    if (UrlManager::serverRes()) return isListSigned() ? onLoadWebVersion() : checkEnd();

    engine::background::run(
        [folder = UrlManager::ResourcesRootPath()] { engine::files::removeDrafts(folder); });
    for (const std::string& file :
         {CWebUpdateDefine::localResVersionFile(), CWebUpdateDefine::localAppVersionFile(),
          CWebUpdateDefine::localDllVersionFile()})
        LuaUtil::saveFileToLocale(file, "0", true);
    LuaUtil::saveFileToLocale(CWebUpdateDefine::localeAllFile(), "", true);

    load({.fileType = LoadFileType::JSON,
          .address = CWebUpdateDefine::inlayVersionFile(),
          .use =
              [this](const auto& holder) {
                  const engine::Json& versions = jsonOf(holder);
                  inlayResVersion = versions["res"].toInt64();
                  inlayDllVersion = versions["dll"].toInt64();
                  inlayAppVersion = versions["app"].toInt64();
              },
          .next = &CWebUpdateResMgr::onLocalVersionLoaded});
}

void CWebUpdateResMgr::onLocalVersionLoaded() {
    readLocalVersion(CWebUpdateDefine::localResVersionFile(), localResVersion);
    readLocalVersion(CWebUpdateDefine::localDllVersionFile(), localDllVersion);
    readLocalVersion(CWebUpdateDefine::localAppVersionFile(), localAppVersion);
    isSkipped ? inlayResFileLoaded() : onLoadWebVersion();
}

void CWebUpdateResMgr::onLoadWebVersion() {
    load({.fileType = LoadFileType::JSON,
          .address = CWebUpdateDefine::serverVersionFile(),
          .timestamp = 1,
          .use =
              [this](const auto& holder) {
                  const engine::Json& file = jsonOf(holder);
                  const std::int64_t res = file["res"].toInt64();
                  const std::int64_t dll = file["dll"].toInt64();
                  webAppVersion = file["app"].toInt64(webAppVersion);
                  webResVersion = res;
                  webDllVersion = dll;
                  webAppSign = file["appSign"].toText();
                  webResSign = file["resSign"].toText();
                  CWebUpdateDown::BufferSize = setting(file, "BufferSize", 2048, 1 << 20);
                  CWebUpdateDown3::AppBufferSize = setting(file, "AppBufferSize", 4096, 1 << 20);
                  timeout = setting(file, "timeout", 20000);
                  ReadWriteTimeout = setting(file, "ReadWriteTimeout", 20000);
                  isRedownload = file["isRedownload"].toText() == "1";
                  CWebUpdateBackMgr::getInstance().setLimitSpeed(setting(file, "downloadSpeed", 0));
                  if (engine::isApple()) CWebUpdateDefine::serverIosAppUrl = file["iosAppUrl"].toText();
              },
          .next = &CWebUpdateResMgr::checkApp,
          .lost = [this] { isSkipped ? checkEnd() : readAgain(); },
          .tries = 1});
}

void CWebUpdateResMgr::checkApp() {
    engine::log::plain("versions packaged, local, published: res {} {} {}, dll {} {} {}, app {} {} {}",
                       inlayResVersion, localResVersion, webResVersion, inlayDllVersion, localDllVersion,
                       webDllVersion, inlayAppVersion, localAppVersion, webAppVersion);
    UrlManager::versionTimestamp = stampOf(webResVersion);
    if (isSkipped || UrlManager::serverRes()) return serverAllFileLoaded();
    engine::make<CWebUpdateAppMgr>()->Check({this, &CWebUpdateResMgr::inlayResFileLoaded});
}

void CWebUpdateResMgr::inlayResFileLoaded() {
    // A further pass of the mandatory files comes by here, too; these two lists are still good then.
    if (localFileParam) return onLocalFileListLoaded();
    load({.fileType = LoadFileType::FILE_LIST,
          .address = CWebUpdateDefine::inlayFileList(),
          .use = [this](const auto& holder) { inlayFileParam = listOf(holder); },
          .next = &CWebUpdateResMgr::onInlayFileListLoaded});
}

void CWebUpdateResMgr::onInlayFileListLoaded() {
    load({.fileType = LoadFileType::FILE_LIST,
          .address = "file://" + CWebUpdateDefine::localeAllFile(),
          .use = [this](const auto& holder) { localFileParam = listOf(holder); },
          .next = &CWebUpdateResMgr::onLocalFileListLoaded,
          .lost =
              [this] {
                  localFileParam = engine::make<FileListLoadParam>();  // so that downloads are recorded
                  onLocalFileListLoaded();
              }});
}

void CWebUpdateResMgr::onLocalFileListLoaded() {
    UnpackFileManager& unpacked = UnpackFileManager::getInstance();
    if (!unpacked.replaceFileList.empty()) {
        for (const std::string& path : unpacked.replaceFileList)
            if (const auto vo = find(inlayFileParam, path)) updateLocalFileParam(vo);
        if (saveAllFilesToLocale()) unpacked.unpackEnd();
    }
    if (!isSkipped) return serverAllFileLoaded();
    if (!isListSigned()) return checkEnd();
    if (!signedFileParam) signedFileParam = readSignedList();
    signedFileParam ? checkEnd() : onLoadWebVersion();  // at the first start only the server has it
}

void CWebUpdateResMgr::serverAllFileLoaded() {
    // That of an earlier pass, which the loader would hand out again.
    fileVersionLoaded = false;
    LoadManager::getInstance().returnResource(std::exchange(webFileParam, nullptr), updateCharge, true);
    // Most starts find the version of the last one, and the list of a large game has megabytes.
    if (isListSigned() && !isSkipped && !UrlManager::serverRes())
        webFileParam = readSignedList(headOf(webResVersion, webResSign));
    if (webFileParam) {
        signedFileParam = nullptr;
        return onServerAllFileLoaded();
    }
    load({.fileType = LoadFileType::FILE_LIST,
          .address = CWebUpdateDefine::serverAllFile(),
          .timestamp = 2,
          .use =
              [this](const auto& holder) {
                  takeServerList(std::dynamic_pointer_cast<FileListLoadParam>(holder));
              },
          .next = &CWebUpdateResMgr::onServerAllFileLoaded,
          .lost = [this] { isSkipped ? checkEnd() : readAgain(); },
          .tries = 1});
}

void CWebUpdateResMgr::takeServerList(const std::shared_ptr<FileListLoadParam>& list) {
    if (isListSigned()) {
        // The scripts in it are code, and their digests come from here.
        if (!isPublishers(list->text(), webResVersion, webResSign))
            throw engine::FormatError("it isn't the publisher's list of this version");
        if (!UrlManager::serverRes()) keepSignedList(list->text(), webResVersion, webResSign);
    }
    if (list->isBroken()) throw engine::FormatError("it is no list of files");
    signedFileParam = nullptr;
    (isSkipped || UrlManager::serverRes() ? signedFileParam : webFileParam) = list;
}

void CWebUpdateResMgr::onServerAllFileLoaded() {
    if (!webFileParam) {  // only the digests were wanted
        webResVersion = 0;
        return checkEnd();
    }
    fileVersionLoaded = true;
    // The versions alone tell too little: this may be an older content that was published again while a newer
    // one was on its way, and a start in a network that lied may have stored any number.
    compareLists();
    const bool isUpToDate = localResVersion == webResVersion && hotfixList.empty() &&
                            CWebUpdateBackMgr::getInstance().isUpdatingBgOver;
    isUpToDate && !isRefreshTick ? checkEnd() : checkHotfix();
}

void CWebUpdateResMgr::compareLists() {
    clearHotfixData();
    std::vector<std::shared_ptr<CWebUpdateVo>> updateList;
    std::vector<std::string> outdated;
    std::vector<std::string> inPackage;  // where the local copy is older
    hotfixSize = curLoadedSize;
    for (const auto& [path, vo] : webFileParam->list()) {
        const auto* stored = localFileParam->list().find(path);
        const bool isThere = stored && LuaUtil::checkLocalFileExists(path, false);
        // Without a digest only a new version tells that it is another file.
        const bool isComparable = !vo->md5().empty() || localResVersion == webResVersion;
        if (isThere && isComparable && (*stored)->md5() == vo->md5()) continue;
        if (isThere && !(*stored)->md5().empty()) outdated.push_back(path);
        if (const std::string& packaged = getInlayFileVo(path)->md5();
            !packaged.empty() && packaged == vo->md5()) {
            if (stored) inPackage.push_back(UrlManager::ResourcesRootPath() + path);
            continue;
        }
        if (vo->isModel() == CWebUpdateVo::mandatory) {
            hotfixList.push_back(vo);
            hotfixSize += vo->size();
        } else {
            updateList.push_back(vo);
        }
    }
    // They are replaced one by one, and the list is stored now and then. If this run ended between the two
    // and the old version were published again, their old digests would hide that they are new.
    for (const std::string& path : outdated) forgetDigest(path);
    if (!outdated.empty()) saveAllFilesToLocale();
    engine::background::run([files = std::move(inPackage)] {
        for (const std::string& file : files) {
            makeWay(file);
            engine::files::remove(file);
        }
    });
    std::ranges::stable_sort(updateList, {}, [](const auto& vo) { return vo->loadLv(); });
    CWebUpdateBackMgr& background = CWebUpdateBackMgr::getInstance();
    background.init(updateList);
    engine::log::plain("update: {} mandatory files of {} bytes, {} others of {} bytes", hotfixList.size(),
                       hotfixSize, updateList.size(), background.m_totalSize);
}

void CWebUpdateResMgr::checkEnd() {
    engine::log::plain("checkEnd");
    fileVersionLoaded = true;
    isUpdateEnd = 1;
    clearHotfixData();
    dropOldStartFiles();
    LoadManager::getInstance().onCheckDispose(true);
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::update_download_complete);
    MsgUtil::callFunc(EventsDefine::UPDATE_END);
}

/// Before there are lists, a local copy of these files is read whenever there is one. So that of an older
/// package goes.
void CWebUpdateResMgr::dropOldStartFiles() {
    if (!inlayFileParam) return;
    for (const auto& [path, vo] : inlayFileParam->list())
        if (UrlManager::isForTheStart(path) && LuaUtil::checkLocalFileExists(path, false) &&
            UrlManager::isNewestFileInInlay(path) == 0)
            engine::guarded(path, [this, &path = path] { dropLocalFile(path); });
}

std::shared_ptr<CWebUpdateVo> CWebUpdateResMgr::getWebFileVo(const std::string& url) const {
    const auto entry = find(webFileParam, url);
    return entry ? entry : auo;
}

std::shared_ptr<CWebUpdateVo> CWebUpdateResMgr::getInlayFileVo(const std::string& url) const {
    const bool isReadable = !UnpackFileManager::getInstance().isInArchive(url);
    const auto entry = isReadable ? find(inlayFileParam, url) : nullptr;
    return entry ? entry : auo;
}

std::shared_ptr<CWebUpdateVo> CWebUpdateResMgr::getLocalFileVo(const std::string& url) const {
    const std::lock_guard lock(localListLock);
    const auto entry = find(localFileParam, url);
    return entry && LuaUtil::checkLocalFileExists(url, false) ? entry : auo;
}

bool CWebUpdateResMgr::isGenuine(const std::string& url, const std::string& md5, std::int32_t loadType,
                                 bool isCode) {
    if (!isCode && !isListSigned()) return true;
    // The pictures of the start come before any list.
    if (isListSigned() && !webFileParam && !signedFileParam) signedFileParam = readSignedList();
    std::vector<std::shared_ptr<CWebUpdateVo>> entries{find(webFileParam, url), find(signedFileParam, url)};
    if (!isCode) entries.push_back(find(newerFileParam, url));  // scripts belong together
    if (loadType == 1) {
        entries.push_back(find(inlayFileParam, url));  // it may be a copy of that
        if (!isListSigned()) entries.push_back(getLocalFileVo(url));
    }
    std::erase_if(entries,
                  [](const auto& vo) { return !vo || vo->md5().empty() || vo->md5() == unknownDigest; });
    if (entries.empty()) return !isCode || !isListSigned();
    return std::ranges::any_of(
        entries, [&](const auto& vo) { return engine::text::equalIgnoringCase(vo->md5(), md5); });
}

bool CWebUpdateResMgr::awaitsNewerList() {
    using engine::WebRequest;
    const double now = engine::Clock::getInstance().realSeconds();
    if (!newerVersion && !newerList) {
        if (!isListSigned() || now < newerListDue) return false;
        newerListDue = now + secondsBetweenLooks;
        newerVersion = WebRequest::get(CWebUpdateDefine::serverVersionFile() + UrlManager::getNewTime(),
                                       {.timeLimit = 10, .mostBytes = 1 << 20});
        return true;
    }
    if (!(newerVersion ? newerVersion : newerList)->isDone()) return true;
    try {
        if (const auto answer = std::exchange(newerVersion, nullptr)) {
            const engine::Json file = engine::Json::read(answer->text());
            const std::int64_t known = newerFileParam ? newerResVersion : webResVersion;
            newerResVersion = file["res"].toInt64();
            newerResSign = file["resSign"].toText();
            if (newerResVersion == known) return false;
            newerList = WebRequest::get(CWebUpdateDefine::serverAllFile() + stampOf(newerResVersion),
                                        {.timeLimit = 20, .mostBytes = 64 << 20});
            return true;
        }
        const auto answer = std::exchange(newerList, nullptr);
        const auto list = engine::make<FileListLoadParam>();
        list->initByText(answer->bytes(), false);
        if (!isPublishers(answer->bytes(), newerResVersion, newerResSign) || list->isBroken())
            throw engine::FormatError("it isn't the publisher's list");
        newerFileParam = list;
        return true;
    } catch (const engine::FormatError& error) {
        newerResVersion = 0;  // the next look asks for the list again
        newerListDue = now + secondsAfterBadList;
        engine::log::warn("no newer list: {}", error.what());
        return false;
    }
}

void CWebUpdateResMgr::updateLocalFileParam(const std::shared_ptr<CWebUpdateVo>& auv) {
    const std::lock_guard lock(localListLock);
    if (!localFileParam) return;
    localFileParam->setAutpUpdateVo(auv);
    if (!auv->md5().empty()) hasNewFiles = true;
}

bool CWebUpdateResMgr::saveAllFilesToLocale() {
    const std::lock_guard saving(saveLock);
    std::string text;
    {
        // Others needn't wait for the disk.
        const std::lock_guard lock(localListLock);
        if (!localFileParam) return true;
        text = localFileParam->genSaveString();
    }
    // First the files, or a power cut could leave empty ones that the list calls good.
    if (hasNewFiles.exchange(false)) engine::files::flushToDisk(UrlManager::ResourcesRootPath());
    return LuaUtil::saveFileToLocale(CWebUpdateDefine::localeAllFile(), text, false);
}

void CWebUpdateResMgr::saveAllFilesSoon() {
    if (isSaveDue.exchange(true)) return;
    engine::background::run([this] {
        isSaveDue = false;  // first: what changes from now on may come too late for this time
        saveAllFilesToLocale();
    });
}

void CWebUpdateResMgr::forgetDigest(const std::string& path) {
    const auto vo = engine::make<CWebUpdateVo>();
    vo->path(path);
    updateLocalFileParam(vo);
}

void CWebUpdateResMgr::dropLocalFile(const std::string& url) {
    forgetDigest(url);
    saveAllFilesSoon();
    LuaUtil::deleteFile(UrlManager::ResourcesRootPath() + url);
}

bool CWebUpdateResMgr::dropSpoiltFile(const std::string& url) {
    const auto stored = getLocalFileVo(url);
    const bool isKnown = !stored->md5().empty() && stored->md5() != unknownDigest;
    if (isKnown && stored->describes(UrlManager::ResourcesRootPath() + url)) return false;
    engine::log::error("the local copy of {} is spoilt", url);
    dropLocalFile(url);
    return true;
}

void CWebUpdateResMgr::saveLocalResVersion() const {
    LuaUtil::saveFileToLocale(CWebUpdateDefine::localResVersionFile(), std::to_string(webResVersion), false);
}

void CWebUpdateResMgr::addFileToDic(std::int32_t type, const std::string& path, const std::string& md5,
                                    std::int64_t size, std::int16_t isModel, std::int16_t loadLv,
                                    std::int32_t state) {
    const auto vo = engine::make<CWebUpdateVo>();
    vo->path(path);
    vo->md5(md5);
    vo->size(size);
    vo->isModel(isModel);
    vo->loadLv(loadLv);
    vo->state = state;
    if (type == 1)
        updateLocalFileParam(vo);
    else if (inlayFileParam)
        inlayFileParam->setAutpUpdateVo(vo);
}

}  // namespace client
