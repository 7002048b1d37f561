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
    vec4 shadow;
    vec4 eye;
    vec4 forward;
    vec4 ambient;
    vec4 fogColour;
    vec4 fog;
    vec4 lightPlaces[16];
    vec4 lightColours[16];
    vec4 lightAims[16];
};
uniform ivec4 lighting;  // x: index of the sun, or -1; y, z, w: 1 if there are shadows, a lightmap, a shadow mask
uniform ivec4 furtherLights;
uniform highp sampler2DShadow shadowMap;
uniform sampler2D lightmapColour;
uniform sampler2D lightmapMask;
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
    vec3 facet = cross(dFdy(worldPosition), dFdx(worldPosition)) * forward.w;
    vec3 normal = dot(worldNormal, worldNormal) < 0.01 ? facet : worldNormal;
    normal *= dot(normal, facet) < 0.0 ? -1.0 : 1.0;
    return normal / max(length(normal), 1e-20);
}

#ifndef SHADOWED
float sunReaches(vec3 normal) {
    return 1.0;
}
#else
float lightIn(vec2 place, vec2 corner, float depth, float size) {
    vec2 inside = clamp(place, shadow.z * 1.5, 1.0 - shadow.z * 1.5);
    return texture(shadowMap, vec3(corner + inside * size, depth));
}

// How much sunlight arrives here: 1 without a shadow, 0 in the deepest shadow.
float sunReaches(vec3 normal) {
    if (lighting.y == 0) return 1.0;
    float depth = dot(worldPosition - eye.xyz, forward.xyz);
    int count = int(shadow.y);
    int cascade = 0;
    while (cascade < count - 1 && depth > cascadeEnds[cascade]) ++cascade;
    vec3 place = (toShadowMap[cascade] * vec4(worldPosition + normal * cascadePixels[cascade] * 1.5, 1.0)).xyz;
    if (any(lessThan(place, vec3(0.0))) || any(greaterThan(place, vec3(1.0)))) return 1.0;

    float size = count > 1 ? 0.5 : 1.0;
    vec2 corner = vec2(cascade % 2, cascade / 2) * size;
    float reaches = 0.0;
    if (shadow.w > 0.0) {
        // Softens the edge of the shadow over three pixels of the map. Each of the four readings mixes 2 x 2
        // pixels, and is placed between them so that each pixel has the right weight.
        vec2 aside = fract(place.xy / shadow.z) - 0.5;
        vec2 before = -aside - (0.5 - aside) * (0.5 - aside) / (1.0 - aside);
        vec2 after = -aside + (0.5 + aside) * (0.5 + aside) / (1.0 + aside);
        for (int i = 0; i < 4; ++i) {
            vec2 side = vec2(i % 2, i / 2);
            vec2 share = 0.5 + (side - 0.5) * aside;
            vec2 there = place.xy + mix(before, after, side) * shadow.z;
            reaches += lightIn(there, corner, place.z, size) * share.x * share.y;
        }
    } else {
        reaches = lightIn(place.xy, corner, place.z, size);
    }
    // The shadow fades out where the last cascade ends.
    float end = cascadeEnds[count - 1];
    float strength = shadow.x * clamp((end - depth) / (end * 0.1), 0.0, 1.0);
    return 1.0 - strength * (1.0 - reaches);
}
#endif

vec3 furtherLight(int number, vec3 normal) {
    vec3 way = lightPlaces[number].xyz - worldPosition;
    float distance2 = dot(way, way);
    float towardsEnd = distance2 * lightPlaces[number].w;
    float fading = clamp(1.0 - towardsEnd * towardsEnd, 0.0, 1.0);
    vec3 towards = way * inversesqrt(max(distance2, 1e-8));
    float cone = clamp(dot(-towards, lightAims[number].xyz) * lightColours[number].w + lightAims[number].w, 0.0, 1.0);
    float strength = fading * fading * cone * cone * max(dot(normal, towards), 0.0) / max(distance2, 0.01);
    return lightColours[number].rgb * strength;
}

// All light that falls on the surface at this pixel.
vec3 lightOn(vec3 normal) {
    vec3 light = ambient.rgb;
    vec3 sun = lighting.x < 0 ? vec3(0.0)
        : lightColours[lighting.x].rgb * max(dot(normal, lightPlaces[lighting.x].xyz), 0.0);
    float reaches = sunReaches(normal);
#ifdef BAKED
    if (lighting.w != 0) reaches = min(reaches, texture(lightmapMask, lightmapUv).r);
    if (lighting.z != 0) {
        light = texture(lightmapColour, lightmapUv).rgb * 2.0;
        // Without a shadow mask, the lightmap contains sunlight. Shadows remove it, but not the ambient light.
        if (lighting.w == 0) {
            light = max(light - sun * (1.0 - reaches), min(light, ambient.rgb));
            sun = vec3(0.0);
        }
    }
#endif
    light += sun * reaches;
#if LEVEL >= 300
    for (int i = 0; i < 4 && furtherLights[i] >= 0; ++i) light += furtherLight(furtherLights[i], normal);
#endif
    return light;
}

vec3 fogged(vec3 colour) {
#ifdef FOGGY
    float distance = length(worldPosition - eye.xyz);
    float depth = distance * fog.y;
    float clear = fog.x == 1.0 ? 1.0 - (distance - fog.z) * fog.w : exp(fog.x == 2.0 ? -depth : -depth * depth);
    colour = mix(fogColour.rgb, colour, clamp(clear, 0.0, 1.0));
#endif
    return colour;
}

vec4 lit(vec4 colour) {
    return vec4(fogged(colour.rgb * lightOn(surfaceNormal())), colour.a);
}
)";

}  // namespace engine
