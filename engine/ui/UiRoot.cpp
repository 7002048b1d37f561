#include "engine/ui/UiRoot.h"

#include "engine/device/Screen.h"
#include "engine/render/ShaderValues.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace engine {

void UiRoot::manualHeight(int height) {
    ownManualHeight = height;
    updateScale();
}
void UiRoot::minimumHeight(int height) {
    ownMinimumHeight = height;
    updateScale();
}
void UiRoot::maximumHeight(int height) {
    ownMaximumHeight = height;
    updateScale();
}

int UiRoot::effectiveHeight() const {
    return std::max({std::min(ownManualHeight, ownMaximumHeight), ownMinimumHeight, 1});
}

Vector2 UiRoot::worldToScreen(const Vector3& point) const {
    const Screen& screen = Screen::getInstance();
    const Vector2 size(screen.width(), screen.height());
    return Vector2(point - transform().position()) * size.y / 2.0f + size / 2.0f;
}

void UiRoot::onLateUpdate() {
    // The shader "UI/Free mesh" needs the position of the UiRoot to clip correctly.
    static const ShaderInputName positionInput("_UIRoot");
    shaderGlobals::set(positionInput, Vector4(transform().position(), 0));
}

void UiRoot::updateScale() {
    if (!isLive()) return;
    transform().localScale(Vector3(2.0f / static_cast<float>(effectiveHeight())));
}

}  // namespace engine
