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
        Frame::getInstance().addCallback(FrameMoment::layout, &Panel::layOutAll);
        return true;
    }();
    (void)isRegistered;
    parentChanged();
    // Widgets that are older than this panel have no panel yet, or belong to an outer one. They join this
    // panel.
    for (Widget& widget : object().collect<Widget>())
        if (widget.isLive() && nearestPanel(widget.object()) == this) addWidget(widget);
}

void Panel::parentChanged() {
    UiRect::parentChanged();
    if (!isLive()) return;
    std::erase(panels(), this);
    // Panels with equal depths are drawn in the order of this list: outer panels before those inside them.
    const auto enclosingPanel = std::find_if(panels().rbegin(), panels().rend(), [&](const Panel* panel) {
        return object().isDescendantOf(panel->object());
    });
    const auto firstInnerPanel = std::find_if(enclosingPanel.base(), panels().end(), [&](const Panel* panel) {
        return panel->object().isDescendantOf(object());
    });
    panels().insert(firstInnerPanel, this);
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
    trackedTransforms.clear();
    dirtyItems.clear();
    runs.clear();
}

Handle<Panel> Panel::nearestPanel(const SceneObject& object) {
    return object.getFromSelfOrParents<Panel>();
}

Handle<Panel> Panel::outerPanel() const {
    const Handle<SceneObject> parent = object().parent();
    return parent ? nearestPanel(*parent) : nullptr;
}

DrawCall::Clip Panel::clip() const {
    const Vector4 region = finalClipRegion();
    return {.coordinateSpace = transform(),
            .region = {region.x - region.z / 2, region.y - region.w / 2, region.z, region.w},
            .softness = clipSoftness};
}

void Panel::addWidget(Widget& widget) {
    if (widget.ownPanel == this) return;
    widget.leavePanel();
    widget.ownPanel = this;
    widget.ownIndexInPanel = items.size();
    items.push_back(
        {.widget = &widget, .depth = widget.depth(), .renderState = {widget.material(), widget.texture()}});
    trackedTransforms.push_back({&widget.transform()});
    isOrderDirty = true;
}

void Panel::removeWidget(Widget& widget) {
    items[widget.ownIndexInPanel].widget = nullptr;
    // The panel's transform replaces the widget's own, which may be destroyed soon.
    trackedTransforms[widget.ownIndexInPanel] = {&transform()};
    widget.ownPanel = nullptr;
    isOrderDirty = true;
}

void Panel::markDirty(std::size_t itemIndex) {
    if (std::exchange(items[itemIndex].isDirty, true)) return;
    dirtyItems.push_back(itemIndex);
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
    std::vector<Panel*> sortedPanels = panels();
    std::ranges::stable_sort(sortedPanels, {}, &Panel::ownDepth);

    // Painting a new glyph may change the positions of all glyphs on their texture. Texts that were painted
    // before are wrong then, so everything is laid out again.
    for (int attempt = 0; attempt < 3; ++attempt) {
        if (std::exchange(paintedAtlasVersion, atlas.version()) != atlas.version())
            for (Panel* panel : sortedPanels) panel->refreshAllMaterials();
        for (Panel* panel : sortedPanels) runGuarded("panel", [panel] { panel->layOut(); });
        if (paintedAtlasVersion == atlas.version()) break;
    }

    assignRenderQueues(sortedPanels);
    for (const Panel* panel : sortedPanels) panel->updateDrawCalls();
}

/// Sets the first render queue of each panel. `sortedPanels` begins with the lowest depth.
void Panel::assignRenderQueues(const std::vector<Panel*>& sortedPanels) {
    struct RenderQueueRequest {
        int queue;
        Panel* panel;
    };
    std::vector<RenderQueueRequest> requests;
    std::optional<int> highestQueue;
    for (Panel* panel : sortedPanels) {
        const int queue = panel->queueMode == QueueMode::startAt
                              ? std::min(panel->startingQueue, maxStartingQueue)
                              : highestQueue.value_or(firstAutomaticRenderQueue);
        requests.push_back({queue, panel});
        if (!panel->runs.empty()) highestQueue = std::max(highestQueue.value_or(queue), queue);
    }
    // If a panel needs more queues than are free before the next panel, the next panels get higher queues.
    std::ranges::stable_sort(requests, {}, &RenderQueueRequest::queue);
    int nextFreeQueue = std::numeric_limits<int>::min();
    for (const auto& [queue, panel] : requests) {
        panel->firstRenderQueue = std::max(queue, nextFreeQueue);
        if (!panel->runs.empty())
            nextFreeQueue = panel->firstRenderQueue + static_cast<int>(panel->runs.size());
    }
}

void Panel::layOut() {
    findMovedWidgets();
    const Handle<UiRoot> root = object().getFromSelfOrParents<UiRoot>();
    isInWorldSpace = !root;
    root ? updatePixelGrid(*root) : updateGlyphResolutions();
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
    const float pixelsPerWorldUnit = static_cast<float>(Screen::getInstance().height()) / 2;
    PixelGrid currentGrid{
        .pixelsPerUnit =
            roundToSteps(std::hypot(toWorld[1].x, toWorld[1].y, toWorld[1].z) * pixelsPerWorldUnit, 65536)};
    currentGrid.isScreenAligned =
        toWorld[0].y == 0 && toWorld[0].z == 0 && toWorld[1].x == 0 && toWorld[1].z == 0;
    if (currentGrid.isScreenAligned) {
        const Vector2 screenPosition = root.worldToScreen(transform().position());
        const auto pixelFraction = [](float coordinate) {
            return roundToSteps(coordinate - std::floor(coordinate), 16);
        };
        currentGrid.subpixelOffset = {pixelFraction(screenPosition.x), pixelFraction(screenPosition.y)};
    }

    const bool isStationary =
        std::exchange(lastPixelGrid, currentGrid) == currentGrid || pixelGrid.pixelsPerUnit == 0;
    PixelGrid newGrid = isStationary ? currentGrid : pixelGrid;
    newGrid.pixelsPerUnit =
        chooseGlyphResolution(pixelGrid.pixelsPerUnit, currentGrid.pixelsPerUnit, isStationary);
    if (newGrid == pixelGrid) return;
    pixelGrid = newGrid;
    markAllDirty();
}

void Panel::findMovedWidgets() {
    for (std::size_t i = 0; i < trackedTransforms.size(); ++i) {
        TrackedTransform& tracked = trackedTransforms[i];
        const std::uint32_t version = tracked.transform->version();
        if (tracked.version == version) {
            // The widget has come to rest. Paint it once more, now aligned with the pixels.
            if (tracked.isMoving) {
                tracked.isMoving = false;
                markDirty(i);
            }
            continue;
        }
        tracked.version = version;
        Widget* widget = items[i].widget;
        if (!widget) continue;
        const auto placement = Placement::of(widget->object(), object());
        if (!placement) {
            // The widget's object has another parent now, and nobody has called parentChanged().
            widget->parentChanged();
            continue;
        }
        if (*placement == widget->placement && items[i].drawCall)
            continue;  // the widget has only moved with its panel
        const Placement previousPlacement = std::exchange(widget->placement, *placement);
        if (tracked.isMoving && !items[i].isDirty && placement->right == previousPlacement.right &&
            placement->up == previousPlacement.up) {
            moveVertices(items[i], placement->origin - previousPlacement.origin);
            continue;
        }
        tracked.isMoving = items[i].drawCall != nullptr;
        markDirty(i);
    }
}

/// Moves the vertices of a moving widget. It is only painted again when it comes to rest, or when anything
/// but its position changes.
void Panel::moveVertices(const Item& item, const Vector3& offset) {
    const auto first = item.drawCall->mesh.editShape().vertices.begin() + item.firstVertex;
    std::for_each(first, first + item.vertexCount,
                  [&offset](Mesh::Vertex& vertex) { vertex.position += offset; });
}

/// Calculates for each widget how many pixels one unit of the panel covers in the picture of this camera.
/// `maxPixelsPerUnit` keeps the highest number of all cameras.
void Panel::measurePixelsPerUnit(const Camera& camera, std::vector<float>& maxPixelsPerUnit) const {
    const Matrix& toWorld = transform().localToWorldMatrix();
    const Matrix projection = camera.projectionMatrix();
    const Matrix toClipSpace = projection * camera.viewMatrix() * toWorld;
    const float pixelsPerUnitAtDistanceOne =
        camera.pictureSize().y / 2 * projection[1][1] * glm::length(Vector3(toWorld[1]));
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (!items[i].widget) continue;
        const Vector4 clipPosition = toClipSpace * Vector4(items[i].widget->placement.origin, 1);
        const float distance = clipPosition.w;  // always 1 for an orthographic camera
        if (clipPosition.z > -distance)  // otherwise the widget lies before the near plane and isn't visible
            maxPixelsPerUnit[i] = std::max(maxPixelsPerUnit[i], pixelsPerUnitAtDistanceOne / distance);
    }
}

/// Chooses the resolution of the glyphs for a panel in the 3D world, like a name tag: about the resolution
/// at which the cameras show them. It changes in steps, or all texts would be painted again whenever a camera
/// moves. Widgets that no camera sees keep their resolution.
void Panel::updateGlyphResolutions() {
    std::vector<float> maxPixelsPerUnit(items.size());
    for (const Camera& camera : Camera::all())
        if (static_cast<std::uint32_t>(camera.layers) & layer::bit(object().layer()))
            measurePixelsPerUnit(camera, maxPixelsPerUnit);
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (maxPixelsPerUnit[i] == 0) continue;
        const float pixelsPerUnit = std::exp2(std::ceil(2 * std::log2(maxPixelsPerUnit[i])) / 2);
        if (std::exchange(trackedTransforms[i].pixelsPerUnit, pixelsPerUnit) != pixelsPerUnit) markDirty(i);
    }
}

/// Sorts the widgets by depth. Those of equal depth are sorted by texture, so that few draw calls are needed.
void Panel::sort() {
    std::vector<std::size_t> sortedIndices;
    sortedIndices.reserve(items.size());
    for (std::size_t i = 0; i < items.size(); ++i)
        if (items[i].widget) sortedIndices.push_back(i);
    std::ranges::stable_sort(sortedIndices, {}, [this](std::size_t i) { return items[i].depth; });

    RenderState previousState;
    std::vector<RenderState>
        statesAtDepth;  // materials and textures of the widgets at one depth, in the order of drawing
    std::vector<std::size_t> rank(items.size());
    for (auto begin = sortedIndices.begin(); begin != sortedIndices.end();) {
        const int depth = items[*begin].depth;
        const auto end =
            std::find_if(begin, sortedIndices.end(), [&](std::size_t i) { return items[i].depth != depth; });
        // Widgets that have the same material and texture as the last widget of the previous depth are drawn
        // first, so that they share its draw call.
        statesAtDepth.assign(1, previousState);
        for (auto i = begin; i != end; ++i) {
            const RenderState& renderState = items[*i].renderState;
            if (renderState.isEmpty()) continue;
            auto found = std::find(statesAtDepth.rbegin(), statesAtDepth.rend(), renderState);
            rank[*i] = static_cast<std::size_t>(statesAtDepth.rend() - found) - 1;
            if (found != statesAtDepth.rend()) continue;
            rank[*i] = statesAtDepth.size();
            statesAtDepth.push_back(renderState);
        }
        std::stable_sort(begin, end, [&](std::size_t a, std::size_t b) { return rank[a] < rank[b]; });
        previousState = statesAtDepth.back();
        begin = end;
    }

    std::vector<Item> sortedItems;
    std::vector<TrackedTransform> sortedTransforms;
    sortedItems.reserve(sortedIndices.size());
    sortedTransforms.reserve(sortedIndices.size());
    for (const std::size_t i : sortedIndices) {
        items[i].widget->ownIndexInPanel = sortedItems.size();
        sortedItems.push_back(std::move(items[i]));
        sortedTransforms.push_back(trackedTransforms[i]);
    }
    items = std::move(sortedItems);
    trackedTransforms = std::move(sortedTransforms);
    dirtyItems.clear();
    isOrderDirty = false;
}

/// Finds the runs: neighbouring widgets that can share a draw call. If an old run has the same material and
/// texture, the new run takes over its draw call, so that handles to this draw call stay valid.
void Panel::groupByDrawCall() {
    std::vector<Run> newRuns;
    for (std::size_t i = 0; i < items.size(); ++i) {
        const RenderState& renderState = items[i].renderState;
        if (newRuns.empty() || !(renderState.isEmpty() || newRuns.back().renderState.isEmpty() ||
                                 renderState == newRuns.back().renderState))
            newRuns.push_back({.renderState = renderState, .begin = i, .end = i, .drawCall = nullptr});
        if (newRuns.back().renderState.isEmpty()) newRuns.back().renderState = renderState;
        newRuns.back().end = i + 1;
    }
    for (Run& run : newRuns) {
        const auto oldRun = std::ranges::find_if(
            runs, [&](const Run& other) { return other.drawCall && other.renderState == run.renderState; });
        run.drawCall =
            oldRun == runs.end() ? std::make_unique<DrawCall>(object()) : std::move(oldRun->drawCall);

        std::size_t vertexIndex = 0;
        for (std::size_t i = run.begin; i < run.end && !run.isDirty; ++i) {
            const Item& item = items[i];
            run.isDirty =
                item.isDirty || item.drawCall != run.drawCall.get() || item.firstVertex != vertexIndex;
            vertexIndex += item.vertexCount;
        }
        run.isDirty |= vertexIndex != run.drawCall->mesh.shape().vertices.size();
    }
    for (Run& run : runs)
        if (run.drawCall) oldDrawCalls.push_back(std::move(run.drawCall));
    runs = std::move(newRuns);
}

/// Paints the changed widgets and replaces their vertices in the draw calls. If a widget has more or fewer
/// vertices than before, rebuildDirtyMeshes() has to rebuild the mesh of its draw call.
void Panel::repaintDirtyWidgets() {
    static std::vector<Mesh::Vertex>& newVertices = *new std::vector<Mesh::Vertex>;
    for (const std::size_t itemIndex : std::exchange(dirtyItems, {})) {
        Item& item = items[itemIndex];
        newVertices.clear();
        paint(itemIndex, newVertices);
        if (newVertices.size() == item.vertexCount) {
            if (!newVertices.empty())
                std::ranges::copy(newVertices,
                                  item.drawCall->mesh.editShape().vertices.begin() + item.firstVertex);
            item.isDirty = false;
            continue;
        }
        const auto run =
            std::ranges::find(runs, item.drawCall, [](const Run& run) { return run.drawCall.get(); });
        run->isDirty = true;
    }
}

void Panel::rebuildDirtyMeshes() {
    std::vector<std::pair<Run*, std::vector<Mesh::Vertex>>> rebuiltMeshes;
    for (Run& run : runs) {
        if (!std::exchange(run.isDirty, false)) continue;
        std::vector<Mesh::Vertex> vertices;
        vertices.reserve(run.drawCall->mesh.shape().vertices.size());
        for (std::size_t i = run.begin; i < run.end; ++i) {
            Item& item = items[i];
            const std::size_t firstVertex = vertices.size();
            if (std::exchange(item.isDirty, false)) {
                paint(i, vertices);
            } else {
                const auto oldVertices = item.drawCall->mesh.shape().vertices.begin() + item.firstVertex;
                vertices.insert(vertices.end(), oldVertices, oldVertices + item.vertexCount);
            }
            item.firstVertex = firstVertex;
            item.vertexCount = vertices.size() - firstVertex;
        }
        rebuiltMeshes.emplace_back(&run, std::move(vertices));
    }
    for (auto& [run, vertices] : rebuiltMeshes) {
        Mesh::Shape& shape = run->drawCall->mesh.editShape();
        shape.vertices = std::move(vertices);
        triangulateRectangles(shape);
        for (std::size_t i = run->begin; i < run->end; ++i) items[i].drawCall = run->drawCall.get();
    }
    oldDrawCalls.clear();
}

void Panel::paint(std::size_t itemIndex, std::vector<Mesh::Vertex>& vertices) const {
    const Widget& widget = *items[itemIndex].widget;
    widget.fitToContents();
    const auto& [transform, version, isMoving, pixelsPerUnit] = trackedTransforms[itemIndex];
    const PixelGrid worldPixelGrid{.pixelsPerUnit = pixelsPerUnit, .isScreenAligned = false};
    Painter painter(vertices, widget.placement, isInWorldSpace ? worldPixelGrid : pixelGrid, !isMoving);
    runGuarded("widget", [&] { widget.paint(painter); });
}

void Panel::updateDrawCalls() const {
    std::vector<DrawCall::Clip> clips;
    for (const Panel* panel = this; panel; panel = panel->outerPanel().get())
        if (panel->clipping == Clipping::soft) clips.push_back(panel->clip());
    const float opacity = finalAlpha();
    int queue = firstRenderQueue;
    for (const Run& run : runs) {
        DrawCall& drawCall = *run.drawCall;
        drawCall.material = run.renderState.material;
        drawCall.texture = run.renderState.texture;
        drawCall.alpha = opacity;
        drawCall.sortingOrder = sortingOrder;
        drawCall.queue = queue++;
        drawCall.panelDepth = ownDepth;
        drawCall.isDrawnOverModels = isDrawnOverModels;
        drawCall.clips = clips;
    }
}

bool Panel::shows(const Vector3& point) const {
    for (const Panel* panel = this; panel; panel = panel->outerPanel().get()) {
        if (panel->clipping != Clipping::soft) continue;
        const Vector3 localPoint = panel->transform().pointToLocal(point);
        const Rect region = panel->clip().region;
        if (!(localPoint.x >= region.x && localPoint.x <= region.x + region.width &&
              localPoint.y >= region.y && localPoint.y <= region.y + region.height))
            return false;
    }
    return true;
}

}  // namespace engine
