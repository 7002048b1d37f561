#include "client/resource/holders/FontLoadParam.h"

#include "engine/scene/SceneObject.h"

namespace client {

void FontLoadParam::onAssetsLoaded() {
    if (const auto object = firstTemplateObject()) _font = object->get<engine::Font>();
}

}  // namespace client
