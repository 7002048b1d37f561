#include "engine/render/DrawCall.h"

#include "engine/render/Material.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace engine {

std::vector<DrawCall*> DrawCall::all;

DrawCall::DrawCall(SceneObject& place) : object(place), number(all.empty() ? 0 : all.back()->number + 1) {
    all.push_back(this);
}

DrawCall::~DrawCall() {
    all.erase(std::ranges::lower_bound(all, number, {}, &DrawCall::number));
}

}  // namespace engine
