#pragma once

#include "client/actor/AnimalPlayer.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace client {

class UsData;

/// A part of the way that the own role is going to walk.
class BlockPlayerMove : public engine::Shared {
public:
    std::vector<engine::Vector3> pointArr;
    bool isEnd = false;  ///< the way ends with this part
};

/// The player's own role. The scripts create it, send it to places, and are told where it is.
class RolePlayer : public AnimalPlayer {
public:
    explicit RolePlayer(Object parent = {});
    void dispose() override;

    std::shared_ptr<UsData> usData() const;

    /// Sends the role to a point, now or as soon as it can move. Returns the point, or a zero vector if the
    /// role won't go. While DataCenter.moveTest is true, the scripts move it: "PLAYER_TEST_MOVE" brings them
    /// the point, and actionVo() is what the role does there.
    Point moveTo(const Point& target, const std::shared_ptr<ArriveActionVo>& actionVo);
    Point moveTo(const ThingPlayer& target, const std::shared_ptr<ArriveActionVo>& actionVo) {
        return moveTo(target.currentPoint(), actionVo);
    }
    /// Ignores walkAction and useTime: the role always walks in the same way.
    void walking(const Path& paths, const std::shared_ptr<ArriveActionVo>& actionVo, std::int32_t walkAction,
                 float useTime) override;
    void animalMove(float deltaTime) override;
    /// Without isNow the role still walks to the end of the present part of its way, see SEND_PATH_LEN.
    void stopMove(bool isNow, bool resetStopTime = true, bool resetAct = true) override;
    bool roleCanMove() const { return ac->getCanDoAction(ActionState::CAN_JOY_MOVE); }
    /// What is left of his way, in a straight line.
    float getMoveingLength() const;
    void setPosPoint(float px, float py, float pz, bool toLand = true) override;
    void sendCurPointToServer(const Point& point, bool isEnd);

    /// Applies the current action again if the state has changed, or if `force` is set.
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
    bool wantsFlatShadow() const override;

    /// The role walks its way in parts: how many seconds one covers, and after how many the next one begins.
    static inline float SEND_PATH_LEN = 0.15f;
    float SEND_PATH_INTERVAL;
    // Only scripts use these.
    float JOY_SEND_PATH_LEN;
    float stopMoveTime = 0;

protected:
    void onMade() override;
    bool checkArriveTarget(const Path& path, const Point& checkPoint) const override;
    void runArriveAction(const std::shared_ptr<ArriveActionVo>& action) override;

private:
    /// A move that waits until he may move.
    struct DelayMoveTarget {
        Point targetPos;
        std::shared_ptr<ArriveActionVo> aav;
    };

    bool isInScene() const;
    Point doMove(const Point& target, const std::shared_ptr<ArriveActionVo>& actionVo);
    std::shared_ptr<BlockPlayerMove> getPathByLen(float moveLen) const;
    void reportPosition();
    void resetRoleShader() const;
    void playEffect(const char* effect, const Point& place);
    void onPlayerStopWalk(const engine::Value& argument);
    void onReconnect(const engine::Value& roleId);
    void onPlayLevelUpEffect(const engine::Value& argument);
    void onPlayMirrorMapEffect(const engine::Value& argument);

    std::optional<DelayMoveTarget> delayMoveTarget;
    bool isOwnWalk = false;  ///< the walk began in doMove() and ends with exce(RolePlayer&)
    std::vector<Point> _lastSendPoints;
    double _lastSendPathTime = 0;  // real times
    double setPosTime = 0;
    std::optional<Point> reportedPosition;
};

}  // namespace client
