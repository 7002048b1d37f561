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
    const Vector3& position = transform().localPosition();
    currentPoint = {position.x, position.z};
    if (const auto cameraRoot = ContainerUtil::getConainer("camRoot2")) {
        camera = cameraRoot->transform();
        cameraPos = camera->localPosition();
    }
}

void ClickToMove::onDestroyed() {
    if (instance == this) instance = nullptr;
    if (camera) camera->localPosition(cameraPos);
}

void ClickToMove::onClick(SceneObject& /*clicked*/) {
    engine::log::info("-------onClick----------");
    const auto mainCamera = engine::Camera::main();
    if (!mainCamera) return;
    const auto hit = engine::castRay(mainCamera->rayThrough(engine::Input::getInstance().pointer()));
    if (!hit) return;
    moveTo(hit->point);
    engine::log::info("destination {} {}", hit->object->name(), textOf(hit->point));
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
        const Vector3 toNextCorner = corners[corners.size() > 1 ? 1 : 0] - transform().position();
        if (toNextCorner != Vector3()) turnTo({toNextCorner.x, toNextCorner.z});
        if (glm::distance(transform().position(), m_Agent->destination()) < 0.3f) {
            isMove = false;
            engine::log::info("isMove = false");
            act(AnConst::STAND, 0);
        }
    }
    joyRun(Joystick::position.x, Joystick::position.y);

    constexpr float upperBodyHeight = 1.2f;
    const Vector3& position = transform().localPosition();
    if (camera) camera->localPosition({position.x, upperBodyHeight, position.z});
    if (const auto rig = ContainerUtil::getConainer("camRoot")) rig->transform().localPosition({});
    if (const auto control = CameraControl::Instance()) control->enabled(false);
}

void ClickToMove::joyRun(float joystickX, float joystickY) {
    if (joystickX == 0 && joystickY == 0) {
        if (!isMove) act(AnConst::STAND, -90);
        const Vector3& position = transform().localPosition();
        currentPoint = {position.x, position.z};
        return;
    }
    isMove = false;
    if (m_Agent) m_Agent->isStopped = true;
    constexpr float speed = 1.5f;
    const Vector2 direction = glm::normalize(Vector2(joystickX, joystickY));
    const Vector2 nextPoint = currentPoint + direction * (speed * engine::Clock::getInstance().frameTime());
    turnTo(direction);
    const auto path = engine::WalkableMesh::findPath(transform().position(), {nextPoint.x, 0, nextPoint.y});
    engine::log::info("path.status {} len {}", path.isComplete ? "complete" : "none", path.corners.size());
    if (path.isComplete) setPosPoint(nextPoint.x, nextPoint.y);
}

void ClickToMove::setPosPoint(float px, float pz) {
    act(AnConst::WALK, 0);
    currentPoint = {px, pz};
    constexpr float rayStartHeight = 5, maxRayLength = 1000;
    const auto hit = engine::castRay(
        {transform().position() + engine::axis::up * rayStartHeight, -engine::axis::up}, maxRayLength);
    if (!hit) return;
    transform().localPosition(MapUtil::GetGround({px, hit->point.y, pz}, 0.03f, 25));
    engine::log::info("transform.localPosition {} {}", textOf(transform().localPosition()),
                      hit->object->name());
}

/// Plays an animation of the model, and turns the model by `turnDegrees`, because its animations face
/// different directions. Does nothing while the model is still loading.
void ClickToMove::act(int action, float turnDegrees) {
    if (!animator) animator = object().collect<Animator>(engine::SearchScope::liveAndHidden)[0];
    if (!animator) return;
    object().child(0)->transform().localEuler({0, turnDegrees, 0});
    animator->integerParameter("action", action);
}

/// Turns the character to face `direction`, by whole degrees.
void ClickToMove::turnTo(const Vector2& direction) {
    transform().euler({0, 90 - std::trunc(glm::degrees(std::atan2(direction.y, direction.x))), 0});
}

namespace {

void addTestCharacter() {
    if (const auto existingModel = engine::Scenes::getInstance().find("ModelPlayer"))
        existingModel->name("ModelPlayer0");
    constexpr Vector3 startPosition(-1.4f, 0.14f, 8.8f);
    const auto data = engine::make<UsData>();
    data->objId = 1025;
    data->kind = AnKind::PLAYER;
    data->IsUI = true;
    data->hp = 1;
    data->dir(0);
    data->isShowName(false);
    data->canBeClick(false);
    data->px = startPosition.x, data->py = startPosition.y, data->pz = startPosition.z;
    const auto walker = engine::make<ModelPlayer>(ContainerUtil::getConainer("Thing"));
    walker->init(data, {0, -90, 0}, 1);
    walker->setPosition(startPosition.x, startPosition.y, startPosition.z);
    walker->root()->name("ModelPlayer");
    walker->root()->add<ClickToMove>();
}

void addJoystick() {
    auto uiRoot = ContainerUtil::getConainer("UI Root (3D)");
    if (!uiRoot) uiRoot = ContainerUtil::getConainer("UI Root");
    if (!uiRoot) return;
    SceneObject& joystick =
        UICreate::createHolon(uiRoot, static_cast<float>(-MainWinDefine::V_width / 2 + 200),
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
        if (const auto clObject = model->find("cl")) clObject->shown(true);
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
