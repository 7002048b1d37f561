#pragma once

#include "client/ui/controls/DisplayObject.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <utility>

namespace client {

class AtlasImage;

/// An invisible area in a window. Dragging in it turns a model to the left or right, one degree per pixel.
class DragTurn : public engine::Shared {
public:
    /// Returns the object to turn, or null while there is no model.
    using Target = std::function<engine::Handle<engine::Transform>()>;

    explicit DragTurn(Target getTarget) : getTarget(std::move(getTarget)) {}

    /// Makes a Target that calls a member function of the owner. It doesn't keep the owner alive.
    template <class Owner>
    static Target makeTarget(Owner& owner,
                             engine::Handle<engine::Transform> (Owner::*turnedTransform)() const) {
        return [weakOwner = owner.weak_from_this(), turnedTransform]() -> engine::Handle<engine::Transform> {
            const auto liveOwner = weakOwner.lock();
            return liveOwner ? (static_cast<const Owner&>(*liveOwner).*turnedTransform)() : nullptr;
        };
    }

    /// Switches the area on. (x, y) is its centre, relative to `parent`.
    void enable(const DisplayObject::SceneObject& parent, float x, float y, std::int32_t width,
                std::int32_t height, std::int32_t depth);
    /// Switches the area off. If the player is turning the model, that ends, too.
    void disable();
    void dispose();

    const std::shared_ptr<AtlasImage>& area() const { return rotBg; }
    bool isPlayerTurningModel() const { return isRotStart; }

private:
    void onMouseDown(const DisplayObject::SceneObject& obj);
    void onMouseUp(const DisplayObject::SceneObject& obj);
    void onModelRoting(float elapsed);
    void end();

    Target getTarget;
    std::shared_ptr<AtlasImage> rotBg;
    bool isRotStart = false;
    float startRot = 0;
    float startPos = 0;
};

}  // namespace client
