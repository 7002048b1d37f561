#include "engine/ui/EventCamera.h"

#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/scene/Frame.h"
#include "engine/ui/DeveloperWindow.h"
#include "engine/ui/EventListener.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

#include <algorithm>
#include <limits>
#include <tuple>
#include <vector>

namespace engine {
namespace {

std::vector<Handle<EventCamera>>& cameras() {
    static auto& instance = *new std::vector<Handle<EventCamera>>;
    return instance;
}

/// What covers what, the higher the nearer to the player.
using Height = std::tuple<int, int, std::int64_t, int, std::size_t, bool>;

constexpr std::int64_t behindAllWidgets = std::numeric_limits<std::int64_t>::min();

Height heightOf(const Widget& widget, bool isJustBehind) {
    const Panel& panel = *widget.panel();
    const Handle<DrawCall> call = widget.drawCall();
    return {panel.sortingOrder,     panel.depth(),         widget.depth(),
            call ? call->queue : 0, widget.placeInPanel(), !isJustBehind};
}

bool isShown(const Widget& widget) {
    return widget.isLive() && widget.panel() && widget.finalAlpha() > 0;
}

/// None when it takes no press at this point of the world.
std::optional<Height> heightOf(const SceneObject& object, const Vector3& point) {
    const Handle<Panel> panel = object.getHereOrAbove<Panel>();
    if (!panel || !panel->isLive() || panel->finalAlpha() <= 0 || !panel->shows(point)) return {};
    if (const Handle<Widget> own = object.get<Widget>())
        return isShown(*own) ? std::optional(heightOf(*own, false)) : std::nullopt;

    std::optional<Height> lowest;
    for (const Widget& widget : object.collect<Widget>())
        if (widget.panel())
            lowest = std::min(lowest.value_or(heightOf(widget, true)), heightOf(widget, true));
    return lowest ? lowest : Height{panel->sortingOrder, panel->depth(), behindAllWidgets, 0, 0, false};
}

/// One finger, or the mouse, and what it has pressed.
struct Hand {
    int finger;
    Handle<SceneObject> object;
};
constexpr int mouse = -1;

std::vector<Hand>& hands() {
    static auto& instance = *new std::vector<Hand>;
    return instance;
}

template <class Handler>
void tell(const Handle<SceneObject>& object, Handler EventListener::*handler, bool state) {
    if (!object || !object->isLive()) return;
    const Handle<EventListener> listener = object->get<EventListener>();
    const Handle<Collider> collider = object->get<Collider>();
    if (!listener || !listener->isLive() || (collider && !collider->isLive())) return;
    // Its copy lives on when the handler puts another one in its place.
    guarded("press or focus", [&, call = (*listener).*handler] { call(*object, state); });
}

void touchDown(int finger, const Vector2& point) {
    Handle<SceneObject> object;
    if (!DeveloperWindow::covers(point)) {
        std::vector<Handle<EventCamera>> order;
        for (const Handle<EventCamera>& eye : cameras())
            if (eye && eye->camera() && eye->camera()->isLive()) order.push_back(eye);
        std::ranges::stable_sort(order, std::greater(), [](const auto& eye) { return eye->camera()->depth; });
        for (const Handle<EventCamera>& eye : order)
            if ((object = eye->objectAt(point))) break;
    }
    hands().push_back({finger, object});
    focus::give(object);
    tell(object, &EventListener::press, true);
}

void touchUp(int finger) {
    const auto hand = std::ranges::find(hands(), finger, &Hand::finger);
    if (hand == hands().end()) return;
    const Handle<SceneObject> object = hand->object;
    hands().erase(hand);
    tell(object, &EventListener::press, false);
}

void handOutEvents() {
    const Input& input = Input::getInstance();
    for (const Touch& touch : input.touches()) {
        if (touch.phase == TouchPhase::began) touchDown(touch.finger, touch.position);
        if (touch.phase == TouchPhase::ended || touch.phase == TouchPhase::cancelled) touchUp(touch.finger);
    }
    const bool isPressed = std::ranges::find(hands(), mouse, &Hand::finger) != hands().end();
    if (isPressed && !input.isPointerDown()) touchUp(mouse);
    if (!isPressed && input.isPointerDown() && input.touches().empty()) touchDown(mouse, input.pointer());
}

Handle<SceneObject>& focused() {
    static auto& instance = *new Handle<SceneObject>;
    return instance;
}

}  // namespace

Handle<Camera> EventCamera::camera() const {
    return object().get<Camera>();
}

Handle<SceneObject> EventCamera::objectAt(const Vector2& point) const {
    const Handle<Camera> eye = camera();
    if (!eye) return nullptr;
    Handle<SceneObject> topmost;
    std::optional<Height> highest;
    for (const RayHit& hit : castRayThrough(eye->rayThrough(point), eye->farPlane - eye->nearPlane,
                                            static_cast<std::uint32_t>(eye->layers))) {
        const auto height = heightOf(*hit.object, hit.point);
        if (!height || (highest && *height <= *highest)) continue;
        highest = height;
        topmost = hit.object;
    }
    return topmost;
}

void EventCamera::onEnabled() {
    static const bool isInFrame = [] {
        Frame::getInstance().at(Moment::arrivals, &handOutEvents);
        return true;
    }();
    (void)isInFrame;
    cameras().emplace_back(this);
}

void EventCamera::onDisabled() {
    std::erase(cameras(), Handle<EventCamera>(this));
}

const Handle<SceneObject>& focus::object() {
    return focused();
}

void focus::give(const Handle<SceneObject>& object) {
    const Handle<SceneObject> before = focused();
    if (object == before) return;
    focused() = object;
    tell(before, &EventListener::focus, false);
    // The loser may have given it to somebody else.
    if (focused() == object) tell(object, &EventListener::focus, true);
}

}  // namespace engine
