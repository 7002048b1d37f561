#pragma once

#include "client/resource/loader/LoadRequest.h"
#include "engine/core/Shared.h"
#include "engine/core/Text.h"
#include "engine/core/Value.h"
#include "engine/script/State.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace client {

/// Loads and runs the scripts. They come as one pack with an index. When both are loaded, this class builds
/// the interpreter, binds the core's classes over the next frames and then calls addLuaWindow() of the
/// scripts. Main thread only.
class LuaManager : public engine::Permanent {
public:
    static LuaManager& getInstance();

    /// Fetches pack and index; everything else follows by itself.
    void init();
    /// Restarts loads that have failed or were cancelled: when the player tries again, and at the logout.
    void goOn(const engine::Value& param = {});

    /// True once every class is bound, so that the scripts can begin.
    bool isBind() const { return _isBind; }
    /// Raises the event "userInfoComplete" once isBind() has become true.
    void setWaitBind() { _isWaitBind = true; }

    /// A global function or table, also inside tables: "DataCenter.fightManager". What is missing is logged.
    engine::script::Function getFuntion(std::string_view funName) const;
    engine::script::Table getTable(std::string_view funName) const;

    /// Lets the scripts free what they no longer use.
    void luaGC(const engine::Value& param = {});
    /// Starts the timer that binds the classes, unless it is running.
    void addLuaTimer();
    /// At the end of the process. Handles and callbacks of the scripts do nothing from then on.
    void dispose();

    // Scripts by name, without folder and ending: "ui/bag/bagWin.lua" and the module "ui.bag.bagWin" are
    // "bagWin".

    static std::string getLuaName(std::string_view name);
    /// The script of this name, from the pack or else as stored below; none if there is no such script.
    std::optional<std::string> getLuaBuffer(const std::string& name);
    /// Stores a script that isn't in the pack. getLuaBuffer() gives it out only once, except for "main".
    void onDecompress(const std::string& name, std::string data) {
        luaDic[getLuaName(name)] = std::move(data);
    }

    // On a developer's machine the scripts also lie in folders.

    void loadLocalLuaFiles();
    void RefreshLuaFile(const std::string& luaFile);

    /// Null until the scripts are loaded.
    engine::script::State* lua() const { return state.get(); }

private:
    LuaManager() = default;

    /// Where a script lies in the pack.
    struct Place {
        std::int32_t Pos;
        std::int32_t Len;
    };

    void loadPackFile(const std::string& url);
    void onCasualDesLoad(LoadRequest& request, const engine::Value& param);
    void onCasualLoad(LoadRequest& request, const engine::Value& param);
    void onLoadError(LoadRequest& request);
    static std::optional<std::string> takeBytes(const LoadRequest& request);

    void onLuaMainLoaded();
    void buildLua();
    void onLuaUpdate(float deltaTime);
    /// Logs how many controls wait in their pools.
    void onLuaObjNum(const engine::Value& param);
    void readLuaFloder();
    void readLocal(const std::string& path);
    static std::string GetRealName(const std::string& path);

    std::optional<std::string> luaZipData;
    std::optional<engine::text::MapIgnoringCase<Place>> luaDesMap;
    std::unordered_map<std::string, std::string> luaDic;
    bool isLuaLoaded = false;

    bool isBegun = false;
    std::unique_ptr<engine::script::State> state;
    bool _isBind = false;
    bool _isWaitBind = false;
};

}  // namespace client
