#include "client/camera/LensAnimationManager.h"

#include "client/camera/CameraControl.h"
#include "client/core/ContainerUtil.h"
#include "client/resource/UrlManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/render/Camera.h"

#include <utility>

namespace client {

engine::Handle<LensAnimationManager> LensAnimationManager::instance() {
    const auto rig = ContainerUtil::getConainer("camRoot");
    return rig ? engine::Handle<LensAnimationManager>(rig->getOrAdd<LensAnimationManager>()) : nullptr;
}

void LensAnimationManager::playLensAnimation(const std::string& animationName) {
    if (animationName.empty()) return;
    cancelLoading();
    loadingPath = "/effects/ultracam/" + UrlManager::fixFileSuffix(animationName);
    LoadManager::getInstance().LoadController(loadingPath, {this, &LensAnimationManager::onLoaded});
}

void LensAnimationManager::onLoaded(LoadRequest& request, const engine::Value& /*param*/) {
    if (request.url() != loadingPath) return;
    loadingPath.clear();
    HeldFile<ControllerLoadParam> loadedController(request, "UltraCamContrller");
    const auto camera = CameraControl::mainCamera();
    if (!loadedController || !loadedController->animatorController() || !camera)
        return engine::log::error("no lens animation in {}", request.url());
    auto& animator = camera->object().getOrAdd<engine::Animator>();
    animator.enabled(true);
    animator.controller(loadedController->animatorController());
    animator.speed = 1;
    animator.integerParameter("action", 1);
    res = std::move(loadedController);
}

void LensAnimationManager::onExitCam() {
    cancelLoading();
    if (const auto animator = CameraControl::mainCameraAnimator()) {
        animator->controller(nullptr);
        animator->speed = 1;
    }
    res.giveBack();
}

void LensAnimationManager::cancelLoading() {
    if (!loadingPath.empty())
        LoadManager::getInstance().removeLoad(std::exchange(loadingPath, {}),
                                              {this, &LensAnimationManager::onLoaded});
}

}  // namespace client
