#include "engine/render/light/Lighting.h"

#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "engine/render/Renderer.h"
#include "engine/render/light/HQMainLightShadowCasterPass.h"
#include "engine/render/light/Light.h"
#include "engine/render/light/Surroundings.h"

#include <glm/ext/matrix_clip_space.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {
namespace {

/// How far outside of the visible area a model may be and still cast a shadow into it.
constexpr float maxShadowLength = 100;

/// The width and height of the shadow map. The setting is clamped, because scripts may set any number.
int shadowMapSizeFor(ShadowResolution resolution) {
    return 512 << static_cast<int>(std::clamp(resolution, ShadowResolution::low, ShadowResolution::highest));
}

/// A range of distances from the camera, for one part of the shadow map.
struct FrustumSlice {
    float begin, end;
};

std::vector<FrustumSlice> frustumSlicesFor(float shadowDistance, int cascadeCount) {
    if (cascadeCount >= 4)
        return {{0, shadowDistance * 0.07f},
                {shadowDistance * 0.07f, shadowDistance * 0.2f},
                {shadowDistance * 0.2f, shadowDistance * 0.47f},
                {shadowDistance * 0.47f, shadowDistance}};
    if (cascadeCount >= 2) return {{0, shadowDistance * 0.25f}, {shadowDistance * 0.25f, shadowDistance}};
    return {{0, shadowDistance}};
}

/// The smallest sphere around what the camera sees in this slice: its centre, and its radius as w. The shadow
/// map shows a sphere, so that its scale stays the same while the camera turns.
Vector4 sphereAround(const Matrix& viewProjection, const Camera& camera, const FrustumSlice& slice) {
    const Matrix clipToWorld = glm::inverse(viewProjection);
    const Vector3 cameraPosition = camera.transform().position();
    const Vector3 forward = camera.transform().forward();
    std::array<Vector3, 8> corners;
    for (int i = 0; i < 8; ++i) {
        const auto clipCoordinate = [i](int bit) { return i & bit ? 1.0f : -1.0f; };
        Vector4 near = clipToWorld * Vector4(clipCoordinate(1), clipCoordinate(2), -1, 1),
                far = clipToWorld * Vector4(clipCoordinate(1), clipCoordinate(2), 1, 1);
        near /= near.w;
        far /= far.w;
        const float nearDepth = glm::dot(Vector3(near) - cameraPosition, forward);
        const float farDepth = glm::dot(Vector3(far) - cameraPosition, forward);
        const float depth = std::clamp(i & 4 ? slice.end : slice.begin, nearDepth, farDepth);
        corners[static_cast<std::size_t>(i)] =
            Vector3(near) +
            Vector3(far - near) * ((depth - nearDepth) / std::max(farDepth - nearDepth, 1e-6f));
    }
    // The centre of the smallest sphere around the slice has the same distance from the near and the far
    // corners. If that point lies beyond the far corners, the middle of the far corners is used instead.
    Vector3 nearCentre(0), farCentre(0);
    for (std::size_t i = 0; i < 8; ++i) (i & 4 ? farCentre : nearCentre) += corners[i] / 4.0f;
    const Vector3 nearToFar = farCentre - nearCentre;
    const float squaredLength = std::max(glm::dot(nearToFar, nearToFar), 1e-6f);
    const auto squaredLengthOf = [](const Vector3& vector) { return glm::dot(vector, vector); };
    const float centreFraction =
        (squaredLength + squaredLengthOf(corners[7] - farCentre) - squaredLengthOf(corners[0] - nearCentre)) /
        (2 * squaredLength);
    const Vector3 centre = nearCentre + nearToFar * std::clamp(centreFraction, 0.0f, 1.0f);
    float radius = 0;
    for (const Vector3& corner : corners) radius = std::max(radius, glm::distance(centre, corner));
    // The radius is rounded up to steps of 1/16, or rounding errors would make the shadows flicker. Without
    // the 0.01, a radius that is already such a step could be rounded up to the next one.
    return {centre, std::ceil(radius * 16 - 0.01f) / 16};
}

/// False for a matrix that shows nothing, for example before it is first set, or if the model has no size.
bool isUsable(const Matrix& matrix) {
    for (int i = 0; i < 4; ++i)
        for (int k = 0; k < 4; ++k)
            if (!std::isfinite(matrix[i][k])) return false;
    return std::abs(glm::determinant(matrix)) > 1e-12f;
}

float lengthOfRow(const Matrix& matrix, int row) {
    return glm::length(Vector3(matrix[0][row], matrix[1][row], matrix[2][row]));
}

}  // namespace

Lighting::Lighting(const DrawList& drawList) {
    const Matrix viewToWorld = inverse(drawList.viewMatrix);
    for (const Light* light : chooseLights(drawList.camera.layers, viewToWorld[3])) addLight(*light);
    setAmbientLightAndFog(drawList.isOrthographicView());
    uniformBlock.eye = viewToWorld[3];
    uniformBlock.forward = Vector4(-Vector3(viewToWorld[2]), drawList.isMirrorView() ? -1 : 1);
    if (drawList.camera.rendersShadows && !drawList.isMirrorView()) addCascades(drawList);
}

std::vector<const Light*> Lighting::chooseLights(std::int32_t layers, const Vector3& cameraPosition) {
    std::vector<const Light*> chosenLights;
    for (const Light* light : Light::liveLights())
        if (light->layers & layers && light->brightness() > 0) chosenLights.push_back(light);
    if (chosenLights.size() <= maxLights) return chosenLights;
    std::ranges::stable_sort(chosenLights, {}, [&](const Light* light) {
        return light->type == Light::Type::directional
                   ? -std::numeric_limits<float>::infinity()
                   : glm::distance(cameraPosition, light->transform().position()) - light->range;
    });
    chosenLights.resize(maxLights);
    return chosenLights;
}

void Lighting::addLight(const Light& light) {
    const std::size_t lightIndex = lights.size();
    const Vector3 direction = light.transform().forward();
    const float range = std::max(light.range, 1e-3f);
    const float outerCosine = std::cos(glm::radians(std::clamp(light.spotAngle, 0.1f, 179.0f)) / 2);
    const float innerCosine =
        std::cos(glm::radians(std::clamp(light.innerSpotAngle, 0.0f, light.spotAngle)) / 2);
    const bool isSpotLight = light.type == Light::Type::spot;
    const float edgeSharpness = isSpotLight ? 1 / std::max(innerCosine - outerCosine, 1e-3f) : 0;
    uniformBlock.lightPositions[lightIndex] =
        light.type == Light::Type::directional ? Vector4(-direction, 0)
                                               : Vector4(light.transform().position(), 1 / (range * range));
    uniformBlock.lightColours[lightIndex] =
        Vector4(Vector3(light.colour.r, light.colour.g, light.colour.b) * light.intensity, edgeSharpness);
    uniformBlock.lightDirections[lightIndex] =
        Vector4(direction, isSpotLight ? -outerCosine * edgeSharpness : 1);
    lights.push_back(&light);
}

void Lighting::setAmbientLightAndFog(bool isOrthographic) {
    const Surroundings& surroundings = Surroundings::current();
    uniformBlock.ambient = toVector(surroundings.ambient);
    uniformBlock.fogColour = toVector(surroundings.fogColour);
    // An orthographic view, like that of an actor in the user interface, has no fog, because nothing is far
    // away there.
    const bool hasFog = surroundings.hasFog && !isOrthographic;
    uniformBlock.fogParameters = {hasFog ? static_cast<float>(surroundings.fogMode) : 0,
                                  surroundings.fogDensity, surroundings.fogStart,
                                  1 / std::max(surroundings.fogEnd - surroundings.fogStart, 1e-3f)};
}

Lighting::ModelLights Lighting::lightsFor(const DrawList::Item& item) const {
    ModelLights modelLights;
    const std::uint32_t layerBit = layer::bit(item.layer);
    std::array<float, maxSpotAndPointLights> strengths{};
    float sunBrightness = 0;
    for (std::size_t i = 0; i < lights.size(); ++i) {
        const Light& light = *lights[i];
        if (!(static_cast<std::uint32_t>(light.layers) & layerBit)) continue;
        float strength = light.brightness();
        if (light.type == Light::Type::directional) {
            if (!(strength > sunBrightness)) continue;
            sunBrightness = strength;
            modelLights.sunIndex = static_cast<int>(i);
            continue;
        }
        const float distance =
            std::max(glm::distance(light.transform().position(), item.centre) - item.radius, 0.1f);
        if (distance > light.range) continue;
        strength /= distance * distance;
        int lightIndex = static_cast<int>(i);
        for (std::size_t k = 0; k < strengths.size(); ++k)
            if (strength > strengths[k]) {
                std::swap(strength, strengths[k]);
                std::swap(lightIndex, modelLights.furtherLights[k]);
            }
    }
    modelLights.receivesShadows =
        !cascades.empty() && (!item.renderer || item.renderer->receivesShadows) &&
        modelLights.sunIndex >= 0 &&
        lights[static_cast<std::size_t>(modelLights.sunIndex)]->shadows != ShadowQuality::none;
    return modelLights;
}

void Lighting::addCascades(const DrawList& drawList) {
    const Quality& quality = Quality::getInstance();
    const Light* const sun =
        Light::brightestDirectional(static_cast<std::uint32_t>(drawList.camera.layers), true);
    if (!sun || quality.shadows == ShadowQuality::none || !(quality.shadowDistance > 0)) return;
    using ShadowOverride = HQMainLightShadowCasterPass;
    const bool usesCustomMatrices = ShadowOverride::HighQualityShadow &&
                                    isUsable(ShadowOverride::projMatrix * ShadowOverride::viewMatrix);

    shadowVector = sun->transform().forward() * maxShadowLength;
    const auto slices = frustumSlicesFor(quality.shadowDistance, quality.shadowCascades);
    shadowMapSize = shadowMapSizeFor(quality.shadowResolution);
    const int cascadeSize = slices.size() > 1 ? shadowMapSize / 2 : shadowMapSize;
    Matrix worldToLight = inverse(composeMatrix({}, sun->transform().rotation(), {1, 1, 1}));
    for (int column = 0; column < 4; ++column) worldToLight[column][2] = -worldToLight[column][2];
    for (std::size_t i = 0; i < slices.size(); ++i) {
        const Vector4 sphere = sphereAround(drawList.viewProjection(), drawList.camera, slices[i]);
        // The shadow map moves by whole pixels, or the edges of shadows would flicker when the camera moves.
        // That needs a border of two pixels around the sphere.
        const float pixelSize = 2 * sphere.w / static_cast<float>(cascadeSize - 4);
        Vector3 centre = transformPoint(worldToLight, Vector3(sphere));
        centre.x = std::round(centre.x / pixelSize) * pixelSize;
        centre.y = std::round(centre.y / pixelSize) * pixelSize;
        const float halfExtent = pixelSize * static_cast<float>(cascadeSize) / 2;
        const Matrix cullingMatrix =
            glm::orthoRH_NO(centre.x - halfExtent, centre.x + halfExtent, centre.y - halfExtent,
                            centre.y + halfExtent, -centre.z - halfExtent - maxShadowLength,
                            -centre.z + halfExtent) *
            worldToLight;
        const Matrix worldToShadowMap =
            usesCustomMatrices ? ShadowOverride::projMatrix * ShadowOverride::viewMatrix : cullingMatrix;
        const auto cascadeIndex = static_cast<int>(i);
        cascades.push_back({cullingMatrix, worldToShadowMap, cascadeIndex % 2 * cascadeSize,
                            cascadeIndex / 2 * cascadeSize, cascadeSize});
        uniformBlock.toShadowMap[i] = glm::translate(Matrix(1), Vector3(0.5f)) *
                                      glm::scale(Matrix(1), Vector3(0.5f)) * worldToShadowMap;
        uniformBlock.cascadeEnds[cascadeIndex] = slices[i].end;
        uniformBlock.cascadePixels[cascadeIndex] =
            2 / std::max(lengthOfRow(worldToShadowMap, 0), 1e-6f) / static_cast<float>(cascadeSize);
    }
    const bool hasSoftShadows = quality.shadows == ShadowQuality::soft && sun->shadows == ShadowQuality::soft;
    uniformBlock.shadowParameters = {std::min(sun->shadowStrength, 1.0f), static_cast<float>(slices.size()),
                                     1 / static_cast<float>(cascadeSize), hasSoftShadows};
}

}  // namespace engine
