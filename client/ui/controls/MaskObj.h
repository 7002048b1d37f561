#pragma once

#include "client/resource/holders/ShaderLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/ui/controls/RenderQueueFollower.h"
#include "client/ui/controls/SimpleComponent.h"
#include "engine/render/MeshRenderer.h"

#include <cstdint>
#include <memory>

namespace client {

/// An invisible flat mesh in a window. It hides models that are behind it and drawn after it.
/// SetRenderQueue() places the mask before or after a certain control in the drawing order.
class MaskObj : public DisplayObject {
public:
    /// `shape` is 0 for a plane, anything else for a quad.
    MaskObj(const SceneObject& parent, std::int32_t shape) : DisplayObject(parent), shape(shape) {}

    void SetDimensions(std::int32_t w, std::int32_t h) const;
    /// Keeps the mask in the render queue of `control` plus `offset`. Does nothing if `control` is null or
    /// has no widget.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset);
    /// The mask's render queue. It is 0 until the control has been drawn.
    std::int32_t FinalRenderQueue() { return queueFollower.queue(); }

    void dispose() override;

protected:
    void buildShowItem() override;

private:
    void onShaderLoaded(LoadRequest& request, const engine::Value& param);
    void ResetQueue(float elapsed);

    const std::int32_t shape;
    SceneObject panel;
    HeldFile<ShaderLoadParam> shaders;
    RenderQueueFollower queueFollower;
};

}  // namespace client
