#include "client/ui/models/DragTurn.h"

#include "client/core/FrameTimerManager.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "engine/input/Input.h"

#include <utility>

namespace client {

void DragTurn::enable(const DisplayObject::SceneObject& parent, float x, float y, std::int32_t width,
                      std::int32_t height, std::int32_t depth) {
    if (!rotBg || !rotBg->mainContent()) {
        rotBg = UICreate::createUIAtlasImage(parent, "commonAtlas2", "ui_common_huibiaoti", 0, 0, 400, 400);
        rotBg->clearListener();
        rotBg->name("rotBg");
        rotBg->clickSound = "";
    }
    rotBg->SetDimensions(width, height);
    rotBg->setDepth(depth);
    rotBg->setLocation(x, y);
    rotBg->setScale(1, 1, 1);
    rotBg->alpha(0.01f);
    rotBg->addClickFuntion({this, &DragTurn::onMouseDown});
    rotBg->addMouseUpFuntion({this, &DragTurn::onMouseUp});
}

void DragTurn::disable() {
    end();
    if (!rotBg) return;
    rotBg->removeClickFuntion({this, &DragTurn::onMouseDown});
    rotBg->removeMouseUpFuntion({this, &DragTurn::onMouseUp});
    rotBg->clearListener();
}

void DragTurn::dispose() {
    const auto self = shared_from_this();
    disable();
    if (!rotBg) return;
    rotBg->alpha(1);
    std::exchange(rotBg, nullptr)->dispose();
}

void DragTurn::onMouseDown(const DisplayObject::SceneObject& /*obj*/) {
    const auto turnedTransform = getTarget();
    if (!turnedTransform || isRotStart) return;
    isRotStart = true;
    startPos = engine::Input::getInstance().pointer().x;
    startRot = turnedTransform->localEuler().y;
    FrameTimerManager::getInstance().add("modelRot", 0.001f, {this, &DragTurn::onModelRoting},
                                         {.runsWhilePaused = true});
}

void DragTurn::onModelRoting(float /*elapsed*/) {
    const auto turnedTransform = getTarget();
    if (!turnedTransform) return end();
    turnedTransform->localEuler({0, startRot - (engine::Input::getInstance().pointer().x - startPos), 0});
}

void DragTurn::onMouseUp(const DisplayObject::SceneObject& /*obj*/) {
    end();
}

void DragTurn::end() {
    isRotStart = false;
    FrameTimerManager::getInstance().removeCallback({this, &DragTurn::onModelRoting});
}

}  // namespace client
