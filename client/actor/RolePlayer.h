#pragma once

#include "client/actor/AnimalPlayer.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace client {

class UsData;

/// A part of the path that the player's own role is going to walk.
class BlockPlayerMove : public engine::Shared {
public:
    std::vector<engine::Vector3> pointArr;
    bool isEnd = false;  ///< the path ends with this part; always false in the event "PLAYER_TEST_MOVE"
};

/// The player's own role. The scripts create the role, make it walk, and are notified of its position.
class RolePlayer : public AnimalPlayer {
public:
    explicit RolePlayer(Object parent = {});
    void dispose() override;

    std::shared_ptr<UsData> usData() const;

    /// Asks the scripts to move the role to a point, now or as soon as it can move. They get the point with
    /// the event "PLAYER_TEST_MOVE", and actionVo() says what the role does there. Returns the point, or a
    /// zero vector if the role can't go there. All this needs DataCenter.moveTest to be true. If it is false,
    /// the role doesn't walk, and only runs the action if it is there already.
    MapPoint moveTo(const MapPoint& target, const std::shared_ptr<ArriveActionVo>& actionVo);
    MapPoint moveTo(const ThingPlayer& target, const std::shared_ptr<ArriveActionVo>& actionVo) {
        return moveTo(target.currentPoint(), actionVo);
    }
    /// Ignores walkAction and useTime, because the role always walks in the same way.
    void walking(const Path& path, const std::shared_ptr<ArriveActionVo>& actionVo, std::int32_t walkAction,
                 float useTime) override;
    void animalMove(float deltaTime) override;
    /// If isNow is false, the role still walks to the end of the current part of its path, see SEND_PATH_LEN.
    void stopMove(bool isNow, bool resetStopTime = true, bool resetAct = true) override;
    bool roleCanMove() const { return ac->getCanDoAction(ActionState::CAN_JOY_MOVE); }
    /// Distance to the end of the role's path, in a straight line.
    float getMoveingLength() const;
    void setPosPoint(float px, float py, float pz, bool toLand = true) override;
    /// Sends nothing. Only delays the next part of the path.
    void sendCurPointToServer(const MapPoint& point, bool isEnd);

    /// Stores the state. If it has changed, or if `force` is true, the role's current action is set again.
    /// Does nothing without a model, or if stateCanChange is false.
    void setState(const std::shared_ptr<ActionState>& curState, bool force);
    bool stateCanChange = true;

    void onPlayThunderStrikeEffect();
    void revive() override;
    void PlayDeadEffect(bool showRelive) override;
    void startKongju(const std::shared_ptr<BuffVo>& buff) override;
    void stopKongju() override;
    void startBianXing(const std::shared_ptr<BuffVo>& buff) override;
    void stopBianXing() override;

    void frameScript(float deltaTime = 0) override;
    void loadBodyComplete() override;
    bool needsBlobShadow() const override;

    /// The role walks its path in parts. SEND_PATH_LEN is how long the role walks in one part, and
    /// SEND_PATH_INTERVAL is the time from one part to the next, both in seconds.
    static inline float SEND_PATH_LEN = 0.15f;
    float SEND_PATH_INTERVAL;
    // Only scripts use these fields.
    float JOY_SEND_PATH_LEN;
    float stopMoveTime = 0;

protected:
    void onConstructed() override;
    bool checkArriveTarget(const Path& path, const MapPoint& checkPoint) const override;
    void runArriveAction(const std::shared_ptr<ArriveActionVo>& action) override;

private:
    /// A call of moveTo() that waits until the role can move.
    struct DelayMoveTarget {
        MapPoint targetPos;
        std::shared_ptr<ArriveActionVo> aav;
    };

    bool isInOpenScene() const;
    MapPoint doMove(const MapPoint& target, const std::shared_ptr<ArriveActionVo>& actionVo);
    std::shared_ptr<BlockPlayerMove> getPathByLen(float moveLen) const;
    void reportPositionToScripts();
    void resetRoleShader() const;
    void playEffect(const char* effect, const MapPoint& offset);
    void onPlayerStopWalk(const engine::Value& argument);
    void onReconnect(const engine::Value& roleId);
    void onPlayLevelUpEffect(const engine::Value& argument);
    void onPlayMirrorMapEffect(const engine::Value& argument);

    std::optional<DelayMoveTarget> delayMoveTarget;
    bool isWalkStartedByMoveTo = false;
    std::vector<MapPoint> _lastSendPoints;  ///< the part of the path that the role is walking now
    double _lastSendPathTime = 0;           ///< real time, like setPosTime
    double setPosTime = 0;
    std::optional<MapPoint> reportedPosition;
};

}  // namespace client
