#pragma once

#include "engine/core/Callback.h"
#include "engine/math/Curve.h"
#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"

#include <cstdint>
#include <memory>
#include <random>
#include <vector>

namespace engine {

class Camera;

/// Emits small pictures that live for a moment: sparks, smoke, the glow of a click. They show its material
/// and face the camera, unless they lie flat. Everything here can change while it runs.
class ParticleSystem final : public Renderer {
public:
    ParticleSystem() : dice(++seeds * 7919) {}  // or all copies of an effect would look the same

    bool isLooping = true;
    /// Starts by itself whenever it becomes live. Otherwise play() starts it.
    bool playsOnAwake = true;
    /// What happens when it has stopped and its last particle is gone. A looping one stops only by stop().
    enum class StopAction : std::int32_t { none, hide, destroy, callback } stopAction = StopAction::none;
    VoidCallback stopped;
    /// Whether the scales of all objects above it count, or only its own.
    enum class Scaling : std::int32_t { hierarchy, local } scaling = Scaling::hierarchy;
    bool ignoresTimeScale = false;
    float speed = 1;  ///< of everything
    std::int32_t largestCount = 1000;

    // What it emits. Of two numbers, each particle gets one between them.
    float duration = 5;      ///< seconds; then it stops or begins again
    float rate = 10;         ///< particles a second
    std::int32_t burst = 0;  ///< at the beginning, all at once
    Vector2 life{1, 1};      ///< seconds
    Vector2 startSpeed{1, 1};
    Vector2 startSize{0.1f, 0.1f};
    Vector2 startTurn{0, 0};   ///< degrees
    Vector2 turnSpeed{0, 0};   ///< degrees a second
    float spread = 25;         ///< how many degrees they fly away from forward; 180 is everywhere
    float radius = 0;          ///< of the disc on which they begin
    Vector3 gravity;           ///< acceleration, in the world
    bool staysBehind = false;  ///< what was emitted doesn't move along with the object
    bool liesFlat = false;     ///< across the object's forward, like a ring on the ground
    float trail = 0;           ///< stretches pictures by so many seconds of their way, unless they lie flat
    Colour colour;
    Colour endColour;    ///< at the end of their life
    Curve sizeOverLife;  ///< multiplies the size, from 0 to 1 of their life; without keys it stays

    /// Goes on after a pause. Else it starts from the beginning, unless it is playing already.
    void play();
    /// Particles stay where they are.
    void pause();
    /// Emits nothing more. The particles that are there live on to their end.
    void stop();
    bool isPlaying() const { return state == State::playing && !isPaused; }
    std::size_t count() const { return particles.size(); }

    Kind rendererKind() const override { return Kind::particles; }
    Bounds bounds() const override;

protected:
    void onEnabled() override;
    void onDisabled() override;
    void onLateUpdate() override;

private:
    struct Particle {
        Vector3 position;  ///< in the object's space, or in the world when it stays behind
        Vector3 velocity;
        float age;
        float life;
        float size;
        float turn;
        float turnSpeed;
    };

    void draw(DrawList& list) override;
    /// How far it reaches from its position, with its trail.
    float reachOf(const Particle& particle, float scale) const;
    Mesh& meshFor(const Camera& camera);
    /// From the object's space into the world.
    Matrix toWorld() const;
    float between(const Vector2& range);
    void emit(std::int32_t count);
    void advance(float seconds);
    void end();

    enum class State : std::uint8_t { stopped, playing, stopping } state = State::stopped;
    bool isPaused = false;
    float time = 0;
    float due = 0;  ///< particles to emit, with the fraction that is left for the next frame
    std::vector<Particle> particles;

    /// One for each camera that sees them, since they face it. The lists of several cameras are made before
    /// the first one is drawn, so they can't share a mesh.
    struct Facing {
        Handle<Camera> camera;
        std::unique_ptr<Mesh> mesh;
    };
    std::vector<Facing> meshes;
    std::minstd_rand dice;  // of its own, so that effects don't change the game's random numbers
    static inline std::uint32_t seeds = 0;
};

}  // namespace engine
