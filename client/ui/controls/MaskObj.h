#pragma once

#include "client/resource/holders/ShaderLoadParam.h"
#include "client/resource/loader/Held.h"
#include "client/ui/controls/QueueFollower.h"
#include "client/ui/controls/SimpleComponent.h"
#include "engine/render/MeshRenderer.h"

#include <cstdint>
#include <memory>

namespace client {

/// An invisible flat mesh in a window. Models that are drawn later and lie behind it are hidden.
/// SetRenderQueue() keeps the mask beside a control in the order of drawing.
class MaskObj : public DisplayObject {
public:
    /// `t` is the shape: 0 for a plane, anything else for a quad.
    MaskObj(const SceneObject& parent, std::int32_t t) : DisplayObject(parent), t(t) {}

    void SetDimensions(std::int32_t w, std::int32_t h) const;
    /// Keeps the mask in the render queue of the control plus `offset`. Without a control nothing changes.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& sc, std::int32_t offset);
    /// The mask's render queue. It stays the same while the control isn't drawn, and is 0 at first.
    std::int32_t FinalRenderQueue() { return place.queue(); }

    void dispose() override;

protected:
    void buildShowItem() override;

private:
    void onShaderLoaded(LoadRequest& request, const engine::Value& param);
    void ResetQueue(float elapsed);

    const std::int32_t t;
    SceneObject panel;
    Held<ShaderLoadParam> shaders;
    QueueFollower place;
};

}  // namespace client
