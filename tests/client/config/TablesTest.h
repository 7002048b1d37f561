#pragma once

#include "client/lua/LuaManager.h"
#include "tests/client/resource/LoaderTest.h"
#include "tools/pack/Packing.h"

#include <string>

namespace client {

/// Scripts with tables that a test fills: `tables.tb_skill = {...}`. They count how often they are asked.
class TablesTest : public LoaderTest {
protected:
    ~TablesTest() override { host.dispose(); }

    void startScripts(const tools::ScriptPack& pack) {
        store("/lua/casual.gl", pack.scripts);
        store("/lua/casualDes.gl", pack.index);
        host.init();
        waitUntil([this] { return host.lua() != nullptr; });
    }
    void startScripts(const std::string& tables) {
        engine::files::write(folder / "scripts/main.lua", R"(
            tables, asked = {}, 0
            local function find(name, ...)
                asked = asked + 1
                local value = tables[name]
                for _, key in ipairs {...} do
                    if type(value) ~= "table" then return nil end
                    value = value[type(key) == "userdata" and tonumber(tostring(key)) or key]
                end
                return value
            end
            function getConfigInLuaInt(...) return find(...) or 0 end
            function getConfigInLua(...) return find(...) end
            function getConfigInLuaLen(...) return #(find(...) or {}) end
            function getConfigInLuaContain(...) return find(...) ~= nil end
            function getConfigLength(name) return #tables[name] end
        )" + tables);
        startScripts(tools::makeScriptPack(folder / "scripts"));
    }
    void run(const std::string& text) const { host.lua()->runText(text, "test"); }
    int timesAsked() const { return host.getTable("_G").get<int>("asked"); }

    LuaManager& host = LuaManager::getInstance();
};

}  // namespace client
