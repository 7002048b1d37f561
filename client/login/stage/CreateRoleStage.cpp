#include "client/login/stage/CreateRoleStage.h"

#include "client/core/ContainerUtil.h"
#include "client/login/stage/CreateRoleModel.h"
#include "client/login/stage/CreateRoleSceneController.h"
#include "client/login/stage/StageLoading.h"
#include "client/media/AudioDefine.h"
#include "client/media/AudioManager.h"
#include "client/scene/Scene3DManager.h"
#include "client/ui/models/DragTurn.h"
#include "client/ui/windows/MainWinDefine.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/scene/Transform.h"

#include <utility>

namespace client {

void CreateRoleStage::open(std::int32_t career) {
    if (chosenCareer) return this->career(career);
    chosenCareer = career;
    StageLoading::onLoadingEnded = {this, &CreateRoleStage::onLoaded};
    // The heroes are hidden while they load. Otherwise the intro animation would begin behind the loading
    // screen.
    CreateRoleModel::getInstance().setVisible(false);
    CreateRoleSceneController::getInstance().LoadScene({}, true);
    CreateRoleModel::getInstance().loadModel(career, {this, &CreateRoleStage::onLoaded});
}

void CreateRoleStage::career(std::int32_t career) {
    if (!chosenCareer || chosenCareer == career) return;
    chosenCareer = career;
    if (isShown) CreateRoleModel::getInstance().setModel(career);
}

/// Called when the loading screen ends, and when the heroes are loaded. Either can happen first.
void CreateRoleStage::onLoaded() {
    if (isShown || StageLoading::isRunning()) return;
    // The scene plays its own music.
    if (CreateRoleSceneController::getInstance().isLoadComplete()) AudioManager::stop(AudioDefine::BG_PLAYER);
    if (!CreateRoleModel::getInstance().isLoadComplete()) return;
    isShown = true;
    hideLoginBackground();
    CreateRoleModel::getInstance().loadModel(chosenCareer, {});
    dragTurn = engine::make<DragTurn>(DragTurn::makeTarget(*this, &CreateRoleStage::turnableHero));
    dragTurn->enable(window, 0, 0, MainWinDefine::V_width, MainWinDefine::V_height, 0);
}

/// Hides whatever would cover the heroes. The main camera draws after the heroes' cameras, so it must not
/// draw a background or erase what they have drawn.
void CreateRoleStage::hideLoginBackground() {
    hideCurrentScene();
    WindowMananger::getInstance().setWindowVisible(WindowDefine::LoginBgWindow, false);
    mainCamera = engine::Camera::main();
    if (!mainCamera) return;
    originalCameraLayers = std::exchange(mainCamera->layers, 0);
    originalCameraClear = std::exchange(mainCamera->clear, engine::Camera::Clear::depth);
}

/// Hides the scene of the game or of the login. Otherwise the heroes would stand in the middle of it.
void CreateRoleStage::hideCurrentScene() {
    const auto currentScene = Scene3DManager::instance().curShowScene();
    for (const auto& object :
         {currentScene ? currentScene->sceneRoot() : nullptr, ContainerUtil::getConainer("Thing")}) {
        if (!object || !object->shown()) continue;
        object->shown(false);
        hiddenObjects.push_back(object);
    }
}

void CreateRoleStage::showLoginBackground() {
    for (const DisplayObject::SceneObject& object : std::exchange(hiddenObjects, {}))
        if (object) object->shown(true);
    WindowMananger::getInstance().setWindowVisible(WindowDefine::LoginBgWindow, true);
    if (!mainCamera) return;
    mainCamera->layers = originalCameraLayers;
    mainCamera->clear = originalCameraClear;
}

engine::Handle<engine::Transform> CreateRoleStage::turnableHero() const {
    return CreateRoleModel::getInstance().turnableHero();
}

void CreateRoleStage::close() {
    if (!chosenCareer) return;
    chosenCareer = 0;
    StageLoading::onStageClosed();
    CreateRoleModel::DestoryCreateRoleModel();
    CreateRoleSceneController::DestoryCreateRoleScene();
    if (dragTurn) dragTurn->dispose();
    dragTurn = nullptr;
    if (std::exchange(isShown, false)) showLoginBackground();
    AudioManager::play(AudioDefine::LOGIN_WIN_BG);  // CreateRoleModel::dispose() stops this music
}

}  // namespace client
