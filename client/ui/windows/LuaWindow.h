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

/// A window of the scripts, from its opening to its end. The scripts hand over its table and build its
/// objects. Its settings are read from the table each time, so a script may change them while the window
/// shows; README.md lists them. A missing or wrong one is logged, and read as if there were no table.
class LuaWindow final : public engine::Shared, public IWindow {
public:
    using Table = engine::script::Table;

    explicit LuaWindow(std::string winName) : _winName(std::move(winName)) {}

    void setWinTable(const Table& table) { _table = table; }
    const Table& getWinTable() const { return _table; }
    /// What the scripts want to have loaded before they build it; each resource once.
    std::vector<PreLoadData> getPreLoadList() const;

    std::string winName() const override { return _winName; }
    void setShowData(const engine::Value& data) override { callHook("setShowData", data); }
    void dispose() override;

    std::int32_t layer() const override { return optional<std::int32_t>("layer", 0); }
    bool is3DWin() const override { return optional<bool>("is3DWin", false); }
    std::int32_t windowDepth() const override { return _depth; }
    void updateWindowDepth(std::int32_t depth, std::int32_t zIndex) override;

    bool visible() const override { return _visible; }
    void visible(bool value) override;
    bool hideOther() const override { return read<bool>("hideOther", false); }
    bool neverHide() const override { return read<bool>("neverHide", false); }
    bool isFullSizeWin() const override { return read<bool>("isFullSizeWin", false); }
    bool isMainMenuWin() const override { return read<bool>("isMainMenu", false); }
    bool delayOtherVisible() const override { return read<bool>("delayOtherVisible", false); }
    float delayVisible() const override { return read<float>("delayVisible", 0); }
    void delayVisiblePreCallback() override { callHook("delayVisiblePreCallback", _winName); }

    bool isModel() const override { return read<bool>("isModel", true); }
    bool showBlackMask() const override { return read<bool>("showBlackMask", true); }
    bool setHasBlackMask() const override { return read<bool>("setHasBlackMask", false); }
    void setBlackMaskFun(bool show) override { callHook("setBlackMaskFun", show); }

private:
    using SceneObject = engine::Handle<engine::SceneObject>;

    /// What the function returns; nothing when it fails, which is logged.
    template <class Function>
    auto attempt(std::string_view what, const Function& function) const -> decltype(function());
    /// `missing` without a table, or when the field isn't what it should be.
    template <class T>
    T read(const char* field, T missing) const;
    /// The same for a field that the table needn't have.
    template <class T>
    T optional(const char* field, T missing) const;
    template <class Argument>
    void callHook(const char* function, const Argument& argument) const;

    /// Its "windowObj", or else its "content".
    SceneObject root() const;
    void updatePanelDepth() const;
    static void setAllChildLayer(const engine::SceneObject& content);

    std::string _winName;
    Table _table;
    std::int32_t _depth = 0;
    bool _visible = true;
};

}  // namespace client
