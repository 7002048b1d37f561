#pragma once

#include "client/resource/loader/PreLoadManager.h"
#include "client/ui/windows/IWindow.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"
#include "engine/script/Reference.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class SceneObject;
}

namespace client {

/// A window that is written in Lua, from its opening until it is closed. The scripts pass its table to
/// WindowMananger and build its objects. The window's settings are read from the table at each use, so a
/// script may change them at any time; README.md lists them.
class LuaWindow final : public engine::Shared, public IWindow {
public:
    using Table = engine::script::Table;

    explicit LuaWindow(std::string winName) : _winName(std::move(winName)) {}

    void setWinTable(const Table& table) { _table = table; }
    const Table& getWinTable() const { return _table; }
    /// The files that the scripts need before they build the window, without duplicates.
    std::vector<PreLoadData> getPreLoadList() const;

    std::string winName() const override { return _winName; }
    void setShowData(const engine::Value& data) override { callHook("setShowData", data); }
    void dispose() override;

    std::int32_t layer() const override { return readOptionalField<std::int32_t>("layer", 0); }
    bool is3DWin() const override { return readOptionalField<bool>("is3DWin", false); }
    std::int32_t windowDepth() const override { return _depth; }
    void updateWindowDepth(std::int32_t depth, std::int32_t zIndex) override;

    bool visible() const override { return _visible; }
    void visible(bool value) override;
    bool hideOther() const override { return readField<bool>("hideOther", false); }
    bool neverHide() const override { return readField<bool>("neverHide", false); }
    bool isFullSizeWin() const override { return readField<bool>("isFullSizeWin", false); }
    bool isMainMenuWin() const override { return readField<bool>("isMainMenu", false); }
    bool delayOtherVisible() const override { return readField<bool>("delayOtherVisible", false); }
    float delayVisible() const override { return readField<float>("delayVisible", 0); }
    void delayVisiblePreCallback() override { callHook("delayVisiblePreCallback", _winName); }

    bool isModel() const override { return readField<bool>("isModel", true); }
    bool showBlackMask() const override { return readField<bool>("showBlackMask", true); }
    bool setHasBlackMask() const override { return readField<bool>("setHasBlackMask", false); }
    void setBlackMaskFun(bool isShown) override { callHook("setBlackMaskFun", isShown); }

private:
    using SceneObject = engine::Handle<engine::SceneObject>;

    /// Calls the function and returns its result. If that throws, logs the error and returns a default value.
    template <class Function>
    auto attempt(std::string_view description, const Function& function) const -> decltype(function());
    /// Reads a field of the window's table. Returns `defaultValue` if there is no table or no valid value.
    template <class T>
    T readField(const char* field, T defaultValue) const;
    /// Like readField(), but it isn't an error if the table doesn't have the field.
    template <class T>
    T readOptionalField(const char* field, T defaultValue) const;
    template <class Argument>
    void callHook(const char* functionName, const Argument& argument) const;

    /// The window's top object: the field "windowObj" of its table or, if there is none, the field "content".
    SceneObject root() const;
    void updatePanelDepth() const;
    static void setAllChildLayer(const engine::SceneObject& content);

    std::string _winName;
    Table _table;
    std::int32_t _depth = 0;
    bool _visible = true;
};

}  // namespace client
