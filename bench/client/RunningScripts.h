#pragma once

#include "client/lua/LuaManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/MainThread.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tools/pack/Packing.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <string>
#include <thread>

namespace client {

/// Starts the Lua interpreter as the game does. `mainScript` is the text of its only script.
inline lua_State* runScripts(const std::string& mainScript) {
    // The folder exists until the program ends, since benchmarks also load files from it later.
    static const engine::TemporaryFolder folder;
    engine::platform(engine::Platform::android);
    engine::Application::getInstance().persistentDataPath(folder / "data");
    engine::Application::getInstance().dataPath(folder / "game.apk");
    engine::Clock::getInstance().freeze();
    engine::files::write(folder / "scripts/main.lua", mainScript);
    const tools::ScriptPack pack = tools::makeScriptPack(folder / "scripts");
    engine::files::write(UrlManager::ResourcesRootPath() + "/lua/casual.gl", pack.scripts);
    engine::files::write(UrlManager::ResourcesRootPath() + "/lua/casualDes.gl", pack.index);
    LuaManager& luaManager = LuaManager::getInstance();
    for (luaManager.init(); !luaManager.lua(); std::this_thread::yield()) {
        engine::Clock::getInstance().advance(0.01);
        engine::mainThread::runPostedTasks();
        LoadManager::getInstance().OnFrame();
    }
    // The first use of a memory page takes longer than what the benchmarks measure. So all pages of the heap
    // are used once before, as in a game that has run for a while.
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    benchmark::DoNotOptimize(std::string(1 << 26, 'x').data());
    return luaManager.lua()->lua();
}

}  // namespace client
