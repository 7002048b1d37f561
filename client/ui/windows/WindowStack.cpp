// This part of WindowMananger stacks the shown windows: it sets their depths, finds the top one, hides those
// below and places the dark mask. It also fits all windows to the screen.

#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/scene/GameWorld.h"
#include "client/sdk/SDKInfo.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/ui/UiRoot.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace client {
namespace {

using engine::Value;

constexpr std::int32_t firstDepth = 500;
constexpr std::int32_t depthStep = 100;

constexpr std::int32_t notchMargin = 28;  // between the notch and the controls beside it, in pixels

bool isNeverTopWindow(const ShownWindow& window) {
    static constexpr std::array<std::string_view, 4> neverTopWindows{
        WindowDefine::OperateAlertWindow, WindowDefine::LiuHaiMaskWindow, WindowDefine::LoginBgWindow,
        WindowDefine::challengeNoticeWindow};
    const std::string name = window->winName();
    if (std::ranges::find(neverTopWindows, name) != neverTopWindows.end()) return true;
    return name == "Lua_PlotWindow" && !window->hideOther();
}

}  // namespace

void WindowMananger::resortLayer() {
    std::erase_if(showList, [](const ShownWindow& window) { return !window; });
    setReconnectWin();

    const std::uint32_t currentResort = ++resortCount;
    std::int32_t zIndex = 0;
    std::int32_t windowCountInSharedStack = 0;
    std::unordered_map<std::int32_t, std::int32_t> windowCountByLayer;
    for (const ShownWindow& window : std::vector(showList)) {
        if (!window) continue;
        const std::int32_t layer = window->layer();
        const std::int32_t depth = layer <= MainWinDefine::TIPS_WINDOW_LAYER
                                       ? firstDepth + depthStep * windowCountInSharedStack++
                                       : layer + depthStep * windowCountByLayer[layer]++;
        window->updateWindowDepth(depth, zIndex++);
        // Stop if a script has opened or closed a window, because resortLayer() was called again for that.
        if (resortCount != currentResort) return;
    }

    const ShownWindow top = getTopWindow();
    if (!top) return;
    GlobalVar::showUIRoot(!top->is3DWin());
    const std::string name = top->winName();
    raiseEvent(EventNames::TOP_WINDOW_CHANGE, name);
    if (GlobalVar::gameWorld) GlobalVar::gameWorld->onWinChangeDestroyEff(name);
}

/// Moves message boxes above windows that were opened later, so that the player sees them. Only the
/// agreement, which a link in a message box opens, and the windows about a lost connection are placed above
/// them.
void WindowMananger::setReconnectWin() {
    for (const char* name :
         {WindowDefine::LoadTipsWindow, WindowDefine::TipsWindow, WindowDefine::agreementWindow,
          WindowDefine::ReconnectingWindow, WindowDefine::ReconnectWindow}) {
        const ShownWindow* window = findShownWindow(name);
        if (!window) continue;
        const auto position = showList.begin() + (window - showList.data());
        std::rotate(position, position + 1, showList.end());
    }
}

ShownWindow WindowMananger::getTopWindow() const {
    ShownWindow top;
    std::string topWindowName;
    for (const ShownWindow& window : std::vector(showList)) {
        if (!window) continue;
        const bool isCandidate = !top || topWindowName == WindowDefine::tutorialWindow ||
                                 (topWindowName == WindowDefine::mainMenuWindow &&
                                  window->winName() == WindowDefine::tutorialWindow) ||
                                 window->windowDepth() > top->windowDepth();
        if (!isCandidate || isNeverTopWindow(window)) continue;
        top = window;
        topWindowName = top->winName();
    }
    return top;
}

void WindowMananger::raiseEvent(std::string_view event, const Value& argument) {
    engine::runGuarded(event, [&] { MsgUtil::callFunc(event, argument); });
}

void WindowMananger::onOpenWinHideBottomWin(const ShownWindow& openedWindow) {
    // When a toast or a similar window opens, the top window stays the same. Covered windows that scripts
    // have made visible must stay visible then.
    if (isNeverTopWindow(openedWindow)) return;
    const ShownWindow top = getTopWindow();
    if (!top || !top->hideOther()) return;
    raiseEvent(EventNames::UPDATE_MAIN_MODEL_VISIBLE);
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    const FrameTimerManager::OnTick0 hideCoveredWindows{this, &WindowMananger::delayHideBottomWin};
    if (timers.hasFunction(hideCoveredWindows, true)) {
        timers.removeCallback(hideCoveredWindows);
        delayHideBottomWin(0);
    }
    if (engine::Clock::getInstance().timeScale() <= 0) return delayHideBottomWin(0);
    timers.addDelay("onOpenWinHideBottomWin_delayHideBottomWin", 0.01f, hideCoveredWindows,
                    {.repeat = 1, .runsWhilePaused = true});
}

/// If delayHideBottomWin() is still waiting for its timer, hides the covered windows now. Must be called
/// before another window opens and becomes the top window: if the top window doesn't hide others,
/// delayHideBottomWin() does nothing.
void WindowMananger::hideCoveredWindowsNow() {
    if (!FrameTimerManager::getInstance().hasFunction({this, &WindowMananger::delayHideBottomWin}, true))
        return;
    if (std::exchange(isHidingCoveredWindows, true)) return;  // called again by a window that is being hidden
    engine::runGuarded("hiding windows", [this] { delayHideBottomWin(0); });
    isHidingCoveredWindows = false;
}

/// Returns all shown windows except the last one, which is never hidden. The window with the toasts is left
/// out, too, because each toast moves it to the end of the list.
std::vector<ShownWindow> WindowMananger::windowsBelowTop() const {
    std::vector<ShownWindow> lowerWindows = showList;
    std::erase(lowerWindows, getShowWindow(WindowDefine::OperateAlertWindow));
    if (!lowerWindows.empty()) lowerWindows.pop_back();
    return lowerWindows;
}

void WindowMananger::delayHideBottomWin(float /*elapsed*/) {
    const ShownWindow top = getTopWindow();
    if (!top || !top->hideOther()) return;
    const bool delaysHiding = top->delayOtherVisible();
    for (const ShownWindow& window : windowsBelowTop()) {
        if (!isShown(top)) return;  // hiding another window has closed the top window
        if (!isShown(window) || !window->visible() || window == top || window->neverHide()) continue;
        const float hideDelay = delaysHiding ? window->delayVisible() : 0;
        if (hideDelay == 0) {
            window->visible(false);
            continue;
        }
        window->delayVisiblePreCallback();
        FrameTimerManager::getInstance().addDelay(
            "onOpenWinHideBottomWin_delayHideWin", hideDelay,
            [this, name = window->winName()](float) { hideIfStillCovered(name); },
            {.repeat = 1, .runsWhilePaused = true});
    }
    updateMaskBgShowHide();
}

/// Called when a window's delayVisible() seconds are over. Hides it if a window above it still hides others.
void WindowMananger::hideIfStillCovered(const std::string& winName) {
    const ShownWindow window = getShowWindow(winName);
    if (!window || window->neverHide()) return;
    const bool isCovered = std::ranges::any_of(std::vector(showList), [&](const ShownWindow& otherWindow) {
        return otherWindow && otherWindow->windowDepth() > window->windowDepth() &&
               otherWindow->hideOther() && !isNeverTopWindow(otherWindow);
    });
    if (isCovered) window->visible(false);
}

void WindowMananger::hideBottomWindow(const Value& winName) {
    const std::string name = winName.text();
    const ShownWindow openedWindow = getShowWindow(name);
    if (!openedWindow || !openedWindow->hideOther()) return;
    raiseEvent(EventNames::UPDATE_MAIN_MODEL_VISIBLE);
    for (const ShownWindow& window : windowsBelowTop()) {
        if (!isShown(openedWindow)) return;
        if (!isShown(window)) continue;
        if ((window->winName() != name && !window->neverHide()) || window->isMainMenuWin())
            window->visible(false);
    }
}

void WindowMananger::updateMaskBgShowHide() {
    bool hasMask = false;
    const std::vector<ShownWindow> windows = showList;
    for (auto it = windows.rbegin(); it != windows.rend(); ++it) {
        const ShownWindow& window = *it;
        if (!isShown(window)) continue;
        const bool needsMask = !hasMask && window->isModel() && window->showBlackMask();
        window->setBlackMaskFun(needsMask);
        if (needsMask) hasMask = window->setHasBlackMask() && window->visible();
    }
    if (GlobalVar::gameWorld) GlobalVar::gameWorld->checkBlurEffect(hasMask, false);
}

bool WindowMananger::inMainMenu(const std::vector<std::string>& names) const {
    const auto isInNames = [&](const std::string& name) {
        return std::ranges::find(names, name) != names.end();
    };
    const ShownWindow menu = getShowWindow(WindowDefine::mainMenuWindow);
    return menu && menu->visible() && std::ranges::all_of(shownWindowNames(), isInNames) &&
           std::ranges::all_of(openingWindows, [&](const auto& opening) { return isInNames(opening.first); });
}

void WindowMananger::setWindowVisible(const std::vector<std::string>& names, bool isVisible) {
    for (const std::string& name : names)
        if (const ShownWindow window = getShowWindow(name)) window->visible(isVisible);
}

void WindowMananger::setAllInvisible(const std::vector<std::string>& namesToKeep) {
    visibleSnapshot.clear();
    for (const ShownWindow& window : showList)
        if (window) visibleSnapshot[window->winName()] = window->visible();
    for (const std::string& name : shownWindowNames())
        if (std::ranges::find(namesToKeep, name) == namesToKeep.end()) setWindowVisible(name, false);
}

void WindowMananger::restoreVisible() {
    for (const auto& [name, isVisible] : engine::OrderedMap(visibleSnapshot))
        setWindowVisible(name, isVisible);
}

void WindowMananger::onCheckScreenChange(float /*elapsed*/) {
    const engine::Screen& screen = engine::Screen::getInstance();
    if (screen.width() == curScreenWidth && screen.height() == curScreenHeight &&
        screen.orientation() == curOrientation)
        return;
    curScreenWidth = screen.width();
    curScreenHeight = screen.height();
    curOrientation = screen.orientation();
    updateScreen();
}

void WindowMananger::updateScreen() const {
    const auto rootObject = ContainerUtil::getConainer("UI Root");
    const auto root = rootObject ? rootObject->get<engine::UiRoot>() : nullptr;
    if (!root) return;
    const std::int32_t w = curScreenWidth;
    const std::int32_t h = curScreenHeight;
    const float designAspectRatio =
        static_cast<float>(MainWinDefine::DEFAULT_WIDTH) / static_cast<float>(MainWinDefine::DEFAULT_HEIGHT);
    const bool isWiderThanDesign = static_cast<float>(w) / static_cast<float>(h) > designAspectRatio;
    const auto height =
        isWiderThanDesign ? std::min(h, static_cast<std::int32_t>(designAspectRatio * static_cast<float>(w)))
                          : static_cast<std::int32_t>(static_cast<float>(w) / designAspectRatio);
    if (height <= 0) return;

    const engine::Rect safeArea = engine::Screen::getInstance().safeArea();
    const auto leftInset = static_cast<std::int32_t>(safeArea.x);
    const std::int32_t rightInset = w - static_cast<std::int32_t>(safeArea.width) - leftInset;
    const std::int32_t largerInset = std::max(leftInset, rightInset);

    const float scale = static_cast<float>(height) / static_cast<float>(MainWinDefine::DEFAULT_HEIGHT);
    const auto toUiUnits = [scale](std::int32_t pixels) {
        return static_cast<std::int32_t>(static_cast<float>(pixels) / scale);
    };
    GlobalVar::scaleRatio = scale;
    GlobalVar::screenOffset = toUiUnits(largerInset != 0 ? largerInset + notchMargin : SDKInfo::reduce);
    MainWinDefine::V_width = MainWinDefine::bgWidth = toUiUnits(w);
    MainWinDefine::V_height = toUiUnits(h);
    MainWinDefine::bgHeight = toUiUnits(height);
    MainWinDefine::DEFAULT_H_WIDTH = MainWinDefine::V_width / 2;
    MainWinDefine::DEFAULT_H_HEIGHT = MainWinDefine::V_height / 2;

    root->manualHeight(height);
    root->minimumHeight(h);
    root->maximumHeight(h);
    if (const auto container = ContainerUtil::getConainer("uiContainer"))
        container->transform().localScale(engine::Vector3(scale));
    GlobalVar::screenRect = {0, 0, static_cast<float>(w), static_cast<float>(h)};
    engine::log::info("screen {}x{}, for the windows {}x{}, {} units beside the notch", w, h,
                      MainWinDefine::V_width, MainWinDefine::V_height, GlobalVar::screenOffset);
    raiseEvent(EventNames::SCREEN_RESIZE);
}

void WindowMananger::setNotchWidth(std::int32_t pixels) {
    const auto uiUnits = static_cast<std::int32_t>(static_cast<float>(pixels) / GlobalVar::scaleRatio);
    if (std::exchange(GlobalVar::screenOffset, uiUnits) != uiUnits) raiseEvent(EventNames::SCREEN_RESIZE);
}

}  // namespace client
