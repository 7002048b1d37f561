#include "engine/ui/UiRect.h"

#include <algorithm>

namespace engine {

Handle<UiRect> UiRect::above() const {
    if (!isNearestKnown || (!nearest && nearest != Handle<UiRect>())) {
        const Handle<SceneObject> parent = object().parent();
        nearest = parent ? parent->getHereOrAbove<UiRect>() : nullptr;
        isNearestKnown = true;
    }
    return nearest;
}

void UiRect::alpha(float alpha) {
    const float cut = alpha > 0 ? std::min(alpha, 1.0f) : 0;  // written so that NaN becomes 0
    if (cut == ownAlpha) return;
    ownAlpha = cut;
    if (object().childCount() == 0) return alphaChanged();
    for (UiRect& rect : object().collect<UiRect>()) rect.alphaChanged();
}

float UiRect::finalAlpha() const {
    float product = ownAlpha;
    for (Handle<UiRect> outer = above(); outer; outer = outer->above()) product *= outer->ownAlpha;
    return product;
}

void UiRect::parentChanged() {
    isNearestKnown = false;
    alphaChanged();
}

void UiRect::tellParentChanged(const SceneObject& object) {
    for (UiRect& rect : object.collect<UiRect>(Take::hiddenToo)) rect.parentChanged();
}

}  // namespace engine
