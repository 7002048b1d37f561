#pragma once

#include "client/lua/LuaManager.h"
#include "tests/client/config/TableScripts.h"
#include "tests/client/resource/LoaderTest.h"
#include "tools/pack/Packing.h"

#include <string>

namespace client {

/// Each test starts scripts with its own tables, for example `tables.tb_skill = {...}`.
class TablesTest : public LoaderTest {
protected:
    ~TablesTest() override { luaManager.dispose(); }

    void startScripts(const tools::ScriptPack& pack) {
        storeResource("/lua/casual.gl", pack.scripts);
        storeResource("/lua/casualDes.gl", pack.index);
        luaManager.init();
        waitUntil([this] { return luaManager.lua() != nullptr; });
    }
    void startScripts(const std::string& tables) {
        engine::files::write(folder / "scripts/main.lua", std::string(tableReadingScript) + tables);
        startScripts(tools::makeScriptPack(folder / "scripts"));
    }
    void runScript(const std::string& text) const { luaManager.lua()->runCode(text, "test"); }
    int tableReadCount() const { return luaManager.getTable("_G").get<int>("asked"); }

    LuaManager& luaManager = LuaManager::getInstance();
};

}  // namespace client
