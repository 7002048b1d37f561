#include "client/ui/models/UIModelTexture.h"

#include "client/core/ContainerUtil.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "engine/render/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/script/CallbackConvert.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace client {
namespace {

/// Creates a parent object for a model and its camera, far away from the other models.
DisplayObject::SceneObject createModelRoom(const DisplayObject::SceneObject& parent) {
    // This is far more than a camera sees to each side, because its model stands only 5000 units away.
    constexpr float roomSpacing = 30000;
    static std::vector<DisplayObject::SceneObject> rooms;
    engine::SceneObject& room = UICreate::createHolon(parent);
    room.name("modelRoom");
    room.transform().localPosition(
        {0, -roomSpacing * static_cast<float>(storeInFirstFreeSlot(rooms, room)), 0});
    return room;
}

}  // namespace

void UIModelTexture::setCamColor(const std::string& color) {
    _camColor = colourFromText(color);
}

void UIModelTexture::init(const engine::Vector2& imgPos, const engine::Vector2& imgSize,
                          std::int32_t imgDepth, const engine::Vector3& modelAngle,
                          const engine::Vector2& modelOffset, float modelScale) {
    _modelAngle = modelAngle;
    _modelOffset = modelOffset;
    _modelScale = modelScale;
    _imgPos = imgPos;
    _imgDepth = imgDepth;
    if (!_modelRoom && !_renderTexture) _modelRoom = createModelRoom(_parent);
    if (!_renderTexture) makeTexture(imgSize);
    if (const auto previousImage = std::exchange(_effectImage, nullptr)) previousImage->dispose();
    makeImage(imgSize);
    _effectImage->setShader(_shaderStr);
    createModelRoot();
}

void UIModelTexture::init(const SceneObject& parent, const engine::Vector2& imgPos,
                          const engine::Vector2& imgSize, std::int32_t imgDepth) {
    _parent = parent;
    _imgDepth = imgDepth;
    _imgPos = imgPos;
    if (!_renderTexture) makeTexture(imgSize);
    if (!_effectImage) makeImage(imgSize);
}

void UIModelTexture::makeTexture(const engine::Vector2& imgSize) {
    engine::destroy(_renderTexture);
    const auto toPixels = [](float length) {
        constexpr float maxPixels =
            4096;  // every phone supports textures of this size, and none has a larger screen
        return static_cast<int>(length >= 1 ? std::min(length, maxPixels) : 1);
    };
    _renderTexture = engine::RenderTexture::make(toPixels(imgSize.x), toPixels(imgSize.y), 16);
    createCamera();
}

void UIModelTexture::makeImage(const engine::Vector2& imgSize) {
    _effectImage = UICreate::createImage(
        _parent, "", static_cast<std::int32_t>(_imgPos.x), static_cast<std::int32_t>(_imgPos.y),
        static_cast<std::int32_t>(imgSize.x), static_cast<std::int32_t>(imgSize.y));
    _effectImage->name("effectImage");
    _effectImage->showTexture(_renderTexture);
    _effectImage->depth(_imgDepth);
}

void UIModelTexture::createModelRoot() {
    if (!_root) {
        _root = UICreate::createHolon(_modelRoom ? _modelRoom : _parent);
        _root->name("modelRoot");
    }
    _root->transform().localPosition({_imgPos.x + _modelOffset.x, _modelOffset.y, modelDistance});
    if (!_uiEffect) {
        _uiEffect = engine::make<UIEffect>(_root);
        _uiEffect->showLayer(engine::layer::uiModel);
    }
    setModelAngle(_modelAngle.x, _modelAngle.y, _modelAngle.z);
}

void UIModelTexture::createCamera() {
    engine::destroy(std::exchange(_uiEffectCamGo, nullptr));
    const auto cameraTemplate = ContainerUtil::getConainer("UIModule Camera");
    if (!cameraTemplate || !_parent) return;
    _uiEffectCamGo = cameraTemplate->copy(_modelRoom ? _modelRoom : _parent);
    _uiEffectCamGo->shown(true);
    _uiEffectCamGo->name("uiEffectCam");
    _uiEffectCamGo->transform().localPosition(
        {_imgPos.x + _modelOffset.x + _camOffset.x, _modelOffset.y + _modelScale + _camOffset.y, 0});
    const auto camera = _uiEffectCamGo->get<engine::Camera>();
    camera->clear = engine::Camera::Clear::colour;
    camera->background = _camColor;
    camera->target = _renderTexture;
}

void UIModelTexture::resetRenderTextureSize(const engine::Vector2& imgSize) {
    makeTexture(imgSize);
    if (!_effectImage) return;
    _effectImage->SetDimensions(static_cast<std::int32_t>(imgSize.x), static_cast<std::int32_t>(imgSize.y));
    _effectImage->showTexture(_renderTexture);
}

void UIModelTexture::setCamView(float fieldOfView) {
    if (_uiEffectCamGo) _uiEffectCamGo->get<engine::Camera>()->fieldOfView = fieldOfView;
}

void UIModelTexture::setCamPos(float x, float y, float z) {
    if (_uiEffectCamGo) _uiEffectCamGo->transform().localPosition({x, y, z});
}

void UIModelTexture::setImgDepth(std::int32_t depth) {
    if (_effectImage) _effectImage->depth(depth);
}

void UIModelTexture::setImgSize(std::int32_t width, std::int32_t height) {
    if (_effectImage) _effectImage->SetDimensions(width, height);
}

void UIModelTexture::setImgPos(float x, float y) {
    _imgPos = {x, y};
    if (_effectImage) _effectImage->setLocation(x, y);
}

void UIModelTexture::setUrl(const std::string& url, const std::string& modelName) {
    if (!_uiEffect) return;
    // With a shared_ptr, this object would never be destroyed, because it owns _uiEffect and so its callback.
    _uiEffect->callBack = [weakSelf = weak_from_this()](const std::shared_ptr<UIEffect>&) {
        if (const auto self = weakSelf.lock()) static_cast<UIModelTexture&>(*self).onEffectLoaded();
    };
    _uiEffect->setUrl(url, modelName);
}

void UIModelTexture::addLuaLoadedCallBack(const engine::script::Table& table,
                                          const engine::script::Function& function) {
    modelLoadedCallback = engine::script::makeMethodCallback<>(table, function);
}

void UIModelTexture::onEffectLoaded() {
    if (const auto loadedCallback = std::exchange(modelLoadedCallback, {})) loadedCallback();
}

void UIModelTexture::setModelAngle(float x, float y, float z) {
    _modelAngle = {x, y, z};
    if (_uiEffect && _uiEffect->mainContent()) _uiEffect->mainContent()->transform().localEuler(_modelAngle);
}

void UIModelTexture::setModelOffset(float x, float y, float z) {
    if (_root) _root->transform().localPosition({x, y, z});
}

void UIModelTexture::setEffectPos(float x, float y, float z) {
    if (_uiEffect && _uiEffect->mainContent()) _uiEffect->mainContent()->transform().localPosition({x, y, z});
}

void UIModelTexture::setAction(std::int32_t action) {
    if (_uiEffect) _uiEffect->setAction(action);
}

engine::Handle<engine::Transform> UIModelTexture::turnedTransform() const {
    return _uiEffect && _root ? engine::Handle(_root->transform()) : nullptr;
}

void UIModelTexture::setRotEnable(bool isEnabled, float x, float y, std::int32_t width, std::int32_t height,
                                  std::int32_t depth) {
    if (!isEnabled) {
        if (dragTurn) dragTurn->disable();
        return;
    }
    if (!_parent) return;
    if (!dragTurn)
        dragTurn = engine::make<DragTurn>(DragTurn::makeTarget(*this, &UIModelTexture::turnedTransform));
    dragTurn->enable(_parent, x, y, width, height, depth);
}

void UIModelTexture::setEffectActive(bool isActive) {
    if (_effectImage && _effectImage->widget) _effectImage->widget->object().shown(isActive);
    if (_uiEffectCamGo) _uiEffectCamGo->shown(isActive);
    if (dragTurn && dragTurn->area() && dragTurn->area()->widget)
        dragTurn->area()->widget->object().shown(isActive);
}

void UIModelTexture::dispose() {
    const auto self = shared_from_this();
    if (const auto previousDragTurn = std::exchange(dragTurn, nullptr)) previousDragTurn->dispose();
    modelLoadedCallback = {};
    if (const auto effect = std::exchange(_uiEffect, nullptr)) effect->dispose();
    engine::destroy(std::exchange(_root, nullptr));
    engine::destroy(std::exchange(_uiEffectCamGo, nullptr));
    engine::destroy(std::exchange(_modelRoom, nullptr));
    if (const auto image = std::exchange(_effectImage, nullptr)) image->dispose();
    engine::destroy(std::exchange(_renderTexture, nullptr));
}

}  // namespace client
