#include "bench/client/RunningScripts.h"
#include "client/core/ContainerUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/lua/LuaBinder.h"
#include "client/start/BuildSceneUtil.h"
#include "client/ui/controls/DragList.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/EngineClasses.h"
#include "engine/render/Camera.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <chrono>
#include <memory>
#include <string>
#include <vector>

namespace client {
namespace {

using engine::SceneObject;

void runFrame() {
    engine::Clock::getInstance().advance(0.02);
    engine::Frame::getInstance().run();
    FrameTimerManager::getInstance().frameHandle(true);
}

/// Builds the client's scene, and starts scripts whose windows have 100 controls each.
void prepareClient() {
    static const bool isStarted = [] {
        engine::registerEngineClasses();
        SceneObject::make("Main Camera").add<engine::Camera>();
        SceneObject::make("pool");
        BuildSceneUtil::buildScene();
        WindowMananger::getInstance().init();
        lua_State* L = runScripts(R"(
            local settings = {
                offsetDepth = 10, offsetDepth2 = 1, panelAutoRenderQ = false, haveHigherRenderQ = false, layer = 4500,
                isModel = true, showBlackMask = false, setHasBlackMask = true, isFullSizeWin = false,
                delayOtherVisible = false, isMainMenu = false, neverHide = true, hideOther = false, delayVisible = 0,
                setDepth = function() end
            }
            settings.__index = settings

            function setWindowTable(name)
                WindowMananger.getInstance():setWinTable(name, setmetatable({}, settings))
            end
            function openWin(name, self, container)
                self.windowObj = UICreate.createHolon(container)
                self.content = UICreate.createHolon(self.windowObj)
                self.contentPanel = self.content:add "Panel"
                for i = 1, 100 do UICreate.createLabel(self.content, "当前 level", i, i, 200, 30, 20):setDepth(2) end
            end
            function closeWin() end

            -- Opens the same controls without the window manager.
            function openAlone()
                alone = {}
                openWin("", alone, engine.SceneObject.find "uiContainer")
            end
            function closeAlone()
                WindowMananger.returnToPool(alone.windowObj.transform)
                alone.windowObj:destroy()
            end
        )");
        while (!LuaBinder::firstBind(L)) continue;
        return true;
    }();
    benchmark::DoNotOptimize(isStarted);
}

void luaWindowOf100Controls(benchmark::State& state) {
    prepareClient();
    for (auto _ : state) {
        openWindow("Lua_Bag");
        closeWindow("Lua_Bag");
        state.PauseTiming();
        runFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(luaWindowOf100Controls)->Unit(benchmark::kMicrosecond);

void controlsWithoutWindowManager(benchmark::State& state) {
    prepareClient();
    const auto open = LuaManager::getInstance().getFuntion("openAlone");
    const auto close = LuaManager::getInstance().getFuntion("closeAlone");
    for (auto _ : state) {
        open.call();
        close.call();
        state.PauseTiming();
        runFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(controlsWithoutWindowManager)->Unit(benchmark::kMicrosecond);

/// Measures a frame in which nothing changes, while 0 or 20 windows are open.
void frameWithUnchangedWindows(benchmark::State& state) {
    prepareClient();
    const auto windowName = [](std::int64_t number) { return "Lua_Still" + std::to_string(number); };
    for (std::int64_t i = 0; i < state.range(0); ++i) openWindow(windowName(i));
    for (int i = 0; i < 10; ++i) runFrame();
    for (auto _ : state) runFrame();
    for (std::int64_t i = 0; i < state.range(0); ++i) closeWindow(windowName(i));
    runFrame();
}
BENCHMARK(frameWithUnchangedWindows)->Arg(0)->Arg(20)->Unit(benchmark::kMicrosecond);

class NameCell : public DragListCell {
public:
    using DragListCell::DragListCell;

protected:
    void buildShowItem() override { nameLabel = UICreate::createLabel(content, "", 0, 0, 400, 30, 20); }
    void doSetData(const engine::Value& data) override {
        DragListCell::doSetData(data);
        nameLabel->text(data.text());
    }

private:
    std::shared_ptr<TextField> nameLabel;
};

/// A list with 100 or 10,000 rows is moved beyond its end again and again, and scrolls back. The counter
/// "slow" is the 99th percentile of the frame times, in microseconds.
void frameOfScrollingList(benchmark::State& state) {
    prepareClient();
    SceneObject& window = UICreate::createHolon(ContainerUtil::getConainer("uiContainer"));
    window.add<engine::Panel>();
    const auto list =
        engine::make<DragList>(window, engine::Vector4(0, 0, 400, 400), DragContainer::Horizontal);
    list->setListCell<NameCell>(40, 400, 1, 0, 0);
    engine::ValueList rows;
    for (std::int64_t i = 0; i < state.range(0); ++i) rows.emplace_back("Emberhill " + std::to_string(i));
    list->setArrayData(std::move(rows));
    int frameNumber = 0;
    using SteadyClock = std::chrono::steady_clock;
    std::vector<std::chrono::duration<double, std::micro>> frameTimes;
    for (auto _ : state) {
        if (frameNumber++ % 20 == 0) {
            list->container()->transform().localPosition({0, list->maxPos() + 380, 0});
            list->checkPosFix();
        }
        const SteadyClock::time_point frameStart = SteadyClock::now();
        runFrame();
        frameTimes.emplace_back(SteadyClock::now() - frameStart);
    }
    const auto percentile99 = frameTimes.begin() + static_cast<std::ptrdiff_t>(frameTimes.size() * 99 / 100);
    std::ranges::nth_element(frameTimes, percentile99);
    state.counters["slow"] = percentile99->count();
    list->dispose();
    window.destroy();
    runFrame();
}
BENCHMARK(frameOfScrollingList)->Arg(100)->Arg(10'000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace client
