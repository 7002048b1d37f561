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

/// A chain of bones that swings: hair, a tail, a cape. Each bone has a point, which is pulled towards the
/// animated pose and keeps its distance from the point above. Then the bones turn towards their points. A
/// setting holds for the whole chain; if it has a curve, that scales it along the length of the chain.
class Flexil {
public:
    enum class UpdateMode : std::int32_t {
        Normal,
        AnimatePhysics,  ///< the animation moves all bones, so they needn't be put back before it
        UnscaledTime     ///< as Normal
    };
    enum class FreezeAxis : std::int32_t { None, X, Y, Z };

    std::string name{};
    engine::Handle<engine::Transform> m_Root{};  ///< the first bone; all below it swing
    float m_UpdateRate = 60;                     ///< steps a second; with 0 one in each frame
    UpdateMode m_UpdateMode = UpdateMode::Normal;
    float m_Damping = 0.1f;  ///< share of the speed that is lost in a step
    engine::Curve m_DampingDistrib{};
    float m_Elasticity = 0.1f;  ///< share of the way back to the animated pose in a step
    engine::Curve m_ElasticityDistrib{};
    float m_Stiffness = 0.1f;  ///< 1 keeps the animated pose, 0 lets a bone point anywhere
    engine::Curve m_StiffnessDistrib{};
    float m_Inert = 0;  ///< share of the model's movement that the points follow at once
    engine::Curve m_InertDistrib{};
    float m_Radius = 0;  ///< for the colliders
    engine::Curve m_RadiusDistrib{};
    float m_EndLength = 0;          ///< each last bone gets an end point, at so many times its length
    engine::Vector3 m_EndOffset{};  ///< or so far from it, along the model's axes, if m_EndLength is 0
    engine::Vector3 m_Gravity{};    ///< in each step, in the world. The pose at rest includes it already.
    engine::Vector3 m_Force{};      ///< like a wind that is always there
    std::vector<engine::Handle<FlexilColliderBase>> m_Colliders{};
    std::vector<engine::Handle<engine::Transform>> m_Exclusions{};  ///< these bones and all below don't swing
    FreezeAxis m_FreezeAxis = FreezeAxis::None;                     ///< bones don't swing along this axis
    bool m_DistantDisable = false;                                  ///< rests when far from the reference
    engine::Handle<engine::Transform> m_ReferenceObject{};          ///< without one, the main camera
    float m_DistanceToObject = 20;

    /// The model's own transform, to be set before Init().
    engine::Handle<engine::Transform> baseTran{};

    void Init() { SetupParticles(); }
    /// To be called before the animation of each frame: puts the bones back to where they rest.
    void OnUpdate();
    /// To be called after the animation: moves the bones.
    void OnLateUpdate();

    void InitTransforms();
    /// Puts the points back to their bones, without any speed.
    void ResetParticlesPosition();

    /// How much the bones swing, from 0 to 1.
    void SetWeight(float w);
    float GetWeight() const { return m_Weight; }
    /// A light breeze from the side.
    void RandomForce();

private:
    struct Particle {
        engine::Handle<engine::Transform> m_Transform{};  ///< none for an end point
        int m_ParentIndex = -1;
        float m_Damping = 0;
        float m_Elasticity = 0;
        float m_Stiffness = 0;
        float m_Inert = 0;
        float m_Radius = 0;
        float m_BoneLength = 0;  ///< from the root to here
        engine::Vector3 m_Position{};
        engine::Vector3 m_PrevPosition{};
        engine::Vector3 m_EndOffset{};  ///< of an end point, as seen from the bone above
        engine::Vector3 m_InitLocalPosition{};
        engine::Rotation m_InitLocalRotation{};

        engine::Vector3 posed{};  ///< from the point above to this one, in the animated pose of this frame
        float length = 0;         ///< of `posed`
        glm::mat3 toLocal{1};     ///< converts vectors of the world to the space of the bone above
    };

    void SetupParticles();
    void AppendParticles(engine::Transform* bone, int parentIndex, float boneLength);
    void UpdateParameters();
    void PreUpdate();
    void CheckDistance();
    void UpdateFlexils(float t);
    float readPose();
    void UpdateParticles1();
    void UpdateParticles2();
    void SkipUpdateParticles();
    void applyStiffness(Particle& particle, const Particle& parent) const;
    static void constrainLength(Particle& particle, const Particle& parent);
    void ApplyParticlesToTransforms();

    bool hasDestroyedBone() const;
    const engine::Transform& above(const Particle& particle) const {
        return *m_Particles[particle.m_ParentIndex].m_Transform;
    }

    engine::Vector3 m_LocalGravity{};  ///< m_Gravity, as seen from the root at the setup
    engine::Vector3 m_ObjectMove{};
    engine::Vector3 m_ObjectPrevPosition{};
    float m_BoneTotalLength = 0;
    float m_ObjectScale = 1;
    float m_Time = 0;  ///< not yet simulated
    float m_Weight = 1;
    bool m_DistantDisabled = false;
    std::vector<Particle> m_Particles{};  ///< each comes after the one above it
};

}  // namespace client
