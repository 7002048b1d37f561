#include "bench/client/RunningScripts.h"
#include "client/GameClasses.h"
#include "client/actor/AnimalPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/data/AnData.h"
#include "client/scene/GameWorld.h"
#include "client/scene/Scene3DManager.h"
#include "engine/EngineClasses.h"
#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "engine/scene/Frame.h"

#include <string>
#include <thread>

namespace client {
namespace {

// Two hundred actors stand around the camera, which sees fifty of them.
constexpr int actorCount = 200, visibleActorCount = 50;
constexpr const char* modelPath = "/model/hero/alma.ab";

struct Hero : AnData {
    const std::string& modelFolder() const override {
        static const std::string folder = "hero/";
        return folder;
    }
    const std::string& srcCid() const override { return name; }
    const std::string& modelName() const override { return name; }
    static inline const std::string name = "alma";
};

void runFrame() {
    engine::Clock::getInstance().advance(0.016);
    engine::mainThread::runPostedTasks();
    LoadManager::getInstance().OnFrame();
    engine::Frame::getInstance().run();
    FrameTimerManager::getInstance().frameHandle(true);
}

/// Makes the actors at the first call. Returns the model of one of them.
engine::SceneObject& prepareActors() {
    static engine::SceneObject& heroModel = []() -> engine::SceneObject& {
        runScripts(R"(
            local quiet = {__index = function(_, name) return name:find "^head" == nil and print or nil end}
            function print() end
            Lua_ThingTableGen = {genPlayerTable = function(kind) return setmetatable({}, quiet) end}
            function getConfigInLuaContain() return false end
        )");
        engine::registerEngineClasses();
        registerGameClasses();
        engine::files::write(UrlManager::ResourcesRootPath() + modelPath,
                             engine::files::read(SAMPLE_CONTENT + std::string(modelPath)));
        engine::SceneObject::make("Thing");
        engine::SceneObject& cameraObject = engine::SceneObject::make(
            "Main Camera", engine::SceneObject::make("camRoot2", engine::SceneObject::make("camRoot")));
        engine::Camera& camera = cameraObject.add<engine::Camera>();
        cameraObject.tag("MainCamera");
        engine::Frame::getInstance().run();
        GlobalVar::screenRect = {0, 0, camera.pictureSize().x, camera.pictureSize().y};
        GameWorld::initCamera();
        Scene3DManager::instance().curShowSceneId(1);

        int loadedActorCount = 0;
        for (int i = 0; i < actorCount; ++i) {
            const auto data = engine::make<Hero>();
            data->roleId = i + 1;
            data->hp = data->maxHp = 1;
            data->noDelay = true;
            data->px = static_cast<float>(i % 10 * 50 - 225);
            data->pz = static_cast<float>((i < visibleActorCount ? 1 : -1) * (1000 + i / 10 * 50));
            ThingUtil::instance().addAnimal(1, data, nullptr);
        }
        while (loadedActorCount < visibleActorCount) {
            runFrame();
            std::this_thread::yield();
            loadedActorCount = 0;
            for (const auto& thing : ThingUtil::instance().getAllSceneThings())
                loadedActorCount += thing->loadState == ThingPlayer::ready;
        }
        return *ThingUtil::instance().getThingById(1)->avatar();
    }();
    return heroModel;
}

void frameWithActors(benchmark::State& state) {
    prepareActors();
    for (auto _ : state) runFrame();
}
BENCHMARK(frameWithActors)->Unit(benchmark::kMicrosecond);

/// For comparison: the same fifty models without actors. This benchmark must be the last one, because it
/// removes the actors.
void modelsWithoutActors(benchmark::State& state) {
    static const bool isPrepared = [] {
        engine::SceneObject& heroModel = prepareActors();
        engine::SceneObject& crowd = engine::SceneObject::make("crowd");
        for (int i = 0; i < visibleActorCount; ++i) heroModel.copy(crowd);
        LoadManager::getInstance().getResource(modelPath, "bench");  // keeps the model's clips loaded
        ThingUtil::instance().clear();
        runFrame();
        return true;
    }();
    for (auto _ : state) runFrame();
    benchmark::DoNotOptimize(isPrepared);
}
BENCHMARK(modelsWithoutActors)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace client
