#pragma once

#include "client/effect/BaseEffect.h"

namespace client {

/// The default kind of effect. It is attached to its caster or to one of his bones, or is placed in the
/// scene. From there it may fly in a straight line to its target, where it notifies the caster's skill.
class SkillEffect final : public BaseEffect {
public:
    using BaseEffect::BaseEffect;

    void play(const Thing& startPlayer, const Thing& targetPlayer, const engine::Vector3& moveTarget,
              const SharedVecData& pos, const SharedVecData& rot, const SharedVecData& scale,
              const LoadCallback& loadedCB) override;
    void onEnterFrame(float deltaTime) override;
    bool checkDisposeEffect(const ThingPlayer& actor) const override;
    void setPlaySpeed(float speed) override;

private:
    void initFromConfig() override;
    bool canPlayEffect() const override;
    void initEffectPos(const Thing& self, const Thing& targetPlayer, const SharedVecData& pos,
                       const SharedVecData& rot, const SharedVecData& scale) override;
    bool isFlyingToTarget() const override { return _bMoveToTarget; }

    bool updateAvatarPosistion();
    void setAvatarActice();
    void handleMove(float deltaTime);
    void animalMoveToPoint(const engine::Vector3& point);
    void arriveTarget();

    std::int32_t hang = 0;  ///< an EffectConfigData::Attachment
    std::string hangPath;   ///< path of the bone to which the effect is attached
    /// 0: the effect follows only the position of the bone. Other values: it also follows the bone's
    /// rotation.
    std::int32_t hangType = 0;

    float playSpeed = 1;
    float _moveSpeed = 0;  ///< world units per second, at speed 1; 0 if the effect doesn't fly
    /// Seconds until the effect starts to fly. Negative before the first play(), 0 or less after the wait.
    float _flyHoldTime = -1;
    bool _bMoveToTarget = false;
    bool hasReachedTarget = false;
    engine::Vector3 _targetPoint{};
    engine::Vector3 _currentPoint{};
};

}  // namespace client
