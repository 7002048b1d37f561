#include "engine/render/DrawCall.h"

#include "engine/render/Material.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace engine {

std::vector<DrawCall*> DrawCall::allDrawCalls;

DrawCall::DrawCall(SceneObject& sceneObject)
    : object(sceneObject),
      creationNumber(allDrawCalls.empty() ? 0 : allDrawCalls.back()->creationNumber + 1) {
    allDrawCalls.push_back(this);
}

DrawCall::~DrawCall() {
    allDrawCalls.erase(std::ranges::lower_bound(allDrawCalls, creationNumber, {}, &DrawCall::creationNumber));
}

}  // namespace engine
