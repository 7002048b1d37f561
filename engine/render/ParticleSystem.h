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

/// Emits particles: small pictures that exist for a short time, like sparks or smoke. They show the material
/// of this renderer and face the camera, unless `liesFlat` is true. All values can be changed while the
/// particle system runs.
class ParticleSystem final : public Renderer {
public:
    // Each object needs a different seed, or all copies of an effect would look the same.
    ParticleSystem() : randomGenerator(++lastSeed * 7919) {}

    bool isLooping = true;
    /// Whether the particle system starts by itself when it becomes live. Otherwise play() starts it.
    bool playsOnAwake = true;
    /// What happens when the particle system has stopped and its last particle is gone. If it is looping, it
    /// stops only after a call of stop().
    enum class StopAction : std::int32_t { none, hide, destroy, callback } stopAction = StopAction::none;
    VoidCallback stoppedCallback;
    /// Whether the scales of all parent objects count, too, or only the scale of this object.
    enum class Scaling : std::int32_t { hierarchy, local } scaling = Scaling::hierarchy;
    bool ignoresTimeScale = false;
    float speed = 1;                       ///< 2 runs the whole effect twice as fast
    std::int32_t maxParticleCount = 1000;  ///< of particles that exist at the same time

    // How particles are emitted. If a value is a pair of numbers, each particle gets a random one between
    // them.
    float duration = 5;      ///< seconds; then the effect stops, or begins again if it is looping
    float rate = 10;         ///< particles per second
    std::int32_t burst = 0;  ///< particles that are emitted at once when the effect begins
    Vector2 life{1, 1};      ///< for how many seconds a particle exists
    Vector2 startSpeed{1, 1};
    Vector2 startSize{0.1f, 0.1f};
    Vector2 startTurn{0, 0};  ///< how far the picture is turned at first, in degrees
    Vector2 turnSpeed{0, 0};  ///< degrees per second
    /// The largest angle between the direction of a particle and the object's forward axis, in degrees.
    float spread = 25;
    float radius = 0;             ///< of the disc on which the particles appear
    Vector3 gravity;              ///< acceleration of the particles, in world coordinates
    bool usesWorldSpace = false;  ///< emitted particles don't move along with the object
    /// If true, the pictures don't face the camera. They are perpendicular to the object's forward axis, like
    /// a ring that lies on the ground.
    bool liesFlat = false;
    /// Makes each picture longer by the distance that its particle flies in this many seconds, unless
    /// `liesFlat` is true.
    float trail = 0;
    Colour colour;
    Colour endColour;  ///< colour of a particle at the end of its life
    /// The factor for a particle's size during its life. The keys lie between 0, the start of the life, and
    /// 1, its end. Without keys, the factor is 1.
    Curve sizeOverLife;

    /// Continues after pause(). Otherwise the effect starts from the beginning, unless it is playing already.
    void play();
    /// Stops all particles where they are, until play() or stop() is called.
    void pause();
    /// Emits no more particles. Those that exist stay until the end of their life.
    void stop();
    bool isPlaying() const { return state == State::playing && !isPaused; }
    std::size_t particleCount() const { return particles.size(); }

    Kind rendererKind() const override { return Kind::particles; }
    Bounds bounds() const override;

protected:
    void onEnabled() override;
    void onDisabled() override;
    void onLateUpdate() override;

private:
    struct Particle {
        Vector3 position;  ///< in the object's space, or in the world if `usesWorldSpace` is true
        Vector3 velocity;
        float age;
        float life;
        float size;
        float turn;
        float turnSpeed;
    };

    void draw(DrawList& list) override;
    /// Roughly how far the particle's picture reaches from its position, including the trail.
    float radiusOf(const Particle& particle, float scale) const;
    Mesh& meshFor(const Camera& camera);
    Matrix toWorld() const;
    float randomBetween(const Vector2& range);
    void emit(std::int32_t count);
    void advance(float seconds);
    void end();

    enum class State : std::uint8_t { stopped, playing, stopping } state = State::stopped;
    bool isPaused = false;
    float elapsedSeconds = 0;
    float particlesDue = 0;  ///< number of particles to emit; the fraction is kept for the next frame
    std::vector<Particle> particles;

    /// A mesh with all particles, turned towards one camera. Each camera needs its own, because the draw
    /// lists of several cameras are made before the first one is drawn.
    struct CameraMesh {
        Handle<Camera> camera;
        std::unique_ptr<Mesh> mesh;
    };
    std::vector<CameraMesh> cameraMeshes;
    std::minstd_rand randomGenerator;  // not shared, so that effects don't change the game's random numbers
    static inline std::uint32_t lastSeed = 0;
};

}  // namespace engine
