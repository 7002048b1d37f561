#include "client/config/ConfigManager.h"

#include "client/config/FilterText.h"
#include "client/config/LanUtil.h"
#include "client/config/LangDefine.h"
#include "client/config/tables/FirstConfigData.h"
#include "client/config/tables/IosReplaceConfigData.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/lua/LuaManager.h"
#include "client/lua/LuaUtil.h"
#include "client/media/AudioManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/ConfigLoadParam.h"
#include "client/resource/holders/LuaPackLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/MessageBox.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

const std::string ownerTag = "config";
constexpr std::int32_t FIRSTVORN_CONFIG_TYPE = 1;  // FirstConfigStruct::type of the tables for C++ code

constexpr std::int32_t loadingTablesTextId = 105030;
constexpr std::int32_t loadingTablesOnAppleTextId = 105034;

std::string progressText(std::int32_t appleTextId) {
    return LanUtil::getValue(engine::isApple() ? appleTextId : loadingTablesTextId);
}

}  // namespace

struct ConfigManager::ConfigCallBackStruct : engine::Shared {
    ConfigCallBackStruct(std::string name, std::string url, std::int32_t fileType,
                         LoadRequirement requirement, ConfigLoadedCallBack callBack)
        : fileName(std::move(name)),
          url(std::move(url)),
          fileType(fileType),
          requirement(requirement),
          callBack(std::move(callBack)) {}

    const std::string fileName;  // the table's name, even if its file has another name
    const std::string url;
    const std::int32_t fileType;
    const LoadRequirement requirement;
    const ConfigLoadedCallBack callBack;
};

ConfigManager& ConfigManager::getInstance() {
    static ConfigManager& instance = *new ConfigManager;
    return instance;
}

void ConfigManager::loadConfig(const FirstConfigStruct& row, LoadRequirement requirement,
                               const ConfigLoadedCallBack& callBack) {
    const bool isReadByCpp = row.type == FIRSTVORN_CONFIG_TYPE;
    if (!isReadByCpp) engine::log::error("====加载了lua配置！！！");
    loadTable(engine::make<ConfigCallBackStruct>(
        row.fileName, UrlManager::GetConfigPath(getReplaceFileName(row.fileName)),
        isReadByCpp ? LoadFileType::CONFIG_FILE : LoadFileType::LUA, requirement, callBack));
}

void ConfigManager::loadOriginalTable(const std::string& name, LoadRequirement requirement,
                                      const ConfigLoadedCallBack& callBack) {
    loadTable(engine::make<ConfigCallBackStruct>(name, UrlManager::GetConfigPath(name),
                                                 LoadFileType::CONFIG_FILE, requirement, callBack));
}

void ConfigManager::loadTable(const Load& table) {
    LoadManager::getInstance().Load(table->fileType, table->url, {this, &ConfigManager::onConfigLoaded},
                                    {.customParam = table,
                                     .errorFun = [this, table](LoadRequest&) { onLoadError(table); },
                                     .priority = 50,
                                     .keepTime = 60,
                                     .errMaxNum = 0});
}

void ConfigManager::onConfigLoaded(LoadRequest& request, const engine::Value& param) {
    const Load table = param.asShared<ConfigCallBackStruct>();
    std::erase(failedTables, table);
    if (storeTable(request, table->fileName)) return table->callBack(table->fileName);
    // The damaged file is deleted, because another attempt would only read the same local copy again.
    if (const std::string folder = UrlManager::ResourcesRootPath(); !folder.empty())
        LuaUtil::deleteFile(folder + table->url);
    onLoadError(table);
}

bool ConfigManager::storeTable(const LoadRequest& request, const std::string& name) {
    if (const HeldFile<ConfigLoadParam> file(request, ownerTag); file) {
        const auto table = file->getConfig(name);
        if (table) configs[name] = table;
        return table != nullptr;
    }
    const HeldFile<LuaPackLoadParam> pack(request, ownerTag);
    if (!pack) return false;
    for (const std::string& script : pack->scripts()) LuaManager::getInstance().onDecompress(name, script);
    return true;
}

void ConfigManager::onLoadError(const Load& table) {
    engine::log::error("the table \"{}\" can't be loaded from {}", table->fileName, table->url);
    if (table->requirement == LoadRequirement::optional) {
        LoadManager::getInstance().removeLoad(table->url, {this, &ConfigManager::onConfigLoaded});
        return table->callBack(table->fileName);
    }
    // LoadManager also retries by itself, so the same table may fail again while the message box is open.
    if (std::ranges::count(failedTables, table) == 0) failedTables.push_back(table);
    MessageBox::askToRetry({this, &ConfigManager::retryFailedTables});
}

void ConfigManager::retryFailedTables(const engine::Value&) {
    for (const Load& table : std::exchange(failedTables, {})) {
        LoadManager::getInstance().removeLoad(table->url, {this, &ConfigManager::onConfigLoaded});
        loadTable(table);
    }
}

void ConfigManager::loadFirstFileList() {
    if (PlayerData::getInstance().phpData.config_replace != 0)
        loadOriginalTable("ios_replace", LoadRequirement::required,
                          {this, &ConfigManager::onIosReplaceFileLoaded});
    else
        onIosReplaceFileLoaded({});
}

void ConfigManager::onIosReplaceFileLoaded(const std::string&) {
    loadOriginalTable("first", LoadRequirement::required, {this, &ConfigManager::onFirstFileLoaded});
}

void ConfigManager::onFirstFileLoaded(const std::string& name) {
    firstListStructs = getConfig<FirstConfigData>(name)->getOneTypeList();
    std::erase_if(firstListStructs, [](const FirstConfigStruct& row) {
        const bool isUnknown = !ConfigRelevance::getConfig().contains(row.fileName);
        if (isUnknown) engine::log::error("nothing can read the table \"{}\"", row.fileName);
        return isUnknown;
    });
    loadAllTables(firstListStructs, LoadRequirement::required, {this, &ConfigManager::onFirstLoadedCallBack});
    if (loadList.empty()) return openStartWindow();
    showProgress(engine::isApple() ? LangDefine::getValue(LangDefine::updateProgressTextId)
                                   : LanUtil::getValue(loadingTablesTextId),
                 LoadingScreenData::LOADING_CONFIG);
}

void ConfigManager::onFirstLoadedCallBack(const std::string& name) {
    if (!removeFromLoadList(name)) return;
    showProgress(progressText(loadingTablesOnAppleTextId), LoadingScreenData::LOADING_CONFIG);
    if (loadList.empty()) openStartWindow();
}

void ConfigManager::openStartWindow() {
    firstConfigLoaded = 1;
    FilterText::GetInstance().GetFilterStr("", 0);  // makes FilterText load the forbidden words now
    LoadingScreenData::hide();
    AudioManager::init();
    AudioManager::play("LOGIN_WIN_BG");
    openWindow(WindowDefine::StartWindow);
}

void ConfigManager::reloadIosReplaceFile() {
    if (PlayerData::getInstance().phpData.config_replace != 0)
        loadOriginalTable("ios_replace", LoadRequirement::optional,
                          {this, &ConfigManager::onReIosReplaceFileLoaded});
}

void ConfigManager::onReIosReplaceFileLoaded(const std::string&) {
    iosReplaceListStructs.clear();
    std::ranges::copy_if(
        firstListStructs, std::back_inserter(iosReplaceListStructs),
        [this](const FirstConfigStruct& row) { return getReplaceFileName(row.fileName) != row.fileName; });
}

std::string ConfigManager::getReplaceFileName(const std::string& tableName) const {
    const std::int32_t edition = PlayerData::getInstance().phpData.config_replace;
    if (edition == 0) return tableName;
    const auto replacementTable = getConfig<IosReplaceConfigData>("ios_replace");
    return replacementTable ? replacementTable->getReplaceName(edition, tableName) : tableName;
}

void ConfigManager::loadOtherConfig() {
    if (hasLoaded || iosReplaceListStructs.empty()) return MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
    loadAllTables(iosReplaceListStructs, LoadRequirement::optional,
                  {this, &ConfigManager::onSencondLoadedCallBack});
    showProgress(progressText(LanUtil::loadingOnAppleTextId), LoadingScreenData::LOADING_NOR);
}

void ConfigManager::onSencondLoadedCallBack(const std::string& name) {
    if (!removeFromLoadList(name) || !loadList.empty()) return;
    hasLoaded = true;
    MsgUtil::callFunc(EventsDefine::CONFIG_LOADED);
}

void ConfigManager::loadAllTables(const std::vector<FirstConfigStruct>& rows, LoadRequirement requirement,
                                  const ConfigLoadedCallBack& callBack) {
    loadList.clear();  // a logout may have interrupted an earlier load
    fileNum = rows.size();
    for (const FirstConfigStruct& row : rows) {
        loadList.push_back(row.fileName);
        loadConfig(row, requirement, callBack);
    }
}

bool ConfigManager::removeFromLoadList(const std::string& name) {
    const auto entry = std::ranges::find(loadList, name);
    if (entry == loadList.end()) return false;
    loadList.erase(entry);
    return true;
}

void ConfigManager::showProgress(const std::string& text, std::int32_t type) const {
    LoadingScreenData::show(static_cast<std::int64_t>(fileNum),
                            static_cast<std::int64_t>(fileNum) - static_cast<std::int64_t>(loadList.size()),
                            text, type);
}

}  // namespace client
