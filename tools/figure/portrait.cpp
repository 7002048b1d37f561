#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/image/Image.h"
#include "engine/math/Matrix.h"
#include "tools/figure/Figure.h"
#include "tools/figure/WordReader.h"
#include "tools/place/DepthMap.h"
#include "tools/place/Rays.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <limits>
#include <string>
#include <string_view>
#include <vector>

// Draws a portrait of a figure, which is a hero or monster that buildfigure has made, on a transparent
// background. It shows the first pose of the figure's action "portrait", in the light that a table describes:
//
//     size 900 1000              of the picture, in pixels
//     sky  9AA2E0 5A4470 0.6     the colours from above and from all around, and their strength
//     sun  FFB060 1  20 -140 12  colour, strength, angles down and to the side, half its width in degrees
//     glow FFF0B8                surfaces with this colour shine by themselves
//     alma 1.35 0.72             the figure "alma": height of the picture's middle, and half of the
//                                visible height, in metres
//         lamp lantern 0 0 -0.1 FFB547 0.5   a lamp: bone, position there, colour, strength

namespace {

using engine::Colour;
using engine::Matrix;
using engine::normalized;
using engine::transformPoint;
using engine::Vector2;
using engine::Vector3;

/// Shadow rays begin this far above a surface, or the surface would cast shadows on itself.
constexpr float shadowRayOffset = 0.01f;
constexpr int samplesPerPixelSide = 4;

struct PortraitSun {
    Vector3 colour;
    float tilt = 0, turn = 0, angularRadius = 0;
};
struct PortraitLamp {
    std::string boneName;
    Vector3 position, colour;
    float strength = 0;
};

/// The settings for one figure, from the table that the beginning of this file explains.
struct PortraitSettings {
    int width = 0, height = 0;
    Vector3 skyColour{}, ambientColour{};
    std::vector<PortraitSun> suns;
    std::vector<Vector3> glowColours;
    float middleHeight = 0, halfVisibleHeight = 0;
    std::vector<PortraitLamp> lamps;

    static PortraitSettings read(const std::string& file, const std::string& name) {
        PortraitSettings settings;
        bool isForThisFigure = false;
        const std::string text = engine::files::readText(file);
        for (const std::string_view line : engine::text::split(text, "\n")) {
            WordReader words(line);
            if (words.isEmpty()) continue;
            const std::string_view keyword = words.next();
            if (keyword == "size") {
                settings.width = static_cast<int>(words.nextNumber());
                settings.height = static_cast<int>(words.nextNumber());
            } else if (keyword == "sky") {
                const Vector3 skyColour = rgb(words.nextColour()), ambientColour = rgb(words.nextColour());
                const float strength = words.nextNumber();
                settings.skyColour = skyColour * strength;
                settings.ambientColour = ambientColour * strength;
            } else if (keyword == "sun") {
                const Vector3 colour = rgb(words.nextColour());
                const float strength = words.nextNumber(), tilt = words.nextNumber(),
                            turn = words.nextNumber();
                settings.suns.push_back({colour * strength, tilt, turn, words.nextNumber()});
            } else if (keyword == "glow") {
                while (!words.isEmpty()) settings.glowColours.push_back(rgb(words.nextColour()));
            } else if (keyword == "lamp") {
                const std::string boneName(words.next());
                const Vector3 position = words.nextVector(), colour = rgb(words.nextColour());
                const float strength = words.nextNumber();
                if (isForThisFigure) settings.lamps.push_back({boneName, position, colour, strength});
            } else if (isForThisFigure = keyword == name; isForThisFigure) {
                settings.middleHeight = words.nextNumber();
                settings.halfVisibleHeight = words.nextNumber();
            }
        }
        if (settings.halfVisibleHeight <= 0) throw engine::Error("{} has no line for {}", file, name);
        return settings;
    }
};

struct Surface {
    Vector3 normal, colour;
};

/// The figure as the camera sees it: the middle of the picture is at 0, and z is the depth.
class PosedFigure {
public:
    PosedFigure(const std::string& file, const std::string& meshFile, float middleHeight)
        : figure(Figure::read(file)) {
        const auto action = std::ranges::find(figure.actions, "portrait", &Action::name);
        if (action == figure.actions.end()) throw engine::Error("{} has no action \"portrait\"", file);
        applyPose(action->keyframes.front().pose, middleHeight);

        const engine::Json mesh = engine::Json::read(engine::files::readText(meshFile));
        std::vector<Vector3> points;
        for (std::size_t i = 0; i < mesh["points"].list().size(); ++i) {
            const Vector3 restingPoint = toVector(mesh["points"][i]);
            const engine::Json& weights = mesh["weights"][i];
            Vector3 point{};
            for (std::size_t k = 0; k + 1 < weights.list().size(); k += 2)
                point += transformPoint(skinningMatrices[static_cast<std::size_t>(weights[k].toInt32())],
                                        restingPoint) *
                         weights[k + 1].toFloat();
            points.push_back(point);
        }
        const engine::Json::List& triangles = mesh["triangles"].list();
        for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
            for (std::size_t k = 0; k < 3; ++k)
                corners.push_back(points[static_cast<std::size_t>(triangles[i + k].toInt32())]);
            const Vector3* const triangleCorners = &corners[i];
            surfaces.push_back({normalized(glm::cross(triangleCorners[1] - triangleCorners[0],
                                                      triangleCorners[2] - triangleCorners[0])),
                                toVector(mesh["colours"][triangles[i].toInt32()])});
        }
    }

    Vector3 positionOnBone(std::string_view boneName, const Vector3& position) const {
        const auto found = std::ranges::find(figure.bones, boneName, &Bone::name);
        if (found == figure.bones.end()) throw engine::Error("there is no bone \"{}\"", boneName);
        return transformPoint(boneTransforms[static_cast<std::size_t>(found - figure.bones.begin())],
                              position);
    }

    std::vector<Vector3> corners;  ///< three corners for each triangle
    std::vector<Surface> surfaces;

private:
    static Vector3 toVector(const engine::Json& list) {
        return {list[0].toFloat(), list[1].toFloat(), list[2].toFloat()};
    }

    /// Puts the figure into this pose, and turns it toward the camera. `middleHeight` is the height at the
    /// middle of the picture.
    void applyPose(const Pose& pose, float middleHeight) {
        const Matrix rootTransform =
            composeMatrix({0, -middleHeight, 0}, engine::Rotation::fromEuler({0, 180, 0}), Vector3(1));
        for (std::size_t i = 0; i < figure.bones.size(); ++i) {
            const auto found = pose.bonePoses.find(i);
            const Pose::BonePose bonePose = found == pose.bonePoses.end() ? Pose::BonePose() : found->second;
            const Bone& bone = figure.bones[i];
            boneTransforms.push_back((bone.parent ? boneTransforms[*bone.parent] : rootTransform) *
                                     composeMatrix(bone.position + bonePose.offset,
                                                   engine::Rotation::fromEuler(bonePose.degrees),
                                                   Vector3(1)));
            skinningMatrices.push_back(boneTransforms[i] *
                                       engine::composeMatrix(-figure.restingPosition(i), {}, Vector3(1)));
        }
    }

    const Figure figure;
    std::vector<Matrix> boneTransforms;
    std::vector<Matrix> skinningMatrices;  ///< from the resting position to the pose
};

class PortraitRenderer {
public:
    PortraitRenderer(const PosedFigure& posedFigure, const PortraitSettings& settings)
        : posedFigure(posedFigure),
          settings(settings),
          columns(settings.width * samplesPerPixelSide),
          rows(settings.height * samplesPerPixelSide),
          samplesPerMetreAtCentre(static_cast<float>(rows) / 2 / settings.halfVisibleHeight),
          samples(static_cast<std::size_t>(columns) * static_cast<std::size_t>(rows)) {
        for (std::size_t i = 0; i < posedFigure.surfaces.size(); ++i) rasterizeTriangle(i);
        findPixelFragments();
        computeLight();
    }

    engine::Image composePicture() const {
        std::vector<Vector3> colours(static_cast<std::size_t>(settings.width * settings.height), Vector3(0));
        std::vector<float> opacities(colours.size(), 0);
        for (const PixelFragment& fragment : pixelFragments) {
            const float coverage = fragment.sampleCount / (samplesPerPixelSide * samplesPerPixelSide);
            colours[fragment.pixel] += finalColour(fragment) * coverage;
            opacities[fragment.pixel] += coverage;
        }
        engine::Image picture(settings.width, settings.height);
        for (int y = 0; y < settings.height; ++y)
            for (int x = 0; x < settings.width; ++x) {
                const auto pixel = static_cast<std::size_t>(y * settings.width + x);
                Vector3 colour = colours[pixel];
                float opacity = opacities[pixel];
                for (const PortraitLamp& lamp : settings.lamps) {
                    const float haloOpacity = haloOpacityAt(lamp, x, y);
                    colour = colour * (1 - haloOpacity) + glm::max(colour, lamp.colour) * haloOpacity;
                    opacity += (1 - opacity) * haloOpacity;
                }
                if (opacity > 0) colour /= opacity;
                colour = glm::min(colour, Vector3(1));
                picture.pixel(x, y, {colour.r, colour.g, colour.b, opacity});
            }
        return picture;
    }

private:
    /// The surface that is visible at one sample.
    struct Sample {
        float depth = std::numeric_limits<float>::max();
        std::uint32_t surface = 0;
    };
    /// The part of a pixel that one surface covers.
    struct PixelFragment {
        std::size_t pixel = 0;
        std::uint32_t surface = 0;
        float sampleCount = 0;
        Vector3 position{}, light{};
    };

    // The distance from the camera to the figure. A shorter one would distort the face.
    float cameraDistance() const { return settings.halfVisibleHeight * 9; }

    Vector2 toSampleCoordinates(const Vector3& position) const {
        const float samplesPerMetre =
            cameraDistance() / (cameraDistance() + position.z) * samplesPerMetreAtCentre;
        return {position.x * samplesPerMetre + static_cast<float>(columns) / 2,
                position.y * samplesPerMetre + static_cast<float>(rows) / 2};
    }

    Vector3 positionOfSample(int x, int y, float depth) const {
        const float step = (cameraDistance() + depth) / cameraDistance() / samplesPerMetreAtCentre;
        return {(static_cast<float>(x) + 0.5f - static_cast<float>(columns) / 2) * step,
                (static_cast<float>(y) + 0.5f - static_cast<float>(rows) / 2) * step, depth};
    }
    Sample& sampleAt(int x, int y) {
        return samples[static_cast<std::size_t>(y) * static_cast<std::size_t>(columns) +
                       static_cast<std::size_t>(x)];
    }

    void rasterizeTriangle(std::size_t surfaceIndex) {
        const Vector3* const corners = &posedFigure.corners[surfaceIndex * 3];
        const Vector2 a = toSampleCoordinates(corners[0]), b = toSampleCoordinates(corners[1]),
                      c = toSampleCoordinates(corners[2]);
        const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        if (std::abs(area) < 1e-6f) return;
        const auto toSampleBound = [](float coordinate, int limit) {
            return static_cast<int>(std::clamp(coordinate, 0.0f, static_cast<float>(limit)));
        };
        const int left = toSampleBound(std::min({a.x, b.x, c.x}), columns),
                  right = toSampleBound(std::max({a.x, b.x, c.x}) + 1, columns),
                  bottom = toSampleBound(std::min({a.y, b.y, c.y}), rows),
                  top = toSampleBound(std::max({a.y, b.y, c.y}) + 1, rows);
        for (int y = bottom; y < top; ++y)
            for (int x = left; x < right; ++x) {
                const Vector2 offset = Vector2(static_cast<float>(x), static_cast<float>(y)) + 0.5f - a;
                const float weightB = (offset.x * (c.y - a.y) - offset.y * (c.x - a.x)) / area,
                            weightC = (offset.y * (b.x - a.x) - offset.x * (b.y - a.y)) / area;
                if (weightB < 0 || weightC < 0 || weightB + weightC > 1) continue;
                const float depth =
                    corners[0].z * (1 - weightB - weightC) + corners[1].z * weightB + corners[2].z * weightC;
                if (Sample& sample = sampleAt(x, y); depth < sample.depth)
                    sample = {depth, static_cast<std::uint32_t>(surfaceIndex)};
            }
    }

    /// Finds the surfaces that are visible in each pixel. The light is computed once for each of them, not
    /// for each sample.
    void findPixelFragments() {
        for (int i = 0; i < settings.width * settings.height; ++i) {
            const std::size_t firstFragmentIndex = pixelFragments.size();
            for (int k = 0; k < samplesPerPixelSide * samplesPerPixelSide; ++k) {
                const int x = i % settings.width * samplesPerPixelSide + k % samplesPerPixelSide,
                          y = i / settings.width * samplesPerPixelSide + k / samplesPerPixelSide;
                const Sample& sample = sampleAt(x, y);
                if (sample.depth == std::numeric_limits<float>::max()) continue;
                auto fragment = pixelFragments.begin() + static_cast<std::ptrdiff_t>(firstFragmentIndex);
                while (fragment != pixelFragments.end() && fragment->surface != sample.surface) ++fragment;
                if (fragment == pixelFragments.end())
                    fragment = pixelFragments.insert(fragment, {static_cast<std::size_t>(i), sample.surface});
                ++fragment->sampleCount;
                fragment->position += positionOfSample(x, y, sample.depth);
            }
        }
        for (PixelFragment& fragment : pixelFragments) fragment.position /= fragment.sampleCount;
    }

    void computeLight() {
        constexpr int count = 80;
        for (int i = 0; i < count; ++i) {
            const Vector3 directionToLight = skyDirection(i, count, -0.4f);
            addLightFromDirection(
                directionToLight,
                glm::mix(settings.ambientColour, settings.skyColour, std::max(directionToLight.y, 0.0f)) *
                    (2.0f / count),
                256);
        }
        for (const PortraitSun& sun : settings.suns) {
            constexpr int rayCount = 24;
            for (int i = 0; i < rayCount; ++i)
                addLightFromDirection(sunDirection(i, rayCount, sun.tilt, sun.turn, sun.angularRadius),
                                      sun.colour * (1.0f / rayCount), 1024);
        }
        for (const PortraitLamp& lamp : settings.lamps) {
            const Vector3 lampPosition = posedFigure.positionOnBone(lamp.boneName, lamp.position);
            const DepthMap map = DepthMap::forPointLight(lampPosition, 9, posedFigure.corners);
            for (PixelFragment& fragment : pixelFragments) {
                const Vector3 normal = posedFigure.surfaces[fragment.surface].normal,
                              toLamp = lampPosition - fragment.position;
                const float facing = glm::dot(normal, normalized(toLamp));
                if (facing > 0)
                    fragment.light +=
                        lamp.colour * (lamp.strength * facing / (glm::dot(toLamp, toLamp) + 0.08f) *
                                       map.lightShareAt(fragment.position + normal * shadowRayOffset));
            }
        }
    }

    void addLightFromDirection(const Vector3& directionToLight, const Vector3& colour, int resolution) {
        const DepthMap map =
            DepthMap::forParallelLight(-directionToLight, 2.2f, resolution, posedFigure.corners);
        for (PixelFragment& fragment : pixelFragments) {
            const Vector3 normal = posedFigure.surfaces[fragment.surface].normal;
            if (const float facing = glm::dot(normal, directionToLight); facing > 0)
                fragment.light +=
                    colour * (facing * map.lightShareAt(fragment.position + normal * shadowRayOffset));
        }
    }

    /// Bright colours keep their hue instead of turning white.
    Vector3 finalColour(const PixelFragment& fragment) const {
        const Vector3 surfaceColour = posedFigure.surfaces[fragment.surface].colour;
        for (const Vector3& glow : settings.glowColours)
            if (glm::distance(surfaceColour, glow) < 0.01f) return surfaceColour;
        const Vector3 colour = surfaceColour * fragment.light;
        const float brightestChannel = std::max({colour.r, colour.g, colour.b});
        constexpr float compressionStart = 0.7f;
        if (brightestChannel <= compressionStart) return colour;
        return colour * ((1 - (1 - compressionStart) *
                                  std::exp((compressionStart - brightestChannel) / (1 - compressionStart))) /
                         brightestChannel);
    }

    float haloOpacityAt(const PortraitLamp& lamp, int x, int y) const {
        const Vector2 lampCentre =
            toSampleCoordinates(posedFigure.positionOnBone(lamp.boneName, lamp.position)) /
            static_cast<float>(samplesPerPixelSide);
        const float lampDistance =
            glm::distance(lampCentre, Vector2(static_cast<float>(x), static_cast<float>(y)) + 0.5f);
        const float falloff =
            std::max(1 - lampDistance / (0.42f * samplesPerMetreAtCentre / samplesPerPixelSide), 0.0f);
        return 0.6f * falloff * falloff * falloff;
    }

    const PosedFigure& posedFigure;
    const PortraitSettings& settings;
    const int columns, rows;
    const float samplesPerMetreAtCentre;
    std::vector<Sample> samples;
    std::vector<PixelFragment> pixelFragments;
};

}  // namespace

int main(int count, char** arguments) {
    if (count != 5) {
        std::fputs(
            "usage: drawportrait LIGHT.txt FIGURE.txt FIGURE.mesh.json PICTURE.png\n"
            "Paints a figure that buildfigure has made of FIGURE.txt, in the light of LIGHT.txt.\n",
            stderr);
        return 2;
    }
    try {
        const std::string name = std::filesystem::path(arguments[2]).stem();
        const PortraitSettings settings = PortraitSettings::read(arguments[1], name);
        const PosedFigure posedFigure(arguments[2], arguments[3], settings.middleHeight);
        engine::files::write(arguments[4],
                             PortraitRenderer(posedFigure, settings).composePicture().encodePng());
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "drawportrait: %s\n", error.what());
        return 1;
    }
}
