#include "client/actor/RolePlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/data/AnKind.h"
#include "client/data/ThingData.h"
#include "client/lua/LuaCommand.h"
#include "client/lua/LuaUtilParts.h"
#include "client/scene/Scene3DManager.h"
#include "client/world/ClickToMove.h"

namespace client {
namespace {

using engine::script::Table;

void knockUp(const Table& hit) {
    const auto uid = hit.parse<std::int64_t>("uid");
    const auto type1 = hit.parse<std::int32_t>("type1");
    const auto type2 = parseOptionalField<std::int32_t>(hit, "type2").value_or(type1);
    const auto upTime = parseOptionalField<float>(hit, "upTime").value_or(0.75f);
    const auto downTime = parseOptionalField<float>(hit, "downTime").value_or(upTime);
    const auto height = parseOptionalField<float>(hit, "height").value_or(2);
    const bool doAction = parseOptionalField<std::int32_t>(hit, "doAction") == 1;
    const auto thing = ThingUtil::instance().getThingById(uid, 0);
    if (!thing) throw engine::ArgumentError("there is no actor {}", uid);
    thing->doDiaup(upTime, downTime, type1, type2, height, doAction);
}

void setActorAlpha(const Table& parameters) {
    const auto alpha = parameters.parse<float>("alpha");
    const auto targetId = parameters.parse<std::int64_t>("target");
    if (const auto thing =
            ThingUtil::instance().getThingById(targetId, Scene3DManager::instance().curShowSceneId()))
        thing->setMaterialAlpha(alpha);
}

/// Begins or ends a state of the player's own role, see ActionControl.
void setPlayerState(const Table& state) {
    if (!state) throw engine::ArgumentError("setPlayerState: table expected");
    const auto role =
        std::dynamic_pointer_cast<RolePlayer>(ThingUtil::instance().getThingById(GlobalVar::roleId, 0));
    if (!role) return;
    const bool isOn = state.parse<bool>("isOn");
    const auto stateId = state.parse<std::int32_t>("state");
    if (!isOn) return role->ac->disableActionState(stateId);
    const auto readFlag = [&](const char* fieldName) { return state.parse<bool>(fieldName); };
    role->ac->setActionState(stateId,
                             {.canMove = readFlag("canMove"),
                              .canFight = readFlag("canFight"),
                              .canRush = readFlag("canRush"),
                              .canJump = readFlag("canJump"),
                              .canChangeAction = readFlag("canChangeAction"),
                              .canJoyMove = readFlag("canJoyMove"),
                              .noMoveSpeed = readFlag("noMoveSpeed")},
                             static_cast<float>(state.parse<std::int32_t>("lastTime")));
}

// Test functions for developers.

/// Shows a damage number above every actor that can be hurt.
void testHurt(float /*elapsed*/) {
    for (const auto& thing : ThingUtil::instance().getAllSceneThings()) {
        const std::int32_t kind = thing->data()->kind;
        const auto actor = std::dynamic_pointer_cast<AnimalPlayer>(thing);
        if (actor && (kind == AnKind::PLAYER || kind == AnKind::USER || kind == AnKind::MONSTER))
            actor->testHurt();
    }
}

void setTestDamageTimerEnabled(bool isEnabled) {
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    if (isEnabled)
        timers.add("testHurtTimer", 0.5f, &testHurt);
    else
        timers.removeCallback(&testHurt);
}

void testWalk(float /*elapsed*/) {
    setUpTestWalk();
}

}  // namespace

LuaCommands actorCommands() {
    static constexpr LuaCommand commands[]{
        {1, "throws an actor into the air; needs a table with uid and type1",
         [](const Table& hit) { knockUp(hit); }},
        {67, "sets up a test walk in the open scene; the game can't go on after that", [] { testWalk(0); }},
        {105, "switches test damage numbers over all actors on (true) or off (false)",
         [](bool isEnabled) { setTestDamageTimerEnabled(isEnabled); }},
        {112, "sets how opaque an actor is; needs a table with target and alpha",
         [](const Table& parameters) { setActorAlpha(parameters); }},
    };
    return commands;
}

void bindActors(LuaUtilBinding& luaUtil) {
    luaUtil.function<&setPlayerState>("setPlayerState")
        .function<&testWalk>("testWalk")
        .function<&testHurt>("testHurt");
}

}  // namespace client
