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

/// Loads and runs the scripts. They come as one pack with an index. When both are loaded, this class creates
/// the Lua interpreter, registers the client's C++ classes there over the next frames, and then calls the
/// script function addLuaWindow(). Main thread only.
class LuaManager : public engine::Permanent {
public:
    static LuaManager& getInstance();

    /// Begins to load the pack of scripts and its index. All later steps follow by themselves.
    void init();
    /// Loads the pack and the index again if they have failed or were cancelled. Called when the player tries
    /// again, and at the logout.
    void resumeLoading(const engine::Value& param = {});

    /// True once all C++ classes are registered, so that the scripts can begin.
    bool isBind() const { return _isBind; }
    /// From now on, the event "userInfoComplete" is raised when isBind() becomes true.
    void setWaitBind() { _isWaitBind = true; }

    /// Returns a global function or table of the scripts, also from inside tables: "DataCenter.fightManager".
    /// If the loaded scripts have none, this is logged.
    engine::script::Function getFuntion(std::string_view funName) const;
    engine::script::Table getTable(std::string_view tableName) const;

    /// Lets the scripts free what they no longer use.
    void luaGC(const engine::Value& param = {});
    /// Starts the timer that registers the C++ classes, unless it is running already.
    void addLuaTimer();
    /// Called at the end of the process. From then on, callbacks to scripts do nothing.
    void dispose();

    // A script is found by its file name without folder and extension: "bagWin" for "ui/bag/bagWin.lua".

    static std::string getLuaName(std::string_view name);
    /// The script's text, from the pack of scripts or from one of the next three functions; std::nullopt if
    /// there is none.
    std::optional<std::string> getLuaBuffer(const std::string& name);
    /// Stores a script that isn't in the pack. getLuaBuffer() returns it only once, except for "main".
    void onDecompress(const std::string& name, std::string data) {
        luaDic[getLuaName(name)] = std::move(data);
    }

    // Functions for developers, who also have the scripts as files in folders.

    void loadLocalLuaFiles();
    void RefreshLuaFile(const std::string& luaFile);

    /// Null until the scripts are loaded.
    engine::script::State* lua() const { return state.get(); }

private:
    LuaManager() = default;

    /// Where a script lies in the pack.
    struct ScriptLocation {
        std::int32_t Pos;
        std::int32_t Len;
    };

    void loadPackFile(const std::string& url);
    void onCasualDesLoad(LoadRequest& request, const engine::Value& param);
    void onCasualLoad(LoadRequest& request, const engine::Value& param);
    void onLoadError(LoadRequest& request);
    static std::optional<std::string> readBytes(const LoadRequest& request);

    void onLuaMainLoaded();
    void buildLua();
    void onLuaUpdate(float deltaTime);
    /// Logs how many unused controls each pool has.
    void onLuaObjNum(const engine::Value& param);
    void readLuaFloder();
    void readLocalScript(const std::string& path);
    static std::string GetRealName(const std::string& path);

    std::optional<std::string> luaZipData;
    std::optional<engine::text::MapIgnoringCase<ScriptLocation>> luaDesMap;
    std::unordered_map<std::string, std::string> luaDic;
    bool isLuaLoaded = false;

    bool hasLoadingStarted = false;
    std::unique_ptr<engine::script::State> state;
    bool _isBind = false;
    bool _isWaitBind = false;
};

}  // namespace client
