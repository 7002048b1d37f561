#pragma once

#include "engine/core/Members.h"
#include "engine/render/Renderer.h"

namespace engine {

consteval auto rendererMembers() {
    return Members<Renderer>()
        .field<&Renderer::sortingOrder>("sortingOrder")
        .field<&Renderer::castsShadows>("castsShadows")
        .field<&Renderer::receivesShadows>("receivesShadows")
        .field<&Renderer::reflectionProbes>("reflectionProbes")
        .field<&Renderer::lightmapIndex>("lightmapIndex")
        .field<&Renderer::lightmapRegion>("lightmapPlace");
}

}  // namespace engine
