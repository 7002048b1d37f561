#include "client/ui/controls/DisplayObject.h"

#include "client/core/GlobalVar.h"
#include "client/ui/controls/UICreate.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/ui/EventCamera.h"

namespace client {

DisplayObject::DisplayObject(const SceneObject& parent) {
    if (parent) SetContent(parent);
}

void DisplayObject::SetContent(const SceneObject& parent) {
    content = UICreate::createHolon(parent);
    _parent = parent;
}

void DisplayObject::setParent(const engine::Handle<engine::Transform>& transform) {
    if (content) content->parent(transform->object());
}

void DisplayObject::setLocation(float x, float y, float z) {
    _pos = {x, y, z};
    if (content) content->transform().localPosition(_pos);
}

void DisplayObject::setScale(float x, float y) {
    _scale.x = x;
    _scale.y = y;
    if (content) content->transform().localScale({x, y, 1});
}

void DisplayObject::setScale(float x, float y, float z) {
    _scale = {x, y, z};
    if (content) content->transform().localScale(_scale);
}

void DisplayObject::setRot(float x, float y, float z, float w) const {
    if (content) content->transform().localRotation({x, y, z, w});
}

void DisplayObject::setEnable(bool value) {
    _isActive = value;
    if (content) content->shown(value);
}

engine::Vector2 DisplayObject::localPointerPosition() const {
    const auto& uiCamera = GlobalVar::uiCam2D();
    if (!uiCamera || !content) return {};
    const engine::Vector2 pointerPosition = engine::Input::getInstance().pointer();
    return content->transform().pointToLocal(
        uiCamera->camera()->screenToWorld({pointerPosition.x, pointerPosition.y, 0}));
}

void DisplayObject::dispose() {
    isDispose = true;
    engine::destroy(content);
    content = nullptr;
}

}  // namespace client
