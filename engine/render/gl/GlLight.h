#pragma once

#include "engine/render/light/Lighting.h"

#include <GLES3/gl3.h>

#include <memory>

namespace engine {

/// The light of the picture that is being drawn, on the graphics device. It ends with the device.
class GlLight {
public:
    void make();
    /// Sets the light for all lit programs that draw from now on.
    void send(const Lighting& lighting);
    /// Gets the memory for a shadow map of this size on another thread, since it would hold a frame up. False
    /// until it is there; beginShadowMap() doesn't need it.
    bool makeRoom(int size);
    /// Everything is drawn into an empty shadow map until the device turns to another target.
    void beginShadowMap(int size);

private:
    GLuint block = 0;
    GLuint shadowMap = 0;
    GLuint framebuffer = 0;
    int side = 0;
    struct Room;
    std::shared_ptr<Room> room;
};

}  // namespace engine
