#include "client/ui/models/UIModelDraw.h"

#include "client/core/ContainerUtil.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/MainWinDefine.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"

#include <algorithm>
#include <string>
#include <utility>

namespace client {

std::size_t storeInFirstFreeSlot(std::vector<DisplayObject::SceneObject>& slots,
                                 const DisplayObject::SceneObject& object) {
    const auto freeSlot = std::ranges::find_if(slots, [](const auto& slot) { return !slot; });
    const auto index = static_cast<std::size_t>(freeSlot - slots.begin());
    if (freeSlot == slots.end())
        slots.push_back(object);
    else
        *freeSlot = object;
    return index;
}

UIModelDrawCamUtil& UIModelDrawCamUtil::instance() {
    // Never destroyed, because windows may still return their cameras while the program exits.
    static UIModelDrawCamUtil& singleton = *new UIModelDrawCamUtil;
    return singleton;
}

std::int32_t UIModelDrawCamUtil::curShowCamCount() const {
    return static_cast<std::int32_t>(std::ranges::count_if(
        usedCameras, [](const CameraObject& cameraObject) { return bool(cameraObject); }));
}

std::int32_t UIModelDrawCamUtil::cameraNumber(const CameraObject& cameraObject) const {
    const auto slot = std::ranges::find(usedCameras, cameraObject);
    return cameraObject && slot != usedCameras.end()
               ? static_cast<std::int32_t>(slot - usedCameras.begin()) + 1
               : 0;
}

UIModelDrawCamUtil::CameraObject UIModelDrawCamUtil::createCamera(
    const engine::Handle<engine::RenderTexture>& renderTexture) {
    const auto moduleRoot = ContainerUtil::getConainer("UIModule Root");
    const auto uiRoot = ContainerUtil::getConainer("UI Root");
    const auto cameraTemplate = moduleRoot ? moduleRoot->find("UIModule Camera") : nullptr;
    if (!uiRoot || !cameraTemplate) return nullptr;

    std::erase(uiModelDrawCamList, nullptr);  // cameras that were destroyed with their scene
    CameraObject cameraObject;
    if (uiModelDrawCamList.empty()) {
        cameraObject = cameraTemplate->copy(cameraTemplate->parent());
        const auto camera = cameraObject->get<engine::Camera>();
        camera->clear = engine::Camera::Clear::colour;
        camera->background = cameraColor;
    } else {
        cameraObject = uiModelDrawCamList.front();
        uiModelDrawCamList.erase(uiModelDrawCamList.begin());
    }
    const std::size_t number = storeInFirstFreeSlot(usedCameras, cameraObject) + 1;

    cameraObject->parent(cameraTemplate->parent());
    cameraObject->shown(true);
    const float offsetX =
        static_cast<float>(number) * static_cast<float>(engine::Screen::getInstance().width());
    cameraObject->transform().position(uiRoot->transform().pointToWorld({offsetX, 0, 0}));
    cameraObject->name("uiEffectCam_" + std::to_string(number));
    cameraObject->get<engine::Camera>()->target = renderTexture;
    return cameraObject;
}

void UIModelDrawCamUtil::returnCamera(const CameraObject& cameraObject) {
    const auto slot = std::ranges::find(usedCameras, cameraObject);
    const auto camera = cameraObject ? cameraObject->get<engine::Camera>() : nullptr;
    if (!camera || slot == usedCameras.end()) return;
    *slot = nullptr;
    camera->target = nullptr;
    cameraObject->shown(false);
    cameraObject->parent(nullptr);
    uiModelDrawCamList.push_back(cameraObject);
}

UIModelDraw::UIModelDraw(const DisplayObject::SceneObject& parent) {
    _root = UICreate::createHolon(parent);
    _root->name("UIModelDraw");
    const std::int32_t width = MainWinDefine::V_width, height = MainWinDefine::V_height;
    _renderTexture = engine::RenderTexture::takeTemporary(width, height, 32);
    _uiEffectCamGo = UIModelDrawCamUtil::instance().createCamera(_renderTexture);
    _camIndex = std::max(UIModelDrawCamUtil::instance().cameraNumber(_uiEffectCamGo), 1);

    _effectImage = UICreate::createImage(_root, "", 0, 0, width, height);
    _effectImage->setShader("Unlit/Transparent Colored");
    _effectImage->name("effectImage");
    _effectImage->showTexture(_renderTexture);
    _effectImage->depth(0);
}

void UIModelDraw::setShader(const std::string& shaderName) {
    if (_effectImage) _effectImage->setShader(shaderName);
}

void UIModelDraw::setImgDepth(std::int32_t depth) {
    if (_effectImage) _effectImage->depth(depth);
}

void UIModelDraw::setImgPos(float x, float y) {
    if (_effectImage) _effectImage->setLocation(x, y);
}

void UIModelDraw::dispose() {
    const auto self = shared_from_this();
    UIModelDrawCamUtil::instance().returnCamera(std::exchange(_uiEffectCamGo, nullptr));
    if (const auto image = std::exchange(_effectImage, nullptr)) image->dispose();
    engine::RenderTexture::giveBack(std::exchange(_renderTexture, nullptr));
}

}  // namespace client
