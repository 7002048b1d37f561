#include "client/login/stage/CreateRoleModel.h"

#include "client/actor/AnimationListener.h"
#include "client/core/ContainerUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/login/stage/StageLoading.h"
#include "client/media/AudioManager.h"
#include "engine/animation/Animator.h"
#include "engine/app/Clock.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Log.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

#include <string>
#include <utility>

namespace client {
namespace {

using engine::Handle;

constexpr const char* heroBundleName = "cj_all";
constexpr double secondsBetweenRenderQueueUpdates = 0.5;
constexpr std::int32_t heroRenderQueue = 3000;

struct HeroObjectNames {
    const char* root;
    const char* animatedModel;
    const char* cameraRig;
    const char* camera;
};
constexpr HeroObjectNames heroObjectNames[] = {
    {"ZS", "zs_Action", "zs_camAction", "Camera001/Camera (2)"},
    {"FS", "fs_Action", "fs_camAction", "Camera001/Camera (1)"},
    {"QS", "qs_Action", "qs_camAction", "Camera001/Camera (3)"},
};

std::string voiceSoundName(std::int32_t career) {
    return "chuangjue" + std::to_string(career);
}

}  // namespace

CreateRoleModel& CreateRoleModel::getInstance() {
    if (!instance) instance = engine::make<CreateRoleModel>();
    return *instance;
}

void CreateRoleModel::DestoryCreateRoleModel() {
    if (const auto oldInstance = std::exchange(instance, nullptr)) oldInstance->dispose();
}

void CreateRoleModel::loadModel(std::int32_t career, const CallBack& callBack) {
    this->callBack = callBack;
    if (areHeroesLoaded) {
        if (!isVisable) setVisible(true);
        std::exchange(this->callBack, nullptr)();
        return setModel(career);
    }
    curType = career;
    if (std::exchange(isLoadingModel, true)) return;
    heroBundle.release({this, &CreateRoleModel::loadBodyComplete});  // frees what a failed attempt has left
    StageLoading::begin(StageLoading::models);
    heroBundle.load(heroBundleName, {this, &CreateRoleModel::loadBodyComplete},
                    {this, &CreateRoleModel::OnLoadCreateRoleError}, {this, &CreateRoleModel::OnProcessLoad});
}

void CreateRoleModel::loadBodyComplete(LoadRequest& /*request*/, const engine::Value& /*param*/) {
    if (!heroBundle.isLoading()) return;
    isLoadingModel = false;
    heroBundle.hold("chuangjue");
    areHeroesLoaded = heroBundle.createModel(heroBundleName) &&
                      engine::runGuarded(heroBundleName, [this] { findHeroes(); });
    if (!areHeroesLoaded) {  // the bundle lacks a hero, or a part of a hero such as his camera
        heroes = {};
        heroBundle.release({this, &CreateRoleModel::loadBodyComplete});
    } else if (isVisable) {
        show();
        setModel(curType);
    } else {
        hide();
    }
    // `callBack` is cleared before end() is called, because end() may call loadModel() again.
    const CallBack onLoaded = areHeroesLoaded ? std::exchange(callBack, nullptr) : nullptr;
    StageLoading::end(StageLoading::models);
    onLoaded();
}

void CreateRoleModel::findHeroes() {
    for (std::size_t i = 0; i < heroCount; ++i) {
        const Object root = heroBundle.createdModel()->find(heroObjectNames[i].root);
        Hero& hero = heroes[i];
        hero = {.animatedModel = root->find(heroObjectNames[i].animatedModel),
                .cameraRig = root->find(heroObjectNames[i].cameraRig),
                .effect = root->find("effect"),
                .animator = {},
                .listener = {}};
        // Only the main camera may have an audio listener.
        for (engine::AudioListener& audioListener :
             hero.cameraRig->find(heroObjectNames[i].camera)->getAll<engine::AudioListener>())
            audioListener.destroy();
        hero.listener = hero.animatedModel->getOrAdd<AnimationListener>();
        hero.animator = hero.animatedModel->get<engine::Animator>();
        hero.effect->shown(false);
        hero.cameraRig->shown(false);
    }
}

void CreateRoleModel::setModel(std::int32_t career) {
    StopAudio();
    curType = career;
    if (!areHeroesLoaded) return;
    bShowAction = true;
    for (std::size_t i = 0; i < heroCount; ++i) {
        const Hero& hero = heroes[i];
        const bool isChosen = &hero == currentHero();
        hero.effect->shown(isChosen);
        // Hiding and showing the other heroes restarts their idle animation.
        if (!isChosen) hero.animatedModel->shown(false);
        hero.animatedModel->shown(true);
        hero.cameraRig->shown(isChosen);
        // The intro ends with the chosen hero's animation, not with those of the other heroes.
        hero.listener->onExitAnimation =
            isChosen ? engine::VoidCallback(this, &CreateRoleModel::onExitAnimation) : nullptr;
        hero.animator->integerParameter("action", isChosen);
        hero.animatedModel->transform().localEuler({0, 0, 0});
    }
    if (career > 0) AudioManager::play(voiceSoundName(career));
}

void CreateRoleModel::setVisible(bool visible) {
    isVisable = visible;
    if (areHeroesLoaded) visible ? show() : hide();
}

void CreateRoleModel::show() {
    heroBundle.createdModel()->shown(true);
    createRoleResetQueue(0);
    FrameTimerManager::getInstance().add("createRole_SetRenderQueue", 0.01f,
                                         {this, &CreateRoleModel::createRoleResetQueue});
    const Object uiRoot = ContainerUtil::getConainer("UI Root");
    if (!uiRoot || originalUiRootPosition) return;
    originalUiRootPosition = uiRoot->transform().localPosition();
    uiRoot->transform().localPosition({10, 0, 0});
}

void CreateRoleModel::hide() {
    FrameTimerManager::getInstance().removeCallback({this, &CreateRoleModel::createRoleResetQueue});
    StopAudio();
    const auto uiRootPosition = std::exchange(originalUiRootPosition, std::nullopt);
    if (const Object uiRoot = ContainerUtil::getConainer("UI Root"); uiRoot && uiRootPosition)
        uiRoot->transform().localPosition(*uiRootPosition);
    if (!heroBundle.createdModel()) return;
    heroBundle.createdModel()->shown(false);
    for (const Hero& hero : heroes) {
        hero.animatedModel->shown(false);
        hero.cameraRig->shown(false);
        hero.effect->shown(false);
        hero.animator->integerParameter("action", 0);
    }
}

/// Makes sure that the hero is drawn after the scene. Called repeatedly, because he may get new materials.
void CreateRoleModel::createRoleResetQueue(float /*elapsed*/) {
    const double now = engine::Clock::getInstance().realSeconds();
    if (!currentHero() || now < lastSetTime + secondsBetweenRenderQueueUpdates) return;
    lastSetTime = now;
    for (engine::Renderer& renderer : currentHero()->animatedModel->collect<engine::Renderer>())
        if (const auto material = renderer.material()) material->queue(heroRenderQueue);
}

void CreateRoleModel::StopAudio() const {
    if (curType > 0) AudioManager::stopLogin(voiceSoundName(curType));
}

const CreateRoleModel::Hero* CreateRoleModel::currentHero() const {
    const auto heroIndex = static_cast<std::size_t>(curType - 1);
    return areHeroesLoaded && heroIndex < heroCount ? &heroes[heroIndex] : nullptr;
}

float CreateRoleModel::modellocalEulerAngles() const {
    return currentHero() ? currentHero()->animatedModel->transform().localEuler().y : 0;
}

void CreateRoleModel::rotationModel(float angle) {
    const Handle<engine::Transform> hero = turnableHero();
    if (!hero) return;
    engine::Vector3 rotation = hero->localEuler();
    rotation.y = angle;
    hero->localEuler(rotation);
}

Handle<engine::Transform> CreateRoleModel::turnableHero() const {
    if (!currentHero() || bShowAction) return nullptr;
    return &currentHero()->animatedModel->transform();
}

void CreateRoleModel::dispose() {
    if (areHeroesLoaded) hide();
    areHeroesLoaded = false;
    isLoadingModel = false;
    callBack = nullptr;
    for (const Hero& hero : std::exchange(heroes, {}))
        if (hero.listener) hero.listener->onExitAnimation = nullptr;
    heroBundle.release({this, &CreateRoleModel::loadBodyComplete});
    AudioManager::removeAllSound();
    StageLoading::end(StageLoading::models);
}

void CreateRoleModel::OnProcessLoad(LoadRequest& /*request*/, float loadedFraction) {
    StageLoading::showProgress(StageLoading::models, loadedFraction);
}

void CreateRoleModel::OnLoadCreateRoleError(LoadRequest& request) {
    StageBundle::logLoadError("OnLoadCreateRoleError", request);
    isLoadingModel = false;
    StageLoading::end(StageLoading::models);
}

}  // namespace client
