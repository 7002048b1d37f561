#include "engine/render/ParticleSystem.h"

#include "engine/app/Clock.h"
#include "engine/math/Blend.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"
#include "engine/scene/SceneObject.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
namespace {

/// For the effects, a frame that took longer counts as this number of seconds.
constexpr float maxStepSeconds = 0.25f;

float largestScale(const Matrix& matrix) {
    return std::max(
        {glm::length(Vector3(matrix[0])), glm::length(Vector3(matrix[1])), glm::length(Vector3(matrix[2]))});
}

}  // namespace

void ParticleSystem::play() {
    if (std::exchange(isPaused, false) || state == State::playing) return;
    elapsedSeconds = 0;
    particlesDue = 0;
    emit(burst);
    state = State::playing;
}

void ParticleSystem::pause() {
    isPaused = true;
}

void ParticleSystem::stop() {
    isPaused = false;
    if (state != State::stopped) state = State::stopping;
}

void ParticleSystem::onEnabled() {
    Renderer::onEnabled();
    if (state == State::stopped) isPaused = false;  // a pause() while the object was hidden doesn't count
    if (playsOnAwake) play();
}

void ParticleSystem::onDisabled() {
    Renderer::onDisabled();
    state = State::stopped;
    isPaused = false;
    particles.clear();
}

void ParticleSystem::onLateUpdate() {
    if (state == State::stopped || isPaused) return;
    const Clock& clock = Clock::getInstance();
    const float frameSeconds = ignoresTimeScale ? clock.realFrameTime() : clock.frameTime();
    advance(std::min(frameSeconds, maxStepSeconds) * std::max(speed, 0.0f));
    if (state == State::stopping && particles.empty()) end();
}

void ParticleSystem::end() {
    state = State::stopped;
    switch (stopAction) {
        case StopAction::none: break;
        case StopAction::hide: object().shown(false); break;
        case StopAction::destroy: object().destroy(); break;
        case StopAction::callback:
            if (stoppedCallback) stoppedCallback();
            break;
    }
}

void ParticleSystem::advance(float seconds) {
    const Vector3 acceleration = usesWorldSpace ? gravity : Vector3(inverse(toWorld()) * Vector4(gravity, 0));
    for (Particle& particle : particles) {
        particle.age += seconds;
        particle.velocity += acceleration * seconds;
        particle.position += particle.velocity * seconds;
        particle.turn += particle.turnSpeed * seconds;
    }
    std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.life; });

    if (state != State::playing) return;
    particlesDue = std::min(particlesDue + seconds * std::max(rate, 0.0f),
                            static_cast<float>(std::max(maxParticleCount, 0)));
    const float wholeCount = std::floor(particlesDue);
    particlesDue -= wholeCount;
    emit(static_cast<std::int32_t>(wholeCount));

    elapsedSeconds += seconds;
    if (elapsedSeconds < duration) return;
    elapsedSeconds = 0;
    if (isLooping)
        emit(burst);
    else
        state = State::stopping;
}

float ParticleSystem::randomBetween(const Vector2& range) {
    return range.x + (range.y - range.x) * std::uniform_real_distribution<float>(0, 1)(randomGenerator);
}

void ParticleSystem::emit(std::int32_t count) {
    const Matrix emissionMatrix = usesWorldSpace ? toWorld() : Matrix(1);
    for (; count > 0 && particles.size() < static_cast<std::size_t>(std::max(maxParticleCount, 0)); --count) {
        const float azimuth = randomBetween({0, 360}), spreadAngle = randomBetween({0, spread});
        const float distance = radius * std::sqrt(randomBetween({0, 1}));
        const Rotation azimuthRotation = Rotation::aboutAxis(axis::forward, azimuth);
        const Vector3 direction =
            azimuthRotation * (Rotation::aboutAxis(axis::up, spreadAngle) * axis::forward);
        particles.push_back(
            {.position = transformPoint(emissionMatrix, azimuthRotation * Vector3(distance, 0, 0)),
             .velocity = transformVector(emissionMatrix, direction * randomBetween(startSpeed)),
             .age = 0,
             .life = randomBetween(life),
             .size = randomBetween(startSize),
             .turn = randomBetween(startTurn),
             .turnSpeed = randomBetween(turnSpeed)});
    }
}

Matrix ParticleSystem::toWorld() const {
    if (scaling == Scaling::hierarchy) return transform().localToWorldMatrix();
    return composeMatrix(transform().position(), transform().rotation(), transform().localScale());
}

Bounds ParticleSystem::bounds() const {
    const Matrix particleToWorld = usesWorldSpace ? Matrix(1) : toWorld();
    const float scale = largestScale(toWorld());
    Bounds box = Bounds::around(transform().position(), {});
    for (const Particle& particle : particles)
        box.grow(Bounds::around(transformPoint(particleToWorld, particle.position),
                                Vector3(radiusOf(particle, scale))));
    return box;
}

float ParticleSystem::radiusOf(const Particle& particle, float scale) const {
    return particle.size * scale + glm::length(particle.velocity) * trail * (usesWorldSpace ? 1 : scale);
}

Mesh& ParticleSystem::meshFor(const Camera& camera) {
    std::erase_if(cameraMeshes, [](const CameraMesh& cameraMesh) { return !cameraMesh.camera; });
    const auto found = std::ranges::find(
        cameraMeshes, &camera, [](const CameraMesh& cameraMesh) { return cameraMesh.camera.get(); });
    if (found != cameraMeshes.end()) return *found->mesh;
    return *cameraMeshes.emplace_back(const_cast<Camera&>(camera), std::make_unique<Mesh>()).mesh;
}

void ParticleSystem::draw(DrawList& list) {
    if (particles.empty()) return;
    const Matrix particleToWorld = usesWorldSpace ? Matrix(1) : toWorld();
    const float scale = largestScale(toWorld());
    const Rotation objectRotation = transform().rotation();
    const Vector3 right = liesFlat
                              ? objectRotation * axis::right
                              : Vector3(list.viewMatrix[0][0], list.viewMatrix[1][0], list.viewMatrix[2][0]);
    const Vector3 up = liesFlat
                           ? objectRotation * axis::up
                           : Vector3(list.viewMatrix[0][1], list.viewMatrix[1][1], list.viewMatrix[2][1]);
    const Vector3 front = glm::cross(right, up);
    // The mesh is centred on the object, because large coordinates far from the world's origin are less
    // exact.
    const Vector3 centre = transform().position();

    Mesh& mesh = meshFor(list.camera);
    Mesh::Shape& shape = mesh.editShape();
    shape.clear();
    for (const Particle& particle : particles) {
        const float lifeFraction = particle.age / particle.life;
        const float sizeFactor = sizeOverLife.keys().empty() ? 1 : sizeOverLife.at(lifeFraction);
        const float halfSize = particle.size * scale * sizeFactor / 2;
        const float angle = glm::radians(particle.turn);
        Vector3 across = (right * std::cos(angle) + up * std::sin(angle)) * halfSize;
        Vector3 upwards = (up * std::cos(angle) - right * std::sin(angle)) * halfSize;
        if (trail > 0 && !liesFlat) {
            const Vector3 worldVelocity = transformVector(particleToWorld, particle.velocity);
            const Vector3 visibleVelocity = worldVelocity - front * glm::dot(worldVelocity, front);
            const float visibleSpeed = glm::length(visibleVelocity);
            if (visibleSpeed > 0) {
                across = glm::cross(visibleVelocity, front) * (halfSize / visibleSpeed);
                upwards = visibleVelocity * (halfSize / visibleSpeed + trail / 2);
            }
        }
        const Vector3 offsetFromCentre = transformPoint(particleToWorld, particle.position) - centre;
        const PackedColour tint = blend(colour, endColour, lifeFraction);
        shape.vertices.push_back({offsetFromCentre - across - upwards, {0, 0}, tint});
        shape.vertices.push_back({offsetFromCentre - across + upwards, {0, 1}, tint});
        shape.vertices.push_back({offsetFromCentre + across + upwards, {1, 1}, tint});
        shape.vertices.push_back({offsetFromCentre + across - upwards, {1, 0}, tint});
        shape.addQuadTriangles();
    }
    list.add(*this, mesh, mesh.bounds(), composeMatrix(centre, {}, {1, 1, 1}));
}

}  // namespace engine
