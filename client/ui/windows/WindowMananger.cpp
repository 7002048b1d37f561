#include "client/ui/windows/WindowMananger.h"

#include "client/config/CommonConfig.h"
#include "client/config/ConfigManager.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/lua/LuaManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/HeldFile.h"
#include "client/resource/loader/LoadManager.h"
#include "client/ui/controls/PoolConnect.h"
#include "client/ui/controls/PoolManager.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/WinParam.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <array>

namespace client {
namespace {

using engine::Value;

bool containsName(const std::vector<std::string>& names, const std::string& name) {
    return std::ranges::find(names, name) != names.end();
}

/// Returns false if the function is missing or fails. Both are logged.
template <class... Arguments>
bool callScriptFunction(const char* name, const Arguments&... arguments) {
    const auto function = LuaManager::getInstance().getFuntion(name);
    return function && engine::runGuarded(name, [&] { function.call(arguments...); });
}

void passDataToScripts(const std::string& winName, const Value& data) {
    const auto* lua = LuaManager::getInstance().lua();
    if (data.isNull() || !lua) return;
    engine::runGuarded("c_addWinData", [&] { lua->findFunction("c_addWinData").call(winName, data); });
}

/// Makes the windows visible from the latest one down to the first that hides those below it.
void showUncoveredWindows(const WindowMananger& windows) {
    const std::vector<std::string> shownNames = windows.shownWindowNames();
    bool areOthersHidden = false;
    for (auto name = shownNames.rbegin(); name != shownNames.rend() && !areOthersHidden; ++name) {
        const ShownWindow window = windows.getShowWindow(*name);
        if (!window) continue;
        areOthersHidden = window->hideOther();
        window->visible(true);
    }
    // The loop may not have reached the top window, because its layer can put it above later windows.
    if (const ShownWindow top = windows.getTopWindow(); top && !top->visible()) top->visible(true);
}

/// How files of one type are loaded before a window opens.
struct PreLoadKind {
    std::int32_t type;
    const char* folder;
    bool isBundle;
    float keepTime;
};
constexpr std::array preLoadKinds{
    PreLoadKind{LoadFileType::IMG, "", false, 20},
    PreLoadKind{LoadFileType::MOTOR3D, "", true, 60},
    PreLoadKind{LoadFileType::ATLAS, "/uiatlas/", true, 20},
    PreLoadKind{LoadFileType::AUDIO, "", false, 30},
    PreLoadKind{LoadFileType::CONTROLLER, "", true, 0},
    PreLoadKind{LoadFileType::ANIMATION_CALCULUS, "", false, 60},
};

}  // namespace

WindowMananger& WindowMananger::getInstance() {
    static WindowMananger& instance = *new WindowMananger;
    return instance;
}

void WindowMananger::init() {
    UICreate::registerPoolableTypes();
    FrameTimerManager::getInstance().add(
        "onCheckScreenChange", 0, {this, &WindowMananger::onCheckScreenChange}, {.runsWhilePaused = true});
    onCheckScreenChange(0);
    WindowDefine::initWindows();
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, {this, &WindowMananger::onWinShowHide});
    MsgUtil::addEventListener(EventNames::windowComplettt, {this, &WindowMananger::hideBottomWindow});
}

void WindowMananger::addLuaWindow(const std::string& winName, const std::string& /*winClass*/) {
    // The scripts may register a window again while it is being opened. It must keep its LuaWindow then:
    // setWinTable() would otherwise pass the window's table to another object.
    const OpeningWindow* const openingWindow = openingWindows.find(winName);
    moduleDic.insert_or_assign(
        winName,
        Module{.luaWindow = openingWindow ? openingWindow->window : engine::make<LuaWindow>(winName)});
}

void WindowMananger::setWinTable(const std::string& winName, const LuaWindow::Table& table) {
    const auto entry = moduleDic.find(winName);
    if (entry == moduleDic.end()) throw engine::ArgumentError("there is no window \"{}\"", winName);
    if (entry->second.luaWindow) entry->second.luaWindow->setWinTable(table);
}

void WindowMananger::onWinShowHide(const Value& param) {
    const auto windowParam = param.asShared<WinParam>();
    if (!windowParam) return;
    const bool closes = windowParam->action == WinParam::ACTION_CLOSE ||
                        (windowParam->action != WinParam::ACTION_OPEN && findShownWindow(windowParam->type));
    if (closes)
        hideWindow(windowParam->type);
    else
        openWindow(windowParam->type, windowParam->data);
}

void WindowMananger::openWindow(const std::string& winName, const Value& data) {
    hideCoveredWindowsNow();
    if (const ShownWindow* shownWindow = findShownWindow(winName)) return bringToTop(*shownWindow, data);
    if (!moduleDic.contains(winName)) addLuaWindow(winName, winName);
    const Module& module = moduleDic.at(winName);
    if (module.luaWindow)
        openLuaWindow(winName, data);
    else
        openCppWindow(winName, module, data);
}

void WindowMananger::bringToTop(const ShownWindow& shownWindow, const Value& data) {
    const ShownWindow window = shownWindow;
    if (window.luaWindow()) passDataToScripts(window->winName(), data);
    if (std::erase(showList, window) > 0) showOnTop(window, data);
}

void WindowMananger::showOnTop(const ShownWindow& window, const Value& data) {
    showList.push_back(window);
    resortLayer();
    if (!isShown(window)) return;
    engine::runGuarded("the data of a window", [&] { window->setShowData(data); });
    if (!isShown(window)) return;
    window->visible(true);
    onOpenWinHideBottomWin(window);
    updateMaskBgShowHide();
}

void WindowMananger::openCppWindow(const std::string& winName, const Module& module, const Value& data) {
    const auto container = ContainerUtil::getConainer("uiContainer");
    SceneObject& object = UICreate::createHolon(container);
    if (container) object.tag(container->tag());
    object.name(winName);
    const ShownWindow window = module.createWindow(object);
    showList.push_back(window);
    resortLayer();
    if (!isShown(window)) return;
    window->setShowData(data);
    // Unlike in showOnTop(), visible(true) isn't called, because a script may just have hidden the window.
    onOpenWinHideBottomWin(window);
    updateMaskBgShowHide();
}

void WindowMananger::openLuaWindow(const std::string& winName, const Value& data) {
    passDataToScripts(winName, data);
    if (isWindowShowing(winName)) return;
    const auto window = engine::make<LuaWindow>(winName);
    moduleDic[winName].luaWindow = window;
    openingWindows[winName] = {window};
    const bool isWindowTableSet = callScriptFunction("setWindowTable", winName);
    if (!isOpening(window)) return;  // the scripts have closed the window again
    if (!isWindowTableSet) {
        openingWindows.remove(winName);
        return;
    }
    Module& module = moduleDic.at(winName);
    if (!module.filesToPreload) module.filesToPreload = window->getPreLoadList();
    if (isOpening(window)) startPreLoads(winName);
    if (isOpening(window) && openingWindows[winName].pendingFiles.empty()) showLuaWindow(winName);
}

bool WindowMananger::isOpening(const std::shared_ptr<LuaWindow>& window) const {
    const OpeningWindow* const openingWindow = openingWindows.find(window->winName());
    return openingWindow && openingWindow->window == window;
}

void WindowMananger::startPreLoads(const std::string& winName) {
    for (const PreLoadData& fileToLoad : std::vector(*moduleDic.at(winName).filesToPreload)) {
        const auto kind = std::ranges::find(preLoadKinds, fileToLoad.type, &PreLoadKind::type);
        if (kind == preLoadKinds.end() || fileToLoad.resName.empty()) {
            engine::log::error("the window {} can't have \"{}\" of the type {} before it opens", winName,
                               fileToLoad.resName, fileToLoad.type);
            continue;
        }
        const std::string path =
            kind->folder +
            (kind->isBundle ? UrlManager::fixFileSuffix(fileToLoad.resName) : fileToLoad.resName);
        // A file that has failed before is requested again, but the window doesn't wait for it.
        LoadManager& loader = LoadManager::getInstance();
        if (!loader.comparedErrorMap(path, 1)) openingWindows[winName].pendingFiles.push_back(path);
        loader.Load(kind->type, path, {this, &WindowMananger::onPreLoadComplete},
                    {.errorFun = {this, &WindowMananger::onPreLoadError},
                     .priority = 999,
                     .keepTime = kind->keepTime,
                     .errMaxNum = 0});
    }
}

void WindowMananger::onPreLoadComplete(LoadRequest& request, const Value& /*param*/) {
    // Taking the file and giving it back counts as a use, so that the loader keeps the file for its keepTime.
    HeldFile<LoadParam>(request, "Pre").giveBack();
    stopWaitingForFile(request.url());
}

void WindowMananger::onPreLoadError(LoadRequest& request) {
    engine::log::error("a window opens without {}", request.url());
    stopWaitingForFile(request.url());
}

/// Called when a file is loaded or has failed. Shows the windows that have waited only for this file.
void WindowMananger::stopWaitingForFile(const std::string& path) {
    std::vector<std::string> readyWindows;
    for (auto& [winName, openingWindow] : openingWindows)
        if (std::erase(openingWindow.pendingFiles, path) > 0 && openingWindow.pendingFiles.empty())
            readyWindows.push_back(winName);
    for (const std::string& winName : readyWindows) {
        hideCoveredWindowsNow();
        if (!openingWindows.contains(winName)) continue;
        engine::log::info("onPreLoadComplete{}", winName);
        showLuaWindow(winName);
    }
}

void WindowMananger::showLuaWindow(const std::string& winName) {
    const auto luaWindow = openingWindows[winName].window;
    const bool isBuilt = callScriptFunction("openWin", winName, luaWindow->getWinTable(),
                                            ContainerUtil::getConainer("uiContainer"));
    const bool isStillOpening = isOpening(luaWindow);  // false if a script has closed the window meanwhile
    if (isStillOpening) openingWindows.remove(winName);
    if (!isBuilt || !isStillOpening) return luaWindow->dispose();

    showOnTop(luaWindow, {});
}

void WindowMananger::removeWindow(const std::string& winName) {
    openingWindows.remove(winName);
    const ShownWindow* shownWindow = findShownWindow(winName);
    if (!shownWindow) return;
    const ShownWindow window = *shownWindow;
    std::erase(showList, window);
    window->dispose();
}

void WindowMananger::hideWindow(const std::string& winName) {
    removeWindow(winName);
    resortLayer();
    if (!showList.empty()) {
        engine::ValueList windowNames;
        for (const std::string& name : shownWindowNames()) windowNames.emplace_back(name);
        raiseEvent(EventNames::TOP_WINDOW_NAME, windowNames);
    }

    showUncoveredWindows(*this);
    raiseEvent(EventNames::UPDATE_MAIN_MODEL_VISIBLE);
    updateMaskBgShowHide();
}

void WindowMananger::removeAllWindow() {
    openingWindows.clear();
    for (const std::string& name : shownWindowNames())
        if (name != WindowDefine::LiuHaiMaskWindow) removeWindow(name);
}

void WindowMananger::hideOtherWindow(const std::vector<std::string>& namesToKeep) {
    // The main menu stays visible if only these windows are left.
    const std::vector<std::string> overlays{WindowDefine::LiuHaiMaskWindow,     WindowDefine::mainMenuWindow,
                                            WindowDefine::OperateAlertWindow,   WindowDefine::TipsWindow,
                                            WindowDefine::tutorialWindow,       "Lua_DebugWindow",
                                            WindowDefine::challengeNoticeWindow};
    bool isMenuVisible = true;
    const std::size_t previousWindowCount = showList.size();
    for (const std::string& name : shownWindowNames())
        if (!containsName(namesToKeep, name))
            removeWindow(name);
        else if (!containsName(overlays, name))
            isMenuVisible = false;
    // If no window was closed, none was uncovered. Windows that scripts have hidden must then stay hidden.
    if (showList.size() < previousWindowCount) showUncoveredWindows(*this);
    for (const ShownWindow& window : std::vector(showList))
        if (isShown(window) && window->isMainMenuWin() && window->visible() != isMenuVisible)
            window->visible(isMenuVisible);
    resortLayer();
    raiseEvent(EventNames::UPDATE_MAIN_MODEL_VISIBLE);
    updateMaskBgShowHide();
}

bool WindowMananger::closeTopWindow() {
    if (!ConfigManager::getInstance().firstConfigLoaded) return false;
    ShownWindow top;
    std::int32_t depth = 0;
    for (const ShownWindow& window : showList) {
        if (!window || window->windowDepth() <= depth) continue;
        if (containsName(CommonConfig::getSkipRemoveWindow(), window->winName())) continue;
        top = window;
        depth = top->windowDepth();
    }
    if (!top) return false;
    const std::string name = top->winName();
    if (top->layer() == MainWinDefine::BASE_LAYER &&
        !containsName(CommonConfig::getCloseMainMenueWindow(), name))
        return false;
    if (containsName(CommonConfig::getNeverRemoveWindow(), name)) return false;
    hideWindow(name);
    return true;
}

const ShownWindow* WindowMananger::findShownWindow(const std::string& winName) const {
    const auto match = std::ranges::find_if(
        showList, [&](const ShownWindow& window) { return window && window->winName() == winName; });
    return match == showList.end() ? nullptr : &*match;
}

ShownWindow WindowMananger::getShowWindow(const std::string& winName) const {
    const ShownWindow* window = findShownWindow(winName);
    return window ? *window : ShownWindow();
}

bool WindowMananger::isWindowShowing(const std::string& winName) const {
    return findShownWindow(winName) || openingWindows.contains(winName);
}

bool WindowMananger::isShown(const ShownWindow& window) const {
    return window && std::ranges::find(showList, window) != showList.end();
}

std::vector<std::string> WindowMananger::shownWindowNames() const {
    std::vector<std::string> names;
    for (const ShownWindow& window : showList)
        if (window) names.push_back(window->winName());
    return names;
}

void WindowMananger::returnToPool(const engine::Transform& transform) {
    const engine::SceneObject& object = transform.object();
    for (engine::SceneObject& child : object.children()) returnToPool(child.transform());
    const auto poolConnect = object.get<PoolConnect>();
    if (poolConnect && poolConnect->isPool && poolConnect->poolTarget) {
        const auto control = poolConnect->poolTarget;
        PoolManager::returnPoolObject(control);
    }
}

}  // namespace client
