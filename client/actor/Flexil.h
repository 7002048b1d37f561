#pragma once

#include "client/actor/FlexilCollider.h"
#include "engine/core/Handle.h"
#include "engine/math/Curve.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"
#include "engine/scene/Transform.h"

#include <glm/mat3x3.hpp>

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Makes a chain of bones swing, like hair, a tail or a cape. Each bone has a point, which is pulled towards
/// the animated pose and keeps its distance from the parent bone's point. Then the bones turn towards their
/// points. The settings apply to the whole chain. A curve (m_...Distrib) makes its setting weaker or stronger
/// along the chain: the two are multiplied.
class Flexil {
public:
    enum class UpdateMode : std::int32_t {
        Normal,
        AnimatePhysics,  ///< OnUpdate() doesn't reset the bones, because the animation sets all of them
        UnscaledTime     ///< the same as Normal
    };
    enum class FreezeAxis : std::int32_t { None, X, Y, Z };

    std::string name{};
    engine::Handle<engine::Transform> m_Root{};  ///< the first bone; all its descendants swing
    /// Simulation steps per second. 0 means one step in each frame.
    float m_UpdateRate = 60;
    UpdateMode m_UpdateMode = UpdateMode::Normal;
    float m_Damping = 0.1f;  ///< share of its speed that a point loses in each step
    engine::Curve m_DampingDistrib{};
    float m_Elasticity = 0.1f;  ///< from 0 to 1: how strongly each step pulls a point to the animated pose
    engine::Curve m_ElasticityDistrib{};
    float m_Stiffness = 0.1f;  ///< 1 keeps the animated pose, with 0 a bone can turn in any direction
    engine::Curve m_StiffnessDistrib{};
    float m_Inert = 0;  ///< from 0 to 1: how closely the points follow when the whole model moves
    engine::Curve m_InertDistrib{};
    float m_Radius = 0;  ///< radius of the points, for collisions
    engine::Curve m_RadiusDistrib{};
    /// Distance from the last bone of a chain to an extra point at the end of the chain, as a multiple of the
    /// bone's length. Without this end point, the last bone doesn't turn.
    float m_EndLength = 0;
    engine::Vector3 m_EndOffset{};  ///< if m_EndLength is 0: offset of the end points, in the model's space
    engine::Vector3 m_Gravity{};    ///< how far gravity moves a point in each step, in world space
    engine::Vector3 m_Force{};      ///< how far another force, like wind, moves a point in each step
    std::vector<engine::Handle<FlexilColliderBase>> m_Colliders{};
    /// These bones and all their descendants don't swing.
    std::vector<engine::Handle<engine::Transform>> m_Exclusions{};
    FreezeAxis m_FreezeAxis = FreezeAxis::None;  ///< a bone doesn't swing along this axis of its parent bone
    /// If true, the bones only swing while the model is within m_DistanceToObject of m_ReferenceObject.
    bool m_DistantDisable = false;
    engine::Handle<engine::Transform> m_ReferenceObject{};  ///< null means the main camera
    float m_DistanceToObject = 20;

    /// The transform of the model. Has to be set before Init().
    engine::Handle<engine::Transform> baseTran{};

    void Init() { SetupParticles(); }
    /// Has to be called before the animation of each frame. Puts the bones back into the pose at rest.
    void OnUpdate();
    /// Has to be called after the animation of each frame. Makes the bones swing.
    void OnLateUpdate();

    void InitTransforms();
    /// Moves the simulated point of each bone back to its bone, and stops it.
    void ResetParticlesPosition();

    /// How much the bones swing, from 0 to 1.
    void SetWeight(float weight);
    float GetWeight() const { return m_Weight; }
    /// Makes a light wind from the side, which changes with the game time.
    void RandomForce();

private:
    struct Particle {
        /// The point's bone. Null for an end point, see m_EndLength.
        engine::Handle<engine::Transform> m_Transform{};
        int m_ParentIndex = -1;
        float m_Damping = 0;
        float m_Elasticity = 0;
        float m_Stiffness = 0;
        float m_Inert = 0;
        float m_Radius = 0;
        float m_BoneLength = 0;  ///< length of the chain from the root to this point
        engine::Vector3 m_Position{};
        engine::Vector3 m_PrevPosition{};
        engine::Vector3 m_EndOffset{};  ///< for an end point: its position relative to the parent bone
        engine::Vector3 m_InitLocalPosition{};
        engine::Rotation m_InitLocalRotation{};

        engine::Vector3 offsetFromParent{};  ///< in the animated pose of this frame
        float length = 0;                    ///< length of offsetFromParent
        glm::mat3 worldToParentBone{1};
    };

    void SetupParticles();
    void AppendParticles(engine::Transform* bone, int parentIndex, float boneLength);
    void UpdateParameters();
    void PreUpdate();
    void CheckDistance();
    void UpdateFlexils(float deltaTime);
    float updateAndSumBoneLengths();
    void UpdateParticles1();
    void UpdateParticles2();
    void SkipUpdateParticles();
    void applyStiffness(Particle& particle, const Particle& parent) const;
    static void constrainLength(Particle& particle, const Particle& parent);
    void ApplyParticlesToTransforms();

    bool isAnyBoneDestroyed() const;
    const engine::Transform& parentBone(const Particle& particle) const {
        return *m_Particles[particle.m_ParentIndex].m_Transform;
    }

    engine::Vector3 m_LocalGravity{};  ///< m_Gravity, converted to the root's local space by SetupParticles()
    engine::Vector3 m_ObjectMove{};
    engine::Vector3 m_ObjectPrevPosition{};
    float m_BoneTotalLength = 0;
    float m_ObjectScale = 1;
    float m_Time = 0;  ///< seconds that haven't been simulated yet
    float m_Weight = 1;
    bool m_DistantDisabled = false;
    std::vector<Particle> m_Particles{};  ///< parents come before their children
};

}  // namespace client
