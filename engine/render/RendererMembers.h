#pragma once

#include "engine/core/Members.h"
#include "engine/render/Renderer.h"

namespace engine {

consteval auto rendererMembers() {
    return Members<Renderer>().field<&Renderer::sortingOrder>("sortingOrder");
}

}  // namespace engine
