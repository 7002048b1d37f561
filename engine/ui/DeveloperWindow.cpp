#include "engine/ui/DeveloperWindow.h"

#include "engine/app/Clock.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Material.h"
#include "engine/scene/Frame.h"
#include "engine/ui/SharedMaterial.h"
#include "engine/ui/text/GlyphAtlas.h"
#include "engine/ui/text/TextPainter.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace engine {
namespace {

constexpr int developerLayer = layer::count - 1;  // only the developers' windows are on this layer
constexpr float titleHeight = 24;
constexpr float margin = 6;
constexpr Colour windowColour{0.08f, 0.09f, 0.12f, 0.92f};
constexpr Colour titleColour{0.2f, 0.24f, 0.34f, 1};
constexpr Colour buttonColour{0.28f, 0.32f, 0.42f, 1};

bool contains(const Rect& area, const Vector2& point) {
    return point.x >= area.x && point.x < area.x + area.width && point.y >= area.y &&
           point.y < area.y + area.height;
}

Rect common(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(std::min(a.x + a.width, b.x + b.width) - x, 0.0f),
            std::max(std::min(a.y + a.height, b.y + b.height) - y, 0.0f)};
}

/// Everything that DeveloperWindows draw in one frame, in pixels from the upper left corner of the screen.
class Canvas {
public:
    static Canvas& getInstance() {
        static Canvas& instance = *new Canvas;
        return instance;
    }

    /// Prepares the canvas for a new frame. Each DeveloperWindow that draws calls this, but only the first
    /// call in a frame has an effect.
    void begin() {
        const std::int64_t now = Clock::getInstance().frameCount();
        if (std::exchange(frame, now) == now) return;
        used = 0;
        covered.clear();
        const Screen& screen = Screen::getInstance();
        whole = {0, 0, static_cast<float>(screen.width()), static_cast<float>(screen.height())};
        const Input& input = Input::getInstance();
        pointer = {input.pointer().x, whole.height - input.pointer().y};
        const bool isPointerDown = input.isPointerDown();
        isNewPress = !std::exchange(wasPointerDown, isPointerDown) && isPointerDown;
        if (!isPointerDown) dragged.clear();
        clip(whole);
    }

    /// Everything that is drawn after this call is visible only inside `area`.
    void clip(const Rect& area) {
        visible = area;
        if (!place) createSceneObjects();
        if (used == calls.size()) calls.push_back(std::make_unique<DrawCall>(*place));
        DrawCall& call = *calls[used++];
        call.material = sharedMaterial();
        call.texture = GlyphAtlas::getInstance().texture();
        call.queue = static_cast<int>(used);
        call.clips = {
            {place->transform(), {area.x, whole.height - area.y - area.height, area.width, area.height}, {}}};
        call.mesh.change().clear();
    }

    /// Calls `paint` with a Painter and the position of the area's upper left corner. For this Painter, y is
    /// 0 at the lower edge of the screen and points upward.
    template <class Paint>
    void draw(const Rect& area, const Paint& paint) {
        Mesh::Shape& shape = calls[used - 1]->mesh.change();
        static const PixelGrid pixels{};
        Painter painter(shape.vertices, {}, pixels, true);
        paint(painter, Vector2(area.x, whole.height - area.y));
        triangulateRectangles(shape);
    }

    void fill(const Rect& area, const Colour& colour) {
        draw(area, [&](Painter& painter, const Vector2& corner) {
            fillRectangle(painter, {corner.x, corner.y - area.height, area.width, area.height}, colour);
        });
        covered.push_back(common(area, visible));
    }

    bool isJustPressed(const Rect& area) const {
        return isNewPress && contains(common(area, visible), pointer);
    }

    Rect whole;
    Rect visible;
    Vector2 pointer;
    std::vector<Rect> covered;
    std::string dragged;  ///< what the pointer drags: the title of a window or the id of a scroll view
    /// Set when a drag begins: the window's position minus that of the pointer, or the scroll position plus
    /// that of the pointer.
    Vector2 dragOffset;

private:
    Canvas() {
        Frame::getInstance().at(FrameMoment::layout, [this] { finish(); });
    }

    void createSceneObjects() {
        SceneObject& object = SceneObject::make("developers' window");
        object.survivesSceneChange = true;
        object.layer(developerLayer);
        place = object;
        SceneObject& cameraObject = SceneObject::make("camera", object);
        Camera& camera = cameraObject.add<Camera>();
        camera.isOrthographic = true;
        camera.layers = static_cast<std::int32_t>(layer::bit(developerLayer));
        camera.clear = Camera::Clear::nothing;
        camera.nearPlane = -1;
        camera.farPlane = 1;
        camera.depth = 1e6f;
    }

    void finish() {
        if (!place) return;
        if (frame != Clock::getInstance().frameCount()) {
            used = 0;
            covered.clear();
        }
        place->shown(used > 0);
        for (std::size_t i = used; i < calls.size(); ++i) calls[i]->mesh.change().clear();
        const Handle<SceneObject> cameraObject = place->child(0);
        if (!cameraObject) return;
        cameraObject->get<Camera>()->orthographicSize = whole.height / 2;
        cameraObject->transform().localPosition({whole.width / 2, whole.height / 2, 0});
    }

    Handle<SceneObject> place;
    std::vector<std::unique_ptr<DrawCall>> calls;
    std::size_t used = 0;
    std::int64_t frame = -1;
    bool wasPointerDown = false;
    bool isNewPress = false;
};

}  // namespace

DeveloperWindow::DeveloperWindow(std::optional<Key> pressed) : isDrawing(!pressed) {
    Canvas& canvas = Canvas::getInstance();
    if (isDrawing) canvas.begin();
    inner.place = canvas.whole;
}

Rect DeveloperWindow::windowToScreen(const Rect& place) const {
    return {inner.place.x + place.x, inner.place.y + place.y, place.width, place.height};
}

Rect DeveloperWindow::reserveArea(const Vector2& size) {
    const Rect taken{inner.next.x, inner.next.y, size.x, size.y};
    inner.next.y += size.y;
    return taken;
}

Vector2 DeveloperWindow::room() const {
    return Vector2(inner.place.width, inner.place.height) - inner.next;
}

void DeveloperWindow::write(const Rect& place, std::string_view text, int size, TextAlignment alignment,
                            float lift) {
    const TextLayout layout(text, {.font = {},
                                   .size = size,
                                   .spacing = {},
                                   .hasMarks = false,
                                   .width = place.width,
                                   .height = place.height,
                                   .alignment = alignment,
                                   .lift = lift});
    Canvas::getInstance().draw(place, [&](Painter& painter, const Vector2& corner) {
        paintText(painter, layout, corner, 1, {.colour = colour, .gradient = {}});
    });
}

void DeveloperWindow::label(const Rect& place, std::string_view text) {
    if (isDrawing) write(windowToScreen(place), text, labelSize, alignment, 0);
}

void DeveloperWindow::label(std::string_view text) {
    if (!isDrawing) return;
    const TextLayout layout(
        text, {.font = {}, .size = labelSize, .spacing = {}, .hasMarks = false, .width = room().x});
    label(reserveArea({room().x, layout.size().y + 2}), text);
}

bool DeveloperWindow::button(const Rect& place, std::string_view text) {
    if (!isDrawing) return false;
    Canvas& canvas = Canvas::getInstance();
    const Rect area = windowToScreen(place);
    canvas.fill(area, buttonColour);
    write(area, text, buttonFontSize, TextAlignment::centre, 0.5f);
    return canvas.isJustPressed(area);
}

bool DeveloperWindow::button(std::string_view text, const Vector2& size) {
    return button(reserveArea(size), text);
}

Rect DeveloperWindow::window(const Rect& place, std::string_view title,
                             const std::function<void()>& contents) {
    if (!isDrawing) return place;
    Canvas& canvas = Canvas::getInstance();
    Rect moved = place;
    const Rect head{place.x, place.y, place.width, titleHeight};
    if (canvas.isJustPressed(head)) {
        canvas.dragged = title;
        canvas.dragOffset = Vector2(place.x, place.y) - canvas.pointer;
    }
    if (!title.empty() && canvas.dragged == title) {
        moved.x = canvas.pointer.x + canvas.dragOffset.x;
        moved.y = canvas.pointer.y + canvas.dragOffset.y;
    }
    const Rect before = canvas.visible;
    canvas.clip(common(before, moved));
    canvas.fill(moved, windowColour);
    canvas.fill({moved.x, moved.y, moved.width, titleHeight}, titleColour);
    write({moved.x + margin, moved.y, moved.width - 2 * margin, titleHeight}, title, buttonFontSize,
          TextAlignment::left, 0.5f);

    const Area outer =
        std::exchange(inner, {{moved.x + margin, moved.y + titleHeight + margin, moved.width - 2 * margin,
                               moved.height - titleHeight - 2 * margin},
                              {}});
    contents();
    inner = outer;
    canvas.clip(before);
    return moved;
}

Vector2 DeveloperWindow::scrollView(const Vector2& position, float height,
                                    const std::function<void()>& contents) {
    if (!isDrawing) return position;
    Canvas& canvas = Canvas::getInstance();
    const Rect area = windowToScreen(reserveArea({room().x, std::max(height, 0.0f)}));
    const std::string id = "scroll view " + std::to_string(area.x) + " " + std::to_string(area.y);
    Vector2 moved = position;
    if (canvas.isJustPressed(area)) {
        canvas.dragged = id;
        canvas.dragOffset = position + canvas.pointer;
    }
    if (canvas.dragged == id) moved.y = canvas.dragOffset.y - canvas.pointer.y;

    const Rect before = canvas.visible;
    canvas.clip(common(before, area));
    const Area outer = std::exchange(inner, {{area.x, area.y - moved.y, area.width, area.height}, {}});
    contents();
    const float whole = inner.next.y;
    inner = outer;
    canvas.clip(before);
    return {moved.x, std::clamp(moved.y, 0.0f, std::max(whole - height, 0.0f))};
}

bool DeveloperWindow::covers(const Vector2& point) {
    const Canvas& canvas = Canvas::getInstance();
    const Vector2 pointFromTop(point.x, canvas.whole.height - point.y);
    return std::ranges::any_of(canvas.covered,
                               [&](const Rect& area) { return contains(area, pointFromTop); });
}

}  // namespace engine
