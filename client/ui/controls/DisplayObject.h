#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>
#include <string>

namespace client {

/// Base of everything that windows are made of. It has a scene object of its own, the content, below that of
/// its parent. Make it with engine::make(), which calls buildShowItem(). Once the content is gone, setters
/// like setLocation() only store their values.
class DisplayObject : public engine::Shared {
public:
    using SceneObject = engine::Handle<engine::SceneObject>;

    /// Without a parent it has no content until SetContent().
    explicit DisplayObject(const SceneObject& parent = {});

    /// A new content; the earlier one stays where it is.
    void SetContent(const SceneObject& parent);

    const SceneObject& mainContent() const { return content; }
    /// The parent that SetContent() got. The setParent() below doesn't change it.
    const SceneObject& parent() const { return _parent; }
    virtual void setParent(const engine::Handle<engine::Transform>& transform);

    std::string name() const { return content->name(); }
    virtual void name(const std::string& name) { content->name(name); }

    void setLocation(float x, float y) { setLocation(x, y, 0); }
    virtual void setLocation(float x, float y, float z);
    float x() const { return _pos.x; }
    float y() const { return _pos.y; }

    /// The stored z of the scale stays as it was.
    void setScale(float x, float y);
    virtual void setScale(float x, float y, float z);

    void setRot(float x, float y, float z, float w) const;

    bool isActive() const { return _isActive; }
    virtual void setEnable(bool value);

    std::int32_t depth() const { return _depth; }
    void depth(std::int32_t value) { setDepth(value); }
    virtual void setDepth(std::int32_t value) { _depth = value; }

    /// Destroys the content with everything in it. Calling it again is harmless.
    virtual void dispose();

protected:
    /// Where the pointer is, in the space of the content.
    engine::Vector2 pointerHere() const;

    /// Called once, after the constructor. Unlike the constructor, it may make callbacks to this object.
    virtual void buildShowItem() {}

    SceneObject content;
    SceneObject _parent;
    std::int32_t _depth = 0;
    engine::Vector3 _pos;
    engine::Vector3 _sca{1, 1, 1};
    bool isDispose = false;
    bool _isActive = true;

private:
    void onMade() final { buildShowItem(); }
};

}  // namespace client
