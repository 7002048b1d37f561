#include "client/actor/ArriveActionVo.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnConst.h"
#include "client/data/FightConst.h"
#include "client/effect/EffectManager.h"
#include "client/fight/AttackVO.h"
#include "client/fight/FightPlayManager.h"
#include "client/resource/holders/M3dLoadParam.h"
#include "engine/render/ParticleSystem.h"
#include "tests/client/actor/ActorsTest.h"

#include <fmt/format.h>
#include <glm/geometric.hpp>

#include <functional>
#include <vector>

namespace client {
namespace {

using engine::make;
using engine::Vector3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

MATCHER_P(IsNear, expectedPosition,
          fmt::format("({}, {}, {})", expectedPosition.x, expectedPosition.y, expectedPosition.z)) {
    *result_listener << fmt::format("({}, {}, {})", arg.x, arg.y, arg.z);
    return glm::distance(arg, expectedPosition) < 0.001f;
}

/// A skill that counts the effects that have reached their target.
struct EffectArrivalCounter : AttackVO {
    int arrivalCount = 0;
    std::function<void()> onArrival = [] {};
    void onActEffMoveEnd() override {
        ++arrivalCount;
        onArrival();
    }
};

struct EffectRemover : engine::Component {
    void onDisabled() override { EffectManager::getInstance().disposeAllEffect(); }
};

/// A hero on the attackers' side and a monster on the defenders' side, 10 scene units apart. After each test,
/// the effects' file must no longer be in use.
class EffectManagerTest : public ActorsTest {
protected:
    static constexpr const char* effectFile = "/effects/spark.ab";

    EffectManagerTest() {
        storeResource(effectFile,
                      makeTestBundle({{"spark", "template",
                                       R"({"name": "spark", "components": [{"class": "ParticleSystem"}],
                                   "children": [{"name": "glow"}]})"}}));
        heroData->px = -500;
        monsterData->px = 500;
        monsterData->formationType = FightConst::FIGHTPLAY_DEFENDER;
        monsterData->formationPos = 2;
        heroData->attacking = skill;
    }
    void TearDown() override {
        FightPlayManager::instance().setFightPlaySpeed(1);
        setPaused(false);
        effects.disposeAllEffect();
        EXPECT_EQ(effectFileUseCount(), 0);
        heroData->attacking = nullptr;
    }

    /// Starts the scripts. `rows` are rows of the table "tb_effect", written in Lua. Missing columns get
    /// default values.
    void startWithEffects(const std::string& rows, const std::string& extraScript = "") {
        startActorScripts(R"(
            tables.tb_effect = {spark = {}, other = {}, )" +
                          rows + R"(}
            for _, row in pairs(tables.tb_effect) do
                for key, usual in pairs {floder = "effects", path = "spark", limit_num = -1, time = 30} do
                    if row[key] == nil then row[key] = usual end
                end
            end
        )" + extraScript);
        hero = addLoadedActor(heroData);
        monster = addLoadedActor(monsterData);
        showLoadedEffect("spark");
        effects.disposeAllEffect();
        storeResource(effectFile,
                      "");  // effects must use the file that is already loaded, not this empty one
    }
    void runFrame(double seconds) override {
        tick(seconds);
        engine::Frame::getInstance().run();
        if (clock.timeScale() > 0) effects.playCollectedEffect();
        FrameTimerManager::getInstance().frameHandle(clock.timeScale() > 0);
    }
    void setPaused(bool isPaused) {
        clock.timeScale(isPaused ? 0 : 1);
        effects.updateGamePause(isPaused);
    }

    /// Requests an effect of the hero, with the monster as its target.
    void requestEffect(const std::string& eid, std::int32_t step = 0,
                       std::int32_t disposeType = EffectManager::DISPOSE_TYPE_AUTO,
                       const LoadCallback& onLoaded = {}) {
        effects.playActionEffect(hero, eid, Vector3(0), monster, step, disposeType, onLoaded);
    }
    /// Plays the effect, and waits until its model is loaded.
    std::shared_ptr<BaseEffect> showLoadedEffect(const std::string& eid) {
        const auto latestEffect = [this] {
            return effects.showingEffects().empty() ? nullptr : effects.showingEffects().back();
        };
        const auto previousEffect = latestEffect();
        requestEffect(eid);
        waitFor(
            [&] { return latestEffect() != previousEffect && latestEffect() && latestEffect()->avatar(); });
        return latestEffect();
    }
    static Vector3 positionOf(const BaseEffect& effect) { return effect.avatar()->transform().position(); }
    template <class Condition>
    double measureSecondsUntil(const Condition& condition) {
        const double start = clock.realSeconds();
        while (!condition() && clock.realSeconds() < start + 20) runFrame(0.01);
        return clock.realSeconds() - start;
    }
    bool haveAllEffectsEnded() const { return effects.showingEffects().empty(); }

    /// Returns how many owners use the effects' file at the moment.
    int effectFileUseCount() {
        const auto loadedFile = loader.getResource(effectFile, "test");
        if (!loadedFile) return 0;
        const int otherUseCount = loadedFile->getRefNum() - 1;
        loader.returnResource(loadedFile, "test");
        return otherUseCount;
    }
    /// The number of visible effects in all scenes. Each effect has one particle system.
    static std::size_t visibleEffectCount() {
        return engine::Scenes::getInstance().collect<engine::ParticleSystem>().size();
    }

    EffectManager& effects = EffectManager::getInstance();
    const std::shared_ptr<EffectArrivalCounter> skill = make<EffectArrivalCounter>();
    const std::shared_ptr<ActorRecord<AnData>> heroData = makeRecord(1), monsterData = makeRecord(2);
    std::shared_ptr<AnimalPlayer> hero, monster;
};

TEST_F(EffectManagerTest, effectsStartAtThePositionFromTheirTableRow) {
    startWithEffects(R"(
        own = {type = 0}, target = {type = 2}, between = {type = 3}, mySide = {type = 4},
        otherSide = {type = 5}, line = {type = 7}, beside = {type = 4, posOffset = {{100, 200, 300}}},
        onModel = {hang = 1}, onPlace = {hang = 2, posOffset = {{100, 0, 0}}},
        inHand = {hang = 1, hangPath = "hand", hangType = 1},
    )");
    hero->avatar()->find("hand")->transform().localPosition({0, 1, 0});
    struct Case {
        const char* row;
        std::int32_t side;  ///< the hero's side in the fight
        Vector3 expectedPosition;
    };
    for (const Case& effect : std::initializer_list<Case>{
             {"own", 0, {-5, 0, 0}},
             {"target", 0, {5, 0, 0}},
             {"between", 0, {0, 0, 0}},
             {"mySide", 0, {-4.5f, 0, 0}},
             {"mySide", 1, {4.5f, 0, 0}},
             {"otherSide", 0, {4.5f, 0, 0}},
             {"otherSide", 1, {-4.5f, 0, 0}},
             {"otherSide", 2, {0, 0, 0}},  // there is no such side
             {"line", 0, {3, 0, 0}},
             {"beside", 0, {-3.5f, 2, 3}},
             {"beside", 1, {3.5f, 2, -3}},
             {"onModel", 0, {-5, 0, 0}},
             {"onPlace", 0, {-4, 0, 0}},
             {"onPlace", 1, {-6, 0, 0}},
             {"inHand", 0, {-5, 1, 0}},
         }) {
        heroData->formationType = effect.side;
        EXPECT_THAT(positionOf(*showLoadedEffect(effect.row)), IsNear(effect.expectedPosition))
            << effect.row << " " << effect.side;
    }
    monsterData->formationPos = 4;
    EXPECT_THAT(positionOf(*showLoadedEffect("line")), IsNear(Vector3(4.5f, 0, 0)))
        << "for a target in the back row, the effect must appear at that row's centre";
}

TEST_F(EffectManagerTest, attachedEffectsFollowTheirActorAndDisappearWithHim) {
    startWithEffects(R"(atHand = {hangPath = "hand"}, onModel = {hang = 1}, free = {type = 0})");
    const auto follower = showLoadedEffect("atHand");
    hero->avatar()->find("hand")->transform().localPosition({0, 2, 0});
    runFrame(0.01);
    EXPECT_THAT(positionOf(*follower), IsNear(Vector3(-5, 2, 0)));
    const auto attachedEffect = showLoadedEffect("onModel"), freeEffect = showLoadedEffect("free");
    hero->clearRes();
    EXPECT_TRUE(attachedEffect->isDisposed());
    EXPECT_FALSE(freeEffect->isDisposed());
    EXPECT_EQ(visibleEffectCount(), 1u);
    runFrame(0.01), runFrame(0.01);
    EXPECT_TRUE(follower->isDisposed()) << "an effect must end when the model that it follows is removed";
}

TEST_F(EffectManagerTest, effectFilesStayLoadedForSomeMinutesAfterUse) {
    startWithEffects("");
    // During these four minutes, the loader looks for unused files, but keeps this one.
    for (int i = 0; i < 3; ++i) runFrame(80);
    EXPECT_TRUE(showLoadedEffect("spark")->avatar());
    effects.disposeAllEffect();
    for (int i = 0; i < 6; ++i) runFrame(80);
    EXPECT_FALSE(loader.hasResource(effectFile));
}

TEST_F(EffectManagerTest, effectsScaleWithTheirTargetAndBeamsWithTheDistance) {
    startWithEffects(R"(
        hit = {type = 2}, hitOnModel = {type = 2, hang = 1},
        beam = {type = 0, moveType = 1, base_len = 500}, turned = {rotOffset = {{0, 90, 0}}},
    )");
    struct Giant : ActorRecord<AnData> {
        Vector3 scale() const override { return Vector3(2); }
    };
    const auto normalMonster = std::exchange(monster, addActor(make<Giant>()));
    EXPECT_THAT(showLoadedEffect("hit")->avatar()->transform().localScale(), IsNear(Vector3(2)));
    EXPECT_THAT(showLoadedEffect("hitOnModel")->avatar()->transform().localScale(), IsNear(Vector3(1)));
    monster = normalMonster;
    const engine::Transform& beam = showLoadedEffect("beam")->avatar()->transform();
    EXPECT_THAT(beam.forward(), IsNear(Vector3(1, 0, 0)));
    EXPECT_THAT(beam.localScale(), IsNear(Vector3(1, 1, 2)));
    EXPECT_THAT(showLoadedEffect("turned")->avatar()->transform().forward(), IsNear(Vector3(1, 0, 0)));
}

TEST_F(EffectManagerTest, projectilesArriveOnTimeDespitePausesAndSpeedChanges) {
    startWithEffects(R"(
        arrow = {moveType = 1, moveSpeed = 500}, here = {moveSpeed = 500},
        held = {moveType = 1, moveSpeed = 500, fly_holdtime = {15, 30}},
    )");
    FightPlayManager& fightManager = FightPlayManager::instance();
    const auto doNothing = [] {};
    struct Case {
        const char* row;
        std::int32_t step;
        float speed;
        std::function<void()> actionAfterHalfASecond;
        double flightSeconds;
    };
    for (const Case& flight : std::initializer_list<Case>{
             {"arrow", 0, 1, doNothing, 2},
             {"arrow", 0, 2, doNothing, 1},
             {"arrow", 0, 1, [&] { fightManager.setFightPlaySpeed(2); }, 1.25},
             {"arrow", 0, 2, [&] { fightManager.setFightPlaySpeed(2), fightManager.setFightPlaySpeed(1); },
              1.5},
             {"arrow", 0, 1, [&] { setPaused(true), runFramesFor(5), setPaused(false); }, 7},
             {"arrow", 0, 1,
              [&] { effects.updateGamePause(true), runFramesFor(5), effects.updateGamePause(false); }, 7},
             {"held", 0, 1, doNothing, 2.5},
             {"held", 1, 1, doNothing, 3},
             {"held", 1, 2, doNothing, 1.5},
             {"here", 0, 1, doNothing, 0},
         }) {
        fightManager.setFightPlaySpeed(flight.speed);
        skill->arrivalCount = 0;
        requestEffect(flight.row, flight.step);
        const double start = clock.realSeconds();
        runFramesFor(0.5);
        flight.actionAfterHalfASecond();
        measureSecondsUntil([&] { return skill->arrivalCount > 0; });
        EXPECT_NEAR(clock.realSeconds() - start, std::max(0.5, flight.flightSeconds), 0.15)
            << flight.row << " " << flight.step << " " << flight.speed;
        runFrame(0.01), runFrame(0.01);
        EXPECT_TRUE(haveAllEffectsEnded()) << "an effect must end when it has reached its target";
    }
}

TEST_F(EffectManagerTest, pausesDoNotShortenTheLifetimeOfAnEffect) {
    startWithEffects("arrow = {moveType = 1, moveSpeed = 500, time = 60}");
    FightPlayManager& fightManager = FightPlayManager::instance();
    const auto areEffectsOver = [this] { return haveAllEffectsEnded(); };
    showLoadedEffect("spark");
    EXPECT_NEAR(measureSecondsUntil(areEffectsOver), 1, 0.05);
    showLoadedEffect("spark");
    runFramesFor(0.25);
    fightManager.setFightPlaySpeed(2);
    EXPECT_NEAR(measureSecondsUntil(areEffectsOver), 0.25, 0.05);
    fightManager.setFightPlaySpeed(1);
    showLoadedEffect("spark");
    runFramesFor(0.5);
    setPaused(true);
    setPaused(true);
    runFramesFor(3);
    setPaused(false);
    EXPECT_NEAR(measureSecondsUntil(areEffectsOver), 0.5, 0.05);

    // If an arrow belongs to no skill, its lifetime begins when it lands. A pause during the flight doesn't
    // shorten it.
    heroData->attacking = nullptr;
    const auto arrow = showLoadedEffect("arrow");
    setPaused(true);
    runFramesFor(3);
    setPaused(false);
    measureSecondsUntil([&] { return positionOf(*arrow).x >= 5; });
    EXPECT_NEAR(measureSecondsUntil(areEffectsOver), 2, 0.05);
}

TEST_F(EffectManagerTest, effectsNeitherMoveNorStartDuringAPause) {
    startWithEffects("later = {delayTime = 30}");
    effects.updateGamePause(true);
    const auto spark = showLoadedEffect("spark");
    const auto particles = spark->avatar()->get<engine::ParticleSystem>();
    EXPECT_FALSE(particles->isPlaying());
    FightPlayManager::instance().setFightPlaySpeed(2);
    EXPECT_EQ(particles->speed, 2);
    EXPECT_FALSE(particles->isPlaying());
    requestEffect("later");
    runFramesFor(0.3);
    effects.updateGamePause(false);
    EXPECT_TRUE(particles->isPlaying());
    effects.disposeEffectByDisposeType(EffectManager::DISPOSE_TYPE_AUTO);
    EXPECT_NEAR(measureSecondsUntil([&] { return !haveAllEffectsEnded(); }), 0.5, 0.11);
}

TEST_F(EffectManagerTest, aPermanentEffectCanBeRemovedBeforeItAppears) {
    startWithEffects("later = {delayTime = 30}");
    requestEffect("later", 0, EffectManager::DISPOSE_TYPE_GUARD);
    runFrame(0.01);
    requestEffect("spark", 0, EffectManager::DISPOSE_TYPE_GUARD);
    effects.disposeEffectByDisposeType(EffectManager::DISPOSE_TYPE_GUARD);
    runFramesFor(2);
    EXPECT_TRUE(haveAllEffectsEnded());
}

TEST_F(EffectManagerTest, anEventReportsTheCasterWhenHisEffectAppears) {
    startWithEffects("called = {addVornEvent = 'CALLED'}");
    std::vector<std::int64_t> casters;
    MsgUtil::addEventListener("CALLED",
                              [&](const engine::Value& id) { casters.push_back(id.asInt64().value_or(0)); });
    showLoadedEffect("called");
    EXPECT_THAT(casters, ElementsAre(1));
    requestEffect("called");
    runFrame(0.01);
    effects.disposeAllEffect();
    runFramesFor(0.5);
    EXPECT_EQ(casters.size(), 1u) << "a removed effect must not raise its event";
}

TEST_F(EffectManagerTest, copiesOfAnEffectAppearOneAfterTheOther) {
    startWithEffects(R"(
        rain = {type = 4, delayTime = 6, num = 4, effectIntervals = {6, 12, 18}, range = 50, time = 900,
                posOffset = {{0, 100, 0}, {0, 200, 0}}},
        once = {num = 4},
    )");
    requestEffect("once");
    runFramesFor(0.1);
    EXPECT_EQ(effects.showingEffects().size(), 1u);
    effects.disposeAllEffect();
    requestEffect("rain");
    std::vector<std::size_t> effectCounts;
    for (int i = 0; i < 5; ++i) {
        runFramesFor(0.2);
        effectCounts.push_back(effects.showingEffects().size());
    }
    EXPECT_THAT(effectCounts, ElementsAre(0, 1, 2, 3, 4));
    runFramesFor(0.1);
    std::vector<float> heights;
    for (const auto& drop : effects.showingEffects()) {
        const Vector3 offset = positionOf(*drop) - Vector3(-4.5f, 0, 0);
        EXPECT_LE(std::max(std::abs(offset.x), std::abs(offset.z)), 0.5f);
        heights.push_back(offset.y);
    }
    EXPECT_THAT(heights, ElementsAre(1, 2, 0, 0));

    requestEffect("rain");
    runFramesFor(0.3);
    effects.disposeAllEffect();
    runFramesFor(2);
    EXPECT_TRUE(haveAllEffectsEnded());
}

TEST_F(EffectManagerTest, effectsOfTheShownFightStartFirst) {
    startWithEffects("");
    const auto requestEffectInScene = [&](std::int32_t scene, std::int32_t fightId, const char* eid) {
        heroData->scene_id = scene;
        heroData->fightPlayRecordId = fightId;
        requestEffect(eid);
    };
    tick();
    effects.playActionEffect(nullptr, "spark", Vector3(0), monster);
    requestEffectInScene(7, 1, "spark");
    requestEffectInScene(1, 1, "other");
    requestEffectInScene(1, -1, "spark");
    requestEffect("unknown");
    effects.playCollectedEffect();
    std::vector<std::string> shownEffectIds;
    for (const auto& effect : effects.showingEffects()) shownEffectIds.push_back(effect->eId);
    EXPECT_THAT(shownEffectIds, ElementsAre("other", "spark", "spark"));
}

TEST_F(EffectManagerTest, anEffectThatCannotAppearEndsImmediatelyOrAfterItsFlight) {
    startWithEffects(R"(
        stays = {time = 3000}, tooMany = {limit_num = 1}, onPlace = {hang = 2},
        nowhere = {path = "nowhere"}, nowhereArrow = {path = "nowhere", moveType = 1, moveSpeed = 500},
        tooManyArrows = {limit_num = 1, moveType = 1, moveSpeed = 500},
    )");
    showLoadedEffect("stays");
    const auto lifetimeOf = [&](const char* row) {
        const std::size_t otherEffectCount = effects.showingEffects().size();
        requestEffect(row);
        runFrame(0.01);
        return measureSecondsUntil([&] { return effects.showingEffects().size() == otherEffectCount; });
    };
    for (int i = 0; i < 3; ++i) {
        requestEffect("nowhere");
        runFrame(0.01);
        waitFor([&] { return effects.showingEffects().size() == 1; });
    }
    EXPECT_TRUE(loader.comparedErrorMap("/effects/nowhere.ab"))
        << "the loader must remember that the effect's file is missing";
    EXPECT_LT(lifetimeOf("nowhere"), 0.05);
    EXPECT_LT(lifetimeOf("tooMany"), 0.05);
    EXPECT_EQ(skill->arrivalCount, 0);
    EXPECT_NEAR(lifetimeOf("nowhereArrow"), 2, 0.1);
    EXPECT_NEAR(lifetimeOf("tooManyArrows"), 2, 0.1);
    EXPECT_EQ(skill->arrivalCount, 2);
    EXPECT_EQ(visibleEffectCount(), 1u);
    hero->clearRes();
    EXPECT_LT(lifetimeOf("onPlace"), 0.05);
    hero->dispose();
    EXPECT_LT(lifetimeOf("spark"), 0.05);
}

TEST_F(EffectManagerTest, removingAnActorDuringAnEffectLeavesNothingBehind) {
    startWithEffects("onModel = {hang = 1}, arrow = {moveType = 1, moveSpeed = 500}");
    requestEffect("onModel");
    runFrame(0.01);
    ASSERT_EQ(effects.showingEffects().size(), 1u);
    const auto loadingEffect = effects.showingEffects().front();
    hero->clearRes();
    EXPECT_TRUE(loadingEffect->isDisposed());
    runFramesFor(0.1);
    EXPECT_EQ(visibleEffectCount(), 0u);
    EXPECT_EQ(effectFileUseCount(), 0);

    hero->loadBody();
    waitFor([&] { return hero->loadState == ThingPlayer::ready; });
    for (const bool isLoaded : {false, true}) {
        requestEffect("arrow");
        runFrame(0.01);
        if (isLoaded) runFramesFor(0.5);
        monster->dispose();
        if (isLoaded) hero->dispose();
        measureSecondsUntil([this] { return haveAllEffectsEnded(); });
        EXPECT_EQ(skill->arrivalCount, isLoaded ? 2 : 1);
    }
    EXPECT_EQ(effectFileUseCount(), 0);
}

TEST_F(EffectManagerTest, callbacksOfAnEffectMayRemoveAllEffects) {
    startWithEffects(
        "arrow = {moveType = 1, moveSpeed = 500}, rain = {delayTime = 3, num = 3, effectIntervals = {1, 2}}");
    const auto removeAllEffects = [this] { effects.disposeAllEffect(); };
    int loadedCount = 0;
    requestEffect("spark");
    requestEffect("spark", 0, EffectManager::DISPOSE_TYPE_GUARD, [&] { ++loadedCount, removeAllEffects(); });
    requestEffect("spark", 0, EffectManager::DISPOSE_TYPE_AUTO, [&] { ++loadedCount; });
    requestEffect("rain");
    runFramesFor(1);
    EXPECT_EQ(loadedCount, 1);
    EXPECT_EQ(visibleEffectCount(), 0u);
    EXPECT_EQ(effectFileUseCount(), 0);

    skill->onArrival = removeAllEffects;
    for (int i = 0; i < 3; ++i) requestEffect("arrow");
    requestEffect("spark", 0, EffectManager::DISPOSE_TYPE_GUARD);
    runFramesFor(3);
    EXPECT_EQ(skill->arrivalCount, 1);
    EXPECT_TRUE(haveAllEffectsEnded());
    skill->onArrival = [] { throw engine::Error("a skill that fails"); };
    requestEffect("arrow");
    requestEffect("arrow");
    runFramesFor(3);
    EXPECT_EQ(skill->arrivalCount, 3) << "an exception in one callback must not stop the other effect";
    EXPECT_TRUE(haveAllEffectsEnded());

    showLoadedEffect("spark")->avatar()->add<EffectRemover>();
    showLoadedEffect("other");
    removeAllEffects();
    EXPECT_TRUE(haveAllEffectsEnded());
    for (int i = 0; i < 9; ++i)
        requestEffect("spark");  // one of them reuses the model with the component `EffectRemover`
    runFramesFor(0.2);
    EXPECT_LT(effects.showingEffects().size(), 9u);
}

constexpr const char* effectScripts = R"(
    calls, seen = "", setmetatable({}, {__mode = "k"})
    Lua_EffectMananger = {}
    function Lua_EffectMananger.createEffect(eid)
        if eid == "none" then return nil end
        local effect = {}
        function effect:setEid(id) self.id = id end
        function effect:setAvatar(object) self.object = object end
        function effect:initEffectPos(owner, target, pos, rot, scale)
            calls = calls .. self.id .. " from " .. owner.data.roleId .. " to " .. target.data.roleId
            self.object.transform.position = Vector3(pos.sx, pos.sy + 3, pos.sz)
        end
        function effect:onEnterFrame()
            if self.id == "fails" then error "it always fails" end
            if not self.object then calls = calls .. "too early " end
            self.frames = (self.frames or 0) + 1
        end
        if eid == "halfDone" then effect.setAvatar = nil end
        seen[effect] = true
        return effect
    end
    function told() return calls end
    function left()
        collectgarbage() collectgarbage()
        local count = 0
        for _ in pairs(seen) do count = count + 1 end
        return count
    end
)";

TEST_F(EffectManagerTest, scriptedEffectsRunUntilTheirScriptFails) {
    storeResource("/effects/slow.ab", makeTestBundle({{"slow", "template", R"({"name": "slow"})"}}));
    startWithEffects(R"(mine = {inLua = 1, path = "slow"}, fails = {inLua = 1}, none = {inLua = 1},
                 halfDone = {inLua = 1})",
                     effectScripts);
    const auto scriptedEffect = showLoadedEffect("mine");
    EXPECT_THAT(positionOf(*scriptedEffect), IsNear(Vector3(-5, 3, 0)));
    EXPECT_EQ(call<std::string>("told"), "mine from 1 to 2");
    loggedText.clear();
    const auto actorWithoutData = make<AnimalPlayer>();  // an actor without data can't play effects
    effects.playActionEffect(actorWithoutData, "spark", Vector3(0), monster);
    for (const char* brokenEffect : {"fails", "none", "halfDone"}) requestEffect(brokenEffect);
    requestEffect("spark");
    runFramesFor(0.5);
    EXPECT_THAT(loggedText, HasSubstr("it always fails"));
    EXPECT_EQ(loggedText.find("it always fails"), loggedText.rfind("it always fails"))
        << "a script that fails must not be called again";
    EXPECT_EQ(effects.showingEffects().size(), 2u) << "only the effects without errors must remain";
    runFramesFor(1);
    EXPECT_TRUE(haveAllEffectsEnded());
    EXPECT_EQ(call<std::int32_t>("left"), 0);
    EXPECT_EQ(effectFileUseCount(), 0);
}

TEST_F(EffectManagerTest, scriptsPlayEffectsAndAreNotifiedWhenActorsArrive) {
    startWithEffects("", R"(
        loaded, arrived = 0, 0
        function playSparks(hero)
            local effects = EffectManager.getInstance()
            effects:playActionEffect(hero, "spark", 0, 0, 0)
            effects:playActionEffect(hero, "spark", 0, 0, 0, hero, 0, EffectManager.DISPOSE_TYPE_GUARD,
                function() loaded = loaded + 1 end)
        end
        function removeSpark()
            EffectManager.getInstance():disposeEffectByDisposeType(EffectManager.DISPOSE_TYPE_GUARD)
        end
        tracked = setmetatable({}, {__mode = "k"})
        function walkTo()
            local walk = {playerMoveToEndCallBcak = function() arrived = arrived + 1 end}
            tracked[walk] = true
            return LuaFightArriveAction(walk)
        end
        function state() collectgarbage() collectgarbage()
            return loaded .. " " .. arrived .. " " .. tostring(next(tracked) == nil)
        end
    )");
    call("playSparks", std::static_pointer_cast<ThingPlayer>(hero));
    runFramesFor(0.5);
    EXPECT_EQ(effects.showingEffects().size(), 2u);
    runFramesFor(3);
    EXPECT_EQ(effects.showingEffects().size(), 1u) << "the permanent effect must stay until it is removed";
    call("removeSpark");
    EXPECT_TRUE(haveAllEffectsEnded());

    const auto arrival = call<std::shared_ptr<ArriveActionVo>>("walkTo");
    for (const float x : {100.0f, 200.0f}) {
        hero->showGhost(true);
        hero->walking({{x, 0, 0}}, arrival, AnConst::WALK, 0.1f);
        runFramesFor(0.5);
        EXPECT_FALSE(hero->showGhost());
    }
    EXPECT_EQ(call<std::string>("state"), "1 1 true")
        << "one effect must be loaded, one arrival reported, and the walk's table freed";
}

}  // namespace
}  // namespace client
