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

void Flexil::SetWeight(float weight) {
    if (weight == m_Weight) return;
    if (weight == 0)
        InitTransforms();
    else if (m_Weight == 0)
        ResetParticlesPosition();
    m_Weight = weight;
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
        const Transform& lastBone = parentBone(particle);
        const auto parentOfLastBone = lastBone.object().parent();
        if (m_EndLength <= 0)
            particle.m_EndOffset =
                lastBone.pointToLocal(baseTran->directionToWorld(m_EndOffset) + lastBone.position());
        else if (parentOfLastBone)
            particle.m_EndOffset =
                lastBone.pointToLocal(lastBone.position() * 2.0f - parentOfLastBone->transform().position()) *
                m_EndLength;
        else
            particle.m_EndOffset = {m_EndLength, 0, 0};
        particle.m_Position = lastBone.pointToWorld(particle.m_EndOffset);
    }
    particle.m_PrevPosition = particle.m_Position;
    if (parentIndex >= 0) {
        boneLength += glm::distance(parentBone(particle).position(), particle.m_Position);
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
        const auto valueAtParticle = [&](float baseValue, const engine::Curve& distribution) {
            if (m_BoneTotalLength <= 0 || distribution.keys().empty()) return baseValue;
            return baseValue * distribution.at(particle.m_BoneLength / m_BoneTotalLength);
        };
        const auto fractionAtParticle = [&](float baseValue, const engine::Curve& distribution) {
            return std::clamp(valueAtParticle(baseValue, distribution), 0.0f, 1.0f);
        };
        particle.m_Damping = fractionAtParticle(m_Damping, m_DampingDistrib);
        particle.m_Elasticity = fractionAtParticle(m_Elasticity, m_ElasticityDistrib);
        particle.m_Stiffness = fractionAtParticle(m_Stiffness, m_StiffnessDistrib);
        particle.m_Inert = fractionAtParticle(m_Inert, m_InertDistrib);
        particle.m_Radius = std::max(valueAtParticle(m_Radius, m_RadiusDistrib), 0.0f);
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
                                 : parentBone(particle).pointToWorld(particle.m_EndOffset);
    if (baseTran) m_ObjectPrevPosition = baseTran->position();
}

// The simulation in each frame.

void Flexil::CheckDistance() {
    engine::Handle<Transform> reference = m_ReferenceObject;
    if (!reference)
        if (const auto camera = engine::Camera::main()) reference = camera->transform();
    if (!reference) return;
    const bool isTooFar = glm::distance(reference->position(), baseTran->position()) > m_DistanceToObject;
    if (m_DistantDisabled && !isTooFar) ResetParticlesPosition();
    m_DistantDisabled = isTooFar;
}

void Flexil::UpdateFlexils(float deltaTime) {
    if (m_Particles.empty() || isAnyBoneDestroyed()) return;
    const engine::Matrix& modelMatrix = baseTran->localToWorldMatrix();
    const float scale = glm::length(Vector3(modelMatrix[0]));
    // While the model's scale is 0, nothing is simulated. After that, the points start at their bones again.
    if (std::exchange(m_ObjectScale, scale) == 0) ResetParticlesPosition();
    if (scale == 0) return;
    m_ObjectMove = Vector3(modelMatrix[3]) - std::exchange(m_ObjectPrevPosition, Vector3(modelMatrix[3]));

    int steps = 1;
    if (m_UpdateRate > 0) {
        const float stepSeconds = 1 / m_UpdateRate;
        m_Time += deltaTime;
        // Because of the factor 0.999, no step is lost to rounding errors.
        for (steps = 0; m_Time > stepSeconds * 0.999f; m_Time -= stepSeconds) {
            if (++steps < 3) continue;
            m_Time = 0;
            break;
        }
    }
    // A model that moves this far in one frame was put somewhere else. That must not make its hair swing.
    constexpr float maxMoveFactor = 10;
    if (const float length = updateAndSumBoneLengths(); glm::length(m_ObjectMove) > maxMoveFactor * length) {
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
    float totalLength = 0;
    for (std::size_t i = 1; i < m_Particles.size(); ++i) {
        Particle& particle = m_Particles[i];
        const Transform* bone = particle.m_Transform.get();
        particle.offsetFromParent =
            parentBone(particle).vectorToWorld(bone ? bone->localPosition() : particle.m_EndOffset);
        totalLength += particle.length = glm::length(particle.offsetFromParent);
    }
    return totalLength;
}

void Flexil::UpdateParticles1() {
    // The pose at rest already shows the effect of gravity. So gravity only moves the points if the root has
    // turned since Init().
    const Vector3 gravityDirection = engine::normalized(m_Gravity);
    const Vector3 gravityAtRest =
        gravityDirection *
        std::max(glm::dot(m_Root->directionToWorld(m_LocalGravity), gravityDirection), 0.0f);
    const Vector3 force = (m_Gravity - gravityAtRest + m_Force) * m_ObjectScale;

    Particle& root = m_Particles.front();
    root.m_PrevPosition = std::exchange(root.m_Position, root.m_Transform->position());
    for (std::size_t i = 1; i < m_Particles.size(); ++i) {
        Particle& particle = m_Particles[i];
        const Vector3 velocity = particle.m_Position - particle.m_PrevPosition;
        const Vector3 inheritedMove = m_ObjectMove * particle.m_Inert;
        particle.m_PrevPosition = particle.m_Position + inheritedMove;
        particle.m_Position += velocity * (1 - particle.m_Damping) + force + inheritedMove;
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
            const Vector3 frozenAxis =
                engine::normalized(Vector3(parent.m_Transform->localToWorldMatrix()[axis]));
            particle.m_Position -= frozenAxis * glm::dot(frozenAxis, particle.m_Position - parent.m_Position);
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
    const Vector3 toAnimatedPosition = parent.m_Position + particle.offsetFromParent - particle.m_Position;
    const float distance = glm::length(toAnimatedPosition),
                maxDistance = particle.length * (1 - stiffness) * 2;
    if (distance > maxDistance)
        particle.m_Position += toAnimatedPosition * ((distance - maxDistance) / distance);
}

void Flexil::constrainLength(Particle& particle, const Particle& parent) {
    const Vector3 toParent = parent.m_Position - particle.m_Position;
    const float distance = glm::length(toParent);
    if (distance > 0) particle.m_Position += toParent * ((distance - particle.length) / distance);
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
        Transform* childBone = particle.m_Transform.get();
        const Vector3 toChild = particle.m_Position - parent.m_Position;
        if (bone.object().childCount() <= 1) {
            const Vector3 currentDirection =
                bone.localRotation() *
                (bone.localScale() * (childBone ? childBone->localPosition() : particle.m_EndOffset));
            bone.localRotation(Rotation::between(currentDirection, parent.worldToParentBone * toChild) *
                               bone.localRotation());
        }
        if (!childBone) continue;
        particle.worldToParentBone = withoutTranslation(engine::inverse(engine::composeMatrix(
                                         {}, bone.localRotation(), bone.localScale()))) *
                                     parent.worldToParentBone;
        childBone->localPosition(particle.worldToParentBone * toChild);
    }
}

}  // namespace client
