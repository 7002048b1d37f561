#pragma once

#include "client/GameClasses.h"
#include "client/actor/AnimalPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/core/GlobalVar.h"
#include "client/data/AnData.h"
#include "client/scene/GameWorld.h"
#include "client/scene/Scene3DManager.h"
#include "engine/animation/Animator.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "tests/client/config/TableScripts.h"
#include "tests/client/lua/ScriptsTest.h"
#include "tests/client/resource/MakeTestBundle.h"

#include <chrono>
#include <memory>
#include <string>
#include <thread>
#include <utility>

namespace client {

/// The record of an actor. The member `model` is the name of the actor's model and also of its bundle.
template <class Record = AnData>
struct ActorRecord : Record {
    std::string model = "hero";
    bool hasBossRank = false;
    std::string ownModelFolder;
    const std::string& modelFolder() const override { return ownModelFolder; }
    const std::string& srcCid() const override { return model; }
    const std::string& modelName() const override { return model; }
    bool isBoss() const override { return hasBossRank; }
};

/// The tests run in scene 1, which is empty. The camera stands 10 units in front of the scene's centre. Each
/// actor's script table passes all calls on to the function `hear(name, argument)`, if the test defines it.
class ActorsTest : public ScriptsTest {
protected:
    ActorsTest() {
        static const bool areClassesRegistered = (registerGameClasses(), true);
        (void)areClassesRegistered;
        LoadRequest::TIME_OUT = 1e9f;  // the tests advance the clock faster than files load
        camera.object().tag("MainCamera");
        camera.transform().position({0, 1, -10});
        engine::Frame::getInstance().run();
        GlobalVar::screenRect = {0, 0, camera.pictureSize().x, camera.pictureSize().y};
        GameWorld::initCamera();
        Scene3DManager::instance().curShowSceneId(1);

        const auto makeStateJson = [](const char* name, bool loops) {
            return std::string("\"") + name + R"(": {"clip": "clip", "loops": )" +
                   (loops ? "true}" : "false}");
        };
        std::string transitionsJson;
        std::string statesJson;
        for (const char* action : {"0", "1", "5", "9", "10", "21", "22", "23"}) {
            statesJson +=
                std::string(statesJson.empty() ? "" : ",") + makeStateJson(action, std::string(action) < "2");
            transitionsJson += std::string(transitionsJson.empty() ? "" : ",") + R"({"to": ")" + action +
                               R"(", "if": {"action": )" + action + "}}";
        }
        const std::string controllerJson =
            R"({"parameters": ["action"], "layers": [{"name": "Base", "default": "0",
            "states": {)" +
            statesJson + R"(}, "ways": [)" + transitionsJson + "]}]}";
        const std::string modelJson =
            R"({"name": "hero", "components": [{"class": "Animator", "controller": "control"}],
            "children": [{"name": "hand"}]})";
        storeResource("/model/hero.ab",
                      makeTestBundle({{"hero", "template", modelJson},
                                      {"control", "controller", controllerJson},
                                      {"clip", "animation",
                                       R"({"length": 0.4, "events": [[0.4, "OnExitAnimation"]]})"}}));
        storeResource("/hangers/mark.ab", makeTestBundle({{"mark", "template", R"({"name": "mark"})"}}));
    }
    ~ActorsTest() override {
        things.removeAll(0, 1);
        things.clearHideList();
    }

    void startActorScripts(const std::string& extraScript = "") {
        startScripts(std::string(tableReadingScript) + R"(
            tables.tb_playerHanger = {}
            for _, id in ipairs {"ring", "target_1", "target_2", "npc_task_accept", "npc_task_doing"} do
                tables.tb_playerHanger[id] = {floder = "/hangers", fileName = "mark", modelName = "mark"}
            end
            tables.tb_buff = {[7] = {type = 203, show_state = 1, hangerId = "ring"}}
            tables.tb_scene, tables.tb_actionType = {{scene = "nowhere"}}, {}
            heard = ""
            Lua_ThingTableGen = {}
            function Lua_ThingTableGen.genPlayerTable(kind)
                return setmetatable({kind = kind}, {__index = function(_, name)
                    if name:find "^head" or name:find "Component$" then return nil end
                    return function(_, argument) if hear then hear(name, argument) end end
                end})
            end
        )" + extraScript);
    }

    template <class Record = AnData>
    std::shared_ptr<ActorRecord<Record>> makeRecord(std::int64_t id, const engine::Vector3& position = {}) {
        const auto actorRecord = engine::make<ActorRecord<Record>>();
        actorRecord->roleId = id;
        actorRecord->scene_id = 1;
        actorRecord->hp = actorRecord->maxHp = 1000;
        actorRecord->px = position.x, actorRecord->py = position.y, actorRecord->pz = position.z;
        return actorRecord;
    }
    std::shared_ptr<AnimalPlayer> addActor(const std::shared_ptr<AnData>& data) {
        return things.addAnimal(1, data, nullptr);
    }
    std::shared_ptr<AnimalPlayer> addLoadedActor(const std::shared_ptr<AnData>& data) {
        const auto actor = addActor(data);
        waitFor([&] { return actor->loadState == ThingPlayer::ready; });
        return actor;
    }
    template <class Condition>
    void waitFor(Condition condition) {
        while (!condition()) {
            runFrame(0.01);
            std::this_thread::sleep_for(std::chrono::microseconds(500));  // lets the loading threads work
        }
    }
    static int animatorActionOf(const ThingPlayer& thing) {
        return thing.avatar()->get<engine::Animator>()->integerParameter("action");
    }

    engine::SceneObject& thingContainer = engine::SceneObject::make("Thing");
    engine::SceneObject& camRoot = engine::SceneObject::make("camRoot");
    engine::Camera& camera =
        engine::SceneObject::make("Main Camera", engine::SceneObject::make("camRoot2", camRoot))
            .add<engine::Camera>();
    ThingUtil& things = ThingUtil::instance();
};

}  // namespace client
