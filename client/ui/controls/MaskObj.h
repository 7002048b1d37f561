#pragma once

#include "client/resource/holders/ShaderLoadParam.h"
#include "client/resource/loader/Held.h"
#include "client/ui/controls/QueueFollower.h"
#include "client/ui/controls/SimpleComponent.h"
#include "engine/render/MeshRenderer.h"

#include <cstdint>
#include <memory>

namespace client {

/// A flat mesh that hides what is drawn behind it in a window. It keeps its place in the order beside a
/// control, also when the toolkit changes that.
class MaskObj : public DisplayObject {
public:
    /// With 0 it is a plane, else a quad.
    MaskObj(const SceneObject& parent, std::int32_t t) : DisplayObject(parent), t(t) {}

    void SetDimensions(std::int32_t w, std::int32_t h) const;
    /// So much later than the control is drawn. Without a control nothing changes.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& sc, std::int32_t offset);
    /// The last one while the control isn't drawn; 0 before.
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
