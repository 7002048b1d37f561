#pragma once

#include "engine/math/Vector.h"
#include "engine/render/DrawCall.h"
#include "engine/ui/Painter.h"
#include "engine/ui/UiRect.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

class Camera;
class UiRoot;
class Widget;

/// Draws all widgets on its object and its descendants, but not those of other panels there. See README.md.
class Panel final : public UiRect {
public:
    int depth() const { return ownDepth; }
    void depth(int depth) { ownDepth = depth; }
    int sortingOrder = 0;
    /// For a panel in the 3D world: models in front of the panel don't hide it.
    bool isDrawnOverModels = false;

    /// Each draw call of the panel has a render queue of its own, counted upward from the first. The mode
    /// decides which queue is the first.
    enum class QueueMode : std::int32_t {
        automatic = 0,  ///< after the queues of the panels drawn before this one; 3000 if there are none
        startAt = 1     ///< `startingQueue`, or a higher one if other panels need this queue
    };
    QueueMode queueMode = QueueMode::automatic;
    std::int32_t startingQueue = 3000;
    void setDepthAndQueue(int depth, QueueMode mode = QueueMode::startAt) {
        ownDepth = startingQueue = depth;
        queueMode = mode;
    }

    enum class Clipping : std::int32_t { none = 0, soft = 1 };
    /// With Clipping::soft, widgets are only visible inside the clip region. The clipping of outer panels
    /// applies in any case.
    Clipping clipping = Clipping::none;
    /// Centre (x, y) and size (z, w) of the clip region, in the panel's space.
    Vector4 clipRegion{0, 0, 300, 200};
    Vector2 clipOffset;
    /// Width of the rim in the clip region where widgets fade out. x: left and right, y: top and bottom.
    Vector2 clipSoftness{4, 4};
    Vector4 finalClipRegion() const { return clipRegion + Vector4(clipOffset, 0, 0); }

    // Object templates may contain these two values, but they have no effect.
    bool isAnchoredByOffset = false;
    bool hasStaticWidgets = false;

    bool isPanel() const override { return true; }
    void parentChanged() override;

    /// The render queue of the panel's first draw call. Of two panels with equal `sortingOrder`, the one with
    /// the higher queue covers the other.
    int renderQueue() const { return firstRenderQueue; }

    /// False if this panel or an outer panel clips what is drawn at this point of the world.
    bool shows(const Vector3& point) const;

    /// Called in each frame, at FrameMoment::layout.
    static void layOutAll();

protected:
    void onEnabled() override;
    void onDisabled() override { detachWidgets(); }
    void onMarkedDestroyed() override;

private:
    friend class Widget;

    /// The material and texture of a widget. Neighbouring widgets with equal ones share a draw call. A widget
    /// that has neither joins the draw call of its neighbours.
    struct RenderState {
        Handle<Material> material;
        Handle<Texture> texture;

        bool operator==(const RenderState&) const = default;
        bool isEmpty() const { return *this == RenderState(); }
    };
    struct Item {
        Widget* widget;  ///< null after the widget has left the panel
        int depth;
        RenderState renderState;
        bool isDirty = true;
        // The widget's vertices in the mesh of a draw call. `drawCall` is null until the widget is painted.
        DrawCall* drawCall = nullptr;
        std::size_t firstVertex = 0;
        std::size_t vertexCount = 0;
    };
    /// The data of an item that is read in each frame. It isn't part of Item, so that less memory is read.
    struct TrackedTransform {
        const Transform* transform;
        std::uint32_t version = 0;
        bool isMoving = false;
        /// For panels in the 3D world: how many pixels one unit covers at this widget. 0 until a camera has
        /// seen it.
        float pixelsPerUnit = 0;
    };
    /// Neighbouring items that share a draw call.
    struct Run {
        RenderState renderState;
        std::size_t begin, end;
        std::unique_ptr<DrawCall> drawCall;
        bool isDirty = false;
    };

    static Handle<Panel> nearestPanel(const SceneObject& object);
    Handle<Panel> outerPanel() const;
    void detachWidgets();
    DrawCall::Clip clip() const;
    void addWidget(Widget& widget);
    void removeWidget(Widget& widget);
    void markDirty(std::size_t itemIndex);
    void markAllDirty();
    void refreshAllMaterials();

    void layOut();
    void updatePixelGrid(const UiRoot& root);
    void findMovedWidgets();
    static void moveVertices(const Item& item, const Vector3& offset);
    void measurePixelsPerUnit(const Camera& camera, std::vector<float>& maxPixelsPerUnit) const;
    void updateGlyphResolutions();
    void sort();
    void groupByDrawCall();
    void repaintDirtyWidgets();
    void rebuildDirtyMeshes();
    void paint(std::size_t itemIndex, std::vector<Mesh::Vertex>& vertices) const;
    void updateDrawCalls() const;
    static void assignRenderQueues(const std::vector<Panel*>& sortedPanels);

    int ownDepth = 0;

    // `items` and `trackedTransforms` have the same order, in which the widgets are drawn. New widgets are at
    // the end until sort() is called.
    std::vector<Item> items;
    std::vector<TrackedTransform> trackedTransforms;
    std::vector<std::size_t> dirtyItems;  ///< indices of the items that must be painted again
    std::vector<Run> runs;
    /// Draw calls that have been replaced. They exist until rebuildDirtyMeshes() has copied their vertices to
    /// the new ones.
    std::vector<std::unique_ptr<DrawCall>> oldDrawCalls;
    bool isOrderDirty = false;
    bool isInWorldSpace = false;  ///< the panel isn't inside a UiRoot, so it is part of the 3D world
    int firstRenderQueue = 0;

    /// For a panel inside a UiRoot: the pixels with which its widgets are aligned. When this value changes,
    /// all widgets are painted again.
    PixelGrid pixelGrid{.pixelsPerUnit = 0};
    PixelGrid lastPixelGrid;  ///< measured in the last frame, to notice when the panel comes to rest
};

}  // namespace engine
