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

/// Draws all widgets on its object and below it, down to the next panel. README.md tells how.
class Panel final : public UiRect {
public:
    int depth() const { return ownDepth; }
    void depth(int depth) { ownDepth = depth; }
    int sortingOrder = 0;
    /// For a panel in the world: solid things in front don't hide it.
    bool coversModels = false;

    /// Which render queues its draw calls get: one each, upward from the first.
    enum class QueueMode : std::int32_t {
        automatic = 0,  ///< after those of all panels below it; from 3000 on if there are none
        startAt = 1     ///< from `startingQueue` on, or higher if panels below it need these queues
    };
    QueueMode queueMode = QueueMode::automatic;
    std::int32_t startingQueue = 3000;
    /// Makes `depth` the depth of the panel and its first render queue.
    void place(int depth, QueueMode mode = QueueMode::startAt) {
        ownDepth = startingQueue = depth;
        queueMode = mode;
    }

    enum class Clipping : std::int32_t { none = 0, soft = 1 };
    /// soft: only what lies in the region is seen. The regions of panels above count in any case.
    Clipping clipping = Clipping::none;
    /// Centre and size, in its own space.
    Vector4 clipRegion{0, 0, 300, 200};
    Vector2 clipOffset;
    /// How wide the contents fade out inside the edges. x: left and right, y: top and bottom.
    Vector2 clipSoftness{4, 4};
    /// The region moved by the offset.
    Vector4 finalClipRegion() const { return clipRegion + Vector4(clipOffset, 0, 0); }

    // Stored without effect.
    bool isAnchoredByOffset = false;
    bool hasStaticWidgets = false;

    bool isPanel() const override { return true; }
    void parentChanged() override;

    /// The render queue of its first draw call. Of two panels at one depth, the one with the higher queue
    /// covers the other.
    int queue() const { return firstQueue; }

    /// Whether this point of the world lies in the clip regions of this panel and of those above.
    bool shows(const Vector3& point) const;

    /// Lays out all panels. Each frame does it at Moment::layout.
    static void layOutAll();

protected:
    void onEnabled() override;
    void onDisabled() override { letGo(); }
    void onMarkedDestroyed() override;

private:
    friend class Widget;

    /// Neighbouring widgets of one look share a draw call. Those without any look join their neighbours.
    struct Look {
        Handle<Material> material;
        Handle<Texture> texture;

        bool operator==(const Look&) const = default;
        bool isNone() const { return *this == Look(); }
    };
    struct Item {
        Widget* widget;  ///< null when it has left
        int depth;
        Look look;
        bool isStale = true;
        // Its part of the mesh of a draw call; null until it has been painted.
        DrawCall* call = nullptr;
        std::size_t firstVertex = 0;
        std::size_t vertexCount = 0;
    };
    /// What each frame reads of every item, kept side by side in memory.
    struct Watched {
        const Transform* transform;
        std::uint32_t version = 0;
        bool isMoving = false;
        float pixels = 0;  ///< only in the world: pixels per unit of the panel; 0 until a camera sees it
    };
    /// Items that lie side by side and share a draw call.
    struct Run {
        Look look;
        std::size_t begin, end;
        std::unique_ptr<DrawCall> call;
        bool isStale = false;
    };

    static Handle<Panel> nearest(const SceneObject& object);
    Handle<Panel> outer() const;
    void letGo();
    DrawCall::Clip clip() const;
    void join(Widget& widget);
    void leave(Widget& widget);
    void markStale(std::size_t place);
    void markAllStale();
    void invalidateAllLooks();

    void layOut();
    void readGrid(const UiRoot& root);
    void findMoved();
    static void shift(const Item& item, const Vector3& way);
    void measure(const Camera& eye, std::vector<float>& most) const;
    void readSizes();
    void sort();
    void formRuns();
    void paintStale();
    void rebuildRuns();
    void paint(std::size_t place, std::vector<Mesh::Vertex>& vertices) const;
    void tellDrawCalls() const;
    static void giveQueues(const std::vector<Panel*>& order);

    int ownDepth = 0;

    // In the order of drawing, but for those that came after the last sort().
    std::vector<Item> items;
    std::vector<Watched> watched;
    std::vector<std::size_t> stale;  ///< places of stale items
    std::vector<Run> runs;
    std::vector<std::unique_ptr<DrawCall>> retired;  ///< old draw calls whose vertices may still be copied
    bool isOrderStale = false;
    bool isInWorld = false;  ///< there is no UiRoot above it
    int firstQueue = 0;

    PixelGrid grid{.scale = 0};  ///< for which everything is painted
    PixelGrid seenGrid;          ///< of the last frame
};

}  // namespace engine
