#pragma once

#include "client/actor/ArriveActionVo.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <utility>

namespace client {

class AttackVO;

// What people walk for. Those that only the own role can do nothing for others.

/// They look at each other, and the scripts begin to talk: "SHOW_NPC_TALK".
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

/// Goes on only in one scene; 0 is any.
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

/// Tells everybody: "MoveCompleteCallBack".
class MoveCompleteCallBackAction final : public ArriveActionVo {
public:
    explicit MoveCompleteCallBackAction(std::int64_t targetId) : targetId(targetId) {}
    using ArriveActionVo::exce;
    void exce() override;
    void exce(AnimalPlayer& /*actor*/) override { exce(); }

private:
    const std::int64_t targetId;
};

/// The scripts let him mount.
class RideFloatingAction final : public ArriveActionVo {
public:
    explicit RideFloatingAction(std::shared_ptr<ArriveActionVo> next) { this->next = std::move(next); }
    using ArriveActionVo::exce;
    void exce(RolePlayer& actor) override;
};

/// The scripts go on with a task.
class ExcuTaskAction final : public ArriveActionVo {
public:
    explicit ExcuTaskAction(std::int32_t taskId) : _taskId(taskId) {}
    using ArriveActionVo::exce;
    void exce(RolePlayer& actor) override;

private:
    const std::int32_t _taskId;
};

/// A fighter is where his skill wants him.
class FightArriveAction final : public ArriveActionVo {
public:
    explicit FightArriveAction(std::shared_ptr<AttackVO> actVo) : actVo(std::move(actVo)) {}
    using ArriveActionVo::exce;
    void exce(AnimalPlayer& actor) override;

private:
    const std::shared_ptr<AttackVO> actVo;
};

/// And back again.
class MoveBackAction final : public ArriveActionVo {
public:
    explicit MoveBackAction(std::shared_ptr<AttackVO> atkVo) : _atkVo(std::move(atkVo)) {}
    using ArriveActionVo::exce;
    void exce(AnimalPlayer& actor) override;

private:
    const std::shared_ptr<AttackVO> _atkVo;
};

}  // namespace client
