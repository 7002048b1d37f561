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

/// In one frame, an effect advances by at most this number of seconds, even if the frame took longer.
constexpr float maxStepSeconds = 0.25f;

float largestScale(const Matrix& matrix) {
    return std::max(
        {glm::length(Vector3(matrix[0])), glm::length(Vector3(matrix[1])), glm::length(Vector3(matrix[2]))});
}

}  // namespace

void ParticleSystem::play() {
    if (std::exchange(isPaused, false) || state == State::playing) return;
    time = 0;
    due = 0;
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
    const float passed = ignoresTimeScale ? clock.realFrameTime() : clock.frameTime();
    advance(std::min(passed, maxStepSeconds) * std::max(speed, 0.0f));
    if (state == State::stopping && particles.empty()) end();
}

void ParticleSystem::end() {
    state = State::stopped;
    switch (stopAction) {
        case StopAction::none: break;
        case StopAction::hide: object().shown(false); break;
        case StopAction::destroy: object().destroy(); break;
        case StopAction::callback:
            if (stopped) stopped();
            break;
    }
}

void ParticleSystem::advance(float seconds) {
    const Vector3 acceleration = staysBehind ? gravity : Vector3(inverse(toWorld()) * Vector4(gravity, 0));
    for (Particle& particle : particles) {
        particle.age += seconds;
        particle.velocity += acceleration * seconds;
        particle.position += particle.velocity * seconds;
        particle.turn += particle.turnSpeed * seconds;
    }
    std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.life; });

    if (state != State::playing) return;
    due = std::min(due + seconds * std::max(rate, 0.0f), static_cast<float>(std::max(largestCount, 0)));
    const float whole = std::floor(due);
    due -= whole;
    emit(static_cast<std::int32_t>(whole));

    time += seconds;
    if (time < duration) return;
    time = 0;
    if (isLooping)
        emit(burst);
    else
        state = State::stopping;
}

float ParticleSystem::between(const Vector2& range) {
    return range.x + (range.y - range.x) * std::uniform_real_distribution<float>(0, 1)(randomGenerator);
}

void ParticleSystem::emit(std::int32_t count) {
    const Matrix start = staysBehind ? toWorld() : Matrix(1);
    for (; count > 0 && particles.size() < static_cast<std::size_t>(std::max(largestCount, 0)); --count) {
        const float around = between({0, 360}), away = between({0, spread});
        const float distance = radius * std::sqrt(between({0, 1}));
        const Rotation turn = Rotation::aboutAxis(axis::forward, around);
        const Vector3 direction = turn * (Rotation::aboutAxis(axis::up, away) * axis::forward);
        particles.push_back({.position = transformPoint(start, turn * Vector3(distance, 0, 0)),
                             .velocity = transformVector(start, direction * between(startSpeed)),
                             .age = 0,
                             .life = between(life),
                             .size = between(startSize),
                             .turn = between(startTurn),
                             .turnSpeed = between(turnSpeed)});
    }
}

Matrix ParticleSystem::toWorld() const {
    if (scaling == Scaling::hierarchy) return transform().localToWorldMatrix();
    return placement(transform().position(), transform().rotation(), transform().localScale());
}

Bounds ParticleSystem::bounds() const {
    const Matrix moved = staysBehind ? Matrix(1) : toWorld();
    const float scale = largestScale(toWorld());
    Bounds box = Bounds::around(transform().position(), {});
    for (const Particle& particle : particles)
        box.grow(
            Bounds::around(transformPoint(moved, particle.position), Vector3(radiusOf(particle, scale))));
    return box;
}

float ParticleSystem::radiusOf(const Particle& particle, float scale) const {
    return particle.size * scale + glm::length(particle.velocity) * trail * (staysBehind ? 1 : scale);
}

Mesh& ParticleSystem::meshFor(const Camera& camera) {
    std::erase_if(meshes, [](const Facing& facing) { return !facing.camera; });
    const auto found =
        std::ranges::find(meshes, &camera, [](const Facing& facing) { return facing.camera.get(); });
    if (found != meshes.end()) return *found->mesh;
    return *meshes.emplace_back(const_cast<Camera&>(camera), std::make_unique<Mesh>()).mesh;
}

void ParticleSystem::draw(DrawList& list) {
    if (particles.empty()) return;
    const Matrix moved = staysBehind ? Matrix(1) : toWorld();
    const float scale = largestScale(toWorld());
    const Rotation turned = transform().rotation();
    const Vector3 right =
        liesFlat ? turned * axis::right : Vector3(list.view[0][0], list.view[1][0], list.view[2][0]);
    const Vector3 up =
        liesFlat ? turned * axis::up : Vector3(list.view[0][1], list.view[1][1], list.view[2][1]);
    const Vector3 front = glm::cross(right, up);
    // The mesh is centred on the object, because large coordinates far from the world's origin are less
    // exact.
    const Vector3 centre = transform().position();

    Mesh& mesh = meshFor(list.camera);
    Mesh::Shape& shape = mesh.change();
    shape.clear();
    for (const Particle& particle : particles) {
        const float part = particle.age / particle.life;
        const float grown = sizeOverLife.keys().empty() ? 1 : sizeOverLife.at(part);
        const float half = particle.size * scale * grown / 2;
        const float angle = glm::radians(particle.turn);
        Vector3 across = (right * std::cos(angle) + up * std::sin(angle)) * half;
        Vector3 upwards = (up * std::cos(angle) - right * std::sin(angle)) * half;
        if (trail > 0 && !liesFlat) {
            const Vector3 way = transformVector(moved, particle.velocity);
            const Vector3 seen = way - front * glm::dot(way, front);
            const float speed = glm::length(seen);
            if (speed > 0) {
                across = glm::cross(seen, front) * (half / speed);
                upwards = seen * (half / speed + trail / 2);
            }
        }
        const Vector3 place = transformPoint(moved, particle.position) - centre;
        const PackedColour tint = blend(colour, endColour, part);
        shape.vertices.push_back({place - across - upwards, {0, 0}, tint});
        shape.vertices.push_back({place - across + upwards, {0, 1}, tint});
        shape.vertices.push_back({place + across + upwards, {1, 1}, tint});
        shape.vertices.push_back({place + across - upwards, {1, 0}, tint});
        shape.addQuadTriangles();
    }
    list.add(*this, mesh, mesh.bounds(), placement(centre, {}, {1, 1, 1}));
}

}  // namespace engine
