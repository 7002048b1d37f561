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

/// A shown window. One of the core reads as none once its scene object is destroyed.
class ShownWindow {
public:
    ShownWindow() = default;
    ShownWindow(Window& window) : window(&window), component(window) {}
    ShownWindow(const std::shared_ptr<LuaWindow>& window) : window(window.get()), script(window) {}

    explicit operator bool() const { return script || component; }
    IWindow* operator->() const { return window; }
    const std::shared_ptr<LuaWindow>& lua() const { return script; }
    bool operator==(const ShownWindow&) const = default;

private:
    IWindow* window = nullptr;
    engine::Handle<Window> component;
    std::shared_ptr<LuaWindow> script;
};

/// Opens, stacks, masks, hides and closes all windows. Other code opens a window by its name with the event
/// "WIN_SHOW_HIDE", see ShowWindow.h. A name for which the core has no class belongs to the scripts. When the
/// manager calls a window or a script, that may call the manager again. Main thread only.
class WindowMananger : public engine::Permanent {
public:
    static WindowMananger& getInstance();

    /// Called once the UI root exists. Calling it again changes nothing.
    void init();

    /// Registers a window of the core.
    template <std::derived_from<Window> T>
    void addWindow(const std::string& name) {
        moduleDic.insert_or_assign(name, Module{.make = &make<T>});
    }
    /// Registers a window of the scripts, in place of an earlier one of that name.
    void addLuaWindow(const std::string& winName, const std::string& winClass);
    /// Sets the table of a window of the scripts. Nothing happens for a window of the core.
    void setWinTable(const std::string& winName, const LuaWindow::Table& table);

    void openWindow(const std::string& winName, const engine::Value& data);
    void hideWindow(const std::string& winName);
    /// Closes all windows but the mask over the notch, without raising events.
    void removeAllWindow();
    /// Closes all windows but these.
    void hideOtherWindow(const std::vector<std::string>& keep);
    /// Closes the top window, as the back key does. False if there was none to close.
    bool closeTopWindow();

    /// The window of that name; none if it isn't shown.
    ShownWindow getShowWindow(const std::string& winName) const;
    /// Whether the window is shown, or still being opened.
    bool isWindowShowing(const std::string& winName) const;
    std::vector<std::string> shownNames() const;  ///< the latest last
    /// The one that the player deals with. Toasts and the like don't count.
    ShownWindow getTopWindow() const;
    /// Whether the main menu is visible and no window is open but these.
    bool inMainMenu(const std::vector<std::string>& names) const;

    /// To be called after any change among the shown windows: sets their depths and reports the top window.
    void resortLayer();
    /// Only the topmost window that wants one has the dark mask.
    void updateMaskBgShowHide();

    void setWindowVisible(const std::string& winName, bool isVisible) {
        setWindowVisible(std::vector{winName}, isVisible);
    }
    void setWindowVisible(const std::vector<std::string>& names, bool isVisible);
    /// Remembers who is visible, then hides all but these.
    void setAllInvisible(const std::vector<std::string>& keep);
    void restoreVisible();

    /// Gives all controls at this object and below it back to their pools.
    static void returnToPool(const engine::Transform& transform);

    /// Sets how many pixels a notch covers. The windows that are open now adapt, too.
    static void keepClearOfNotch(std::int32_t pixels);

    // Of the screen, in pixels.
    std::int32_t curScreenWidth = 0;
    std::int32_t curScreenHeight = 0;

private:
    using SceneObject = engine::SceneObject;

    /// What the manager has for the name of a window.
    struct Module {
        Window& (*make)(SceneObject&) = nullptr;
        std::shared_ptr<LuaWindow> lua = nullptr;  ///< the latest window of the scripts with this name
        /// What it needs, as the scripts said when it first opened.
        std::optional<std::vector<PreLoadData>> preLoads = {};
    };
    template <class T>
    static Window& make(SceneObject& object) {
        return object.add<T>();
    }

    WindowMananger() = default;

    void onWinShowHide(const engine::Value& param);
    void openCoreWindow(const std::string& winName, const Module& module, const engine::Value& data);
    void raise(const ShownWindow& window, const engine::Value& data);
    void showOnTop(const ShownWindow& window, const engine::Value& data);
    /// Closes a window, or cancels the opening of one that isn't shown yet.
    void takeOut(const std::string& winName);
    /// Raises an event. A listener that fails stops neither the manager nor the window that is being opened.
    static void tell(std::string_view event, const engine::Value& argument = {});

    const ShownWindow* find(const std::string& winName) const;
    bool isShown(const ShownWindow& window) const;

    // Windows of the scripts.
    void openLuaWindow(const std::string& winName, const engine::Value& data);
    bool isOpening(const std::shared_ptr<LuaWindow>& window) const;
    void startPreLoads(const std::string& winName);
    void onPreLoadComplete(LoadRequest& request, const engine::Value& param);
    void onPreLoadError(LoadRequest& request);
    void onPreLoaded(const std::string& path);
    void showLuaWindow(const std::string& winName);

    // The stack.
    void setReconnectWin();
    std::vector<ShownWindow> windowsBelowTop() const;
    void onOpenWinHideBottomWin(const ShownWindow& opened);
    void finishHiding();
    void delayHideBottomWin(float elapsed);
    void hideAfterWait(const std::string& winName);
    void hideBottomWindow(const engine::Value& winName);

    // The screen.
    void onCheckScreenChange(float elapsed);
    void updateScreen() const;

    std::unordered_map<std::string, Module> moduleDic;
    /// In the order of the stack; the latest one is the last.
    std::vector<ShownWindow> showList;
    std::uint32_t sorting = 0;  ///< grows with each resortLayer()
    bool isFinishing = false;   ///< finishHiding() is at work
    /// A window of the scripts on its way to be shown.
    struct Opening {
        std::shared_ptr<LuaWindow> window;
        std::vector<std::string> waiting = {};  ///< files that it still needs
    };
    engine::OrderedMap<std::string, Opening> openings;
    engine::OrderedMap<std::string, bool> visibleSnapshot;
    engine::ScreenOrientation curOrientation = engine::ScreenOrientation::portrait;
};

}  // namespace client
