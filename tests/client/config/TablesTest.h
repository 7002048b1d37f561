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
    ~TablesTest() override { host.dispose(); }

    void startScripts(const tools::ScriptPack& pack) {
        store("/lua/casual.gl", pack.scripts);
        store("/lua/casualDes.gl", pack.index);
        host.init();
        waitUntil([this] { return host.lua() != nullptr; });
    }
    void startScripts(const std::string& tables) {
        engine::files::write(folder / "scripts/main.lua", std::string(tableReadingScript) + tables);
        startScripts(tools::makeScriptPack(folder / "scripts"));
    }
    void run(const std::string& text) const { host.lua()->runCode(text, "test"); }
    int tableReadCount() const { return host.getTable("_G").get<int>("asked"); }

    LuaManager& host = LuaManager::getInstance();
};

}  // namespace client
