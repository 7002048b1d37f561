#pragma once

#include "client/ui/controls/DisplayObject.h"
#include "client/ui/controls/RenderQueueFollower.h"
#include "engine/render/MeshRenderer.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// Draws any flat shape among the widgets of a window, for example the area of a radar chart. If the panel
/// around the shape clips its content with soft edges, the shape is clipped, too.
class UIDrawGraph : public DisplayObject {
public:
    using DisplayObject::DisplayObject;

    std::vector<engine::Vector3> vertices;  ///< the corners of the shape that is drawn now
    std::vector<std::int32_t> triangles;
    std::string materialName = "radarMaterial";

    /// Sets the material, by its name in the shader package. That package must be loaded already.
    void setMaterial(const std::string& name);

    // addVector3() and addTriangles() collect a new shape. refreshDraw() then replaces the old shape.
    void addVector3(float x, float y, float z) { v3Arr.emplace_back(x, y, z); }
    void addTriangles(std::int32_t index1, std::int32_t index2, std::int32_t index3);
    void refreshDraw();
    void setDrawData(const std::vector<engine::Vector3>& vertices,
                     const std::vector<std::int32_t>& triangles);

    /// Draws the shape in the render queue of `control` plus `offset`, also when that queue
    /// changes.
    void setRenderQueue(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset);
    std::int32_t FinalRenderQueue() { return queueFollower.queue(); }

    void dispose() override;

protected:
    void buildShowItem() override;

private:
    void resetQueue(float deltaTime);
    void CalcClipArea();

    std::vector<engine::Vector3> v3Arr;
    std::vector<std::int32_t> tArr;
    engine::Handle<engine::MeshHolder> _filter;
    engine::Handle<engine::MeshRenderer> _render;
    RenderQueueFollower queueFollower;
};

}  // namespace client
