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

std::vector<FrustumSlice> frustumSlicesFor(float reach, int count) {
    if (count >= 4)
        return {{0, reach * 0.07f},
                {reach * 0.07f, reach * 0.2f},
                {reach * 0.2f, reach * 0.47f},
                {reach * 0.47f, reach}};
    if (count >= 2) return {{0, reach * 0.25f}, {reach * 0.25f, reach}};
    return {{0, reach}};
}

/// The smallest sphere around what the camera sees in this slice: its centre, and its radius as w. The shadow
/// map shows a sphere, so that its scale stays the same while the camera turns.
Vector4 sphereAround(const Matrix& toView, const Camera& camera, const FrustumSlice& slice) {
    const Matrix back = glm::inverse(toView);
    const Vector3 cameraPosition = camera.transform().position();
    const Vector3 forward = camera.transform().forward();
    std::array<Vector3, 8> corners;
    for (int i = 0; i < 8; ++i) {
        const auto side = [i](int bit) { return i & bit ? 1.0f : -1.0f; };
        Vector4 near = back * Vector4(side(1), side(2), -1, 1), far = back * Vector4(side(1), side(2), 1, 1);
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
    Vector3 begin(0), end(0);
    for (std::size_t i = 0; i < 8; ++i) (i & 4 ? end : begin) += corners[i] / 4.0f;
    const Vector3 way = end - begin;
    const float squaredLength = std::max(glm::dot(way, way), 1e-6f);
    const auto square = [](const Vector3& vector) { return glm::dot(vector, vector); };
    const float share =
        (squaredLength + square(corners[7] - end) - square(corners[0] - begin)) / (2 * squaredLength);
    const Vector3 centre = begin + way * std::clamp(share, 0.0f, 1.0f);
    float radius = 0;
    for (const Vector3& corner : corners) radius = std::max(radius, glm::distance(centre, corner));
    // The radius is rounded up to steps of 1/16, or rounding errors would make the shadows flicker. Without
    // the 0.01, a radius that is already such a step could be rounded up to the next one.
    return {centre, std::ceil(radius * 16 - 0.01f) / 16};
}

/// False for a matrix that shows nothing, for example before it is first set, or if the model has no size.
bool isUsable(const Matrix& fit) {
    for (int i = 0; i < 4; ++i)
        for (int k = 0; k < 4; ++k)
            if (!std::isfinite(fit[i][k])) return false;
    return std::abs(glm::determinant(fit)) > 1e-12f;
}

float lengthOfRow(const Matrix& matrix, int row) {
    return glm::length(Vector3(matrix[0][row], matrix[1][row], matrix[2][row]));
}

}  // namespace

Lighting::Lighting(const DrawList& view) {
    const auto layers = static_cast<std::uint32_t>(view.camera.layers);
    for (const Light* light : Light::live())
        if (static_cast<std::uint32_t>(light->layers) & layers && light->brightness() > 0 &&
            lights.size() < maxLights)
            addLight(*light);
    setAmbientLightAndFog(view.isOrthographicView());
    const Matrix toWorld = inverse(view.view);
    block.eye = toWorld[3];
    block.forward = Vector4(-Vector3(toWorld[2]), view.isMirrorView() ? -1 : 1);
    if (view.camera.rendersShadows && !view.isMirrorView()) addCascades(view);
}

void Lighting::addLight(const Light& light) {
    const std::size_t place = lights.size();
    const Vector3 direction = light.transform().forward();
    const float range = std::max(light.range, 1e-3f);
    const float outer = std::cos(glm::radians(std::clamp(light.spotAngle, 0.1f, 179.0f)) / 2);
    const float inner = std::cos(glm::radians(std::clamp(light.innerSpotAngle, 0.0f, light.spotAngle)) / 2);
    const bool isSpotLight = light.type == Light::Type::spot;
    const float edgeSharpness = isSpotLight ? 1 / std::max(inner - outer, 1e-3f) : 0;
    block.places[place] = light.type == Light::Type::directional
                              ? Vector4(-direction, 0)
                              : Vector4(light.transform().position(), 1 / (range * range));
    block.colours[place] =
        Vector4(Vector3(light.colour.r, light.colour.g, light.colour.b) * light.intensity, edgeSharpness);
    block.aims[place] = Vector4(direction, isSpotLight ? -outer * edgeSharpness : 1);
    lights.push_back(&light);
}

void Lighting::setAmbientLightAndFog(bool isOrthographic) {
    const Surroundings& here = Surroundings::current();
    block.ambient = toVector(here.ambient);
    block.fogColour = toVector(here.fogColour);
    // An orthographic view, like that of an actor in the user interface, has no fog, because nothing is far
    // away there.
    const bool hasFog = here.hasFog && !isOrthographic;
    block.fog = {hasFog ? static_cast<float>(here.fogMode) : 0, here.fogDensity, here.fogStart,
                 1 / std::max(here.fogEnd - here.fogStart, 1e-3f)};
}

Lighting::ModelLights Lighting::on(const DrawList::Item& item) const {
    ModelLights chosen;
    const std::uint32_t layer = layer::bit(item.layer);
    std::array<float, maxSpotAndPointLights> strengths{};
    float brightest = 0;
    for (std::size_t i = 0; i < lights.size(); ++i) {
        const Light& light = *lights[i];
        if (!(static_cast<std::uint32_t>(light.layers) & layer)) continue;
        float strength = light.brightness();
        if (light.type == Light::Type::directional) {
            if (!(strength > brightest)) continue;
            brightest = strength;
            chosen.sun = static_cast<int>(i);
            continue;
        }
        const float distance =
            std::max(glm::distance(light.transform().position(), item.centre) - item.radius, 0.1f);
        if (distance > light.range) continue;
        strength /= distance * distance;
        int candidate = static_cast<int>(i);
        for (std::size_t k = 0; k < strengths.size(); ++k)
            if (strength > strengths[k]) {
                std::swap(strength, strengths[k]);
                std::swap(candidate, chosen.further[k]);
            }
    }
    chosen.receivesShadows = !cascades.empty() && (!item.renderer || item.renderer->receivesShadows) &&
                             chosen.sun >= 0 &&
                             lights[static_cast<std::size_t>(chosen.sun)]->shadows != ShadowQuality::none;
    return chosen;
}

void Lighting::addCascades(const DrawList& view) {
    const Quality& quality = Quality::getInstance();
    const Light* const sun = Light::brightest(static_cast<std::uint32_t>(view.camera.layers), true);
    if (!sun || quality.shadows == ShadowQuality::none || !(quality.shadowDistance > 0)) return;
    using Given = HQMainLightShadowCasterPass;
    const bool usesCustomMatrices =
        Given::HighQualityShadow && isUsable(Given::projMatrix * Given::viewMatrix);

    shadowDirectionAndLength = sun->transform().forward() * maxShadowLength;
    const auto slices = frustumSlicesFor(quality.shadowDistance, quality.shadowCascades);
    shadowMapSize = shadowMapSizeFor(quality.shadowResolution);
    const int size = slices.size() > 1 ? shadowMapSize / 2 : shadowMapSize;
    Matrix worldToLight = inverse(placement({}, sun->transform().rotation(), {1, 1, 1}));
    for (int column = 0; column < 4; ++column) worldToLight[column][2] = -worldToLight[column][2];
    for (std::size_t i = 0; i < slices.size(); ++i) {
        const Vector4 sphere = sphereAround(view.viewProjection(), view.camera, slices[i]);
        // The shadow map moves by whole pixels, or the edges of shadows would flicker when the camera moves.
        // That needs a border of two pixels around the sphere.
        const float pixel = 2 * sphere.w / static_cast<float>(size - 4);
        Vector3 centre = transformPoint(worldToLight, Vector3(sphere));
        centre.x = std::round(centre.x / pixel) * pixel;
        centre.y = std::round(centre.y / pixel) * pixel;
        const float half = pixel * static_cast<float>(size) / 2;
        const Matrix fit = glm::orthoRH_NO(centre.x - half, centre.x + half, centre.y - half, centre.y + half,
                                           -centre.z - half - maxShadowLength, -centre.z + half) *
                           worldToLight;
        const Matrix worldToShadowMap = usesCustomMatrices ? Given::projMatrix * Given::viewMatrix : fit;
        const auto place = static_cast<int>(i);
        cascades.push_back({fit, worldToShadowMap, place % 2 * size, place / 2 * size, size});
        block.toShadowMap[i] = glm::translate(Matrix(1), Vector3(0.5f)) *
                               glm::scale(Matrix(1), Vector3(0.5f)) * worldToShadowMap;
        block.cascadeEnds[place] = slices[i].end;
        block.cascadePixels[place] =
            2 / std::max(lengthOfRow(worldToShadowMap, 0), 1e-6f) / static_cast<float>(size);
    }
    const bool hasSoftShadows = quality.shadows == ShadowQuality::soft && sun->shadows == ShadowQuality::soft;
    block.shadow = {std::min(sun->shadowStrength, 1.0f), static_cast<float>(slices.size()),
                    1 / static_cast<float>(size), hasSoftShadows};
}

}  // namespace engine
