#pragma once

#include "client/ui/controls/DisplayObject.h"
#include "client/ui/controls/QueueFollower.h"
#include "engine/render/MeshRenderer.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// Any flat shape between the widgets of a window, like the area of a radar chart. The nearest panel with
/// soft edges cuts it off, too.
class UIDrawGraph : public DisplayObject {
public:
    using DisplayObject::DisplayObject;

    std::vector<engine::Vector3> vertices;  ///< that were drawn last
    std::vector<std::int32_t> triangles;
    std::string materialName = "radarMaterial";

    /// One of the shader package; none before that is loaded.
    void setMaterial(const std::string& name);

    // A shape is collected corner by corner, then drawn in place of the earlier one.
    void addVector3(float x, float y, float z) { v3Arr.emplace_back(x, y, z); }
    void addTriangles(std::int32_t index1, std::int32_t index2, std::int32_t index3);
    void refreshDraw();
    void setDrawData(const std::vector<engine::Vector3>& vertices,
                     const std::vector<std::int32_t>& triangles);

    /// Keeps the shape in the render queue of the control plus `offset`.
    void setRenderQueue(const std::shared_ptr<SimpleComponent>& sc, std::int32_t offset);
    std::int32_t FinalRenderQueue() { return place.queue(); }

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
    QueueFollower place;
};

}  // namespace client
