#include "client/lua/LuaManager.h"

#include "LuaDes_generated.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/lua/LuaBinder.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/BinrayLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/ui/controls/PoolManager.h"
#include "client/ui/windows/MessageBox.h"
#include "engine/app/Files.h"
#include "engine/core/FlatBuffer.h"
#include "engine/core/Gzip.h"
#include "engine/core/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/script/ScriptDriver.h"

#include <deque>

namespace client {
namespace {

const std::string scriptIndexUrl = "/lua/casualDes.gl";
const std::string scriptPackUrl = "/lua/casual.gl";
const std::string mainScriptName = "main";

}  // namespace

LuaManager& LuaManager::getInstance() {
    static LuaManager& instance = *new LuaManager;
    return instance;
}

void LuaManager::init() {
    hasLoadingStarted = true;
    resumeLoading();
}

void LuaManager::resumeLoading(const engine::Value&) {
    if (!hasLoadingStarted || state) return;
    if (!luaDesMap) loadPackFile(scriptIndexUrl);
    if (!luaZipData) loadPackFile(scriptPackUrl);
}

void LuaManager::loadPackFile(const std::string& url) {
    LoadManager& loader = LoadManager::getInstance();
    const DownCompleteDelegate onLoaded{
        this, url == scriptIndexUrl ? &LuaManager::onCasualDesLoad : &LuaManager::onCasualLoad};
    if (loader.isLoading(url, onLoaded)) return;
    loader.removeErrorMapUrl(url);  // otherwise the loader refuses a file that has failed too often
    loader.LoadMpt(url, onLoaded,
                   {.errorFun = {this, &LuaManager::onLoadError}, .priority = 50, .keepTime = 60.0f});
}

std::optional<std::string> LuaManager::readBytes(const LoadRequest& request) {
    const HeldFile<BinrayLoadParam> file(request, "lua");
    return file ? file->bytes() : std::nullopt;
}

void LuaManager::onCasualDesLoad(LoadRequest& request, const engine::Value&) {
    try {
        const auto bytes = readBytes(request);
        if (!bytes) throw engine::FormatError("it can't be read");
        const auto* records = engine::readFlatBuffer<LuaDes::DesData>(*bytes).Data();
        engine::text::MapIgnoringCase<ScriptLocation> locations;
        for (std::uint32_t i = 0; records && i < records->size(); ++i) {
            const auto* record = records->Get(i);
            if (record->Name()) locations[record->Name()->str()] = {record->Pos(), record->Len()};
        }
        luaDesMap = std::move(locations);
    } catch (const engine::FormatError& error) {
        // Deletes the damaged file from cache and disk, or the next attempt would read the same bytes.
        engine::log::error("{}: {}", scriptIndexUrl, error.what());
        LoadManager::getInstance().RemoveResourceNowAll(scriptIndexUrl, true);
        if (const std::string folder = UrlManager::ResourcesRootPath(); !folder.empty())
            LuaUtil::deleteFile(folder + scriptIndexUrl);
        return onLoadError(request);
    }
    if (luaZipData) onLuaMainLoaded();
}

void LuaManager::onCasualLoad(LoadRequest& request, const engine::Value&) {
    luaZipData = readBytes(request);
    if (!luaZipData) return onLoadError(request);
    if (luaDesMap) onLuaMainLoaded();
}

/// The game can't go on without its scripts, so the player is asked to try again.
void LuaManager::onLoadError(LoadRequest& request) {
    engine::log::error("{} can't be loaded", request.url());
    MessageBox::askToRetry({this, &LuaManager::resumeLoading});
}

void LuaManager::onLuaMainLoaded() {
    buildLua();
    addLuaTimer();
}

void LuaManager::buildLua() {
    if (state) return;
    state = std::make_unique<engine::script::State>(
        [this](const std::string& name) { return getLuaBuffer(name); });
    state->run(mainScriptName);
    LuaBinder::Bind();
    MsgUtil::addEventListener(EventNames::LUA_OBJECT_NUM, {this, &LuaManager::onLuaObjNum});
    if (const auto camera = engine::Scenes::getInstance().find("Main Camera"))
        camera->add<engine::script::ScriptDriver>().state(state.get());
}

void LuaManager::addLuaTimer() {
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    if (timers.hasFunction({this, &LuaManager::onLuaUpdate}) < 0)
        timers.add("lua collect", 0.01f, {this, &LuaManager::onLuaUpdate});
}

void LuaManager::onLuaUpdate(float) {
    if (!state || _isBind || !LuaBinder::firstBind(state->lua())) return;
    _isBind = true;
    LuaBinder::sencondBind(state->lua());
    // The scripts add their windows here. If one of them fails, the login must still go on.
    engine::runGuarded("addLuaWindow", [this] { getFuntion("addLuaWindow").call(); });
    if (_isWaitBind) MsgUtil::callFunc(EventNames::userInfoComplete);
}

engine::script::Function LuaManager::getFuntion(std::string_view funName) const {
    return state ? state->function(funName) : engine::script::Function();
}

engine::script::Table LuaManager::getTable(std::string_view tableName) const {
    return state ? state->table(tableName) : engine::script::Table();
}

void LuaManager::luaGC(const engine::Value&) {
    if (!state) return;
    using Collect = engine::script::State::CollectMode;
    getFuntion("LuaGC").call();
    state->collectGarbage(Collect::fully);
    state->collectGarbage(Collect::oneStep);
}

void LuaManager::onLuaObjNum(const engine::Value& /*param*/) {
    PoolManager::showInfo();
}

void LuaManager::dispose() {
    FrameTimerManager::getInstance().removeCallback({this, &LuaManager::onLuaUpdate});
    // The State object itself stays, because the ScriptDriver on the camera still points to it.
    if (state) state->dispose();
}

std::string LuaManager::getLuaName(std::string_view name) {
    name = name.substr(0, name.find('.'));
    return std::string(name.substr(name.rfind('/') + 1));
}

std::optional<std::string> LuaManager::getLuaBuffer(const std::string& name) {
    const std::string scriptName = getLuaName(name);
    engine::log::info("getLuaBuffer:{}", scriptName);
    if (luaDesMap && luaZipData) {
        if (const auto found = luaDesMap->find(scriptName); found != luaDesMap->end()) {
            const ScriptLocation& location = found->second;
            if (location.Len < 1) return std::string();
            if (location.Pos < 0) throw engine::FormatError("the script pack has no '{}'", scriptName);
            return engine::gunzipPart(*luaZipData, static_cast<std::size_t>(location.Pos),
                                      static_cast<std::size_t>(location.Len));
        }
    }
    const auto storedScript = luaDic.find(scriptName);
    if (storedScript == luaDic.end()) return std::nullopt;
    if (scriptName == mainScriptName) return storedScript->second;
    return std::move(luaDic.extract(storedScript).mapped());
}

void LuaManager::loadLocalLuaFiles() {
    if (isLuaLoaded) return;
    readLuaFloder();
    isLuaLoaded = true;
}

void LuaManager::readLuaFloder() {
    std::deque<std::string> folders{ServerConfig::luaPath, ServerConfig::configPath};
    while (!folders.empty()) {
        for (const std::string& subfolder : engine::files::foldersIn(folders.front()))
            if (!subfolder.ends_with("/.svn")) folders.push_back(subfolder);
        for (const std::string& file : engine::files::filesIn(folders.front())) readLocalScript(file);
        folders.pop_front();
    }
}

void LuaManager::readLocalScript(const std::string& path) {
    luaDic[GetRealName(path)] = engine::files::readText(path);
}

std::string LuaManager::GetRealName(const std::string& path) {
    const std::string name = path.substr(path.rfind('/') + 1);
    return name.substr(0, name.rfind('.'));
}

void LuaManager::RefreshLuaFile(const std::string& luaFile) {
    if (!state || luaFile.empty()) return;
    for (const std::string& file : engine::files::find(ServerConfig::luaPath, luaFile + ".lua"))
        readLocalScript(file);
}

}  // namespace client
