#include "client/resource/holders/FontLoadParam.h"

#include "engine/scene/SceneObject.h"

namespace client {

void FontLoadParam::onAssetsRead() {
    if (const auto object = firstObject()) _font = object->get<engine::Font>();
}

}  // namespace client
