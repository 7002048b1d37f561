#pragma once

#include "client/core/FrameTimerManager.h"
#include "client/lua/LuaManager.h"
#include "engine/scene/Frame.h"
#include "engine/script/BoundClass.h"
#include "tests/client/resource/LoaderTest.h"
#include "tools/pack/Packing.h"

namespace client {

/// A phone that runs scripts. The clock moves only in runFramesFor().
class ScriptsTest : public LoaderTest {
protected:
    ~ScriptsTest() override { luaManager.dispose(); }

    /// Runs frames for this many seconds of game time.
    void runFramesFor(double seconds) {
        for (double elapsedSeconds = 0; elapsedSeconds < seconds; elapsedSeconds += secondsPerFrame)
            runFrame(secondsPerFrame);
    }
    /// Runs frames until the condition is true. Game time stands still, but files and packets can arrive.
    template <class Condition>
    void runFramesUntil(Condition condition) {
        while (!condition()) {
            runFrame(0);
            std::this_thread::yield();
        }
    }
    virtual void runFrame(double seconds) {
        tick(seconds);
        engine::Frame::getInstance().run();
        FrameTimerManager::getInstance().frameHandle(clock.timeScale() > 0);
    }

    /// Starts these scripts. Their function addLuaWindow() is called when all classes are registered.
    void startScripts(const std::string& text) {
        engine::files::write(folder / "scripts/main.lua", text);
        const tools::ScriptPack pack = tools::makeScriptPack(folder / "scripts");
        storeResource("/lua/casual.gl", pack.scripts);
        storeResource("/lua/casualDes.gl", pack.index);
        luaManager.init();
        runFramesUntil([this] { return luaManager.lua() != nullptr; });  // until the script files are read
        while (!luaManager.isBind()) runFrame(secondsPerFrame);
    }
    /// Calls a global function of the scripts.
    template <class Result = void, class... Args>
    Result call(const char* name, Args&&... args) {
        return luaManager.getFuntion(name).call<Result>(std::forward<Args>(args)...);
    }

    static constexpr double secondsPerFrame = 0.05;
    LuaManager& luaManager = LuaManager::getInstance();
};

}  // namespace client
