#pragma once

namespace engine {
class Camera;
}

namespace client {

/// Builds scene objects that other code finds by name: root and camera of the user interface, the parent
/// object of the main camera, and containers for actors and pooled objects. Needs the "Main Camera" of the
/// first scene.
class BuildSceneUtil {
public:
    static void buildScene();
    /// Called for the main camera at the start and each time LoginBgWindow is built.
    static void makeOrthographic(engine::Camera& camera);
};

}  // namespace client
