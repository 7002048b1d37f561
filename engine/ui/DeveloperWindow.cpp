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

Rect intersection(const Rect& a, const Rect& b) {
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
        const std::int64_t currentFrame = Clock::getInstance().frameCount();
        if (std::exchange(latestFrame, currentFrame) == currentFrame) return;
        usedDrawCalls = 0;
        coveredAreas.clear();
        const Screen& screen = Screen::getInstance();
        screenArea = {0, 0, static_cast<float>(screen.width()), static_cast<float>(screen.height())};
        const Input& input = Input::getInstance();
        pointer = {input.pointer().x, screenArea.height - input.pointer().y};
        const bool isPointerDown = input.isPointerDown();
        isNewPress = !std::exchange(wasPointerDown, isPointerDown) && isPointerDown;
        if (!isPointerDown) draggedControl.clear();
        clipTo(screenArea);
    }

    /// Everything that is drawn after this call is visible only inside `area`.
    void clipTo(const Rect& area) {
        clipArea = area;
        if (!canvasObject) createSceneObjects();
        if (usedDrawCalls == drawCalls.size()) drawCalls.push_back(std::make_unique<DrawCall>(*canvasObject));
        DrawCall& call = *drawCalls[usedDrawCalls++];
        call.material = sharedMaterial();
        call.texture = GlyphAtlas::getInstance().texture();
        call.queue = static_cast<int>(usedDrawCalls);
        call.clips = {{canvasObject->transform(),
                       {area.x, screenArea.height - area.y - area.height, area.width, area.height},
                       {}}};
        call.mesh.editShape().clear();
    }

    /// Calls `paint` with a Painter and the position of the area's upper left corner. For this Painter, y is
    /// 0 at the lower edge of the screen and points upward.
    template <class Paint>
    void draw(const Rect& area, const Paint& paint) {
        Mesh::Shape& shape = drawCalls[usedDrawCalls - 1]->mesh.editShape();
        static const PixelGrid pixelGrid{};
        Painter painter(shape.vertices, {}, pixelGrid, true);
        paint(painter, Vector2(area.x, screenArea.height - area.y));
        triangulateRectangles(shape);
    }

    void fill(const Rect& area, const Colour& colour) {
        draw(area, [&](Painter& painter, const Vector2& corner) {
            fillRectangle(painter, {corner.x, corner.y - area.height, area.width, area.height}, colour);
        });
        coveredAreas.push_back(intersection(area, clipArea));
    }

    bool isJustPressed(const Rect& area) const {
        return isNewPress && contains(intersection(area, clipArea), pointer);
    }

    Rect screenArea;
    Rect clipArea;
    Vector2 pointer;
    std::vector<Rect> coveredAreas;
    std::string draggedControl;  ///< what the pointer drags: the title of a window or the id of a scroll view
    /// Set when a drag begins: the window's position minus that of the pointer, or the scroll position plus
    /// that of the pointer.
    Vector2 dragOffset;

private:
    Canvas() {
        Frame::getInstance().addCallback(FrameMoment::layout, [this] { finish(); });
    }

    void createSceneObjects() {
        SceneObject& object = SceneObject::make("developers' window");
        object.survivesSceneChange = true;
        object.layer(developerLayer);
        canvasObject = object;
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
        if (!canvasObject) return;
        if (latestFrame != Clock::getInstance().frameCount()) {
            usedDrawCalls = 0;
            coveredAreas.clear();
        }
        canvasObject->shown(usedDrawCalls > 0);
        for (std::size_t i = usedDrawCalls; i < drawCalls.size(); ++i) drawCalls[i]->mesh.editShape().clear();
        const Handle<SceneObject> cameraObject = canvasObject->child(0);
        if (!cameraObject) return;
        cameraObject->get<Camera>()->orthographicSize = screenArea.height / 2;
        cameraObject->transform().localPosition({screenArea.width / 2, screenArea.height / 2, 0});
    }

    Handle<SceneObject> canvasObject;
    std::vector<std::unique_ptr<DrawCall>> drawCalls;
    std::size_t usedDrawCalls = 0;
    std::int64_t latestFrame = -1;
    bool wasPointerDown = false;
    bool isNewPress = false;
};

}  // namespace

DeveloperWindow::DeveloperWindow(std::optional<Key> pressed) : isDrawing(!pressed) {
    Canvas& canvas = Canvas::getInstance();
    if (isDrawing) canvas.begin();
    currentArea.screenRect = canvas.screenArea;
}

Rect DeveloperWindow::windowToScreen(const Rect& rect) const {
    return {currentArea.screenRect.x + rect.x, currentArea.screenRect.y + rect.y, rect.width, rect.height};
}

Rect DeveloperWindow::reserveArea(const Vector2& size) {
    const Rect reservedArea{currentArea.nextControlPosition.x, currentArea.nextControlPosition.y, size.x,
                            size.y};
    currentArea.nextControlPosition.y += size.y;
    return reservedArea;
}

Vector2 DeveloperWindow::freeSpace() const {
    return Vector2(currentArea.screenRect.width, currentArea.screenRect.height) -
           currentArea.nextControlPosition;
}

void DeveloperWindow::drawText(const Rect& rect, std::string_view text, int size, TextAlignment alignment,
                               float verticalAlignment) {
    const TextLayout layout(text, {.font = {},
                                   .size = size,
                                   .spacing = {},
                                   .hasMarks = false,
                                   .width = rect.width,
                                   .height = rect.height,
                                   .alignment = alignment,
                                   .verticalAlignment = verticalAlignment});
    Canvas::getInstance().draw(rect, [&](Painter& painter, const Vector2& corner) {
        paintText(painter, layout, corner, 1, {.colour = colour, .gradient = {}});
    });
}

void DeveloperWindow::label(const Rect& rect, std::string_view text) {
    if (isDrawing) drawText(windowToScreen(rect), text, labelSize, alignment, 0);
}

void DeveloperWindow::label(std::string_view text) {
    if (!isDrawing) return;
    const TextLayout layout(
        text, {.font = {}, .size = labelSize, .spacing = {}, .hasMarks = false, .width = freeSpace().x});
    label(reserveArea({freeSpace().x, layout.size().y + 2}), text);
}

bool DeveloperWindow::button(const Rect& rect, std::string_view text) {
    if (!isDrawing) return false;
    Canvas& canvas = Canvas::getInstance();
    const Rect area = windowToScreen(rect);
    canvas.fill(area, buttonColour);
    drawText(area, text, buttonFontSize, TextAlignment::centre, 0.5f);
    return canvas.isJustPressed(area);
}

bool DeveloperWindow::button(std::string_view text, const Vector2& size) {
    return button(reserveArea(size), text);
}

Rect DeveloperWindow::window(const Rect& rect, std::string_view title,
                             const std::function<void()>& contents) {
    if (!isDrawing) return rect;
    Canvas& canvas = Canvas::getInstance();
    Rect movedRect = rect;
    const Rect titleBar{rect.x, rect.y, rect.width, titleHeight};
    if (canvas.isJustPressed(titleBar)) {
        canvas.draggedControl = title;
        canvas.dragOffset = Vector2(rect.x, rect.y) - canvas.pointer;
    }
    if (!title.empty() && canvas.draggedControl == title) {
        movedRect.x = canvas.pointer.x + canvas.dragOffset.x;
        movedRect.y = canvas.pointer.y + canvas.dragOffset.y;
    }
    const Rect outerClipArea = canvas.clipArea;
    canvas.clipTo(intersection(outerClipArea, movedRect));
    canvas.fill(movedRect, windowColour);
    canvas.fill({movedRect.x, movedRect.y, movedRect.width, titleHeight}, titleColour);
    drawText({movedRect.x + margin, movedRect.y, movedRect.width - 2 * margin, titleHeight}, title,
             buttonFontSize, TextAlignment::left, 0.5f);

    const Area outerArea = std::exchange(
        currentArea, {{movedRect.x + margin, movedRect.y + titleHeight + margin, movedRect.width - 2 * margin,
                       movedRect.height - titleHeight - 2 * margin},
                      {}});
    contents();
    currentArea = outerArea;
    canvas.clipTo(outerClipArea);
    return movedRect;
}

Vector2 DeveloperWindow::scrollView(const Vector2& position, float height,
                                    const std::function<void()>& contents) {
    if (!isDrawing) return position;
    Canvas& canvas = Canvas::getInstance();
    const Rect area = windowToScreen(reserveArea({freeSpace().x, std::max(height, 0.0f)}));
    const std::string id = "scroll view " + std::to_string(area.x) + " " + std::to_string(area.y);
    Vector2 newPosition = position;
    if (canvas.isJustPressed(area)) {
        canvas.draggedControl = id;
        canvas.dragOffset = position + canvas.pointer;
    }
    if (canvas.draggedControl == id) newPosition.y = canvas.dragOffset.y - canvas.pointer.y;

    const Rect outerClipArea = canvas.clipArea;
    canvas.clipTo(intersection(outerClipArea, area));
    const Area outerArea =
        std::exchange(currentArea, {{area.x, area.y - newPosition.y, area.width, area.height}, {}});
    contents();
    const float contentHeight = currentArea.nextControlPosition.y;
    currentArea = outerArea;
    canvas.clipTo(outerClipArea);
    return {newPosition.x, std::clamp(newPosition.y, 0.0f, std::max(contentHeight - height, 0.0f))};
}

bool DeveloperWindow::covers(const Vector2& point) {
    const Canvas& canvas = Canvas::getInstance();
    const Vector2 pointFromTop(point.x, canvas.screenArea.height - point.y);
    return std::ranges::any_of(canvas.coveredAreas,
                               [&](const Rect& area) { return contains(area, pointFromTop); });
}

}  // namespace engine
