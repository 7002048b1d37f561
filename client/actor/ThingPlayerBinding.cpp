#include "client/actor/ThingPlayer.h"
#include "client/data/ThingData.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"
#include "engine/script/List.h"

#include <optional>

namespace client {
namespace {

using Thing = ThingPlayer;
template <class T>
using Optional = std::optional<T>;  // for arguments that scripts may leave out

}  // namespace

void bindThingPlayer(const engine::script::Module& module) {
    module.bindClass<Thing>("ThingPlayer")
        .constructors<Thing(), Thing(Thing::Object)>()
        .method<&Thing::dispose>("dispose")
        .accessors<[](const Thing& thing) { return thing.data(); },
                   [](Thing& thing, const std::shared_ptr<ThingData>& record) { thing.data(record); }>("data")
        .getter<&Thing::root>("root")
        .getter<&Thing::avatar>("avatar")
        .accessors<[](const Thing& thing) { return thing.parent(); },
                   [](Thing& thing, const Thing::Object& parent) { thing.parent(parent); }>("parent")
        .accessors<[](const Thing& thing) { return thing.playerLuaTable(); },
                   [](Thing& thing, const engine::script::Table& table) { thing.playerLuaTable(table); }>(
            "playerLuaTable")
        .method<&Thing::play>("play")
        .method<&Thing::stop>("stop")
        .method<[](Thing& thing, Optional<float> elapsed) { thing.frameScript(elapsed.value_or(0)); }>(
            "frameScript")

        .getter<&Thing::currentPoint>("currentPoint")
        .getter<&Thing::currentShowPoint>("currentShowPoint")
        .method<[](Thing& thing, float x, float y, float z, Optional<bool> toLand) {
            thing.setPosPoint(x, y, z, toLand.value_or(true));
        }>("setPosPoint")
        .method<&Thing::resetRoot>("resetRoot")
        .field<&Thing::resetPointToZero>("resetPointToZero")
        .accessors<[](const Thing& thing) { return thing.direction(); },
                   [](Thing& thing, float degrees) { thing.direction(degrees); }>("direction")
        .method<[](Thing& thing, const Thing& target, Optional<bool> isGradual) {
            thing.faceTarget(target, isGradual.value_or(false));
        },
                [](Thing& thing, const engine::Vector3& point, Optional<bool> isGradual,
                   Optional<bool> force) {
                    thing.faceTarget(point, isGradual.value_or(false), force.value_or(false));
                }>("faceTarget")

        .method<&Thing::loadBody>("loadBody")
        .method<&Thing::loadBodyComplete>("loadBodyComplete")
        .method<[](Thing&) {}>("loadError")
        .method<[](Thing&) {}>("initBody")
        .method<&Thing::getBodyUrl>("getBodyUrl")
        .method<&Thing::resetBodyUrl>("resetBodyUrl")
        .method<&Thing::clearRes>("clearRes")
        .method<&Thing::checkLoadRes>("checkLoadRes")
        .getter<&Thing::viewState>("viewState")
        .method<&Thing::checkIsShield>("checkIsShield")
        .method<&Thing::hideShield>("hideShield")
        .method<&Thing::setShowHideShadow>("setShowHideShadow")
        .method<&Thing::setAvatarMipMaps>("setAvatarMipMaps")
        .field<&Thing::loadState>("loadState")
        .field<&Thing::loadBodyCompleteCallBack>("loadBodyCompleteCallBack")

        .method<&Thing::faceToCam>("faceToCam")
        .method<&Thing::showHideHeadContainer>("showHideHeadContainer")
        .setter<&Thing::delayHideHeadRoot>("delayHideHeadRoot")
        .method<&Thing::hideName>("hideName")
        .method<&Thing::doLoadComplete>("doLoadComplete")
        .method<&Thing::refreshName>("refreshName")
        .method<&Thing::addFightText>("addFightText")
        .method<&Thing::addBuffText>("addBuffText")
        .method<[](Thing& thing, std::int32_t type, Optional<std::int64_t> value) {
            thing.addActionText(type, value.value_or(-1));
        }>("addActionText")

        .method<[](Thing& thing, std::int32_t action, const std::string& name, Optional<std::int32_t> times,
                   Optional<std::int32_t> endAction, const std::string& endActionName) {
            thing.setAction(action, name, times.value_or(-1), endAction.value_or(0), endActionName);
        }>("setAction")
        // actHash and actTime are ignored, because an animator can't begin in the middle of an action.
        .method<[](Thing& thing, std::int32_t action, Optional<bool> isForce, Optional<std::int32_t> times,
                   Optional<std::int32_t> endAction, Optional<bool> /*resetAct*/,
                   Optional<std::int32_t> /*actHash*/, Optional<float> /*actTime*/,
                   Optional<bool> ignoreDead) {
            thing.forceUpdate(action, isForce.value_or(false), times.value_or(-1), endAction.value_or(0),
                              ignoreDead.value_or(false));
        }>("forceUpdate")
        .getter<&Thing::curAction>("curAction")
        // Scripts can only ask whether the thing has an AnimatorControl, and get true or nil.
        .getter<[](const Thing& thing) {
            return thing.animationControl() ? Optional<bool>(true) : std::nullopt;
        }>("animationControl")
        .setter<&Thing::endAction>("endAction")
        .method<&Thing::setAniSpeed>("setAniSpeed")
        .field<&Thing::actionEndCBFun>("actionEndCBFun")
        .method<&Thing::OnAttack>("OnAttack")
        .method<&Thing::OnfukongAnimation>("OnfukongAnimation")
        .method<&Thing::OnIntoAnimation>("OnIntoAnimation")
        .method<&Thing::OnExitAnimation>("OnExitAnimation")
        .method<&Thing::actionEnd>("actionEnd")

        .accessors<[](const Thing& thing) { return thing.isFightCastRayStealth(); },
                   [](Thing& thing, bool isSeeThrough) { thing.isFightCastRayStealth(isSeeThrough); }>(
            "isFightCastRayStealth")
        .field<&Thing::isBuffStealth>("isBuffStealth")
        .method<&Thing::setMaterialAlpha>("setMaterialAlpha")
        .accessors<[](const Thing& thing) { return thing.showGhost(); },
                   [](Thing& thing, bool isShown) { thing.showGhost(isShown); }>("showGhost")
        .method<&Thing::clearGhost>("clearGhost")
        .accessors<[](const Thing& thing) { return thing.selected(); },
                   [](Thing& thing, bool isSelected) { thing.selected(isSelected); }>("selected")
        .getter<&Thing::canBeSelected>("canBeSelected")

        .method<&Thing::revive>("revive")
        .method<&Thing::showHideBuffEffects>("showHideBuffEffects")
        .method<&Thing::PlayInjurySound>("PlayInjurySound")
        .method<[](Thing& thing, Optional<bool> isAtt) { thing.showInjuryAction(isAtt.value_or(false)); }>(
            "showInjuryAction")
        .method<[](Thing& thing, std::int64_t change, std::int32_t flyType, Optional<bool> ignoreShield,
                   Optional<std::int64_t> changeHp) {
            return thing.onlyShowHurtFlyNum(change, flyType, ignoreShield.value_or(false),
                                            changeHp.value_or(-1));
        }>("onlyShowHurtFlyNum")
        .method<&Thing::relive>("relive")
        .method<[](Thing& thing, Optional<bool> onlyRefresh) {
            thing.refreshHpBar(onlyRefresh.value_or(true));
        }>("refreshHpBar")
        .method<&Thing::checkDead>("checkDead")
        .method<&Thing::getRideState>("getRideState")
        .method<&Thing::isMountLoaded>("isMountLoaded")
        .field<&Thing::IsUI>("IsUI")
        .field<&Thing::interval>("interval")
        .field<&Thing::lifeCycle>("lifeCycle");
}

void bindThingPlayerList(const engine::script::Module& module) {
    module.function<&engine::script::makeList<std::shared_ptr<Thing>>>("ThingPlayerList");
}

}  // namespace client
