#pragma once

#include "client/effect/BaseEffect.h"

namespace client {

/// The usual effect: it hangs on its caster or on one of his bones, or lies free in the scene, and may fly
/// from there in a straight line. When it lands, it notifies the skill of its caster.
class SkillEffect final : public BaseEffect {
public:
    using BaseEffect::BaseEffect;

    void play(const Thing& startPlayer, const Thing& targetPlayer, const engine::Vector3& moveTarget,
              const Vec& pos, const Vec& rot, const Vec& scale, const LoadCallback& loadedCB) override;
    void onEnterFrame(float deltaTime) override;
    bool checkDisposeEffect(const ThingPlayer& s) const override;
    void setPlaySpeed(float speed) override;

private:
    void initFromConfig() override;
    bool canPlayEffect() const override;
    void initEffectPos(const Thing& self, const Thing& targetPlayer, const Vec& pos, const Vec& rot,
                       const Vec& scale) override;
    bool isOnTheWay() const override { return _bMoveToTarget; }

    bool updateAvatarPosistion();
    void setAvatarActice();
    void handleMove(float deltaTime);
    void animalMoveToPoint(const engine::Vector3& t);
    void arriveTarget();

    std::int32_t hang = 0;      ///< an EffectConfigData::Hang
    std::string hangPath;       ///< of a bone below the model
    std::int32_t hangType = 0;  ///< 0: it only follows the bone's place

    float playSpeed = 1;
    float _moveSpeed = 0;     ///< units of the scene in a second, at speed 1; 0 stays where it is
    float _flyHoldTime = -1;  ///< seconds until it starts to fly; below 0 before the first play()
    bool _bMoveToTarget = false;
    bool hasLanded = false;
    engine::Vector3 _targetPoint{};
    engine::Vector3 _currentPoint{};
};

}  // namespace client
