#include "client/world/ClickToMove.h"

#include "client/actor/ModelPlayer.h"
#include "client/camera/CameraControl.h"
#include "client/camera/CameraViewHandle2.h"
#include "client/core/ContainerUtil.h"
#include "client/core/GlobalVar.h"
#include "client/data/AnConst.h"
#include "client/data/AnKind.h"
#include "client/data/UsData.h"
#include "client/scene/GameWorld.h"
#include "client/scene/MapUtil.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/MainWinDefine.h"
#include "client/world/Joystick.h"
#include "engine/animation/Animator.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/navigation/WalkableMesh.h"
#include "engine/navigation/WalkingAgent.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scenes.h"

#include <fmt/format.h>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include <cmath>
#include <string>

namespace client {

using engine::Animator;
using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;

namespace {

std::string textOf(const Vector3& point) {
    return fmt::format("({:.2f}, {:.2f}, {:.2f})", point.x, point.y, point.z);
}

}  // namespace

void ClickToMove::onStarted() {
    instance = this;
    m_Agent = object().getOrAdd<engine::WalkingAgent>();
    m_Agent->facesWalkingDirection = false;
    const Vector3& place = transform().localPosition();
    currentPoint = {place.x, place.z};
    if (const auto follower = ContainerUtil::getConainer("camRoot2")) {
        camera = follower->transform();
        cameraPos = camera->localPosition();
    }
}

void ClickToMove::onDestroyed() {
    if (instance == this) instance = nullptr;
    if (camera) camera->localPosition(cameraPos);
}

void ClickToMove::onClick(SceneObject& /*clicked*/) {
    engine::log::plain("-------onClick----------");
    const auto mainCamera = engine::Camera::main();
    if (!mainCamera) return;
    const auto hit = engine::castRay(mainCamera->rayThrough(engine::Input::getInstance().pointer()));
    if (!hit) return;
    moveTo(hit->point);
    engine::log::plain("destination {} {}", hit->object->name(), textOf(hit->point));
}

void ClickToMove::moveTo(const Vector3& target) {
    if (!m_Agent) return;
    m_Agent->destination(target);
    m_Agent->isStopped = false;
    isMove = true;
    act(AnConst::WALK, 0);
}

void ClickToMove::onUpdate() {
    if (isMove && m_Agent) {
        const auto& corners = m_Agent->corners();
        const Vector3 way = corners[corners.size() > 1 ? 1 : 0] - transform().position();
        if (way != Vector3()) turnTo({way.x, way.z});
        if (glm::distance(transform().position(), m_Agent->destination()) < 0.3f) {
            isMove = false;
            engine::log::plain("isMove = false");
            act(AnConst::STAND, 0);
        }
    }
    joyRun(Joystick::position.x, Joystick::position.y);

    constexpr float upperBodyHeight = 1.2f;
    const Vector3& place = transform().localPosition();
    if (camera) camera->localPosition({place.x, upperBodyHeight, place.z});
    if (const auto rig = ContainerUtil::getConainer("camRoot")) rig->transform().localPosition({});
    if (const auto control = CameraControl::Instance()) control->enabled(false);
}

void ClickToMove::joyRun(float tx, float ty) {
    if (tx == 0 && ty == 0) {
        if (!isMove) act(AnConst::STAND, -90);
        const Vector3& place = transform().localPosition();
        currentPoint = {place.x, place.z};
        return;
    }
    isMove = false;
    if (m_Agent) m_Agent->isStopped = true;
    constexpr float speed = 1.5f;
    const Vector2 way = glm::normalize(Vector2(tx, ty));
    const Vector2 next = currentPoint + way * (speed * engine::Clock::getInstance().frameTime());
    turnTo(way);
    const auto path = engine::WalkableMesh::findPath(transform().position(), {next.x, 0, next.y});
    engine::log::plain("path.status {} len {}", path.isComplete ? "complete" : "none", path.corners.size());
    if (path.isComplete) setPosPoint(next.x, next.y);
}

void ClickToMove::setPosPoint(float px, float pz) {
    act(AnConst::WALK, 0);
    currentPoint = {px, pz};
    constexpr float above = 5, longest = 1000;
    const auto hit =
        engine::castRay({transform().position() + engine::axis::up * above, -engine::axis::up}, longest);
    if (!hit) return;
    transform().localPosition(MapUtil::GetGround({px, hit->point.y, pz}, 0.03f, 25));
    engine::log::plain("transform.localPosition {} {}", textOf(transform().localPosition()),
                       hit->object->name());
}

/// Plays an animation of the model, and turns the model by `turn` degrees, because its animations face
/// different directions. Does nothing while the model is still loading.
void ClickToMove::act(int action, float turn) {
    if (!animator) animator = object().collect<Animator>(engine::Take::liveAndHidden)[0];
    if (!animator) return;
    object().child(0)->transform().localEuler({0, turn, 0});
    animator->integer("action", action);
}

/// Turns the character in the direction `way`, by whole degrees.
void ClickToMove::turnTo(const Vector2& way) {
    transform().euler({0, 90 - std::trunc(glm::degrees(std::atan2(way.y, way.x))), 0});
}

namespace {

void addTestCharacter() {
    if (const auto other = engine::Scenes::getInstance().find("ModelPlayer")) other->name("ModelPlayer0");
    constexpr Vector3 place(-1.4f, 0.14f, 8.8f);
    const auto data = engine::make<UsData>();
    data->objId = 1025;
    data->kind = AnKind::PLAYER;
    data->IsUI = true;
    data->hp = 1;
    data->dir(0);
    data->isShowName(false);
    data->canBeClick(false);
    data->px = place.x, data->py = place.y, data->pz = place.z;
    const auto walker = engine::make<ModelPlayer>(ContainerUtil::getConainer("Thing"));
    walker->init(data, {0, -90, 0}, 1);
    walker->setPosition(place.x, place.y, place.z);
    walker->root()->name("ModelPlayer");
    walker->root()->add<ClickToMove>();
}

void addJoystick() {
    auto screen = ContainerUtil::getConainer("UI Root (3D)");
    if (!screen) screen = ContainerUtil::getConainer("UI Root");
    if (!screen) return;
    SceneObject& joystick =
        UICreate::createHolon(screen, static_cast<float>(-MainWinDefine::V_width / 2 + 200),
                              static_cast<float>(-MainWinDefine::V_height / 2 + 200));
    joystick.name("joy");
    joystick.add<Joystick>();
}

}  // namespace

void setUpTestWalk() {
    if (const auto windows = ContainerUtil::getConainer("3duiContainer")) windows->shown(false);
    if (const auto rig = ContainerUtil::getConainer("camRoot")) rig->transform().localPosition({});
    if (const auto control = CameraControl::Instance()) control->enabled(false);
    if (const auto model = engine::Scenes::getInstance().find("model"))
        if (const auto closed = model->find("cl")) closed->shown(true);
    GlobalVar::gameWorld = nullptr;
    engine::Input::getInstance().isMultiTouch = true;

    // Scripts may call this function again and again, but one character and one joystick are enough.
    if (!ClickToMove::instance) addTestCharacter();
    if (!Joystick::instance) addJoystick();
    if (const auto mainCamera = CameraControl::mainCamera()) {
        mainCamera->object().getOrAdd<CameraViewHandle2>();
        mainCamera->layers = engine::layer::mask(engine::layer::uiModel, engine::layer::standard);
    }
}

}  // namespace client
