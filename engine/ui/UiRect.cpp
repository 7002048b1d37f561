#include "engine/ui/UiRect.h"

#include "engine/ui/Panel.h"

#include <algorithm>

namespace engine {

std::uint32_t UiRect::createdCount = 0;

Handle<UiRect> UiRect::above() const {
    const bool isCachedRectDestroyed = !cachedOuterRect && cachedOuterRect != Handle<UiRect>();
    if (rectCountAtLastSearch == createdCount && !isCachedRectDestroyed) return cachedOuterRect;
    rectCountAtLastSearch = createdCount;
    cachedOuterRect = nullptr;
    if (!isPanel()) cachedOuterRect = object().get<Panel>();
    const Handle<SceneObject> parent = object().parent();
    if (!cachedOuterRect && parent) cachedOuterRect = parent->getFromSelfOrParents<UiRect>();
    return cachedOuterRect;
}

void UiRect::alpha(float alpha) {
    const float clampedAlpha = alpha > 0 ? std::min(alpha, 1.0f) : 0;  // written so that NaN becomes 0
    if (clampedAlpha == ownAlpha) return;
    ownAlpha = clampedAlpha;
    if (object().childCount() == 0) return alphaChanged();
    for (UiRect& rect : object().collect<UiRect>()) rect.alphaChanged();
}

float UiRect::finalAlpha() const {
    float product = ownAlpha;
    for (Handle<UiRect> outer = above(); outer; outer = outer->above()) product *= outer->ownAlpha;
    return product;
}

void UiRect::parentChanged() {
    rectCountAtLastSearch = 0;
    alphaChanged();
}

void UiRect::onMarkedDestroyed() {
    if (ownAlpha == 1) return;
    for (UiRect& rect : object().collect<UiRect>()) rect.alphaChanged();
}

void UiRect::tellParentChanged(const SceneObject& object) {
    for (UiRect& rect : object.collect<UiRect>(SearchScope::liveAndHidden)) rect.parentChanged();
}

}  // namespace engine
