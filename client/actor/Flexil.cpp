#include "client/actor/Flexil.h"

#include "engine/app/Clock.h"
#include "engine/core/Random.h"
#include "engine/math/Matrix.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace client {

using engine::Rotation;
using engine::Transform;
using engine::Vector3;

void Flexil::OnUpdate() {
    // If a bone was destroyed, the chain is set up again from those that are left.
    if (isAnyBoneDestroyed()) {
        InitTransforms();
        SetupParticles();
    }
    if (m_UpdateMode != UpdateMode::AnimatePhysics) PreUpdate();
}

void Flexil::PreUpdate() {
    if (m_Weight > 0 && !m_DistantDisabled) InitTransforms();
}

void Flexil::OnLateUpdate() {
    if (m_DistantDisable) CheckDistance();
    if (m_Weight > 0 && !m_DistantDisabled) UpdateFlexils(engine::Clock::getInstance().frameTime());
}

void Flexil::SetWeight(float w) {
    if (w == m_Weight) return;
    if (w == 0)
        InitTransforms();
    else if (m_Weight == 0)
        ResetParticlesPosition();
    m_Weight = w;
}

void Flexil::RandomForce() {
    m_Force = {engine::smoothNoise(engine::Clock::getInstance().gameTime()) * 0.002f, 0, 0};
}

bool Flexil::isAnyBoneDestroyed() const {
    return std::ranges::any_of(
        m_Particles, [](const Particle& particle) { return particle.m_Transform.isObjectDestroyed(); });
}

// Creating and resetting the points.

void Flexil::SetupParticles() {
    m_Particles.clear();
    m_ObjectMove = {};
    m_BoneTotalLength = 0;
    if (!m_Root) return;
    m_ObjectPrevPosition = baseTran->position();
    AppendParticles(m_Root.get(), -1, 0);
    UpdateParameters();
}

void Flexil::AppendParticles(Transform* bone, int parentIndex, float boneLength) {
    Particle particle;
    particle.m_Transform = bone;
    particle.m_ParentIndex = parentIndex;
    if (bone) {
        particle.m_Position = bone->position();
        particle.m_InitLocalPosition = bone->localPosition();
        particle.m_InitLocalRotation = bone->localRotation();
    } else {
        const Transform& last = above(particle);
        const auto parentOfLastBone = last.object().parent();
        if (m_EndLength <= 0)
            particle.m_EndOffset =
                last.pointToLocal(baseTran->directionToWorld(m_EndOffset) + last.position());
        else if (parentOfLastBone)
            particle.m_EndOffset =
                last.pointToLocal(last.position() * 2.0f - parentOfLastBone->transform().position()) *
                m_EndLength;
        else
            particle.m_EndOffset = {m_EndLength, 0, 0};
        particle.m_Position = last.pointToWorld(particle.m_EndOffset);
    }
    particle.m_PrevPosition = particle.m_Position;
    if (parentIndex >= 0) {
        boneLength += glm::distance(above(particle).position(), particle.m_Position);
        particle.m_BoneLength = boneLength;
        m_BoneTotalLength = std::max(m_BoneTotalLength, boneLength);
    }
    const int index = static_cast<int>(m_Particles.size());
    m_Particles.push_back(particle);
    if (!bone) return;

    const bool hasEndPoints = m_EndLength > 0 || m_EndOffset != Vector3();
    for (engine::SceneObject& child : bone->object().children()) {
        if (std::ranges::find(m_Exclusions, &child.transform()) == m_Exclusions.end())
            AppendParticles(&child.transform(), index, boneLength);
        else if (hasEndPoints)
            AppendParticles(nullptr, index, boneLength);
    }
    if (bone->object().childCount() == 0 && hasEndPoints) AppendParticles(nullptr, index, boneLength);
}

void Flexil::UpdateParameters() {
    m_LocalGravity = m_Root->directionToLocal(m_Gravity);
    for (Particle& particle : m_Particles) {
        const auto there = [&](float whole, const engine::Curve& distribution) {
            if (m_BoneTotalLength <= 0 || distribution.keys().empty()) return whole;
            return whole * distribution.at(particle.m_BoneLength / m_BoneTotalLength);
        };
        const auto share = [&](float whole, const engine::Curve& distribution) {
            return std::clamp(there(whole, distribution), 0.0f, 1.0f);
        };
        particle.m_Damping = share(m_Damping, m_DampingDistrib);
        particle.m_Elasticity = share(m_Elasticity, m_ElasticityDistrib);
        particle.m_Stiffness = share(m_Stiffness, m_StiffnessDistrib);
        particle.m_Inert = share(m_Inert, m_InertDistrib);
        particle.m_Radius = std::max(there(m_Radius, m_RadiusDistrib), 0.0f);
    }
}

void Flexil::InitTransforms() {
    for (const Particle& particle : m_Particles) {
        Transform* bone = particle.m_Transform.get();
        if (!bone) continue;
        bone->localPosition(particle.m_InitLocalPosition);
        bone->localRotation(particle.m_InitLocalRotation);
    }
}

void Flexil::ResetParticlesPosition() {
    if (isAnyBoneDestroyed()) return;
    for (Particle& particle : m_Particles)
        particle.m_Position = particle.m_PrevPosition =
            particle.m_Transform ? particle.m_Transform->position()
                                 : above(particle).pointToWorld(particle.m_EndOffset);
    if (baseTran) m_ObjectPrevPosition = baseTran->position();
}

// The simulation in each frame.

void Flexil::CheckDistance() {
    engine::Handle<Transform> reference = m_ReferenceObject;
    if (!reference)
        if (const auto camera = engine::Camera::main()) reference = camera->transform();
    if (!reference) return;
    const bool off = glm::distance(reference->position(), baseTran->position()) > m_DistanceToObject;
    if (m_DistantDisabled && !off) ResetParticlesPosition();
    m_DistantDisabled = off;
}

void Flexil::UpdateFlexils(float t) {
    if (m_Particles.empty() || isAnyBoneDestroyed()) return;
    const engine::Matrix& owner = baseTran->localToWorldMatrix();
    const float scale = glm::length(Vector3(owner[0]));
    // While the model's scale is 0, nothing is simulated. After that, the points start at their bones again.
    if (std::exchange(m_ObjectScale, scale) == 0) ResetParticlesPosition();
    if (scale == 0) return;
    m_ObjectMove = Vector3(owner[3]) - std::exchange(m_ObjectPrevPosition, Vector3(owner[3]));

    int steps = 1;
    if (m_UpdateRate > 0) {
        const float dt = 1 / m_UpdateRate;
        m_Time += t;
        // Because of the factor 0.999, no step is lost to rounding errors.
        for (steps = 0; m_Time > dt * 0.999f; m_Time -= dt) {
            if (++steps < 3) continue;
            m_Time = 0;
            break;
        }
    }
    // A model that moves this far in one frame was put somewhere else. That must not make its hair swing.
    constexpr float jump = 10;
    if (const float length = updateAndSumBoneLengths(); glm::length(m_ObjectMove) > jump * length) {
        ResetParticlesPosition();
        m_ObjectMove = {};
    }
    for (int i = 0; i < steps; ++i) {
        UpdateParticles1();
        UpdateParticles2();
        m_ObjectMove = {};
    }
    if (steps == 0) SkipUpdateParticles();

    // If a division by 0 has made a position invalid, all points start at their bones again.
    Vector3 sum{};
    for (const Particle& particle : m_Particles) sum += particle.m_Position;
    if (std::isfinite(sum.x + sum.y + sum.z))
        ApplyParticlesToTransforms();
    else
        ResetParticlesPosition();
}

/// Reads the animated pose. Returns the total length of all bones.
float Flexil::updateAndSumBoneLengths() {
    float whole = 0;
    for (std::size_t i = 1; i < m_Particles.size(); ++i) {
        Particle& particle = m_Particles[i];
        const Transform* bone = particle.m_Transform.get();
        particle.offsetFromParent =
            above(particle).vectorToWorld(bone ? bone->localPosition() : particle.m_EndOffset);
        whole += particle.length = glm::length(particle.offsetFromParent);
    }
    return whole;
}

void Flexil::UpdateParticles1() {
    // The pose at rest already shows the effect of gravity. So gravity only moves the points if the root has
    // turned since Init().
    const Vector3 down = engine::normalized(m_Gravity);
    const Vector3 gravityAtRest =
        down * std::max(glm::dot(m_Root->directionToWorld(m_LocalGravity), down), 0.0f);
    const Vector3 force = (m_Gravity - gravityAtRest + m_Force) * m_ObjectScale;

    Particle& root = m_Particles.front();
    root.m_PrevPosition = std::exchange(root.m_Position, root.m_Transform->position());
    for (std::size_t i = 1; i < m_Particles.size(); ++i) {
        Particle& particle = m_Particles[i];
        const Vector3 speed = particle.m_Position - particle.m_PrevPosition;
        const Vector3 carried = m_ObjectMove * particle.m_Inert;
        particle.m_PrevPosition = particle.m_Position + carried;
        particle.m_Position += speed * (1 - particle.m_Damping) + force + carried;
    }
}

void Flexil::UpdateParticles2() {
    for (std::size_t i = 1; i < m_Particles.size(); ++i) {
        Particle& particle = m_Particles[i];
        const Particle& parent = m_Particles[particle.m_ParentIndex];
        particle.m_Position +=
            (parent.m_Position + particle.offsetFromParent - particle.m_Position) * particle.m_Elasticity;
        applyStiffness(particle, parent);
        for (const auto& collider : m_Colliders)
            if (collider && collider->enabled())
                collider->Collide(particle.m_Position, particle.m_Radius * m_ObjectScale);
        if (m_FreezeAxis > FreezeAxis::None) {
            const int axis = static_cast<int>(std::min(m_FreezeAxis, FreezeAxis::Z)) - 1;
            const Vector3 across =
                engine::normalized(Vector3(parent.m_Transform->localToWorldMatrix()[axis]));
            particle.m_Position -= across * glm::dot(across, particle.m_Position - parent.m_Position);
        }
        constrainLength(particle, parent);
    }
}

void Flexil::SkipUpdateParticles() {
    Particle& root = m_Particles.front();
    root.m_PrevPosition = std::exchange(root.m_Position, root.m_Transform->position());
    for (std::size_t i = 1; i < m_Particles.size(); ++i) {
        Particle& particle = m_Particles[i];
        const Particle& parent = m_Particles[particle.m_ParentIndex];
        particle.m_PrevPosition += m_ObjectMove;
        particle.m_Position += m_ObjectMove;
        applyStiffness(particle, parent);
        constrainLength(particle, parent);
    }
}

/// Keeps a point near its position in the animated pose.
void Flexil::applyStiffness(Particle& particle, const Particle& parent) const {
    const float stiffness = glm::mix(1.0f, particle.m_Stiffness, m_Weight);
    if (stiffness <= 0) return;
    const Vector3 back = parent.m_Position + particle.offsetFromParent - particle.m_Position;
    const float distance = glm::length(back), most = particle.length * (1 - stiffness) * 2;
    if (distance > most) particle.m_Position += back * ((distance - most) / distance);
}

void Flexil::constrainLength(Particle& particle, const Particle& parent) {
    const Vector3 up = parent.m_Position - particle.m_Position;
    const float distance = glm::length(up);
    if (distance > 0) particle.m_Position += up * ((distance - particle.length) / distance);
}

void Flexil::ApplyParticlesToTransforms() {
    // The rotations are calculated in the local space of each bone. This also works for mirrored and unevenly
    // scaled models.
    const auto withoutTranslation = [](const engine::Matrix& matrix) { return glm::mat3(matrix); };
    const auto parentOfRoot = m_Root->object().parent();
    m_Particles.front().worldToParentBone =
        parentOfRoot ? withoutTranslation(parentOfRoot->transform().worldToLocalMatrix()) : glm::mat3(1);
    for (std::size_t i = 1; i < m_Particles.size(); ++i) {
        Particle& particle = m_Particles[i];
        const Particle& parent = m_Particles[particle.m_ParentIndex];
        Transform& bone = *parent.m_Transform;
        Transform* next = particle.m_Transform.get();
        const Vector3 way = particle.m_Position - parent.m_Position;
        if (bone.object().childCount() <= 1) {
            const Vector3 now = bone.localRotation() *
                                (bone.localScale() * (next ? next->localPosition() : particle.m_EndOffset));
            bone.localRotation(Rotation::between(now, parent.worldToParentBone * way) * bone.localRotation());
        }
        if (!next) continue;
        particle.worldToParentBone = withoutTranslation(engine::inverse(
                                         engine::placement({}, bone.localRotation(), bone.localScale()))) *
                                     parent.worldToParentBone;
        next->localPosition(particle.worldToParentBone * way);
    }
}

}  // namespace client
