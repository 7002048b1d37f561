#pragma once

#include <string_view>

namespace engine {

/// The functions that shaders can call to be lit, see README.md. This text is put before the shader's own
/// text. Only for engine/render.
inline constexpr std::string_view lightFunctionsSource = R"(
layout(std140) uniform Light {
    mat4 toShadowMap[4];
    vec4 cascadeEnds;
    vec4 cascadePixels;
    vec4 shadowParameters;
    vec4 eye;
    vec4 forward;
    vec4 ambient;
    vec4 fogColour;
    vec4 fogParameters;
    vec4 lightPositions[16];
    vec4 lightColours[16];
    vec4 lightDirections[16];
};
uniform ivec4 lighting;  // x: index of the sun, or -1; y, z, w: 1 if there are shadows, a lightmap, a shadow mask
uniform ivec4 furtherLights;
uniform highp sampler2DShadow shadowMap;
uniform sampler2D lightmapColour;
uniform sampler2D shadowMask;
in vec3 worldNormal;
in vec2 lightmapUv;

// Whether a directional light shines on this model.
bool hasSun() {
    return lighting.x >= 0;
}

vec3 towardsEye() {
    return normalize(eye.xyz - worldPosition);
}

// The normal on the side that the camera sees. Without normals in the mesh, each triangle is lit as a flat surface.
vec3 surfaceNormal() {
    vec3 faceNormal = cross(dFdy(worldPosition), dFdx(worldPosition)) * forward.w;
    vec3 normal = dot(worldNormal, worldNormal) < 0.01 ? faceNormal : worldNormal;
    normal *= dot(normal, faceNormal) < 0.0 ? -1.0 : 1.0;
    return normal / max(length(normal), 1e-20);
}

#ifndef SHADOWED
float sunReaches(vec3 normal) {
    return 1.0;
}
#else
float visibilityInCascade(vec2 cascadeUv, vec2 cascadeCorner, float depth, float cascadeSize) {
    vec2 clampedUv = clamp(cascadeUv, shadowParameters.z * 1.5, 1.0 - shadowParameters.z * 1.5);
    return texture(shadowMap, vec3(cascadeCorner + clampedUv * cascadeSize, depth));
}

// How much sunlight arrives here: 1 without a shadow, 0 in the deepest shadow.
float sunReaches(vec3 normal) {
    if (lighting.y == 0) return 1.0;
    float viewDepth = dot(worldPosition - eye.xyz, forward.xyz);
    int cascadeCount = int(shadowParameters.y);
    int cascade = 0;
    while (cascade < cascadeCount - 1 && viewDepth > cascadeEnds[cascade]) ++cascade;
    vec3 positionInCascade =
        (toShadowMap[cascade] * vec4(worldPosition + normal * cascadePixels[cascade] * 1.5, 1.0)).xyz;
    if (any(lessThan(positionInCascade, vec3(0.0))) || any(greaterThan(positionInCascade, vec3(1.0)))) return 1.0;

    float cascadeSize = cascadeCount > 1 ? 0.5 : 1.0;
    vec2 cascadeCorner = vec2(cascade % 2, cascade / 2) * cascadeSize;
    float visibility = 0.0;
    if (shadowParameters.w > 0.0) {
        // Softens the edge of the shadow over three pixels of the map. Each of the four readings mixes 2 x 2
        // pixels, and is placed between them so that each pixel has the right weight.
        vec2 offsetInPixel = fract(positionInCascade.xy / shadowParameters.z) - 0.5;
        vec2 lowerOffset = -offsetInPixel - (0.5 - offsetInPixel) * (0.5 - offsetInPixel) / (1.0 - offsetInPixel);
        vec2 upperOffset = -offsetInPixel + (0.5 + offsetInPixel) * (0.5 + offsetInPixel) / (1.0 + offsetInPixel);
        for (int i = 0; i < 4; ++i) {
            vec2 quadrant = vec2(i % 2, i / 2);
            vec2 axisWeights = 0.5 + (quadrant - 0.5) * offsetInPixel;
            vec2 sampleUv = positionInCascade.xy + mix(lowerOffset, upperOffset, quadrant) * shadowParameters.z;
            visibility += visibilityInCascade(sampleUv, cascadeCorner, positionInCascade.z, cascadeSize) *
                          axisWeights.x * axisWeights.y;
        }
    } else {
        visibility = visibilityInCascade(positionInCascade.xy, cascadeCorner, positionInCascade.z, cascadeSize);
    }
    // The shadow fades out where the last cascade ends.
    float lastCascadeEnd = cascadeEnds[cascadeCount - 1];
    float shadowStrength = shadowParameters.x * clamp((lastCascadeEnd - viewDepth) / (lastCascadeEnd * 0.1), 0.0, 1.0);
    return 1.0 - shadowStrength * (1.0 - visibility);
}
#endif

vec3 furtherLightOn(int lightIndex, vec3 normal) {
    vec3 vectorToLight = lightPositions[lightIndex].xyz - worldPosition;
    float squaredDistance = dot(vectorToLight, vectorToLight);
    float squaredRangeFraction = squaredDistance * lightPositions[lightIndex].w;
    float rangeFalloff = clamp(1.0 - squaredRangeFraction * squaredRangeFraction, 0.0, 1.0);
    vec3 directionToLight = vectorToLight * inversesqrt(max(squaredDistance, 1e-8));
    float coneFalloff = clamp(dot(-directionToLight, lightDirections[lightIndex].xyz) * lightColours[lightIndex].w +
                              lightDirections[lightIndex].w, 0.0, 1.0);
    float strength = rangeFalloff * rangeFalloff * coneFalloff * coneFalloff *
                     max(dot(normal, directionToLight), 0.0) / max(squaredDistance, 0.01);
    return lightColours[lightIndex].rgb * strength;
}

// All light that falls on the surface at this pixel.
vec3 lightOn(vec3 normal) {
    vec3 light = ambient.rgb;
    vec3 sunlight = lighting.x < 0 ? vec3(0.0)
        : lightColours[lighting.x].rgb * max(dot(normal, lightPositions[lighting.x].xyz), 0.0);
    float sunVisibility = sunReaches(normal);
#ifdef BAKED
    if (lighting.w != 0) sunVisibility = min(sunVisibility, texture(shadowMask, lightmapUv).r);
    if (lighting.z != 0) {
        light = texture(lightmapColour, lightmapUv).rgb * 2.0;
        // Without a shadow mask, the lightmap contains sunlight. Shadows remove it, but not the ambient light.
        if (lighting.w == 0) {
            light = max(light - sunlight * (1.0 - sunVisibility), min(light, ambient.rgb));
            sunlight = vec3(0.0);
        }
    }
#endif
    light += sunlight * sunVisibility;
#if LEVEL >= 300
    for (int i = 0; i < 4 && furtherLights[i] >= 0; ++i) light += furtherLightOn(furtherLights[i], normal);
#endif
    return light;
}

vec3 fogged(vec3 colour) {
#ifdef FOGGY
    float eyeDistance = length(worldPosition - eye.xyz);
    float opticalDepth = eyeDistance * fogParameters.y;
    float transmittance = fogParameters.x == 1.0
        ? 1.0 - (eyeDistance - fogParameters.z) * fogParameters.w
        : exp(fogParameters.x == 2.0 ? -opticalDepth : -opticalDepth * opticalDepth);
    colour = mix(fogColour.rgb, colour, clamp(transmittance, 0.0, 1.0));
#endif
    return colour;
}

vec4 lit(vec4 colour) {
    return vec4(fogged(colour.rgb * lightOn(surfaceNormal())), colour.a);
}
)";

}  // namespace engine
