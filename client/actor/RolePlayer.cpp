#include "client/actor/RolePlayer.h"

#include "client/camera/CamFollowBackManager.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnConst.h"
#include "client/data/UsData.h"
#include "client/effect/EffectManager.h"
#include "client/lua/LuaManager.h"
#include "client/media/AudioDefine.h"
#include "client/media/AudioManager.h"
#include "client/resource/holders/ShaderMananger.h"
#include "client/scene/Scene3DManager.h"
#include "client/scene/shadow/ShadowMananger.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/MeshRenderer.h"

#include <glm/geometric.hpp>

#include <utility>

namespace client {

using engine::Vector3;

namespace {

/// For doMove(), the role has arrived if it is nearer to its target than this, in units of the map.
constexpr float minWalkDistance = 12;

/// Does nothing if the scripts have no function of this name.
template <class... Args>
void callScriptFunction(const char* name, const Args&... args) {
    engine::runGuarded(name, [&] { LuaManager::getInstance().getFuntion(name).call(args...); });
}

}  // namespace

RolePlayer::RolePlayer(Object parent) : AnimalPlayer(std::move(parent)) {
    SEND_PATH_LEN = 0.3f;
    SEND_PATH_INTERVAL = SEND_PATH_LEN;
    JOY_SEND_PATH_LEN = SEND_PATH_LEN * 0.5f;
}

void RolePlayer::onConstructed() {
    AnimalPlayer::onConstructed();
    MsgUtil::addEventListener(EventNames::PLAYER_STOP_WALK, {this, &RolePlayer::onPlayerStopWalk});
    MsgUtil::addEventListener(EventNames::RECONNECT_SUCCESS, {this, &RolePlayer::onReconnect});
    MsgUtil::addEventListener(EventNames::PLAYER_LEVEL_UP, {this, &RolePlayer::onPlayLevelUpEffect});
    MsgUtil::addEventListener(EventsDefine::ENTER_OR_EXIT_MIRROR_MAP,
                              {this, &RolePlayer::onPlayMirrorMapEffect});
}

void RolePlayer::dispose() {
    AnimalPlayer::dispose();
    delayMoveTarget.reset();
    MsgUtil::removeEventListener(EventNames::PLAYER_STOP_WALK, {this, &RolePlayer::onPlayerStopWalk});
    MsgUtil::removeEventListener(EventNames::RECONNECT_SUCCESS, {this, &RolePlayer::onReconnect});
    MsgUtil::removeEventListener(EventNames::PLAYER_LEVEL_UP, {this, &RolePlayer::onPlayLevelUpEffect});
    MsgUtil::removeEventListener(EventsDefine::ENTER_OR_EXIT_MIRROR_MAP,
                                 {this, &RolePlayer::onPlayMirrorMapEffect});
}

std::shared_ptr<UsData> RolePlayer::usData() const {
    return std::dynamic_pointer_cast<UsData>(data());
}

// Walking.

bool RolePlayer::isInOpenScene() const {
    return data() && Scene3DManager::instance().getSceneBySceneId(data()->scene_id);
}

Vector3 RolePlayer::moveTo(const MapPoint& target, const std::shared_ptr<ArriveActionVo>& actionVo) {
    constexpr std::int32_t moveType = 1;
    const auto record = anData();
    if (!record || !record->getBuffCanDo(moveType) || !isInOpenScene()) return {};
    if (!ac->getCanDoAction(ActionState::CAN_MOVE)) {
        // The move is stored for later, but not while the role changes the scene.
        if (!ac->isDoingAction(ActionControl::STATE_CHANGE_MAP)) delayMoveTarget = {target, actionVo};
        return target;
    }
    delayMoveTarget.reset();
    const auto dataCenter = LuaManager::getInstance().getTable("DataCenter");
    const auto moveTest = dataCenter.getExact<bool>("moveTest");
    if (!moveTest) return {};
    if (!*moveTest) return doMove(target, actionVo);
    _actionVo = actionVo;
    const auto move = engine::make<BlockPlayerMove>();
    move->pointArr = {target};
    MsgUtil::callFunc(EventsDefine::PLAYER_TEST_MOVE, move);
    return target;
}

Vector3 RolePlayer::doMove(const MapPoint& target, const std::shared_ptr<ArriveActionVo>& actionVo) {
    isWalkStartedByMoveTo = true;
    if (glm::distance(currentPoint(), target) < minWalkDistance) {
        _actionVo = nullptr;
        runArriveAction(actionVo);
        return target;
    }
    // Before a turn of more than 60 degrees, the role finishes the part of the old path that it walks now.
    Path path;
    if (!_lastSendPoints.empty()) {
        const Vector3 toOldTarget = _lastSendPoints.back() - currentPoint();
        const Vector3 toNewTarget = target - currentPoint();
        if (glm::dot(toOldTarget, toNewTarget) < 0.5f * glm::length(toOldTarget) * glm::length(toNewTarget))
            path = _lastSendPoints;
    }
    const MapPoint start = path.empty() ? currentPoint() : path.back();
    const auto foundPath = Scene3DManager::findPath(data()->scene_id, start, target);
    if (foundPath) path.insert(path.end(), foundPath->begin(), foundPath->end());
    if (!foundPath || path.size() < 2) {
        isWalkStartedByMoveTo = false;
        return {};
    }
    path.erase(path.begin());
    AnimalPlayer::walking(path, actionVo, AnConst::WALK, 0.5f);
    return target;
}

void RolePlayer::walking(const Path& path, const std::shared_ptr<ArriveActionVo>& actionVo,
                         std::int32_t /*walkAction*/, float /*useTime*/) {
    isWalkStartedByMoveTo = false;
    delayMoveTarget.reset();
    AnimalPlayer::walking(path, actionVo, AnConst::WALK, 0.5f);
    CamFollowBackManager::getInstance().checkStartMove(true);
}

void RolePlayer::runArriveAction(const std::shared_ptr<ArriveActionVo>& action) {
    if (!std::exchange(isWalkStartedByMoveTo, false)) return AnimalPlayer::runArriveAction(action);
    _lastSendPoints.clear();
    if (action)
        action->exce(*this);
    else
        MsgUtil::callFunc(EventsDefine::MOVE_END);
}

void RolePlayer::animalMove(float deltaTime) {
    AnimalPlayer::animalMove(deltaTime);
    if (!ac->isDoingAction(ActionControl::STATE_MOVE)) return;
    if (engine::realSeconds() - _lastSendPathTime >= SEND_PATH_INTERVAL) {
        _lastSendPathTime = engine::realSeconds();
        _lastSendPoints = getPathByLen(static_cast<float>(anData()->actSpeed()) * SEND_PATH_LEN)->pointArr;
    }
}

/// Returns the next part of the role's path, with the length `moveLen`.
std::shared_ptr<BlockPlayerMove> RolePlayer::getPathByLen(float moveLen) const {
    const auto part = engine::make<BlockPlayerMove>();
    MapPoint cursor = currentPoint();
    for (std::size_t i = 0; moveLen > 0; ++i) {
        part->isEnd = i == walkingPath.size() || checkArriveTarget(walkingPath, cursor);
        if (part->isEnd) break;
        const Vector3 toNextPoint = withoutHeight(walkingPath[i] - cursor);
        const float length = glm::length(toNextPoint);
        const bool isLastPoint = moveLen <= length;
        cursor = isLastPoint ? cursor + toNextPoint * (moveLen / length) : walkingPath[i];
        part->pointArr.push_back(cursor);
        if (isLastPoint) break;
        moveLen -= length;
    }
    return part;
}

bool RolePlayer::checkArriveTarget(const Path& path, const MapPoint& checkPoint) const {
    return isInOpenScene() && AnimalPlayer::checkArriveTarget(path, checkPoint);
}

void RolePlayer::stopMove(bool isNow, bool resetStopTime, bool resetAct) {
    if (GlobalVar::isActing) return;
    // At the end of a path, animalMove() passes (true, false), so that the move stored in delayMoveTarget
    // isn't cancelled.
    if (isNow && resetStopTime) delayMoveTarget.reset();
    // Without a path, _lastSendPoints is outdated.
    if (isNow || walkingPath.empty()) _lastSendPoints.clear();
    constexpr float minRemainingDistance = 5;
    if (!_lastSendPoints.empty() &&
        glm::length(withoutHeight(_lastSendPoints.back() - currentPoint())) >= minRemainingDistance)
        walkingPath = _lastSendPoints;
    else
        AnimalPlayer::stopMove(isNow, resetStopTime, resetAct);
    callScriptFunction("c_clearExcutingTaskId");
    CamFollowBackManager::getInstance().checkStartMove(false);
    for (const char* stepSound : {"yidong_1", "yidong_4", "yidong_3", "dongzuo_youyong"})
        AudioManager::stop(AudioDefine::EFFECT_PLAYER, stepSound);
}

float RolePlayer::getMoveingLength() const {
    return walkingPath.empty() ? 0 : glm::distance(currentPoint(), walkingPath.back());
}

void RolePlayer::setPosPoint(float px, float py, float pz, bool toLand) {
    _lastSendPoints.clear();  // otherwise stopMove() would make the role walk to these points
    AnimalPlayer::setPosPoint(px, py, pz, toLand);
    reportPositionToScripts();
}

/// Reports a new position to the scripts, at most twice a second. They always get the latest one.
void RolePlayer::reportPositionToScripts() {
    const MapPoint currentPosition = currentPoint();
    if (!data() || currentPosition == reportedPosition || engine::realSeconds() - setPosTime <= 0.5) return;
    const auto setMyPos = LuaManager::getInstance().getFuntion("setMyPos");
    if (!setMyPos) return;
    setPosTime = engine::realSeconds();
    reportedPosition = currentPosition;
    engine::runGuarded("setMyPos", [&] {
        setMyPos.call(currentPosition.x, currentPosition.y, currentPosition.z, data()->dir());
    });
}

void RolePlayer::sendCurPointToServer(const MapPoint& /*point*/, bool isEnd) {
    if (isEnd || engine::realSeconds() - _lastSendPathTime >= SEND_PATH_LEN)
        _lastSendPathTime = engine::realSeconds();
}

void RolePlayer::frameScript(float deltaTime) {
    if (delayMoveTarget && ac->getCanDoAction(ActionState::CAN_MOVE)) {
        const DelayMoveTarget move = *std::exchange(delayMoveTarget, std::nullopt);
        moveTo(move.targetPos, move.aav);
    }
    AnimalPlayer::frameScript(deltaTime);
    if (!isDisposed()) reportPositionToScripts();
}

// The role's model and shadow.

void RolePlayer::loadBodyComplete() {
    AnimalPlayer::loadBodyComplete();
    if (!avatar()) return;
    resetRoleShader();
}

void RolePlayer::resetRoleShader() const {
    const auto shader = ShaderMananger::getInstance().getShader("RoleShader_Hide");
    for (engine::SceneObject& part : avatar()->children()) {
        if (part.get<engine::Renderer>()) part.layer(ShadowMananger::shadowLayerIndex);
        const auto skin = part.get<engine::SkinnedMeshRenderer>();
        const auto material = skin ? skin->material() : nullptr;
        if (!material) continue;
        material->shader(shader);
        material->colour(engine::Colour(1, 1, 1, 1));
    }
}

bool RolePlayer::needsBlobShadow() const {
    return AnimalPlayer::needsBlobShadow() && !ShadowMananger::instance().shadowState();
}

void RolePlayer::onPlayerStopWalk(const engine::Value& /*argument*/) {
    delayMoveTarget.reset();
    stopMove(false);
}

/// Makes the role report its position to the scripts again. They send it to the server, which may have missed
/// the previous report.
void RolePlayer::onReconnect(const engine::Value& /*roleId*/) {
    reportedPosition.reset();
}

void RolePlayer::onPlayLevelUpEffect(const engine::Value& /*argument*/) {
    callScriptFunction("c_showLevelUpEffect");
}

void RolePlayer::onPlayMirrorMapEffect(const engine::Value& /*argument*/) {
    playEffect("jingxiang", {0, -1, 0});
}

void RolePlayer::onPlayThunderStrikeEffect() {
    playEffect("thunder", {0, 0, 0});
}

void RolePlayer::playEffect(const char* effect, const MapPoint& offset) {
    const auto self = std::static_pointer_cast<ThingPlayer>(shared_from_this());
    EffectManager::getInstance().playActionEffect(self, effect, offset, self);
}

void RolePlayer::setState(const std::shared_ptr<ActionState>& curState, bool force) {
    if (!avatar() || !stateCanChange || !curState) return;
    if (modelState->value == curState->value && !force) return;
    modelState->value = curState->value;
    const std::uint32_t previousActionCount = startedActionCount;
    forceUpdate(curAction(), false, _playTime);
    startedActionCount = previousActionCount;  // the current action continues, so it isn't counted again
    updateEffectPos();
}

// Death, revival and buffs of the role.

void RolePlayer::PlayDeadEffect(bool showRelive) {
    AnimalPlayer::PlayDeadEffect(showRelive);
    ac->disableActionState(ActionControl::STATE_COLLECT);
    stopMove(true);
    clearAction();
}

void RolePlayer::revive() {
    relive();  // shows the role again if it has vanished after its death
    clearRes();
    loadBody();
    callScriptFunction("c_hideReviveWindow");
}

void RolePlayer::startKongju(const std::shared_ptr<BuffVo>& buff) {
    AnimalPlayer::startKongju(buff);
    stopMove(false);
    ac->setActionState(
        ActionControl::STATE_KONGJU,
        {.canMove = false, .canFight = false, .canRush = false, .canJump = false, .canJoyMove = false});
}

void RolePlayer::stopKongju() {
    AnimalPlayer::stopKongju();
    ac->disableActionState(ActionControl::STATE_KONGJU);
    stopMove(false);
}

void RolePlayer::startBianXing(const std::shared_ptr<BuffVo>& buff) {
    AnimalPlayer::startBianXing(buff);
    ac->setActionState(ActionControl::STATE_BIANXING,
                       {.canFight = false, .canRush = false, .canJump = false});
}

void RolePlayer::stopBianXing() {
    AnimalPlayer::stopBianXing();
    ac->disableActionState(ActionControl::STATE_BIANXING);
}

}  // namespace client
