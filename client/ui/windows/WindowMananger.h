#pragma once

#include "client/resource/loader/PreLoadManager.h"
#include "client/ui/windows/LuaWindow.h"
#include "client/ui/windows/Window.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"
#include "engine/device/Screen.h"

#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {
class Transform;
}

namespace client {

class LoadRequest;

/// A reference to a shown window. It becomes empty when the scene object of a C++ window is destroyed.
class ShownWindow {
public:
    ShownWindow() = default;
    ShownWindow(Window& window) : window(&window), cppWindow(window) {}
    ShownWindow(const std::shared_ptr<LuaWindow>& window) : window(window.get()), scriptWindow(window) {}

    explicit operator bool() const { return scriptWindow || cppWindow; }
    IWindow* operator->() const { return window; }
    const std::shared_ptr<LuaWindow>& luaWindow() const { return scriptWindow; }
    bool operator==(const ShownWindow&) const = default;

private:
    IWindow* window = nullptr;
    engine::Handle<Window> cppWindow;
    std::shared_ptr<LuaWindow> scriptWindow;
};

/// Opens, closes, hides and orders all windows, and places the dark mask behind them. Other code opens a
/// window by its name with the event "WIN_SHOW_HIDE", see ShowWindow.h. If there is no C++ class for a name,
/// the window belongs to the scripts. This class calls windows and scripts, and these may open or close other
/// windows during such a call. Main thread only.
class WindowMananger : public engine::Permanent {
public:
    static WindowMananger& getInstance();

    /// Called as soon as the UI root exists. Calling it again changes nothing.
    void init();

    /// Registers a window that is written in C++.
    template <std::derived_from<Window> T>
    void addWindow(const std::string& name) {
        moduleDic.insert_or_assign(name, Module{.createWindow = &createWindow<T>});
    }
    /// Registers a window of the scripts. It replaces an earlier one with this name.
    void addLuaWindow(const std::string& winName, const std::string& winClass);
    /// Sets the table of a window of the scripts. Does nothing for a window that is written in C++. Throws
    /// ArgumentError if no window with this name is registered.
    void setWinTable(const std::string& winName, const LuaWindow::Table& table);

    void openWindow(const std::string& winName, const engine::Value& data);
    void hideWindow(const std::string& winName);
    /// Closes all windows except "LiuHaiMaskWindow", without raising events.
    void removeAllWindow();
    /// Closes all shown windows except these. Windows that are still being opened appear later.
    void hideOtherWindow(const std::vector<std::string>& namesToKeep);
    /// Closes the top window, as the back key does. Returns false if there is none or it must stay open.
    bool closeTopWindow();

    /// Empty if the window isn't shown.
    ShownWindow getShowWindow(const std::string& winName) const;
    /// Whether the window is shown, or still being opened.
    bool isWindowShowing(const std::string& winName) const;
    std::vector<std::string> shownWindowNames() const;  ///< the latest last, but before open message boxes
    /// The top window, which the player is using. Toasts, backgrounds and similar windows don't count.
    ShownWindow getTopWindow() const;
    /// Whether the main menu is visible and all open windows are in this list.
    bool inMainMenu(const std::vector<std::string>& names) const;

    /// To be called after any change among the shown windows: sets their depths and reports the top window.
    void resortLayer();
    /// Shows the dark mask behind the windows that need one, from the top down to the first visible one with
    /// setHasBlackMask(). Hides it behind all others.
    void updateMaskBgShowHide();

    void setWindowVisible(const std::string& winName, bool isVisible) {
        setWindowVisible(std::vector{winName}, isVisible);
    }
    void setWindowVisible(const std::vector<std::string>& names, bool isVisible);
    /// Hides all windows except those in `namesToKeep`. restoreVisible() undoes this.
    void setAllInvisible(const std::vector<std::string>& namesToKeep);
    void restoreVisible();

    /// Returns all controls of this object and of the objects below it to their pools.
    static void returnToPool(const engine::Transform& transform);

    /// Sets how many pixels a notch covers. The windows that are open now adapt, too.
    static void setNotchWidth(std::int32_t pixels);

    // The size of the screen in pixels.
    std::int32_t curScreenWidth = 0;
    std::int32_t curScreenHeight = 0;

private:
    using SceneObject = engine::SceneObject;

    /// What WindowMananger stores for each window name.
    struct Module {
        Window& (*createWindow)(SceneObject&) = nullptr;
        std::shared_ptr<LuaWindow> luaWindow = nullptr;  ///< the latest Lua window with this name
        /// The files that the window needs. The scripts list them when it is opened for the first time.
        std::optional<std::vector<PreLoadData>> filesToPreload = {};
    };
    template <class T>
    static Window& createWindow(SceneObject& object) {
        return object.add<T>();
    }

    WindowMananger() = default;

    void onWinShowHide(const engine::Value& param);
    void openCppWindow(const std::string& winName, const Module& module, const engine::Value& data);
    void bringToTop(const ShownWindow& shownWindow, const engine::Value& data);
    void showOnTop(const ShownWindow& window, const engine::Value& data);
    /// Closes a window, or cancels the opening of one that isn't shown yet.
    void removeWindow(const std::string& winName);
    /// Raises an event. If a listener throws, that is logged, and WindowMananger continues its work.
    static void raiseEvent(std::string_view event, const engine::Value& argument = {});

    const ShownWindow* findShownWindow(const std::string& winName) const;
    bool isShown(const ShownWindow& window) const;

    // Opening windows of the scripts.
    void openLuaWindow(const std::string& winName, const engine::Value& data);
    bool isOpening(const std::shared_ptr<LuaWindow>& window) const;
    void startPreLoads(const std::string& winName);
    void onPreLoadComplete(LoadRequest& request, const engine::Value& param);
    void onPreLoadError(LoadRequest& request);
    void stopWaitingForFile(const std::string& path);
    void showLuaWindow(const std::string& winName);

    // The order of the windows, and which of them are visible.
    void setReconnectWin();
    std::vector<ShownWindow> windowsBelowTop() const;
    void onOpenWinHideBottomWin(const ShownWindow& openedWindow);
    void hideCoveredWindowsNow();
    void delayHideBottomWin(float elapsed);
    void hideIfStillCovered(const std::string& winName);
    void hideBottomWindow(const engine::Value& winName);

    // Fitting the windows to the screen.
    void onCheckScreenChange(float elapsed);
    void updateScreen() const;

    std::unordered_map<std::string, Module> moduleDic;
    /// The shown windows in the order of the stack. The latest window comes last, but before open message
    /// boxes, see setReconnectWin().
    std::vector<ShownWindow> showList;
    std::uint32_t resortCount = 0;  ///< how often resortLayer() was called
    bool isHidingCoveredWindows = false;
    /// A window of the scripts that is being opened, but isn't shown yet.
    struct OpeningWindow {
        std::shared_ptr<LuaWindow> window;
        std::vector<std::string> pendingFiles = {};  ///< files that must still be loaded
    };
    engine::OrderedMap<std::string, OpeningWindow> openingWindows;
    engine::OrderedMap<std::string, bool> visibleSnapshot;
    engine::ScreenOrientation curOrientation = engine::ScreenOrientation::portrait;
};

}  // namespace client
