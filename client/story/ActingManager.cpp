#include "client/story/ActingManager.h"

#include "client/actor/RolePlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/config/views/LuaConfigUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/data/UsData.h"
#include "client/lua/LuaManager.h"
#include "client/resource/UrlManager.h"
#include "client/story/TimeLineData.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

namespace client {
namespace {

// The only value that "type" may have in the list "preLoad" of an act.
constexpr std::int32_t bundleFileType = 1;

}  // namespace

ActingManager& ActingManager::getInstance() {
    static ActingManager& instance = *new ActingManager;
    return instance;
}

void ActingManager::startAct(std::int32_t actId) {
    stopPlaying();
    _curAct = actId;
    GlobalVar::isActing = true;
    try {
        decodeData();
    } catch (...) {
        dispose();  // otherwise the player would be blocked by an act that never starts
        throw;
    }
    doProload();
}

void ActingManager::decodeData() {
    const std::string name = actTableName();
    const std::int32_t count = LuaConfigUtil::getConfigLen({name, "preLoad"});
    for (std::int32_t i = 1; i <= count; ++i) {
        const ConfigPath item(name, "preLoad", i);
        PreLoadData file{LuaConfigUtil::getConfigInt(item / "type"),
                         LuaConfigUtil::getConfigString(item / "resName")};
        if (file.type == bundleFileType) file.resName = UrlManager::fixFileSuffix(file.resName);
        preLoadList.push_back(std::move(file));
    }
}

// An act starts even when some of its files can't be loaded, because the player can't move until it is over.

void ActingManager::doProload() {
    LoadManager& loader = LoadManager::getInstance();
    for (const PreLoadData& file : preLoadList) {
        // LoadManager doesn't call back for a path that has failed too often.
        if (file.type != bundleFileType || loader.comparedErrorMap(file.resName))
            markUnavailable(file);
        else
            loader.LoadMotorAB(
                file.resName, {this, &ActingManager::onDownloaded},
                {.errorFun = {this, &ActingManager::onDownloadFailed}, .priority = 50, .keepTime = 60});
    }
    checkAllLoadedStart();
}

void ActingManager::markUnavailable(const PreLoadData& file) {
    engine::log::warn("{}: '{}' of type {} can't be loaded", actTableName(), file.resName, file.type);
    loadedDic[file.resName] = {};
}

void ActingManager::onDownloaded(LoadRequest& request, const engine::Value& /*param*/) {
    // LoadManager may still call back for an act that is over, see LoadManager::removeLoad().
    if (std::ranges::find(preLoadList, request.url(), &PreLoadData::resName) == preLoadList.end()) return;
    loadedDic[request.url()] = HeldFile<LoadParam>(request, "acting");
    checkAllLoadedStart();
}

void ActingManager::onDownloadFailed(LoadRequest& request) {
    const auto file = std::ranges::find(preLoadList, request.url(), &PreLoadData::resName);
    if (file == preLoadList.end()) return;
    markUnavailable(*file);
    checkAllLoadedStart();
}

void ActingManager::checkAllLoadedStart() {
    const auto isLoadFinished = [this](const PreLoadData& file) { return loadedDic.contains(file.resName); };
    if (!hasActStarted && std::ranges::all_of(preLoadList, isLoadFinished)) doStart();
}

void ActingManager::doStart() {
    hasActStarted = true;
    GlobalVar::isActing = true;  // a lost connection may have reset it during the loading
    const auto role =
        std::dynamic_pointer_cast<RolePlayer>(ThingUtil::instance().getThingById(GlobalVar::roleId));
    if (role && role->usData()) role->setState(role->usData()->curState, true);

    const auto* const lua = LuaManager::getInstance().lua();
    const auto c_startAct = lua ? lua->findFunction("c_startAct") : engine::script::Function();
    const auto play = [&] { c_startAct ? c_startAct.call(_curAct) : readTimedActions(); };
    if (!engine::runGuarded(actTableName(), play)) endAct();
}

// The timed actions.

void ActingManager::readTimedActions() {
    const std::string name = actTableName();
    const std::int32_t count = LuaConfigUtil::getConfigLen({name, "timeList"});
    for (std::int32_t i = 1; i <= count; ++i) {
        engine::runGuarded(fmt::format("{}, action {}", name, i), [&] {
            const std::int32_t type = LuaConfigUtil::getConfigInt({name, "timeList", i, "actType"});
            const auto action = TimeLineData::makeByType(type);
            if (!action) return engine::log::warn("{}, action {}: there is no type {}", name, i, type);
            action->decodeConfig(name, i);
            timeList.push_back(action);
        });
    }
    if (count < 1)
        return engine::log::warn("{} has no timeList, so it lasts until somebody calls endAct()", name);
    std::ranges::stable_sort(timeList, {}, &TimeLineData::startTime);
    const auto endAction = engine::make<TimeLineEnd>();
    if (!timeList.empty()) endAction->startTime = timeList.back()->startTime;
    timeList.push_back(endAction);
    actStartTime = engine::Clock::getInstance().gameSeconds();
    FrameTimerManager::getInstance().add("act", 0, {this, &ActingManager::runTimedActions});
}

void ActingManager::runTimedActions(float /*deltaTime*/) {
    const double now = engine::Clock::getInstance().gameSeconds();
    while (!timeList.empty() && timeList.front()->startTime <= now - actStartTime) {
        const auto action = timeList.front();
        timeList.pop_front();
        // doAction() may end the act, or start another one.
        engine::runGuarded(actTableName(), [&] { action->doAction(); });
    }
}

void ActingManager::changeActorSpeed(const std::shared_ptr<AnData>& actor, std::int32_t speed) {
    changedSpeeds.push_back({actor, std::exchange(actor->spd, speed), speed});
}

// Ending an act.

void ActingManager::stopPlaying() {
    FrameTimerManager::getInstance().removeCallback({this, &ActingManager::runTimedActions});
    timeList.clear();
    for (const PreLoadData& file : std::exchange(preLoadList, {}))
        if (!loadedDic.contains(file.resName))
            LoadManager::getInstance().removeLoad(file.resName, {this, &ActingManager::onDownloaded});
    loadedDic.clear();
    hasActStarted = false;
}

void ActingManager::cleanUpAct() {
    stopPlaying();
    for (const std::int32_t effectId : std::exchange(createCamEffectList, {}))
        ThingUtil::instance().removeCamEffect(effectId);
    for (const std::int64_t thingId : std::exchange(createThingList, {}))
        ThingUtil::instance().removeThing(thingId);
    for (const auto& [actor, usualSpeed, speedInAct] : std::exchange(changedSpeeds, {}) | std::views::reverse)
        // If other code has changed the actor's speed during the act, the new speed stays.
        if (actor->spd == speedInAct) actor->spd = usualSpeed;
    GlobalVar::isActing = false;
}

void ActingManager::endAct() {
    cleanUpAct();
    // _curAct is reset first, because a listener may start the next act.
    MsgUtil::callFunc(EventNames::FINISH_ACT, std::exchange(_curAct, 0));
}

void ActingManager::dispose() {
    cleanUpAct();
    _curAct = 0;
}

}  // namespace client
