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

/// A chain of bones that swings: hair, a tail, a cape. Each bone is a point that has weight; it follows the
/// animated pose, keeps its distance from the one above it, and the bones turn after their points. Most
/// settings count for the whole chain, their curves say how much of them at which part of its length.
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
    float m_Inert = 0;  ///< share of the model's own way that the bones go along with at once
    engine::Curve m_InertDistrib{};
    float m_Radius = 0;  ///< for the colliders
    engine::Curve m_RadiusDistrib{};
    float m_EndLength = 0;          ///< the last bones get an end, so many times as long as they are
    engine::Vector3 m_EndOffset{};  ///< or there, if the length is 0
    engine::Vector3 m_Gravity{};    ///< in the world, in each step. The pose at rest hangs in it already.
    engine::Vector3 m_Force{};      ///< like a wind that is always there
    std::vector<engine::Handle<FlexilColliderBase>> m_Colliders{};
    std::vector<engine::Handle<engine::Transform>> m_Exclusions{};  ///< these bones and all below don't swing
    FreezeAxis m_FreezeAxis = FreezeAxis::None;                     ///< no bone leaves the plane across it
    bool m_DistantDisable = false;                                  ///< rests when far from the reference
    engine::Handle<engine::Transform> m_ReferenceObject{};          ///< without one, the main camera
    float m_DistanceToObject = 20;

    /// The model's own place. Whoever drives the chain gives it before Init().
    engine::Handle<engine::Transform> baseTran{};

    void Init() { SetupParticles(); }
    /// Before the animation: the bones go back to where they rest.
    void OnUpdate();
    /// After it.
    void OnLateUpdate();

    void InitTransforms();
    /// From now on the points start at the bones, without any speed.
    void ResetParticlesPosition();

    /// 0 is off, 1 is all of it.
    void SetWeight(float w);
    float GetWeight() const { return m_Weight; }
    /// A light breeze from the side.
    void RandomForce();

private:
    struct Particle {
        engine::Handle<engine::Transform> m_Transform{};  ///< none for an end
        int m_ParentIndex = -1;
        float m_Damping = 0;
        float m_Elasticity = 0;
        float m_Stiffness = 0;
        float m_Inert = 0;
        float m_Radius = 0;
        float m_BoneLength = 0;  ///< from the root to here
        engine::Vector3 m_Position{};
        engine::Vector3 m_PrevPosition{};
        engine::Vector3 m_EndOffset{};  ///< as seen from the bone above
        engine::Vector3 m_InitLocalPosition{};
        engine::Rotation m_InitLocalRotation{};

        engine::Vector3 posed{};  ///< from the point above, as the animation wants it in this frame
        float length = 0;         ///< of that
        glm::mat3 toLocal{1};     ///< leads ways in the world to where the bone stands in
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
    void holdShape(Particle& particle, const Particle& parent) const;
    static void holdLength(Particle& particle, const Particle& parent);
    void ApplyParticlesToTransforms();

    bool isTorn() const;
    const engine::Transform& above(const Particle& particle) const {
        return *m_Particles[particle.m_ParentIndex].m_Transform;
    }

    engine::Vector3 m_LocalGravity{};  ///< as seen from the root when it was set up
    engine::Vector3 m_ObjectMove{};
    engine::Vector3 m_ObjectPrevPosition{};
    float m_BoneTotalLength = 0;
    float m_ObjectScale = 1;
    float m_Time = 0;  ///< not yet simulated
    float m_Weight = 1;
    bool m_DistantDisabled = false;
    std::vector<Particle> m_Particles{};  ///< those above others come first
};

}  // namespace client
