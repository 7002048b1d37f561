#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>
#include <string>

namespace client {

/// The base class of controls and other parts of a window. Each has its own scene object, the content. Create
/// a DisplayObject with engine::make(), which calls buildShowItem(). After the content has been destroyed,
/// setters like setLocation() only store their values.
class DisplayObject : public engine::Shared {
public:
    using SceneObject = engine::Handle<engine::SceneObject>;

    /// Without a parent, the object has no content until SetContent() is called.
    explicit DisplayObject(const SceneObject& parent = {});

    /// Creates a new content as a child of `parent`. The previous content stays in the scene.
    void SetContent(const SceneObject& parent);

    const SceneObject& mainContent() const { return content; }
    /// The parent that the constructor or SetContent() got. The setParent() below doesn't change it.
    const SceneObject& parent() const { return _parent; }
    virtual void setParent(const engine::Handle<engine::Transform>& transform);

    std::string name() const { return content->name(); }
    virtual void name(const std::string& name) { content->name(name); }

    void setLocation(float x, float y) { setLocation(x, y, 0); }
    virtual void setLocation(float x, float y, float z);
    float x() const { return _pos.x; }
    float y() const { return _pos.y; }

    void setScale(float x, float y);
    virtual void setScale(float x, float y, float z);

    void setRot(float x, float y, float z, float w) const;

    bool isActive() const { return _isActive; }
    virtual void setEnable(bool value);

    std::int32_t depth() const { return _depth; }
    void depth(std::int32_t value) { setDepth(value); }
    virtual void setDepth(std::int32_t value) { _depth = value; }

    /// Destroys the content and all its children. Calling this again is harmless.
    virtual void dispose();

protected:
    /// The position of the mouse or finger in the local coordinates of the content.
    engine::Vector2 localPointerPosition() const;

    /// Creates the parts of this object. The constructor is too early for this: it can't create callbacks.
    virtual void buildShowItem() {}

    SceneObject content;
    SceneObject _parent;
    std::int32_t _depth = 0;
    engine::Vector3 _pos;
    engine::Vector3 _scale{1, 1, 1};
    bool isDispose = false;
    bool _isActive = true;

private:
    void onConstructed() final { buildShowItem(); }
};

}  // namespace client
