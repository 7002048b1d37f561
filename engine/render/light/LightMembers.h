#pragma once

#include "engine/core/Members.h"
#include "engine/render/light/Light.h"
#include "engine/render/light/Surroundings.h"

namespace engine {

consteval auto lightMembers() {
    return Members<Light>()
        .field<&Light::type>("type")
        .field<&Light::colour>("colour")
        .field<&Light::intensity>("intensity")
        .field<&Light::layers>("layers")
        .field<&Light::range>("range")
        .field<&Light::spotAngle>("spotAngle")
        .field<&Light::innerSpotAngle>("innerSpotAngle")
        .field<&Light::shadows>("shadows")
        .field<&Light::shadowStrength>("shadowStrength")
        .field<&Light::shadowNearPlane>("shadowNearPlane")
        .field<&Light::bounceIntensity>("bounceIntensity");
}

consteval auto surroundingsMembers() {
    return Members<Surroundings>()
        .field<&Surroundings::ambient>("ambient")
        .field<&Surroundings::ambientIntensity>("ambientIntensity")
        .field<&Surroundings::hasFog>("hasFog")
        .field<&Surroundings::fogColour>("fogColour")
        .field<&Surroundings::fogMode>("fogMode")
        .field<&Surroundings::fogDensity>("fogDensity")
        .field<&Surroundings::fogStart>("fogStart")
        .field<&Surroundings::fogEnd>("fogEnd")
        .field<&Surroundings::sky>("sky");
}

}  // namespace engine
