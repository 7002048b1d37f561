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
    /// In the world: solid things in front of it don't hide it.
    bool coversModels = false;

    /// Which render queues its draw calls get: one each, upward from the first.
    enum class QueueMode : std::int32_t {
        automatic = 0,  ///< after those of all panels below it; from 3000 on if there are none
        startAt = 1     ///< from `startingQueue` on, or after those below it that reach so far
    };
    QueueMode queueMode = QueueMode::automatic;
    std::int32_t startingQueue = 3000;
    /// Its depth among the panels is its first render queue, too.
    void place(int depth, QueueMode mode = QueueMode::startAt) {
        ownDepth = startingQueue = depth;
        queueMode = mode;
    }

    enum class Clipping : std::int32_t { none = 0, soft = 1 };
    /// Shows only what lies in its region, and in those of the panels above it.
    Clipping clipping = Clipping::none;
    /// Centre and size, in its own space.
    Vector4 clipRegion{0, 0, 300, 200};
    Vector2 clipOffset;
    /// How far inside the left and right, and the other edges it fades out.
    Vector2 clipSoftness{4, 4};
    /// The region moved by the offset.
    Vector4 finalClipRegion() const { return clipRegion + Vector4(clipOffset, 0, 0); }

    // Only kept.
    bool isAnchoredByOffset = false;
    bool hasStaticWidgets = false;

    bool isPanel() const override { return true; }
    void parentChanged() override;

    /// The render queue of its first draw call. Of two panels at one depth, the one with the higher queue
    /// covers the other.
    int queue() const { return firstQueue; }

    /// Whether none of the regions takes away this point of the world.
    bool shows(const Vector3& point) const;

    /// All of them. Each frame does it at Moment::layout.
    static void layOutAll();

protected:
    void onEnabled() override;
    void onDisabled() override { letGo(); }
    void onVanished() override;

private:
    friend class Widget;

    /// Widgets that share it side by side are drawn in one go. Those without one go along with the others.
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
    /// What is read of each item in each frame lies side by side.
    struct Watched {
        const Transform* transform;
        std::uint32_t version = 0;
        bool isMoving = false;
        float pixels = 0;  ///< in the world: for one unit of the panel, 0 until somebody sees it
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
    void lookAgain();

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
    std::vector<std::unique_ptr<DrawCall>> retired;  ///< whose vertices may serve once more
    bool isOrderStale = false;
    bool isInWorld = false;  ///< below no root of a user interface
    int firstQueue = 0;

    PixelGrid grid{.scale = 0};  ///< for which everything is painted
    PixelGrid seenGrid;          ///< of the last frame
};

}  // namespace engine
