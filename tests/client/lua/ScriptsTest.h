#pragma once

#include "client/core/FrameTimerManager.h"
#include "client/lua/LuaManager.h"
#include "engine/scene/Frame.h"
#include "engine/script/BoundClass.h"
#include "tests/client/resource/LoaderTest.h"
#include "tools/pack/Packing.h"

namespace client {

/// A phone that runs scripts. The clock moves only in play().
class ScriptsTest : public LoaderTest {
protected:
    ~ScriptsTest() override { scripts.dispose(); }

    /// Runs frames for this many seconds of game time.
    void play(double seconds) {
        for (double played = 0; played < seconds; played += step) runFrame(step);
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
        store("/lua/casual.gl", pack.scripts);
        store("/lua/casualDes.gl", pack.index);
        scripts.init();
        runFramesUntil([this] { return scripts.lua() != nullptr; });  // until the script files are read
        while (!scripts.isBind()) runFrame(step);
    }
    /// Calls a global function of the scripts.
    template <class Result = void, class... Args>
    Result call(const char* name, Args&&... args) {
        return scripts.getFuntion(name).call<Result>(std::forward<Args>(args)...);
    }

    static constexpr double step = 0.05;
    LuaManager& scripts = LuaManager::getInstance();
};

}  // namespace client
