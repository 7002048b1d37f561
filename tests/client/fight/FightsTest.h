#pragma once

#include "client/core/MsgUtil.h"
#include "client/data/AnKind.h"
#include "client/data/FightActionRecords.h"
#include "client/data/FightConst.h"
#include "client/effect/EffectManager.h"
#include "client/fight/AttackVO.h"
#include "client/fight/FightPlayManager.h"
#include "tests/client/actor/ActorsTest.h"

#include <algorithm>
#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// A hero on the left fights against three monsters on the right, 10 scene units away. Each action takes 0.4
/// seconds. In the middle of action 2, the actor strikes.
class FightsTest : public ActorsTest {
protected:
    FightsTest() {
        const std::string controller =
            R"({"parameters": ["action"], "layers": [{"name": "Base", "default": "0",
            "states": {"0": {"clip": "idle", "loops": true}, "1": {"clip": "idle", "loops": true},
                       "2": {"clip": "strike"}, "3": {}, "4": {"clip": "mute"}, "5": {"clip": "idle"},
                       "6": {"clip": "idle", "loops": true}, "10": {"clip": "idle"}},
            "ways": [{"to": "0", "if": {"action": 0}}, {"to": "1", "if": {"action": 1}},
                     {"to": "2", "if": {"action": 2}}, {"to": "3", "if": {"action": 3}},
                     {"to": "4", "if": {"action": 4}}, {"to": "5", "if": {"action": 5}},
                     {"to": "6", "if": {"action": 6}}, {"to": "10", "if": {"action": 10}}]}]})";
        storeResource(
            "/model/fighter.ab",
            makeTestBundle(
                {{"fighter", "template",
                  R"({"name": "fighter", "components": [{"class": "Animator", "controller": "control"}]})"},
                 {"control", "controller", controller},
                 {"idle", "animation", R"({"length": 0.4, "events": [[0.4, "OnExitAnimation"]]})"},
                 {"mute", "animation", R"({"length": 0.4})"},
                 {"strike", "animation",
                  R"({"length": 0.4, "events": [[0.2, "OnAttack"], [0.4, "OnExitAnimation"]]})"}}));
        storeResource("/effects/bolt.ab", makeTestBundle({{"bolt", "template", R"({"name": "bolt"})"}}));
        for (const std::int64_t id : {1, 2, 3, 4}) {
            const auto data = makeRecord(id);
            data->model = "fighter";
            data->formationType = id == 1 ? FightConst::FIGHTPLAY_ATTACKER : FightConst::FIGHTPLAY_DEFENDER;
            data->orginPos({id == 1 ? -500 : 500, 0, 100 * static_cast<float>(id)});
            data->px = data->orginPos().x, data->pz = data->orginPos().z;
            data->isFightData = true;
            data->kind = AnKind::MONSTER;
            units.push_back(data);
        }
    }
    void TearDown() override {
        fightManager.exitFight();
        fightManager.setFightPlaySpeed(1);
        MsgUtil::removeAllEventListener();
    }
    void runFrame(double seconds) override {
        tick(seconds);
        engine::Frame::getInstance().run();
        if (clock.timeScale() > 0) EffectManager::getInstance().playCollectedEffect();
        FrameTimerManager::getInstance().frameHandle(clock.timeScale() > 0);
    }

    /// Starts the scripts. `skills` are rows of the table "tb_skill", written in Lua. By default, the
    /// attacker walks to his target and strikes once.
    void startWithSkills(const std::string& skills, const std::string& extraScript = "",
                         bool isShown = true) {
        startActorScripts(R"(
            tables.tb_skill = {)" +
                          skills + R"(}
            for _, row in pairs(tables.tb_skill) do
                for key, usual in pairs {actions = {2}, pos_type = {2}, skillPlayTime = 15} do
                    if row[key] == nil then row[key] = usual end
                end
            end
            tables.tb_effect = {bolt = {floder = "effects", path = "bolt", time = 30, limit_num = -1, moveSpeed = 2000},
                                mark = {floder = "effects", path = "mark", time = 30, limit_num = -1}}
            tables.tb_scene[1].fight_pos_center = {0, 0, 0}
            function hear(name)
                if name == "completeFightAct" or name == "dead" then heard = heard .. name .. " " end
            end
            function whatWasHeard() return heard end
        )" + extraScript);
        for (const auto& data : units) isShown ? addLoadedActor(data) : addActor(data);
    }
    std::string recordedScriptCalls() { return call<std::string>("whatWasHeard"); }

    struct Hit {
        std::int64_t target;
        std::int32_t step;
        std::int64_t damage;
    };
    std::shared_ptr<AttackVO> makeSkill(std::int32_t skillId,
                                        std::initializer_list<Hit> hits = {{2, 0, 100}}) {
        const auto newSkill = engine::make<AttackVO>();
        newSkill->sceneId = 1;
        newSkill->attackerId(1);
        newSkill->skillId(skillId);
        for (const Hit& hit : hits) {
            const auto hurt = engine::make<FightHurtVo>();
            hurt->Target = hit.target;
            hurt->Idx = hit.step;
            hurt->HurtValue = hurt->HPChange = hit.damage;
            newSkill->hurtListVo->parseHurtList(hurt);
            if (std::ranges::find(newSkill->targets, hit.target) == newSkill->targets.end())
                newSkill->targets.push_back(hit.target);
        }
        return newSkill;
    }
    /// Runs frames until the condition is true, for at most 10 seconds.
    template <class Condition>
    double measureSecondsUntil(const Condition& condition) {
        const double begin = clock.realSeconds();
        while (!condition() && clock.realSeconds() < begin + 10) runFrame(0.01);
        return clock.realSeconds() - begin;
    }
    /// Plays the skill to its end, and returns how many seconds that took.
    double playToEnd(const std::shared_ptr<AttackVO>& skill) {
        fightManager.playAction(skill);
        return measureSecondsUntil([&] { return skill->isDisposed(); });
    }
    void killHero() const { unit(1)->fightUpdate(FightConst::FIGHT_ACTION_TYPE_BLEED, 5000, 0, -1); }
    void reviveHero() const { unit(1)->fightUpdate(FightConst::FIGHT_ACTION_TYPE_REVIVE, 500, 0, 500); }

    std::int64_t lostHealth(std::int64_t id) const { return 1000 - unitData(id).hp; }
    ActorRecord<AnData>& unitData(std::int64_t id) const { return *units[static_cast<std::size_t>(id) - 1]; }
    std::shared_ptr<AnimalPlayer> unit(std::int64_t id) const {
        return std::dynamic_pointer_cast<AnimalPlayer>(things.getThingById(id, 1));
    }

    FightPlayManager& fightManager = FightPlayManager::instance();
    std::vector<std::shared_ptr<ActorRecord<AnData>>> units;
};

}  // namespace client
