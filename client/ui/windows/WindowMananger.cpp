#include "client/ui/windows/WindowMananger.h"

#include "client/config/CommonConfig.h"
#include "client/config/ConfigManager.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/lua/LuaManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/Held.h"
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

bool names(const std::vector<std::string>& list, const std::string& name) {
    return std::ranges::find(list, name) != list.end();
}

/// Returns false if the function is missing or fails. Both are logged.
template <class... Arguments>
bool callScriptFunction(const char* name, const Arguments&... arguments) {
    const auto function = LuaManager::getInstance().getFuntion(name);
    return function && engine::guarded(name, [&] { function.call(arguments...); });
}

void passDataToScripts(const std::string& winName, const Value& data) {
    const auto* lua = LuaManager::getInstance().lua();
    if (data.isNull() || !lua) return;
    engine::guarded("c_addWinData", [&] { lua->findFunction("c_addWinData").call(winName, data); });
}

/// Makes the windows visible from the latest one down to the first that hides those below it.
void showUncoveredWindows(const WindowMananger& windows) {
    const std::vector<std::string> shown = windows.shownWindowNames();
    bool areOthersHidden = false;
    for (auto name = shown.rbegin(); name != shown.rend() && !areOthersHidden; ++name) {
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
    const Opening* const opening = openings.find(winName);
    moduleDic.insert_or_assign(winName,
                               Module{.lua = opening ? opening->window : engine::make<LuaWindow>(winName)});
}

void WindowMananger::setWinTable(const std::string& winName, const LuaWindow::Table& table) {
    const auto known = moduleDic.find(winName);
    if (known == moduleDic.end()) throw engine::ArgumentError("there is no window \"{}\"", winName);
    if (known->second.lua) known->second.lua->setWinTable(table);
}

void WindowMananger::onWinShowHide(const Value& param) {
    const auto window = param.asShared<WinParam>();
    if (!window) return;
    const bool closes = window->action == WinParam::ACTION_CLOSE ||
                        (window->action != WinParam::ACTION_OPEN && find(window->type));
    if (closes)
        hideWindow(window->type);
    else
        openWindow(window->type, window->data);
}

void WindowMananger::openWindow(const std::string& winName, const Value& data) {
    hideCoveredWindowsNow();
    if (const ShownWindow* shown = find(winName)) return raise(*shown, data);
    if (!moduleDic.contains(winName)) addLuaWindow(winName, winName);
    const Module& module = moduleDic.at(winName);
    if (module.lua)
        openLuaWindow(winName, data);
    else
        openCppWindow(winName, module, data);
}

void WindowMananger::raise(const ShownWindow& shown, const Value& data) {
    const ShownWindow window = shown;
    if (window.lua()) passDataToScripts(window->winName(), data);
    if (std::erase(showList, window) > 0) showOnTop(window, data);
}

void WindowMananger::showOnTop(const ShownWindow& window, const Value& data) {
    showList.push_back(window);
    resortLayer();
    if (!isShown(window)) return;
    engine::guarded("the data of a window", [&] { window->setShowData(data); });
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
    const ShownWindow window = module.make(object);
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
    moduleDic[winName].lua = window;
    openings[winName] = {window};
    const bool isWindowTableSet = callScriptFunction("setWindowTable", winName);
    if (!isOpening(window)) return;  // the scripts have closed the window again
    if (!isWindowTableSet) {
        openings.remove(winName);
        return;
    }
    Module& module = moduleDic.at(winName);
    if (!module.filesToPreload) module.filesToPreload = window->getPreLoadList();
    if (isOpening(window)) startPreLoads(winName);
    if (isOpening(window) && openings[winName].waiting.empty()) showLuaWindow(winName);
}

bool WindowMananger::isOpening(const std::shared_ptr<LuaWindow>& window) const {
    const Opening* const opening = openings.find(window->winName());
    return opening && opening->window == window;
}

void WindowMananger::startPreLoads(const std::string& winName) {
    for (const PreLoadData& wanted : std::vector(*moduleDic.at(winName).filesToPreload)) {
        const auto kind = std::ranges::find(preLoadKinds, wanted.type, &PreLoadKind::type);
        if (kind == preLoadKinds.end() || wanted.resName.empty()) {
            engine::log::error("the window {} can't have \"{}\" of the type {} before it opens", winName,
                               wanted.resName, wanted.type);
            continue;
        }
        const std::string path =
            kind->folder + (kind->isBundle ? UrlManager::fixFileSuffix(wanted.resName) : wanted.resName);
        // A file that has failed before is requested again, but the window doesn't wait for it.
        LoadManager& loader = LoadManager::getInstance();
        if (!loader.comparedErrorMap(path, 1)) openings[winName].waiting.push_back(path);
        loader.Load(kind->type, path, {this, &WindowMananger::onPreLoadComplete},
                    {.errorFun = {this, &WindowMananger::onPreLoadError},
                     .priority = 999,
                     .keepTime = kind->keepTime,
                     .errMaxNum = 0});
    }
}

void WindowMananger::onPreLoadComplete(LoadRequest& request, const Value& /*param*/) {
    // Taking the file and giving it back counts as a use, so that the loader keeps the file for its keepTime.
    Held<LoadParam>(request, "Pre").giveBack();
    stopWaitingForFile(request.url());
}

void WindowMananger::onPreLoadError(LoadRequest& request) {
    engine::log::error("a window opens without {}", request.url());
    stopWaitingForFile(request.url());
}

/// Called when a file is loaded or has failed. Shows the windows that have waited only for this file.
void WindowMananger::stopWaitingForFile(const std::string& path) {
    std::vector<std::string> ready;
    for (auto& [winName, opening] : openings)
        if (std::erase(opening.waiting, path) > 0 && opening.waiting.empty()) ready.push_back(winName);
    for (const std::string& winName : ready) {
        hideCoveredWindowsNow();
        if (!openings.contains(winName)) continue;
        engine::log::plain("onPreLoadComplete{}", winName);
        showLuaWindow(winName);
    }
}

void WindowMananger::showLuaWindow(const std::string& winName) {
    const auto lua = openings[winName].window;
    const bool isBuilt =
        callScriptFunction("openWin", winName, lua->getWinTable(), ContainerUtil::getConainer("uiContainer"));
    const bool isStillOpening = isOpening(lua);  // false if a script has closed the window meanwhile
    if (isStillOpening) openings.remove(winName);
    if (!isBuilt || !isStillOpening) return lua->dispose();

    showOnTop(lua, {});
}

void WindowMananger::removeWindow(const std::string& winName) {
    openings.remove(winName);
    const ShownWindow* shown = find(winName);
    if (!shown) return;
    const ShownWindow window = *shown;
    std::erase(showList, window);
    window->dispose();
}

void WindowMananger::hideWindow(const std::string& winName) {
    removeWindow(winName);
    resortLayer();
    if (!showList.empty()) {
        engine::ValueList list;
        for (const std::string& name : shownWindowNames()) list.emplace_back(name);
        tell(EventNames::TOP_WINDOW_NAME, list);
    }

    showUncoveredWindows(*this);
    tell(EventNames::UPDATE_MAIN_MODEL_VISIBLE);
    updateMaskBgShowHide();
}

void WindowMananger::removeAllWindow() {
    openings.clear();
    for (const std::string& name : shownWindowNames())
        if (name != WindowDefine::LiuHaiMaskWindow) removeWindow(name);
}

void WindowMananger::hideOtherWindow(const std::vector<std::string>& keep) {
    // The main menu stays visible if only these windows are left.
    const std::vector<std::string> overlays{
        WindowDefine::LiuHaiMaskWindow, WindowDefine::mainMenu, WindowDefine::OperateAlertWindow,
        WindowDefine::TipsWindow,       WindowDefine::guide,    "Lua_DebugWindow",
        WindowDefine::challengeNotice};
    bool isMenuVisible = true;
    const std::size_t before = showList.size();
    for (const std::string& name : shownWindowNames())
        if (!names(keep, name))
            removeWindow(name);
        else if (!names(overlays, name))
            isMenuVisible = false;
    // If no window was closed, none was uncovered. Windows that scripts have hidden must then stay hidden.
    if (showList.size() < before) showUncoveredWindows(*this);
    for (const ShownWindow& window : std::vector(showList))
        if (isShown(window) && window->isMainMenuWin() && window->visible() != isMenuVisible)
            window->visible(isMenuVisible);
    resortLayer();
    tell(EventNames::UPDATE_MAIN_MODEL_VISIBLE);
    updateMaskBgShowHide();
}

bool WindowMananger::closeTopWindow() {
    if (!ConfigManager::getInstance().firstConfigLoaded) return false;
    ShownWindow top;
    std::int32_t depth = 0;
    for (const ShownWindow& window : showList) {
        if (!window || window->windowDepth() <= depth) continue;
        if (names(CommonConfig::getSkipRemoveWindow(), window->winName())) continue;
        top = window;
        depth = top->windowDepth();
    }
    if (!top) return false;
    const std::string name = top->winName();
    if (top->layer() == MainWinDefine::BASE_LAYER && !names(CommonConfig::getCloseMainMenueWindow(), name))
        return false;
    if (names(CommonConfig::getNeverRemoveWindow(), name)) return false;
    hideWindow(name);
    return true;
}

const ShownWindow* WindowMananger::find(const std::string& winName) const {
    const auto place = std::ranges::find_if(
        showList, [&](const ShownWindow& window) { return window && window->winName() == winName; });
    return place == showList.end() ? nullptr : &*place;
}

ShownWindow WindowMananger::getShowWindow(const std::string& winName) const {
    const ShownWindow* window = find(winName);
    return window ? *window : ShownWindow();
}

bool WindowMananger::isWindowShowing(const std::string& winName) const {
    return find(winName) || openings.contains(winName);
}

bool WindowMananger::isShown(const ShownWindow& window) const {
    return window && std::ranges::find(showList, window) != showList.end();
}

std::vector<std::string> WindowMananger::shownWindowNames() const {
    std::vector<std::string> list;
    for (const ShownWindow& window : showList)
        if (window) list.push_back(window->winName());
    return list;
}

void WindowMananger::returnToPool(const engine::Transform& transform) {
    const engine::SceneObject& object = transform.object();
    for (engine::SceneObject& child : object.children()) returnToPool(child.transform());
    const auto connect = object.get<PoolConnect>();
    if (connect && connect->isPool && connect->poolTarget) {
        const auto control = connect->poolTarget;
        PoolManager::returnPoolObject(control);
    }
}

}  // namespace client
