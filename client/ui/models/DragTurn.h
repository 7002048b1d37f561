#pragma once

#include "client/ui/controls/DisplayObject.h"
#include "engine/core/Callback.h"

#include <cstdint>
#include <memory>

namespace client {

class AtlasImage;

/// An invisible area in a window on which a finger turns a model: one degree for each pixel.
class DragTurn : public engine::Shared {
public:
    /// What turns; none while there is no model.
    using Target = engine::Callback<engine::Handle<engine::Transform>()>;

    explicit DragTurn(const Target& target) : target(target) {}

    /// In the middle of (x, y) below the parent.
    void enable(const DisplayObject::SceneObject& parent, float x, float y, std::int32_t width,
                std::int32_t height, std::int32_t depth);
    /// A running drag ends, too.
    void disable();
    void dispose();

    const std::shared_ptr<AtlasImage>& area() const { return rotBg; }

private:
    void onMouseDown(const DisplayObject::SceneObject& obj);
    void onMouseUp(const DisplayObject::SceneObject& obj);
    void onModelRoting(float elapsed);
    void end();

    Target target;
    std::shared_ptr<AtlasImage> rotBg;
    bool isRotStart = false;
    float startRot = 0;
    float startPos = 0;
};

}  // namespace client
