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

std::size_t storeInFirstFreeSlot(std::vector<DisplayObject::SceneObject>& places,
                                 const DisplayObject::SceneObject& object) {
    const auto free = std::ranges::find_if(places, [](const auto& taken) { return !taken; });
    const auto number = static_cast<std::size_t>(free - places.begin());
    if (free == places.end())
        places.push_back(object);
    else
        *free = object;
    return number;
}

UIModelDrawCamUtil& UIModelDrawCamUtil::instance() {
    // Never destroyed, because windows may still return their cameras while the program exits.
    static UIModelDrawCamUtil& only = *new UIModelDrawCamUtil;
    return only;
}

std::int32_t UIModelDrawCamUtil::curShowCamCount() const {
    return static_cast<std::int32_t>(
        std::ranges::count_if(places, [](const Camera& go) { return bool(go); }));
}

std::int32_t UIModelDrawCamUtil::cameraNumber(const Camera& go) const {
    const auto found = std::ranges::find(places, go);
    return go && found != places.end() ? static_cast<std::int32_t>(found - places.begin()) + 1 : 0;
}

UIModelDrawCamUtil::Camera UIModelDrawCamUtil::createCamera(
    const engine::Handle<engine::RenderTexture>& renderTexture) {
    const auto moduleRoot = ContainerUtil::getConainer("UIModule Root");
    const auto uiRoot = ContainerUtil::getConainer("UI Root");
    const auto model = moduleRoot ? moduleRoot->find("UIModule Camera") : nullptr;
    if (!uiRoot || !model) return nullptr;

    std::erase(uiModelDrawCamList, nullptr);  // cameras that were destroyed with their scene
    Camera go;
    if (uiModelDrawCamList.empty()) {
        go = model->copy(model->parent());
        const auto camera = go->get<engine::Camera>();
        camera->clear = engine::Camera::Clear::colour;
        camera->background = cameraColor;
    } else {
        go = uiModelDrawCamList.front();
        uiModelDrawCamList.erase(uiModelDrawCamList.begin());
    }
    const std::size_t number = storeInFirstFreeSlot(places, go) + 1;

    go->parent(model->parent());
    go->shown(true);
    const float offsetX =
        static_cast<float>(number) * static_cast<float>(engine::Screen::getInstance().width());
    go->transform().position(uiRoot->transform().pointToWorld({offsetX, 0, 0}));
    go->name("uiEffectCam_" + std::to_string(number));
    go->get<engine::Camera>()->target = renderTexture;
    return go;
}

void UIModelDrawCamUtil::returnCamera(const Camera& go) {
    const auto place = std::ranges::find(places, go);
    const auto camera = go ? go->get<engine::Camera>() : nullptr;
    if (!camera || place == places.end()) return;
    *place = nullptr;
    camera->target = nullptr;
    go->shown(false);
    go->parent(nullptr);
    uiModelDrawCamList.push_back(go);
}

UIModelDraw::UIModelDraw(const DisplayObject::SceneObject& parent) {
    _root = UICreate::createHolon(parent);
    _root->name("UIModelDraw");
    const std::int32_t width = MainWinDefine::V_width, height = MainWinDefine::V_height;
    _renderTexture = engine::RenderTexture::take(width, height, 32);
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
