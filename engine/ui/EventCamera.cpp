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

std::vector<Handle<EventCamera>>& eventCameras() {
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
    return {panel.sortingOrder,     panel.depth(),         panel.renderQueue(), widget.depth(),
            call ? call->queue : 0, widget.indexInPanel(), !isJustBehind};
}

bool isShown(const Widget& widget) {
    return widget.isLive() && widget.panel() && widget.finalAlpha() > 0;
}

/// How far in front the object is. Empty if it can't be pressed at this point of the world.
std::optional<StackingOrder> stackingOrderOf(const SceneObject& object, const Vector3& point) {
    const Handle<Panel> panel = object.getFromSelfOrParents<Panel>();
    if (!panel || !panel->isLive() || panel->finalAlpha() <= 0 || !panel->shows(point)) return {};
    if (const Handle<Widget> ownWidget = object.get<Widget>())
        return isShown(*ownWidget) ? std::optional(stackingOrderOf(*ownWidget, false)) : std::nullopt;

    std::optional<StackingOrder> lowest;
    for (const Widget& widget : object.collect<Widget>())
        if (widget.panel())
            lowest = std::min(lowest.value_or(stackingOrderOf(widget, true)), stackingOrderOf(widget, true));
    return lowest ? lowest : StackingOrder{panel->sortingOrder,
                                           panel->depth(),
                                           panel->renderQueue(),
                                           behindAllWidgets,
                                           0,
                                           0,
                                           false};
}

/// An object that is pressed or has the focus.
struct EventTarget {
    Handle<SceneObject> object;
    /// The listener that was notified when the press or focus began. It is also notified of the end, even if
    /// its object is hidden by then.
    Handle<EventListener> targetListener;
    bool hasBegun = false;  ///< notifyPressOrFocusBegin() was called
};

/// A touch that hasn't ended: a finger on the screen, or the mouse with its button down.
struct ActiveTouch {
    int finger;
    EventTarget target;
    Handle<EventCamera> eventCamera;         ///< the event camera that found the touched object
    Handle<WidgetContainer> touchedControl;  ///< the control that reacts to this touch
    Vector2 start;                           ///< where the touch began, in pixels of the screen
    bool isDragging = false;
    Handle<EventListener> dragListener{};  ///< the listener that gets dragStart and dragEnd
};
constexpr int mouseFinger = -1;
constexpr float minDragDistance = 10;

int currentFinger = mouseFinger;

std::vector<ActiveTouch>& activeTouches() {
    static auto& instance = *new std::vector<ActiveTouch>;
    return instance;
}

EventTarget& focusTarget() {
    static auto& instance = *new EventTarget;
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
void callHandler(const Handle<EventListener>& targetListener, Handler EventListener::*handler,
                 bool hasBegun) {
    if (!targetListener) return;
    // Calls a copy, because the listener's handler may be replaced while it runs.
    runGuarded("press or focus", [&object = targetListener->object(), hasBegun,
                                  call = (*targetListener).*handler] { call(object, hasBegun); });
}

template <class Handler>
void callHandler(const Handle<EventListener>& targetListener, Handler EventListener::*handler) {
    if (targetListener)
        runGuarded("click or drag",
                   [&object = targetListener->object(), call = (*targetListener).*handler] { call(object); });
}

/// The hook may destroy the object.
template <class Handler, class... State>
void invokeHook(const Handle<SceneObject>& object, Handler EventListener::Hooks::*hook, State... state) {
    if (object) runGuarded("press", [&, call = EventListener::hooks().*hook] { call(*object, state...); });
}

template <class Handler>
void notifyPressOrFocusBegin(EventTarget& target, Handler EventListener::*handler) {
    target.hasBegun = true;
    const Handle<EventListener> targetListener = target.targetListener = activeListener(target.object);
    callHandler(targetListener, handler, true);
}

template <class Handler>
void notifyPressOrFocusEnd(const EventTarget& target, Handler EventListener::*handler) {
    if (target.hasBegun)
        callHandler(target.targetListener ? target.targetListener : activeListener(target.object), handler,
                    false);
}

/// Projects a point of the screen onto the plane of an object. Returns it in the object's own space.
Vector2 projectOntoPlaneOf(const SceneObject& object, const Camera& camera, const Vector2& point) {
    const Ray ray = camera.rayThrough(point);
    const Vector3 start = object.transform().pointToLocal(ray.origin);
    const Vector3 direction = object.transform().vectorToLocal(ray.direction);
    return Vector2(direction.z != 0 ? start - direction * (start.z / direction.z) : start);
}

/// The control on the touched object that reacts to touches, or else the ScrollView around the object.
Handle<WidgetContainer> findTouchedControl(const SceneObject& object) {
    for (WidgetContainer& control : object.getAll<WidgetContainer>())
        if (control.isLive() && control.capturesTouch()) return control;
    for (Handle<SceneObject> ancestor = object.parent(); ancestor; ancestor = ancestor->parent())
        if (const Handle<ScrollView> scrollView = ancestor->get<ScrollView>();
            scrollView && scrollView->isLive())
            return scrollView;
    return nullptr;
}

using TouchHandler = void (WidgetContainer::*)(const Vector2& touchPosition);

/// The handles are copies, because the called function may change activeTouches(), the list of touches.
void callTouchHandler(Handle<WidgetContainer> touchedControl, Handle<EventCamera> eventCamera,
                      const Vector2& point, TouchHandler handler) {
    if (!touchedControl || !eventCamera || !eventCamera->camera()) return;
    runGuarded("touch", [&] {
        ((*touchedControl).*
         handler)(projectOntoPlaneOf(touchedControl->object(), *eventCamera->camera(), point));
    });
}

void touchDown(int finger, const Vector2& point) {
    currentFinger = finger;
    Handle<SceneObject> object;
    Handle<EventCamera> hitCamera;
    if (!DeveloperWindow::covers(point)) {
        std::vector<Handle<EventCamera>> sortedCameras;
        for (const Handle<EventCamera>& eventCamera : eventCameras())
            if (eventCamera && eventCamera->camera() && eventCamera->camera()->isLive())
                sortedCameras.push_back(eventCamera);
        std::ranges::stable_sort(sortedCameras, std::greater(),
                                 [](const auto& eventCamera) { return eventCamera->camera()->depth; });
        for (const Handle<EventCamera>& eventCamera : sortedCameras) {
            hitCamera = eventCamera;
            if ((object = eventCamera->objectAt(point))) break;
        }
    }
    focus::give(object);
    const Handle<WidgetContainer> touchedControl = object ? findTouchedControl(*object) : nullptr;
    activeTouches().push_back({finger, {object, nullptr}, hitCamera, touchedControl, point});
    invokeHook(object, &EventListener::Hooks::press, true);
    const auto activeTouch = std::ranges::find(activeTouches(), finger, &ActiveTouch::finger);
    if (activeTouch == activeTouches().end()) return;
    notifyPressOrFocusBegin(activeTouch->target, &EventListener::press);
    callTouchHandler(touchedControl, hitCamera, point, &WidgetContainer::onFingerDown);
}

void startDrag(int finger) {
    const auto activeTouch = std::ranges::find(activeTouches(), finger, &ActiveTouch::finger);
    if (activeTouch == activeTouches().end()) return;
    activeTouch->isDragging = true;
    const Handle<SceneObject> object = activeTouch->target.object;
    const Handle<EventListener> targetListener = activeTouch->dragListener = activeListener(object);
    currentFinger = finger;
    if (activeTouch->touchedControl) activeTouch->touchedControl->onDragStart();
    invokeHook(object, &EventListener::Hooks::dragStart);
    callHandler(targetListener, &EventListener::dragStart);
}

/// Sends the new position of each touch to the touched control, and begins a drag if the touch has moved far
/// enough.
void notifyHeldTouches() {
    const Input& input = Input::getInstance();
    for (const ActiveTouch& activeTouch : std::vector(activeTouches())) {
        const auto touch = std::ranges::find(input.touches(), activeTouch.finger, &Touch::finger);
        const Vector2 point = touch == input.touches().end() ? input.pointer() : touch->position;
        if (!activeTouch.isDragging && glm::distance(activeTouch.start, point) > minDragDistance)
            startDrag(activeTouch.finger);
        callTouchHandler(activeTouch.touchedControl, activeTouch.eventCamera, point,
                         &WidgetContainer::onFingerHeld);
    }
}

void touchUp(int finger, bool wasCancelled = false) {
    const auto activeTouch = std::ranges::find(activeTouches(), finger, &ActiveTouch::finger);
    if (activeTouch == activeTouches().end()) return;
    const ActiveTouch endedTouch = *activeTouch;
    const Handle<SceneObject>& object = endedTouch.target.object;
    activeTouches().erase(activeTouch);
    currentFinger = finger;
    if (endedTouch.touchedControl) runGuarded("touch", [&] { endedTouch.touchedControl->onFingerUp(); });
    callHandler(endedTouch.dragListener, &EventListener::dragEnd);
    invokeHook(object, &EventListener::Hooks::press, false);
    notifyPressOrFocusEnd(endedTouch.target, &EventListener::press);
    if (endedTouch.isDragging || wasCancelled) return;
    if (object)
        for (WidgetContainer& control : object->getAll<WidgetContainer>())
            if (control.isLive()) runGuarded("click", [&control] { control.onClick(); });
    invokeHook(object, &EventListener::Hooks::click);
    callHandler(activeListener(object), &EventListener::click);
}

void dispatchTouchEvents() {
    const Input& input = Input::getInstance();
    notifyHeldTouches();
    for (const Touch& touch : input.touches()) {
        if (touch.phase == TouchPhase::began) touchDown(touch.finger, touch.position);
        if (touch.phase == TouchPhase::ended || touch.phase == TouchPhase::cancelled)
            touchUp(touch.finger, touch.phase == TouchPhase::cancelled);
    }
    const bool wasMouseDown =
        std::ranges::find(activeTouches(), mouseFinger, &ActiveTouch::finger) != activeTouches().end();
    if (wasMouseDown && !input.isPointerDown()) touchUp(mouseFinger);
    if (!wasMouseDown && input.isPointerDown() && input.touches().empty())
        touchDown(mouseFinger, input.pointer());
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
        const auto stackingOrder = stackingOrderOf(*hit.object, hit.point);
        if (!stackingOrder || (highest && *stackingOrder <= *highest)) continue;
        highest = stackingOrder;
        topmost = hit.object;
    }
    return topmost;
}

void EventCamera::onEnabled() {
    static const bool isRegistered = [] {
        Frame::getInstance().addCallback(FrameMoment::externalInput, &dispatchTouchEvents);
        return true;
    }();
    (void)isRegistered;
    eventCameras().emplace_back(this);
}

void EventCamera::onDisabled() {
    std::erase(eventCameras(), Handle<EventCamera>(this));
}

EventListener::Hooks& EventListener::hooks() {
    static auto& instance = *new Hooks;
    return instance;
}

int EventListener::currentTouchId() {
    return currentFinger;
}

const Handle<SceneObject>& focus::object() {
    return focusTarget().object;
}

void focus::give(Handle<SceneObject> object) {
    if (object == focusTarget().object) return;
    // A handler may pass the focus on. This limit stops two handlers that pass it to each other for ever.
    constexpr int maxFocusChanges = 50;
    static int nestingDepth = 0, focusChanges = 0;
    if (nestingDepth == 0) focusChanges = 0;
    if (focusChanges == maxFocusChanges) return;
    if (++focusChanges == maxFocusChanges)
        log::warn("focus: its handlers give it to and fro, so it stays here");
    ++nestingDepth;
    notifyPressOrFocusEnd(std::exchange(focusTarget(), {object, nullptr}), &EventListener::focus);
    // The handler of the object that lost the focus may have given the focus to another object.
    if (focusTarget().object == object) notifyPressOrFocusBegin(focusTarget(), &EventListener::focus);
    --nestingDepth;
}

}  // namespace engine
