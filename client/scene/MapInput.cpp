#include "client/scene/MapInput.h"

#include "client/actor/AnimalPlayer.h"
#include "client/actor/ConstructionPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/camera/CameraControl.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/data/ThingData.h"
#include "client/scene/BezierUtils.h"
#include "client/scene/GameWorld.h"
#include "client/scene/MapUtil.h"
#include "client/scene/Scene3DManager.h"
#include "client/ui/controls/PoolConnect.h"
#include "client/ui/controls/UIComponent.h"
#include "client/world/CalDistanceMananger.h"
#include "engine/app/Clock.h"
#include "engine/core/Number.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "engine/ui/EventListener.h"

#include <string>
#include <string_view>

namespace client {

using engine::Vector2;
using engine::Vector3;

namespace {

constexpr float maxClickRayLength = 100;

Vector2 pointerPosition() {
    return engine::Input::getInstance().pointer();
}

}  // namespace

MapInput& MapInput::getInstance() {
    static MapInput& instance = *new MapInput;
    return instance;
}

void MapInput::init() {
    const auto map = ContainerUtil::getConainer("mapClick");
    if (!map) return;
    auto& clickArea = map->getOrAdd<engine::BoxCollider>();
    clickArea.isTrigger = true;
    clickArea.centre(Vector3(0));
    GlobalVar::mapClickCollider = clickArea;
    fitClickAreaToScreen({});
    MsgUtil::addEventListener(EventNames::SCREEN_RESIZE, {this, &MapInput::fitClickAreaToScreen});
    engine::EventListener& listener = engine::EventListener::of(*map);
    listener.click = {this, &MapInput::onClick};
    listener.dragStart = {this, &MapInput::onDragStart};
    listener.dragEnd = {this, &MapInput::onDragEnd};
}

/// Called again when the screen changes its size, for example when a phone is unfolded.
void MapInput::fitClickAreaToScreen(const engine::Value& /*argument*/) {
    const engine::Screen& screen = engine::Screen::getInstance();
    if (const auto& clickArea = GlobalVar::mapClickCollider)
        clickArea->size({screen.width(), screen.height(), 0});
}

void MapInput::dispose() {
    bStartDrag = false;
    removeCamMoveTween();
}

// Clicks on the map

void MapInput::onClick(engine::SceneObject& /*object*/) {
    const auto rig = CameraControl::Instance();
    if (!rig || !rig->camState() || GlobalVar::isActing || !GameWorld::main_camera) return;
    if (checkDis) {
        if (const auto ground = MapUtil::GetGroundByScreenPoint(pointerPosition(), 10000))
            CalDistanceMananger::getInstance().setPos(*ground);
        return;
    }
    const double now = engine::Clock::getInstance().gameSeconds();
    if (lastClickTime >= 0 && now - lastClickTime < 0.2) return;
    lastClickTime = now;

    const auto hit =
        engine::castRay(GameWorld::main_camera->rayThrough(pointerPosition()), maxClickRayLength);
    if (!hit || !hit->object) return;
    if (hit->object->name() == "scene") {
        if (const auto scene = Scene3DManager::instance().curShowScene()) scene->OnScene3DClick();
        return;
    }
    if (const auto pool = hit->object->get<PoolConnect>(); pool && pool->isPool)
        if (const auto control = std::dynamic_pointer_cast<UIComponent>(pool->poolTarget))
            return control->callUIItemClick();
    handleClickOnThing();
}

/// Handles a click on an actor or a building. The name of its scene object begins with its id. Buildings have
/// signs above them, whose names also have the type of the sign, like "123_erectSpr".
void MapInput::handleClickOnThing() const {
    const auto hit = engine::castRay(GameWorld::main_camera->rayThrough(pointerPosition()), maxClickRayLength,
                                     engine::layer::mask(engine::layer::actor));
    if (!hit || !hit->object) return;
    const std::string name = hit->object->name();
    const std::string_view id = std::string_view(name).substr(0, name.find('_'));
    const std::string_view signType =
        id.size() < name.size() ? std::string_view(name).substr(id.size() + 1) : "";
    const auto thingId = engine::tryReadNumber<std::int64_t>(id);
    const auto thing = thingId ? ThingUtil::instance().getThingById(*thingId) : nullptr;
    if (!thing) return;
    const bool isSignAboveBuilding = signType == "erectSpr" || signType == "eventSpr";
    if (const auto building = std::dynamic_pointer_cast<ConstructionPlayer>(thing))
        building->showClickInfo(std::string(isSignAboveBuilding ? signType : id));
    else if (const auto actor = std::dynamic_pointer_cast<AnimalPlayer>(thing);
             actor && !isSignAboveBuilding && actor->data()->isFightData)
        actor->onFightModelClick();
}

// Drags on the map

void MapInput::onDragStart(engine::SceneObject& /*object*/) {
    if (GlobalVar::isActing || bStartDrag) return;
    bStartDrag = true;
    lastPointerPosition = pointerPosition();
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    timers.removeCallback({this, &MapInput::onCameraTweenUpdate});
    timers.add("moveCamera", 0.001f, {this, &MapInput::onUpdateCameraPos});
}

void MapInput::onUpdateCameraPos(float /*elapsed*/) {
    const auto rig = CameraControl::Instance();
    if (GlobalVar::isActing || !rig) return removeCamMoveTween();
    const Vector2 movement = lastPointerPosition - pointerPosition();
    lastPointerPosition = pointerPosition();
    samples.push_back({movement, engine::realSeconds()});
    while (engine::realSeconds() - samples.front().time > 1) samples.pop_front();
    rig->SetRotation(movement.x, movement.y);
    rig->cameraMoveHorizontal(movement.x, movement.y);  // last, because its listeners may stop the drag
}

void MapInput::onDragEnd(engine::SceneObject& /*object*/) {
    if (!bStartDrag) return;
    bStartDrag = false;
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    timers.removeCallback({this, &MapInput::onUpdateCameraPos});
    if (samples.empty()) return;
    Vector2 averageMovement(0);
    for (const DragSample& sample : samples) averageMovement += sample.movement;
    averageMovement /= static_cast<float>(samples.size());
    samples.clear();
    if (averageMovement == Vector2(0)) return;
    firstGlideStep = {averageMovement.x, 0, averageMovement.y};
    _camTweenStartTime = engine::realSeconds();
    timers.add("CameraTweenUpdate", 0.001f, {this, &MapInput::onCameraTweenUpdate});
}

void MapInput::onCameraTweenUpdate(float /*elapsed*/) {
    const auto elapsedSeconds = static_cast<float>(engine::realSeconds() - _camTweenStartTime);
    const auto rig = CameraControl::Instance();
    if (!(elapsedSeconds < 1) || !rig) return removeCamMoveTween();
    const Vector3 step = BezierUtils::CalculateCubicBezierPoint(elapsedSeconds, firstGlideStep,
                                                                firstGlideStep * 0.3f, Vector3(0));
    rig->cameraMoveHorizontal(step.x, step.z);
}

void MapInput::removeCamMoveTween() {
    samples.clear();  // so that the camera doesn't glide on after the drag
    FrameTimerManager& timers = FrameTimerManager::getInstance();
    timers.removeCallback({this, &MapInput::onUpdateCameraPos});
    timers.removeCallback({this, &MapInput::onCameraTweenUpdate});
}

}  // namespace client
