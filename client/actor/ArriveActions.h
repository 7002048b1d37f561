#pragma once

#include "client/actor/ArriveActionVo.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <utility>

namespace client {

class AttackVO;

// Actions for the end of a walk. Those without exce(AnimalPlayer&) only work for the player's own role.

/// The player's role and an NPC turn to each other, and "SHOW_NPC_TALK" makes the scripts start the talk.
class TalkArriveAction final : public ArriveActionVo {
public:
    explicit TalkArriveAction(std::int64_t targetId) : targetId(targetId) { range = 200; }
    using ArriveActionVo::exce;
    void exce(RolePlayer& actor) override;

private:
    const std::int64_t targetId;
};

class MoveArriveAction final : public ArriveActionVo {
public:
    MoveArriveAction(const engine::Vector3& point, std::shared_ptr<ArriveActionVo> next) : point(point) {
        this->next = std::move(next);
    }
    using ArriveActionVo::exce;
    void exce(RolePlayer& actor) override;
    void exce(AnimalPlayer& actor) override;

private:
    const engine::Vector3 point;
};

/// Runs the next action only if the player is in the scene `waitScene`. 0 means any scene.
class WaitArriveAction final : public ArriveActionVo {
public:
    WaitArriveAction(std::int32_t waitScene, std::shared_ptr<ArriveActionVo> next) : waitScene(waitScene) {
        this->next = std::move(next);
    }
    using ArriveActionVo::exce;
    void exce(RolePlayer& actor) override;

private:
    const std::int32_t waitScene;
};

class MoveToNpcAction final : public ArriveActionVo {
public:
    MoveToNpcAction(std::int64_t targetId, std::shared_ptr<ArriveActionVo> next) : targetId(targetId) {
        this->next = std::move(next);
    }
    using ArriveActionVo::exce;
    void exce(RolePlayer& actor) override;

private:
    const std::int64_t targetId;
};

/// Raises the event "MoveCompleteCallBack".
class MoveCompleteCallBackAction final : public ArriveActionVo {
public:
    explicit MoveCompleteCallBackAction(std::int64_t targetId) : targetId(targetId) {}
    using ArriveActionVo::exce;
    void exce() override;
    void exce(AnimalPlayer& /*actor*/) override { exce(); }

private:
    const std::int64_t targetId;
};

/// Lets the scripts put the role on a mount, then runs the next action.
class RideFloatingAction final : public ArriveActionVo {
public:
    explicit RideFloatingAction(std::shared_ptr<ArriveActionVo> next) { this->next = std::move(next); }
    using ArriveActionVo::exce;
    void exce(RolePlayer& actor) override;
};

/// Makes the scripts continue one of the player's tasks (quests).
class ExcuTaskAction final : public ArriveActionVo {
public:
    explicit ExcuTaskAction(std::int32_t taskId) : _taskId(taskId) {}
    using ArriveActionVo::exce;
    void exce(RolePlayer& actor) override;

private:
    const std::int32_t _taskId;
};

/// Notifies a skill that the attacker has reached his position for the attack.
class FightArriveAction final : public ArriveActionVo {
public:
    explicit FightArriveAction(std::shared_ptr<AttackVO> actVo) : actVo(std::move(actVo)) {}
    using ArriveActionVo::exce;
    void exce(AnimalPlayer& actor) override;

private:
    const std::shared_ptr<AttackVO> actVo;
};

/// Notifies a skill that the attacker has returned to his own position.
class MoveBackAction final : public ArriveActionVo {
public:
    explicit MoveBackAction(std::shared_ptr<AttackVO> atkVo) : _atkVo(std::move(atkVo)) {}
    using ArriveActionVo::exce;
    void exce(AnimalPlayer& actor) override;

private:
    const std::shared_ptr<AttackVO> _atkVo;
};

}  // namespace client
