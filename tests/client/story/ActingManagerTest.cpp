#include "client/actor/PlayerEffect.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnConst.h"
#include "client/data/AnKind.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/effect/EffectManager.h"
#include "client/net/ConnectionManager.h"
#include "client/story/ActingManager.h"
#include "client/ui/windows/WinParam.h"
#include "tests/client/actor/ActorsTest.h"

#include <string>
#include <vector>

namespace client {
namespace {

using engine::Vector3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Acts are short scenes, which the Lua tables `tables.act_1` and so on describe. After each test, none of
/// their files may be in use.
class ActingManagerTest : public ActorsTest {
protected:
    ActingManagerTest() {
        storeResource("/effects/veil.ab", makeTestBundle({{"veil", "template", R"({"name": "veil"})"}}));
        for (const char* event : {"FINISH_ACT", "c_startAct", "bell"})
            MsgUtil::addEventListener(event, [this, event](const engine::Value& argument) {
                events.push_back(std::string(event) + " " + argument.text());
            });
    }
    void TearDown() override {
        acts.dispose();
        things.removeAll(0, 1);
        EXPECT_EQ(referenceCountOf("/effects/veil.ab") + referenceCountOf("/model/hero.ab"), 0);
        MsgUtil::removeAllEventListener();
    }
    /// Starts scripts with the function "c_startAct", so that they play the acts in place of ActingManager.
    void startWithActScript(const std::string& tables) {
        startActorScripts(tables + " function c_startAct(id) MsgUtil.callFunc('c_startAct', id) end");
    }

    int referenceCountOf(const std::string& path) {
        const auto loadedFile = loader.getResource(path, "test");
        if (!loadedFile) return 0;
        const int otherReferences = loadedFile->getRefNum() - 1;
        loader.returnResource(loadedFile, "test");
        return otherReferences;
    }
    std::shared_ptr<AnimalPlayer> findActor(std::int64_t id) const {
        return std::dynamic_pointer_cast<AnimalPlayer>(things.getThingById(id));
    }

    ActingManager& acts = ActingManager::getInstance();
    std::vector<std::string> events;
};

TEST_F(ActingManagerTest, anActBeginsWhenAllItsFilesAreLoaded) {
    startWithActScript(R"(
        tables.act_1 = {preLoad = {{type = 1, resName = "/effects/veil"}, {type = 1, resName = "/model/hero"}}}
        tables.act_2 = {}
    )");
    acts.startAct(1);
    EXPECT_TRUE(GlobalVar::isActing);
    EXPECT_THAT(events, IsEmpty());
    // The connection breaks while the files load.
    ConnectionManager::getInstace().closeAllSocket();
    EXPECT_FALSE(GlobalVar::isActing);
    waitFor([&] { return !events.empty(); });
    EXPECT_TRUE(GlobalVar::isActing);
    EXPECT_EQ(referenceCountOf("/effects/veil.ab"), 1);
    EXPECT_EQ(referenceCountOf("/model/hero.ab"), 1);

    acts.endAct();
    EXPECT_FALSE(GlobalVar::isActing);
    EXPECT_EQ(referenceCountOf("/effects/veil.ab"), 0);
    acts.startAct(2);  // needs no files, so it begins at once
    EXPECT_THAT(events, ElementsAre("c_startAct 1", "FINISH_ACT 1", "c_startAct 2"));
}

TEST_F(ActingManagerTest, anActBeginsEvenIfItsFilesCantBeLoaded) {
    UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
    startWithActScript(R"(
        tables.act_1 = {preLoad = {{type = 1, resName = "/nowhere"}, {type = 1, resName = "/effects/veil"}}}
        tables.act_2 = {preLoad = {{type = 7, resName = "/audio/bell"}}}
        tables.act_3 = {preLoad = 5}
    )");
    // After three failures, LoadManager ignores further requests for a file and doesn't call back.
    for (int attempt = 0; attempt < 5; ++attempt) {
        events.clear();
        acts.startAct(1);
        waitFor([&] { return !events.empty(); });
        EXPECT_EQ(referenceCountOf("/effects/veil.ab"), 1);
        acts.endAct();
        EXPECT_THAT(events, ElementsAre("c_startAct 1", "FINISH_ACT 1"));
    }
    EXPECT_THAT(loggedText, HasSubstr("act_1: '/nowhere.ab' of type 1 can't be loaded"));
    EXPECT_TRUE(loader.comparedErrorMap("/nowhere.ab")) << "the next act would wait for the missing file";

    events.clear();
    acts.startAct(2);
    EXPECT_THAT(loggedText, HasSubstr("act_2: '/audio/bell' of type 7 can't be loaded"));
    EXPECT_THAT(events, ElementsAre("c_startAct 2"));

    EXPECT_ANY_THROW(acts.startAct(3));
    EXPECT_FALSE(GlobalVar::isActing);
}

TEST_F(ActingManagerTest, anAbandonedActSendsNoEventsAndReleasesItsFiles) {
    startWithActScript(R"(
        tables.act_1 = {preLoad = {{type = 1, resName = "/effects/veil"}}}
        tables.act_2 = {preLoad = {{type = 1, resName = "/model/hero"}}}
    )");
    const auto runHundredFrames = [this] {
        for (int frame = 0; frame < 100; ++frame) {
            runFrame(0.01);
            std::this_thread::sleep_for(std::chrono::microseconds(500));
        }
    };
    acts.startAct(1);
    acts.dispose();
    EXPECT_FALSE(GlobalVar::isActing);
    runHundredFrames();
    EXPECT_THAT(events, IsEmpty());
    EXPECT_EQ(referenceCountOf("/effects/veil.ab"), 0);

    // A logout also ends an act that has begun, and removes the actors that the act has added.
    acts.startAct(1);
    waitFor([&] { return !events.empty(); });
    addActor(makeRecord(5));
    acts.addCreateThing(5);
    engine::make<GameWorld>()->dispose();  // the player logs out
    EXPECT_FALSE(GlobalVar::isActing);
    EXPECT_EQ(referenceCountOf("/effects/veil.ab"), 0);
    EXPECT_FALSE(findActor(5));

    Scene3DManager::instance().curShowSceneId(1);

    // A second act replaces the first one, whether or not the first one has begun.
    events.clear();
    acts.startAct(1);
    acts.startAct(2);
    waitFor([&] { return !events.empty(); });
    runHundredFrames();
    EXPECT_EQ(referenceCountOf("/effects/veil.ab"), 0);
    EXPECT_EQ(referenceCountOf("/model/hero.ab"), 1);
    acts.startAct(1);
    EXPECT_EQ(referenceCountOf("/model/hero.ab"), 0);
    waitFor([&] { return events.size() == 2; });
    EXPECT_EQ(referenceCountOf("/effects/veil.ab"), 1);
    acts.endAct();
    EXPECT_THAT(events, ElementsAre("c_startAct 2", "c_startAct 1", "FINISH_ACT 1"));
}

TEST_F(ActingManagerTest, aScriptThatFailsEndsItsAct) {
    startActorScripts("tables.act_1 = {} function c_startAct() error 'no stage' end");
    acts.startAct(1);
    EXPECT_THAT(loggedText, HasSubstr("no stage"));
    EXPECT_FALSE(GlobalVar::isActing);
    EXPECT_THAT(events, ElementsAre("FINISH_ACT 1"));
}

TEST_F(ActingManagerTest, theClientPlaysTheActionsOfAnActIfNoScriptDoes) {
    storeResource("/model/monster/imp.ab",
                  engine::files::read(UrlManager::ResourcesRootPath() + "/model/hero.ab"));
    startActorScripts(R"(
        tables.tb_monster = {[5] = {default_model = "imp", model_prefab = "hero"}}
        tables.tb_effect = {spark = {floder = "effects", path = "veil", limit_num = -1, time = 30}}
        tables.act_1 = {
            preLoad = {{type = 1, resName = "/model/monster/imp"}, {type = 1, resName = "/effects/veil"}},
            timeList = {
                {startTime = 0, actType = 3, targetId = 901, objId = 5, pos = {300, 0, 50}, dir = 180},
                {startTime = 1000, actType = 5, targetId = 901, speed = 200, pos = {100, 0, 50}},
                {startTime = 1000, actType = 5, targetId = 7, speed = 100, pos = {-100, 0, 0}},
                {startTime = 500, actType = 9, eventName = "bell"},
                {startTime = 600, actType = 15},  -- there is no such type
                {startTime = 2500, actType = 8, targetId = 901, action = 5, actTime = 1},
                {startTime = 2500, actType = 16, targetId = 901, effectName = "spark"},
                {startTime = 2500, actType = 13, targetId = -1, effectType = 1, effectName = "ring"},
                {startTime = 2500, actType = 11, targetId = 3, pos = {0, 0, 5}, path = "/effects/veil", modelName = "veil"},
                {startTime = 2500, actType = 10, winName = "Bag", action = 1, tobjId = 12},
                {startTime = 3000, actType = 14, targetId = -1, effectType = 1},
                {startTime = 3000, actType = 7, targetId = 902},  -- there is no actor 902
                {startTime = 4000, actType = 6},
                {startTime = 4500, actType = 9, eventName = "bell"},  -- after the end of the act
            },
        }
    )");
    std::shared_ptr<WinParam> window;
    MsgUtil::addEventListener("WIN_SHOW_HIDE",
                              [&](const engine::Value& value) { window = value.asShared<WinParam>(); });
    PlayerData::getInstance().data().roleId = 1;
    const auto ownActor = addActor(makeRecord(1)), citizen = addActor(makeRecord(7));

    acts.startAct(1);
    waitFor([&] { return findActor(901) != nullptr; });
    const auto addedActor = findActor(901);
    EXPECT_EQ(addedActor->data()->kind, AnKind::NPC);
    EXPECT_EQ(addedActor->currentPoint(), Vector3(300, 0, 50));
    runFramesFor(0.7);
    EXPECT_THAT(events, ElementsAre("bell "));
    EXPECT_THAT(loggedText, HasSubstr("act_1, action 5: there is no type 15"));

    ConnectionManager::getInstace().closeAllSocket();  // the connection breaks, and the act goes on
    runFramesFor(0.7);
    EXPECT_TRUE(GlobalVar::isActing);
    GlobalVar::isActing = false;  // scripts do this to let the player look around during an act
    clock.timeScale(0);           // a pause
    runFramesFor(5);
    clock.timeScale(1);
    EXPECT_EQ(addedActor->curAction(), AnConst::WALK);
    EXPECT_NEAR(addedActor->currentPoint().x, 220, 25);
    EXPECT_NEAR(citizen->currentPoint().x, -40, 15);
    runFramesFor(0.9);
    EXPECT_FALSE(GlobalVar::isActing);
    EXPECT_EQ(addedActor->currentPoint(), Vector3(100, 0, 50));
    EXPECT_EQ(addedActor->curAction(), AnConst::STAND);
    EXPECT_FALSE(ownActor->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"));

    runFramesFor(0.4);
    EXPECT_EQ(addedActor->curAction(), AnConst::HIT);
    EXPECT_TRUE(ownActor->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"));
    EXPECT_TRUE(EffectManager::getInstance().hasEffect("spark"));
    ASSERT_TRUE(camera.object().find("veil"));
    EXPECT_EQ(camera.object().find("veil")->transform().localPosition(), Vector3(0, 0, 5));
    ASSERT_TRUE(window);
    EXPECT_EQ(window->type + " " + window->data.text(), "Bag 12");
    runFramesFor(0.5);
    EXPECT_FALSE(ownActor->hasHangerEffect(PlayerEffect::BUFF_EFFECT, "ring"));

    runFramesFor(1);
    EXPECT_FALSE(GlobalVar::isActing);
    EXPECT_FALSE(findActor(901));
    EXPECT_FALSE(camera.object().find("veil"));
    EXPECT_EQ(citizen->data()->spd, makeRecord(7)->spd)
        << "the actor still has the speed that the act gave him";
    runFramesFor(1);
    EXPECT_THAT(events, ElementsAre("bell ", "FINISH_ACT 1"));
    EffectManager::getInstance().disposeAllEffect();
}

TEST_F(ActingManagerTest, anActorKeepsASpeedThatChangedDuringAnAct) {
    startActorScripts(
        R"(tables.act_1 = {timeList = {{startTime = 0, actType = 5, targetId = 7, speed = 100, pos = {50, 0, 0}},
                                         {startTime = 100, actType = 5, targetId = 7, speed = 200, pos = {90, 0, 0}},
                                         {startTime = 900, actType = 6}}})");
    const auto citizen = addActor(makeRecord(7));
    acts.startAct(1);
    runFramesFor(0.5);
    EXPECT_EQ(citizen->anData()->spd, 200);
    citizen->anData()->spd = 700;  // as when he mounts a horse
    runFramesFor(1);
    EXPECT_THAT(events, ElementsAre("FINISH_ACT 1"));
    EXPECT_EQ(citizen->anData()->spd, 700);
}

TEST_F(ActingManagerTest, theNextActMayStartWhenAnActEnds) {
    startActorScripts(R"(
        tables.act_1 = {timeList = {{startTime = 100, actType = 6}, {startTime = 100, actType = 9, eventName = "bell"}}}
        tables.act_2 = {timeList = {{startTime = 200, actType = 9, eventName = "bell"}}}  -- ends with its last action
        tables.act_3 = {timeList = {{startTime = 5000, actType = 99}}}  -- an unknown type: the act ends at once
        tables.act_4 = {}  -- ends only by endAct()
        tables.act_5 = {timeList = 5}
    )");
    MsgUtil::addEventListener("FINISH_ACT", [&](const engine::Value& id) {
        if (id.asInt32() && *id.asInt32() < 4) acts.startAct(*id.asInt32() + 1);
    });
    acts.startAct(1);
    runFramesFor(2);
    EXPECT_TRUE(GlobalVar::isActing);
    EXPECT_THAT(events, ElementsAre("FINISH_ACT 1", "bell ", "FINISH_ACT 2", "FINISH_ACT 3"));
    acts.endAct();
    EXPECT_FALSE(GlobalVar::isActing);
    acts.startAct(5);
    EXPECT_FALSE(GlobalVar::isActing) << "an act with an invalid table must end at once";
}

}  // namespace
}  // namespace client
