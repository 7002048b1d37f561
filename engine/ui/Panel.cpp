#include "engine/ui/Panel.h"

#include "engine/core/Log.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Layers.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/Widget.h"
#include "engine/ui/text/GlyphAtlas.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

namespace engine {
namespace {

constexpr int firstAutomaticRenderQueue = 3000;
// Limits Panel::startingQueue, so that the panel's later queues don't overflow an int.
constexpr int maxStartingQueue = 1'000'000'000;

/// All live panels.
std::vector<Panel*>& panels() {
    static std::vector<Panel*>& instance = *new std::vector<Panel*>;
    return instance;
}

/// Rounds a value to steps, so that small calculation errors don't look like a change.
float roundToSteps(float value, float stepsPerUnit) {
    return std::round(value * stepsPerUnit) / stepsPerUnit;
}

}  // namespace

void Panel::onEnabled() {
    static const bool isRegistered = [] {
        Frame::getInstance().at(FrameMoment::layout, &Panel::layOutAll);
        return true;
    }();
    (void)isRegistered;
    parentChanged();
    // Widgets that are older than this panel have no panel yet, or belong to an outer one. They join this
    // panel.
    for (Widget& widget : object().collect<Widget>())
        if (widget.isLive() && nearest(widget.object()) == this) join(widget);
}

void Panel::parentChanged() {
    UiRect::parentChanged();
    if (!isLive()) return;
    std::erase(panels(), this);
    // Panels with equal depths are drawn in the order of this list: outer panels before those inside them.
    const auto around = std::find_if(panels().rbegin(), panels().rend(), [&](const Panel* panel) {
        return object().isDescendantOf(panel->object());
    });
    const auto inner = std::find_if(around.base(), panels().end(), [&](const Panel* panel) {
        return panel->object().isDescendantOf(object());
    });
    panels().insert(inner, this);
}

void Panel::onMarkedDestroyed() {
    UiRect::onMarkedDestroyed();
    detachWidgets();
    // The widgets of this panel join the next outer panel, even if this panel was already disabled.
    for (Widget& widget : object().collect<Widget>())
        if (!widget.panel()) widget.parentChanged();
}

void Panel::detachWidgets() {
    std::erase(panels(), this);
    for (const Item& item : std::exchange(items, {}))
        if (item.widget) item.widget->ownPanel = nullptr;
    watched.clear();
    dirtyItems.clear();
    runs.clear();
}

Handle<Panel> Panel::nearest(const SceneObject& object) {
    return object.getFromSelfOrParents<Panel>();
}

Handle<Panel> Panel::outer() const {
    const Handle<SceneObject> parent = object().parent();
    return parent ? nearest(*parent) : nullptr;
}

DrawCall::Clip Panel::clip() const {
    const Vector4 region = finalClipRegion();
    return {.space = transform(),
            .region = {region.x - region.z / 2, region.y - region.w / 2, region.z, region.w},
            .softness = clipSoftness};
}

void Panel::join(Widget& widget) {
    if (widget.ownPanel == this) return;
    widget.leavePanel();
    widget.ownPanel = this;
    widget.place = items.size();
    items.push_back(
        {.widget = &widget, .depth = widget.depth(), .look = {widget.material(), widget.texture()}});
    watched.push_back({&widget.transform()});
    isOrderDirty = true;
}

void Panel::leave(Widget& widget) {
    items[widget.place].widget = nullptr;
    // The panel's transform replaces the widget's own, which may be destroyed soon.
    watched[widget.place] = {&transform()};
    widget.ownPanel = nullptr;
    isOrderDirty = true;
}

void Panel::markDirty(std::size_t place) {
    if (std::exchange(items[place].isDirty, true)) return;
    dirtyItems.push_back(place);
}

void Panel::markAllDirty() {
    for (std::size_t i = 0; i < items.size(); ++i) markDirty(i);
}

void Panel::refreshAllMaterials() {
    for (const Item& item : items)
        if (item.widget) item.widget->refreshMaterial();
}

void Panel::layOutAll() {
    static std::uint32_t paintedAtlasVersion = 0;
    GlyphAtlas& atlas = GlyphAtlas::getInstance();
    atlas.beginFrame();
    std::vector<Panel*> order = panels();
    std::ranges::stable_sort(order, {}, &Panel::ownDepth);

    // Painting a new letter may change the positions of all letters on their texture. Texts that were painted
    // before are wrong then, so everything is laid out again.
    for (int attempt = 0; attempt < 3; ++attempt) {
        if (std::exchange(paintedAtlasVersion, atlas.version()) != atlas.version())
            for (Panel* panel : order) panel->refreshAllMaterials();
        for (Panel* panel : order) guarded("panel", [panel] { panel->layOut(); });
        if (paintedAtlasVersion == atlas.version()) break;
    }

    assignRenderQueues(order);
    for (const Panel* panel : order) panel->updateDrawCalls();
}

/// Sets the first render queue of each panel. `order` begins with the panel that is drawn first.
void Panel::assignRenderQueues(const std::vector<Panel*>& order) {
    struct RenderQueueRequest {
        int queue;
        Panel* panel;
    };
    std::vector<RenderQueueRequest> wishes;
    std::optional<int> highest;
    for (Panel* panel : order) {
        const int queue = panel->queueMode == QueueMode::startAt
                              ? std::min(panel->startingQueue, maxStartingQueue)
                              : highest.value_or(firstAutomaticRenderQueue);
        wishes.push_back({queue, panel});
        if (!panel->runs.empty()) highest = std::max(highest.value_or(queue), queue);
    }
    // If a panel needs more queues than are free before the next panel, the next panels get higher queues.
    std::ranges::stable_sort(wishes, {}, &RenderQueueRequest::queue);
    int behind = std::numeric_limits<int>::min();
    for (const auto& [queue, panel] : wishes) {
        panel->firstRenderQueue = std::max(queue, behind);
        if (!panel->runs.empty()) behind = panel->firstRenderQueue + static_cast<int>(panel->runs.size());
    }
}

void Panel::layOut() {
    findMovedWidgets();
    const Handle<UiRoot> root = object().getFromSelfOrParents<UiRoot>();
    isInWorldSpace = !root;
    root ? updatePixelGrid(*root) : updateLetterResolutions();
    if (isOrderDirty) {
        sort();
        groupByDrawCall();
    } else {
        repaintDirtyWidgets();
    }
    rebuildDirtyMeshes();
}

void Panel::updatePixelGrid(const UiRoot& root) {
    const Matrix& toWorld = transform().localToWorldMatrix();
    // Inside a UiRoot, one unit of the world is half the height of the screen.
    const float pixels = static_cast<float>(Screen::getInstance().height()) / 2;
    PixelGrid now{.scale =
                      roundToSteps(std::hypot(toWorld[1].x, toWorld[1].y, toWorld[1].z) * pixels, 65536)};
    now.isScreenAligned = toWorld[0].y == 0 && toWorld[0].z == 0 && toWorld[1].x == 0 && toWorld[1].z == 0;
    if (now.isScreenAligned) {
        const Vector2 place = root.worldToScreen(transform().position());
        const auto pixelFraction = [](float at) { return roundToSteps(at - std::floor(at), 16); };
        now.origin = {pixelFraction(place.x), pixelFraction(place.y)};
    }

    const bool isStationary = std::exchange(lastPixelGrid, now) == now || grid.scale == 0;
    PixelGrid wanted = isStationary ? now : grid;
    wanted.scale = chooseLetterResolution(grid.scale, now.scale, isStationary);
    if (wanted == grid) return;
    grid = wanted;
    markAllDirty();
}

void Panel::findMovedWidgets() {
    for (std::size_t i = 0; i < watched.size(); ++i) {
        TrackedTransform& seen = watched[i];
        const std::uint32_t version = seen.transform->version();
        if (seen.version == version) {
            // The widget has come to rest. Paint it once more, now aligned with the pixels.
            if (seen.isMoving) {
                seen.isMoving = false;
                markDirty(i);
            }
            continue;
        }
        seen.version = version;
        Widget* widget = items[i].widget;
        if (!widget) continue;
        const auto placement = Placement::of(widget->object(), object());
        if (!placement) {
            // The widget's object has another parent now, and nobody has called parentChanged().
            widget->parentChanged();
            continue;
        }
        if (*placement == widget->placement && items[i].call)
            continue;  // the widget has only moved with its panel
        const Placement last = std::exchange(widget->placement, *placement);
        if (seen.isMoving && !items[i].isDirty && placement->right == last.right &&
            placement->up == last.up) {
            shift(items[i], placement->origin - last.origin);
            continue;
        }
        seen.isMoving = items[i].call != nullptr;
        markDirty(i);
    }
}

/// Moves the vertices of a moving widget. It is only painted again when it turns, grows or comes to rest.
void Panel::shift(const Item& item, const Vector3& way) {
    const auto first = item.call->mesh.change().vertices.begin() + item.firstVertex;
    std::for_each(first, first + item.vertexCount, [&way](Mesh::Vertex& vertex) { vertex.position += way; });
}

/// Calculates for each widget how many pixels one unit of the panel covers in the picture of this camera.
/// `most` keeps the highest number of all cameras.
void Panel::measure(const Camera& camera, std::vector<float>& most) const {
    const Matrix& toWorld = transform().localToWorldMatrix();
    const Matrix projection = camera.projection();
    const Matrix toClipSpace = projection * camera.view() * toWorld;
    const float pixelsPerUnitAtDistanceOne =
        camera.pixels().y / 2 * projection[1][1] * glm::length(Vector3(toWorld[1]));
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (!items[i].widget) continue;
        const Vector4 place = toClipSpace * Vector4(items[i].widget->placement.origin, 1);
        const float distance = place.w;  // always 1 for an orthographic camera
        if (place.z > -distance)         // otherwise the widget lies before the near plane and isn't visible
            most[i] = std::max(most[i], pixelsPerUnitAtDistanceOne / distance);
    }
}

/// Chooses the resolution of the letters for a panel in the 3D world, like a name tag: about the resolution
/// at which the cameras show them. It changes in steps, or all texts would be painted again whenever a camera
/// moves. Widgets that no camera sees keep their resolution.
void Panel::updateLetterResolutions() {
    std::vector<float> most(items.size());
    for (const Camera& camera : Camera::all())
        if (static_cast<std::uint32_t>(camera.layers) & layer::bit(object().layer())) measure(camera, most);
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (most[i] == 0) continue;
        const float pixels = std::exp2(std::ceil(2 * std::log2(most[i])) / 2);
        if (std::exchange(watched[i].pixels, pixels) != pixels) markDirty(i);
    }
}

/// Sorts the widgets by depth. Those of equal depth are sorted by texture, so that few draw calls are needed.
void Panel::sort() {
    std::vector<std::size_t> order;
    order.reserve(items.size());
    for (std::size_t i = 0; i < items.size(); ++i)
        if (items[i].widget) order.push_back(i);
    std::ranges::stable_sort(order, {}, [this](std::size_t i) { return items[i].depth; });

    Look last;
    std::vector<Look> looks;  // materials and textures of the widgets at one depth, in the order of drawing
    std::vector<std::size_t> rank(items.size());
    for (auto begin = order.begin(); begin != order.end();) {
        const int depth = items[*begin].depth;
        const auto end =
            std::find_if(begin, order.end(), [&](std::size_t i) { return items[i].depth != depth; });
        // Widgets that have the same material and texture as the last widget of the previous depth are drawn
        // first, so that they share its draw call.
        looks.assign(1, last);
        for (auto i = begin; i != end; ++i) {
            const Look& look = items[*i].look;
            if (look.isEmpty()) continue;
            auto found = std::find(looks.rbegin(), looks.rend(), look);
            rank[*i] = static_cast<std::size_t>(looks.rend() - found) - 1;
            if (found != looks.rend()) continue;
            rank[*i] = looks.size();
            looks.push_back(look);
        }
        std::stable_sort(begin, end, [&](std::size_t a, std::size_t b) { return rank[a] < rank[b]; });
        last = looks.back();
        begin = end;
    }

    std::vector<Item> sortedItems;
    std::vector<TrackedTransform> sortedTransforms;
    sortedItems.reserve(order.size());
    sortedTransforms.reserve(order.size());
    for (const std::size_t i : order) {
        items[i].widget->place = sortedItems.size();
        sortedItems.push_back(std::move(items[i]));
        sortedTransforms.push_back(watched[i]);
    }
    items = std::move(sortedItems);
    watched = std::move(sortedTransforms);
    dirtyItems.clear();
    isOrderDirty = false;
}

/// Finds the runs: neighbouring widgets that can share a draw call. If an old run has the same material and
/// texture, the new run takes over its draw call, so that handles to this draw call stay valid.
void Panel::groupByDrawCall() {
    std::vector<Run> formed;
    for (std::size_t i = 0; i < items.size(); ++i) {
        const Look& look = items[i].look;
        if (formed.empty() || !(look.isEmpty() || formed.back().look.isEmpty() || look == formed.back().look))
            formed.push_back({.look = look, .begin = i, .end = i, .call = nullptr});
        if (formed.back().look.isEmpty()) formed.back().look = look;
        formed.back().end = i + 1;
    }
    for (Run& run : formed) {
        const auto old = std::ranges::find_if(
            runs, [&](const Run& other) { return other.call && other.look == run.look; });
        run.call = old == runs.end() ? std::make_unique<DrawCall>(object()) : std::move(old->call);

        std::size_t vertex = 0;
        for (std::size_t i = run.begin; i < run.end && !run.isDirty; ++i) {
            const Item& item = items[i];
            run.isDirty = item.isDirty || item.call != run.call.get() || item.firstVertex != vertex;
            vertex += item.vertexCount;
        }
        run.isDirty |= vertex != run.call->mesh.shape().vertices.size();
    }
    for (Run& run : runs)
        if (run.call) oldDrawCalls.push_back(std::move(run.call));
    runs = std::move(formed);
}

/// Paints the changed widgets and replaces their vertices in the draw calls. If a widget has more or fewer
/// vertices than before, rebuildDirtyMeshes() has to rebuild the mesh of its draw call.
void Panel::repaintDirtyWidgets() {
    static std::vector<Mesh::Vertex>& painted = *new std::vector<Mesh::Vertex>;
    for (const std::size_t place : std::exchange(dirtyItems, {})) {
        Item& item = items[place];
        painted.clear();
        paint(place, painted);
        if (painted.size() == item.vertexCount) {
            if (!painted.empty())
                std::ranges::copy(painted, item.call->mesh.change().vertices.begin() + item.firstVertex);
            item.isDirty = false;
            continue;
        }
        const auto run = std::ranges::find(runs, item.call, [](const Run& run) { return run.call.get(); });
        run->isDirty = true;
    }
}

void Panel::rebuildDirtyMeshes() {
    std::vector<std::pair<Run*, std::vector<Mesh::Vertex>>> rebuilt;
    for (Run& run : runs) {
        if (!std::exchange(run.isDirty, false)) continue;
        std::vector<Mesh::Vertex> vertices;
        vertices.reserve(run.call->mesh.shape().vertices.size());
        for (std::size_t i = run.begin; i < run.end; ++i) {
            Item& item = items[i];
            const std::size_t first = vertices.size();
            if (std::exchange(item.isDirty, false)) {
                paint(i, vertices);
            } else {
                const auto old = item.call->mesh.shape().vertices.begin() + item.firstVertex;
                vertices.insert(vertices.end(), old, old + item.vertexCount);
            }
            item.firstVertex = first;
            item.vertexCount = vertices.size() - first;
        }
        rebuilt.emplace_back(&run, std::move(vertices));
    }
    for (auto& [run, vertices] : rebuilt) {
        Mesh::Shape& shape = run->call->mesh.change();
        shape.vertices = std::move(vertices);
        triangulateRectangles(shape);
        for (std::size_t i = run->begin; i < run->end; ++i) items[i].call = run->call.get();
    }
    oldDrawCalls.clear();
}

void Panel::paint(std::size_t place, std::vector<Mesh::Vertex>& vertices) const {
    const Widget& widget = *items[place].widget;
    widget.settle();
    const auto& [transform, version, isMoving, pixels] = watched[place];
    const PixelGrid worldPixelGrid{.scale = pixels, .isScreenAligned = false};
    Painter painter(vertices, widget.placement, isInWorldSpace ? worldPixelGrid : grid, !isMoving);
    guarded("widget", [&] { widget.paint(painter); });
}

void Panel::updateDrawCalls() const {
    std::vector<DrawCall::Clip> clips;
    for (const Panel* panel = this; panel; panel = panel->outer().get())
        if (panel->clipping == Clipping::soft) clips.push_back(panel->clip());
    const float opacity = finalAlpha();
    int queue = firstRenderQueue;
    for (const Run& run : runs) {
        DrawCall& call = *run.call;
        call.material = run.look.material;
        call.texture = run.look.texture;
        call.alpha = opacity;
        call.sortingOrder = sortingOrder;
        call.queue = queue++;
        call.panelDepth = ownDepth;
        call.isDrawnOverModels = isDrawnOverModels;
        call.clips = clips;
    }
}

bool Panel::shows(const Vector3& point) const {
    for (const Panel* panel = this; panel; panel = panel->outer().get()) {
        if (panel->clipping != Clipping::soft) continue;
        const Vector3 place = panel->transform().pointToLocal(point);
        const Rect region = panel->clip().region;
        if (!(place.x >= region.x && place.x <= region.x + region.width && place.y >= region.y &&
              place.y <= region.y + region.height))
            return false;
    }
    return true;
}

}  // namespace engine
