#include "bench/client/RunningScripts.h"
#include "client/GameClasses.h"
#include "client/actor/AnimalPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/data/AnData.h"
#include "client/effect/EffectManager.h"
#include "client/resource/holders/M3dLoadParam.h"
#include "client/scene/Scene3DManager.h"
#include "engine/EngineClasses.h"
#include "engine/core/Log.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Frame.h"
#include "tests/client/config/TableScripts.h"
#include "tests/client/resource/MakeTestBundle.h"

#include <string>
#include <vector>

namespace client {
namespace {

// Two hundred effects are played at the same time. One in four is attached to its caster, and the others fly.
// Each effect lasts for a second, so that some end and others begin in each frame.
constexpr int effectCount = 200;
constexpr double frameSeconds = 1 / 60.0;
constexpr const char* effectBundlePath = "/effects/spark.ab";

/// The screen is small, so that filling its pixels takes little of the measured time.
struct Screen {
    engine::Window window{{.title = "", .width = 64, .height = 64, .isHeadless = true}};
    engine::Graphics graphics{window};
};

void runFrame() {
    engine::Clock::getInstance().advance(frameSeconds);
    engine::mainThread::runPostedTasks();
    LoadManager::getInstance().OnFrame();
    EffectManager::getInstance().playCollectedEffect();
    FrameTimerManager::getInstance().frameHandle(true);
    engine::Frame::getInstance().run();
}

std::vector<std::shared_ptr<AnimalPlayer>>& prepareHeroes() {
    static std::vector<std::shared_ptr<AnimalPlayer>> heroes = [] {
        runScripts(std::string(tableReadingScript) + R"(
            local quiet = {__index = function(_, name) return name:find "^head" == nil and print or nil end}
            function print() end
            Lua_ThingTableGen = {genPlayerTable = function(kind) return setmetatable({}, quiet) end}
            local function row(more)
                for key, value in pairs {floder = "effects", path = "spark", limit_num = -1} do
                    more[key] = value
                end
                return more
            end
            tables.tb_effect = {
                hung = row {hang = 1, time = 30}, flying = row {moveType = 1, moveSpeed = 1000, time = 1},
            }
        )");
        engine::registerEngineClasses();
        registerGameClasses();
        static const auto* const screen = new Screen;
        benchmark::DoNotOptimize(screen);
        const std::string particlesJson =
            R"({"components": [{"class": "ParticleSystem", "rate": 0, "burst": 20, "duration": 1}]})";
        const std::string sparkJson =
            R"({"name": "spark", "children": [)" + particlesJson + "," + particlesJson + "]}";
        engine::files::write(UrlManager::ResourcesRootPath() + effectBundlePath,
                             makeTestBundle({{"spark", "template", sparkJson}}));
        engine::SceneObject::make("Thing");
        engine::SceneObject& cameraObject = engine::SceneObject::make("Main Camera");
        cameraObject.add<engine::Camera>();
        cameraObject.transform().position({0, 0, -20});
        Scene3DManager::instance().curShowSceneId(1);
        BaseEffect::needCheckSkillParticleNum = false;

        std::vector<std::shared_ptr<AnimalPlayer>> newHeroes;
        for (int i = 0; i < 10; ++i) {
            const auto data = engine::make<AnData>();
            data->roleId = i + 1;
            data->scene_id = 1;
            data->px = static_cast<float>(i % 2 * 1000 - 500);
            data->pz = static_cast<float>(i * 20);
            newHeroes.push_back(ThingUtil::instance().addAnimal(1, data, nullptr));
        }
        return newHeroes;
    }();
    return heroes;
}

void frameWithEffects(benchmark::State& state) {
    const auto& heroes = prepareHeroes();
    const EffectManager& effectManager = EffectManager::getInstance();
    std::size_t startedEffectCount = 0;
    const auto playFrame = [&] {
        static double dueEffectCount = 0;
        for (dueEffectCount += effectCount * frameSeconds; dueEffectCount >= 1;
             --dueEffectCount, ++startedEffectCount)
            EffectManager::getInstance().playActionEffect(heroes[startedEffectCount % 10],
                                                          startedEffectCount % 4 == 0 ? "hung" : "flying", {},
                                                          heroes[(startedEffectCount + 1) % 10]);
        runFrame();
    };
    while (!LoadManager::getInstance().hasResource(effectBundlePath)) playFrame();
    for (int i = 0; i < 200; ++i) playFrame();
    for (auto _ : state) playFrame();
    state.counters["effects"] = static_cast<double>(effectManager.showingEffects().size());
}
BENCHMARK(frameWithEffects)->Unit(benchmark::kMicrosecond);

/// For comparison: the same particles without the game's effects. They don't move.
void particlesWithoutEffects(benchmark::State& state) {
    prepareHeroes();
    static const bool isPrepared = [] {
        EffectManager::getInstance().disposeAllEffect();
        const auto effectBundle = std::dynamic_pointer_cast<M3dLoadParam>(
            LoadManager::getInstance().getResource(effectBundlePath, "bench"));
        for (int i = 0; i < effectCount; ++i)
            effectBundle->getHolon("spark")->transform().position({static_cast<float>(i % 10 - 5), 0, 0});
        return true;
    }();
    for (int i = 0; i < 200; ++i) runFrame();
    for (auto _ : state) runFrame();
    benchmark::DoNotOptimize(isPrepared);
}
BENCHMARK(particlesWithoutEffects)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace client
