#include "engine/ui/EventCamera.h"

#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/scene/Frame.h"
#include "engine/ui/DeveloperWindow.h"
#include "engine/ui/EventListener.h"
#include "engine/ui/Panel.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Widget.h"
#include "engine/ui/WidgetContainer.h"

#include <glm/geometric.hpp>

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

/// Of two objects, the one with the greater value is in front.
using StackingOrder = std::tuple<int, int, int, std::int64_t, int, std::size_t, bool>;

constexpr std::int64_t behindAllWidgets = std::numeric_limits<std::int64_t>::min();

/// The stacking order of the widget or, with `isJustBehind`, that of an object right behind it.
StackingOrder stackingOrderOf(const Widget& widget, bool isJustBehind) {
    const Panel& panel = *widget.panel();
    const Handle<DrawCall> call = widget.drawCall();
    return {panel.sortingOrder,     panel.depth(),         panel.queue(), widget.depth(),
            call ? call->queue : 0, widget.indexInPanel(), !isJustBehind};
}

bool isShown(const Widget& widget) {
    return widget.isLive() && widget.panel() && widget.finalAlpha() > 0;
}

/// How far in front the object is. Empty if it can't be pressed at this point of the world.
std::optional<StackingOrder> stackingOrderOf(const SceneObject& object, const Vector3& point) {
    const Handle<Panel> panel = object.getFromSelfOrParents<Panel>();
    if (!panel || !panel->isLive() || panel->finalAlpha() <= 0 || !panel->shows(point)) return {};
    if (const Handle<Widget> own = object.get<Widget>())
        return isShown(*own) ? std::optional(stackingOrderOf(*own, false)) : std::nullopt;

    std::optional<StackingOrder> lowest;
    for (const Widget& widget : object.collect<Widget>())
        if (widget.panel())
            lowest = std::min(lowest.value_or(stackingOrderOf(widget, true)), stackingOrderOf(widget, true));
    return lowest ? lowest
                  : StackingOrder{
                        panel->sortingOrder, panel->depth(), panel->queue(), behindAllWidgets, 0, 0, false};
}

/// An object that is pressed or has the focus.
struct Held {
    Handle<SceneObject> object;
    /// The listener that was notified when the press or focus began. It is also notified of the end, even if
    /// its object is hidden by then.
    Handle<EventListener> targetListener;
    bool hasBegun = false;  ///< notifyPressOrFocusBegin() was called
};

/// A touch that hasn't ended: a finger on the screen, or the mouse with its button down.
struct Hand {
    int finger;
    Held held;
    Handle<EventCamera> eventCamera;         ///< the event camera that found the touched object
    Handle<WidgetContainer> touchedControl;  ///< the control that reacts to this touch
    Vector2 start;                           ///< where the touch began, in pixels of the screen
    bool isDragging = false;
    Handle<EventListener> dragListener{};  ///< the listener that gets dragStart and dragEnd
};
constexpr int mouse = -1;
constexpr float minDragDistance = 10;

int currentFinger = mouse;

std::vector<Hand>& hands() {
    static auto& instance = *new std::vector<Hand>;
    return instance;
}

Held& focused() {
    static auto& instance = *new Held;
    return instance;
}

/// The listener on the object. Null while the listener or the object's collider is disabled.
Handle<EventListener> activeListener(const Handle<SceneObject>& object) {
    if (!object) return nullptr;
    const Handle<EventListener> listener = object->get<EventListener>();
    const Handle<Collider> collider = object->get<Collider>();
    return listener && listener->isLive() && (!collider || collider->isLive()) ? listener : nullptr;
}

template <class Handler>
void tell(const Handle<EventListener>& targetListener, Handler EventListener::*handler, bool state) {
    if (!targetListener) return;
    // Calls a copy, because the listener's handler may be replaced while it runs.
    guarded("press or focus", [&object = targetListener->object(), state, call = (*targetListener).*handler] {
        call(object, state);
    });
}

template <class Handler>
void tell(const Handle<EventListener>& targetListener, Handler EventListener::*handler) {
    if (targetListener)
        guarded("click or drag",
                [&object = targetListener->object(), call = (*targetListener).*handler] { call(object); });
}

/// The hook may destroy the object.
template <class Handler, class... State>
void invokeHook(const Handle<SceneObject>& object, Handler EventListener::Hooks::*hook, State... state) {
    if (object) guarded("press", [&, call = EventListener::hooks().*hook] { call(*object, state...); });
}

template <class Handler>
void notifyPressOrFocusBegin(Held& held, Handler EventListener::*handler) {
    held.hasBegun = true;
    const Handle<EventListener> targetListener = held.targetListener = activeListener(held.object);
    tell(targetListener, handler, true);
}

template <class Handler>
void notifyPressOrFocusEnd(const Held& held, Handler EventListener::*handler) {
    if (held.hasBegun)
        tell(held.targetListener ? held.targetListener : activeListener(held.object), handler, false);
}

/// Projects a point of the screen onto the plane of an object. Returns it in the object's own space.
Vector2 projectOntoPlaneOf(const SceneObject& object, const Camera& camera, const Vector2& point) {
    const Ray ray = camera.rayThrough(point);
    const Vector3 start = object.transform().pointToLocal(ray.origin);
    const Vector3 way = object.transform().vectorToLocal(ray.direction);
    return Vector2(way.z != 0 ? start - way * (start.z / way.z) : start);
}

/// The control on the touched object that reacts to touches, or else the ScrollView around the object.
Handle<WidgetContainer> findTouchedControl(const SceneObject& object) {
    for (WidgetContainer& part : object.getAll<WidgetContainer>())
        if (part.isLive() && part.capturesTouch()) return part;
    for (Handle<SceneObject> around = object.parent(); around; around = around->parent())
        if (const Handle<ScrollView> list = around->get<ScrollView>(); list && list->isLive()) return list;
    return nullptr;
}

using TouchHandler = void (WidgetContainer::*)(const Vector2& place);

/// The handles are copies, because the called function may change hands(), the list of touches.
void callTouchHandler(Handle<WidgetContainer> touchedControl, Handle<EventCamera> viewCamera,
                      const Vector2& point, TouchHandler what) {
    if (!touchedControl || !viewCamera || !viewCamera->camera()) return;
    guarded("touch", [&] {
        ((*touchedControl).*what)(projectOntoPlaneOf(touchedControl->object(), *viewCamera->camera(), point));
    });
}

void touchDown(int finger, const Vector2& point) {
    currentFinger = finger;
    Handle<SceneObject> object;
    Handle<EventCamera> hitCamera;
    if (!DeveloperWindow::covers(point)) {
        std::vector<Handle<EventCamera>> order;
        for (const Handle<EventCamera>& viewCamera : cameras())
            if (viewCamera && viewCamera->camera() && viewCamera->camera()->isLive())
                order.push_back(viewCamera);
        std::ranges::stable_sort(order, std::greater(),
                                 [](const auto& viewCamera) { return viewCamera->camera()->depth; });
        for (const Handle<EventCamera>& viewCamera : order) {
            hitCamera = viewCamera;
            if ((object = viewCamera->objectAt(point))) break;
        }
    }
    focus::give(object);
    const Handle<WidgetContainer> touchedControl = object ? findTouchedControl(*object) : nullptr;
    hands().push_back({finger, {object, nullptr}, hitCamera, touchedControl, point});
    invokeHook(object, &EventListener::Hooks::press, true);
    const auto hand = std::ranges::find(hands(), finger, &Hand::finger);
    if (hand == hands().end()) return;
    notifyPressOrFocusBegin(hand->held, &EventListener::press);
    callTouchHandler(touchedControl, hitCamera, point, &WidgetContainer::onFingerDown);
}

void startDrag(int finger) {
    const auto hand = std::ranges::find(hands(), finger, &Hand::finger);
    if (hand == hands().end()) return;
    hand->isDragging = true;
    const Handle<SceneObject> object = hand->held.object;
    const Handle<EventListener> targetListener = hand->dragListener = activeListener(object);
    currentFinger = finger;
    if (hand->touchedControl) hand->touchedControl->onDragStart();
    invokeHook(object, &EventListener::Hooks::dragStart);
    tell(targetListener, &EventListener::dragStart);
}

/// Sends the new position of each touch to the touched control, and begins a drag if the touch has moved far
/// enough.
void hold() {
    const Input& input = Input::getInstance();
    for (const Hand& hand : std::vector(hands())) {
        const auto touch = std::ranges::find(input.touches(), hand.finger, &Touch::finger);
        const Vector2 point = touch == input.touches().end() ? input.pointer() : touch->position;
        if (!hand.isDragging && glm::distance(hand.start, point) > minDragDistance) startDrag(hand.finger);
        callTouchHandler(hand.touchedControl, hand.eventCamera, point, &WidgetContainer::onFingerHeld);
    }
}

void touchUp(int finger, bool wasCancelled = false) {
    const auto hand = std::ranges::find(hands(), finger, &Hand::finger);
    if (hand == hands().end()) return;
    const Hand endedTouch = *hand;
    const Handle<SceneObject>& object = endedTouch.held.object;
    hands().erase(hand);
    currentFinger = finger;
    if (endedTouch.touchedControl) guarded("touch", [&] { endedTouch.touchedControl->onFingerUp(); });
    tell(endedTouch.dragListener, &EventListener::dragEnd);
    invokeHook(object, &EventListener::Hooks::press, false);
    notifyPressOrFocusEnd(endedTouch.held, &EventListener::press);
    if (endedTouch.isDragging || wasCancelled) return;
    if (object)
        for (WidgetContainer& part : object->getAll<WidgetContainer>())
            if (part.isLive()) guarded("click", [&part] { part.onClick(); });
    invokeHook(object, &EventListener::Hooks::click);
    tell(activeListener(object), &EventListener::click);
}

void dispatchTouchEvents() {
    const Input& input = Input::getInstance();
    hold();
    for (const Touch& touch : input.touches()) {
        if (touch.phase == TouchPhase::began) touchDown(touch.finger, touch.position);
        if (touch.phase == TouchPhase::ended || touch.phase == TouchPhase::cancelled)
            touchUp(touch.finger, touch.phase == TouchPhase::cancelled);
    }
    const bool wasMouseDown = std::ranges::find(hands(), mouse, &Hand::finger) != hands().end();
    if (wasMouseDown && !input.isPointerDown()) touchUp(mouse);
    if (!wasMouseDown && input.isPointerDown() && input.touches().empty()) touchDown(mouse, input.pointer());
}

}  // namespace

Handle<Camera> EventCamera::camera() const {
    return object().get<Camera>();
}

Handle<SceneObject> EventCamera::objectAt(const Vector2& point) const {
    const Handle<Camera> viewCamera = camera();
    if (!viewCamera) return nullptr;
    Handle<SceneObject> topmost;
    std::optional<StackingOrder> highest;
    for (const RayHit& hit :
         findAllRayHits(viewCamera->rayThrough(point), viewCamera->farPlane - viewCamera->nearPlane,
                        static_cast<std::uint32_t>(viewCamera->layers))) {
        const auto height = stackingOrderOf(*hit.object, hit.point);
        if (!height || (highest && *height <= *highest)) continue;
        highest = height;
        topmost = hit.object;
    }
    return topmost;
}

void EventCamera::onEnabled() {
    static const bool isRegistered = [] {
        Frame::getInstance().at(FrameMoment::arrivals, &dispatchTouchEvents);
        return true;
    }();
    (void)isRegistered;
    cameras().emplace_back(this);
}

void EventCamera::onDisabled() {
    std::erase(cameras(), Handle<EventCamera>(this));
}

EventListener::Hooks& EventListener::hooks() {
    static auto& instance = *new Hooks;
    return instance;
}

int EventListener::touch() {
    return currentFinger;
}

const Handle<SceneObject>& focus::object() {
    return focused().object;
}

void focus::give(Handle<SceneObject> object) {
    if (object == focused().object) return;
    // A handler may pass the focus on. This limit stops two handlers that pass it to each other for ever.
    constexpr int maxFocusChanges = 50;
    static int depth = 0, moves = 0;
    if (depth == 0) moves = 0;
    if (moves == maxFocusChanges) return;
    if (++moves == maxFocusChanges) log::warn("focus: its handlers give it to and fro, so it stays here");
    ++depth;
    notifyPressOrFocusEnd(std::exchange(focused(), {object, nullptr}), &EventListener::focus);
    // The handler of the object that lost the focus may have given the focus to another object.
    if (focused().object == object) notifyPressOrFocusBegin(focused(), &EventListener::focus);
    --depth;
}

}  // namespace engine
