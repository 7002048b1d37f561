#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/image/Image.h"
#include "engine/math/Matrix.h"
#include "tools/figure/Figure.h"
#include "tools/figure/Words.h"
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
constexpr float lift = 0.01f;
constexpr int samplesPerPixelSide = 4;

struct PortraitSunlight {
    Vector3 colour;
    float tilt = 0, turn = 0, softness = 0;
};
struct PortraitLamp {
    std::string bone;
    Vector3 place, colour;
    float strength = 0;
};

/// The settings for one figure, from the table that the beginning of this file explains.
struct PortraitSettings {
    int width = 0, height = 0;
    Vector3 above{}, around{};
    std::vector<PortraitSunlight> suns;
    std::vector<Vector3> glowColours;
    float middle = 0, half = 0;
    std::vector<PortraitLamp> lamps;

    static PortraitSettings read(const std::string& file, const std::string& name) {
        PortraitSettings light;
        bool isForThisFigure = false;
        const std::string text = engine::files::readText(file);
        for (const std::string_view line : engine::text::split(text, "\n")) {
            Words words(line);
            if (words.isEmpty()) continue;
            const std::string_view what = words.next();
            if (what == "size") {
                light.width = static_cast<int>(words.number());
                light.height = static_cast<int>(words.number());
            } else if (what == "sky") {
                const Vector3 above = rgb(words.colour()), around = rgb(words.colour());
                const float strength = words.number();
                light.above = above * strength;
                light.around = around * strength;
            } else if (what == "sun") {
                const Vector3 colour = rgb(words.colour());
                const float strength = words.number(), tilt = words.number(), turn = words.number();
                light.suns.push_back({colour * strength, tilt, turn, words.number()});
            } else if (what == "glow") {
                while (!words.isEmpty()) light.glowColours.push_back(rgb(words.colour()));
            } else if (what == "lamp") {
                const std::string bone(words.next());
                const Vector3 place = words.vector(), colour = rgb(words.colour());
                const float strength = words.number();
                if (isForThisFigure) light.lamps.push_back({bone, place, colour, strength});
            } else if (isForThisFigure = what == name; isForThisFigure) {
                light.middle = words.number();
                light.half = words.number();
            }
        }
        if (light.half <= 0) throw engine::Error("{} has no line for {}", file, name);
        return light;
    }
};

struct Surface {
    Vector3 normal, colour;
};

/// The figure as the camera sees it: the middle of the picture is at 0, and z is the depth.
class PosedFigure {
public:
    PosedFigure(const std::string& file, const std::string& meshFile, float middle)
        : figure(Figure::read(file)) {
        const auto action = std::ranges::find(figure.actions, "portrait", &Action::name);
        if (action == figure.actions.end()) throw engine::Error("{} has no action \"portrait\"", file);
        stand(action->moments.front().pose, middle);

        const engine::Json mesh = engine::Json::read(engine::files::readText(meshFile));
        std::vector<Vector3> points;
        for (std::size_t i = 0; i < mesh["points"].list().size(); ++i) {
            const Vector3 rest = vector(mesh["points"][i]);
            const engine::Json& weights = mesh["weights"][i];
            Vector3 point{};
            for (std::size_t k = 0; k + 1 < weights.list().size(); k += 2)
                point += transformPoint(moves[static_cast<std::size_t>(weights[k].toInt32())], rest) *
                         weights[k + 1].toFloat();
            points.push_back(point);
        }
        const engine::Json::List& triangles = mesh["triangles"].list();
        for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
            for (std::size_t k = 0; k < 3; ++k)
                corners.push_back(points[static_cast<std::size_t>(triangles[i + k].toInt32())]);
            const Vector3* const at = &corners[i];
            surfaces.push_back({normalized(glm::cross(at[1] - at[0], at[2] - at[0])),
                                vector(mesh["colours"][triangles[i].toInt32()])});
        }
    }

    Vector3 positionOnBone(std::string_view bone, const Vector3& place) const {
        const auto found = std::ranges::find(figure.bones, bone, &Bone::name);
        if (found == figure.bones.end()) throw engine::Error("there is no bone \"{}\"", bone);
        return transformPoint(bones[static_cast<std::size_t>(found - figure.bones.begin())], place);
    }

    std::vector<Vector3> corners;  ///< three corners for each triangle
    std::vector<Surface> surfaces;

private:
    static Vector3 vector(const engine::Json& list) {
        return {list[0].toFloat(), list[1].toFloat(), list[2].toFloat()};
    }

    /// Puts the figure into this pose, and turns it toward the camera. `middle` is the height at the middle
    /// of the picture.
    void stand(const Pose& pose, float middle) {
        const Matrix turned =
            placement({0, -middle, 0}, engine::Rotation::fromEuler({0, 180, 0}), Vector3(1));
        for (std::size_t i = 0; i < figure.bones.size(); ++i) {
            const auto found = pose.turns.find(i);
            const Pose::Turn turn = found == pose.turns.end() ? Pose::Turn() : found->second;
            const Bone& bone = figure.bones[i];
            bones.push_back(
                (bone.above ? bones[*bone.above] : turned) *
                placement(bone.place + turn.offset, engine::Rotation::fromEuler(turn.degrees), Vector3(1)));
            moves.push_back(bones[i] * engine::placement(-figure.restingPosition(i), {}, Vector3(1)));
        }
    }

    const Figure figure;
    std::vector<Matrix> bones;
    std::vector<Matrix> moves;  ///< from the resting position to the pose
};

class PortraitRenderer {
public:
    PortraitRenderer(const PosedFigure& posedFigure, const PortraitSettings& light)
        : posedFigure(posedFigure),
          light(light),
          columns(light.width * samplesPerPixelSide),
          rows(light.height * samplesPerPixelSide),
          scale(static_cast<float>(rows) / 2 / light.half),
          looks(static_cast<std::size_t>(columns) * static_cast<std::size_t>(rows)) {
        for (std::size_t i = 0; i < posedFigure.surfaces.size(); ++i) cover(i);
        findPixelFragments();
        computeLight();
    }

    engine::Image finished() const {
        std::vector<Vector3> colours(static_cast<std::size_t>(light.width * light.height), Vector3(0));
        std::vector<float> shares(colours.size(), 0);
        for (const PixelFragment& spot : pixelFragments) {
            const float share = spot.looks / (samplesPerPixelSide * samplesPerPixelSide);
            colours[spot.pixel] += finalColour(spot) * share;
            shares[spot.pixel] += share;
        }
        engine::Image picture(light.width, light.height);
        for (int y = 0; y < light.height; ++y)
            for (int x = 0; x < light.width; ++x) {
                const auto pixel = static_cast<std::size_t>(y * light.width + x);
                Vector3 colour = colours[pixel];
                float share = shares[pixel];
                for (const PortraitLamp& lamp : light.lamps) {
                    const float around = haloOpacityAt(lamp, x, y);
                    colour = colour * (1 - around) + glm::max(colour, lamp.colour) * around;
                    share += (1 - share) * around;
                }
                if (share > 0) colour /= share;
                colour = glm::min(colour, Vector3(1));
                picture.pixel(x, y, {colour.r, colour.g, colour.b, share});
            }
        return picture;
    }

private:
    /// The surface that is visible at one sample.
    struct Look {
        float depth = std::numeric_limits<float>::max();
        std::uint32_t surface = 0;
    };
    /// The part of a pixel that one surface covers.
    struct PixelFragment {
        std::size_t pixel = 0;
        std::uint32_t surface = 0;
        float looks = 0;
        Vector3 place{}, light{};
    };

    // The distance from the camera to the figure. A shorter one would distort the face.
    float distance() const { return light.half * 9; }

    Vector2 toSampleCoordinates(const Vector3& place) const {
        const float samplesPerMetre = distance() / (distance() + place.z) * scale;
        return {place.x * samplesPerMetre + static_cast<float>(columns) / 2,
                place.y * samplesPerMetre + static_cast<float>(rows) / 2};
    }

    Vector3 positionOfSample(int x, int y, float depth) const {
        const float step = (distance() + depth) / distance() / scale;
        return {(static_cast<float>(x) + 0.5f - static_cast<float>(columns) / 2) * step,
                (static_cast<float>(y) + 0.5f - static_cast<float>(rows) / 2) * step, depth};
    }
    Look& sampleAt(int x, int y) {
        return looks[static_cast<std::size_t>(y) * static_cast<std::size_t>(columns) +
                     static_cast<std::size_t>(x)];
    }

    void cover(std::size_t surface) {
        const Vector3* const corners = &posedFigure.corners[surface * 3];
        const Vector2 a = toSampleCoordinates(corners[0]), b = toSampleCoordinates(corners[1]),
                      c = toSampleCoordinates(corners[2]);
        const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        if (std::abs(area) < 1e-6f) return;
        const auto bound = [](float place, int most) {
            return static_cast<int>(std::clamp(place, 0.0f, static_cast<float>(most)));
        };
        const int left = bound(std::min({a.x, b.x, c.x}), columns),
                  right = bound(std::max({a.x, b.x, c.x}) + 1, columns),
                  low = bound(std::min({a.y, b.y, c.y}), rows),
                  high = bound(std::max({a.y, b.y, c.y}) + 1, rows);
        for (int y = low; y < high; ++y)
            for (int x = left; x < right; ++x) {
                const Vector2 off = Vector2(static_cast<float>(x), static_cast<float>(y)) + 0.5f - a;
                const float weightB = (off.x * (c.y - a.y) - off.y * (c.x - a.x)) / area,
                            weightC = (off.y * (b.x - a.x) - off.x * (b.y - a.y)) / area;
                if (weightB < 0 || weightC < 0 || weightB + weightC > 1) continue;
                const float depth =
                    corners[0].z * (1 - weightB - weightC) + corners[1].z * weightB + corners[2].z * weightC;
                if (Look& look = sampleAt(x, y); depth < look.depth)
                    look = {depth, static_cast<std::uint32_t>(surface)};
            }
    }

    /// Finds the surfaces that are visible in each pixel. The light is computed once for each of them, not
    /// for each sample.
    void findPixelFragments() {
        for (int i = 0; i < light.width * light.height; ++i) {
            const std::size_t first = pixelFragments.size();
            for (int k = 0; k < samplesPerPixelSide * samplesPerPixelSide; ++k) {
                const int x = i % light.width * samplesPerPixelSide + k % samplesPerPixelSide,
                          y = i / light.width * samplesPerPixelSide + k / samplesPerPixelSide;
                const Look& look = sampleAt(x, y);
                if (look.depth == std::numeric_limits<float>::max()) continue;
                auto spot = pixelFragments.begin() + static_cast<std::ptrdiff_t>(first);
                while (spot != pixelFragments.end() && spot->surface != look.surface) ++spot;
                if (spot == pixelFragments.end())
                    spot = pixelFragments.insert(spot, {static_cast<std::size_t>(i), look.surface});
                ++spot->looks;
                spot->place += positionOfSample(x, y, look.depth);
            }
        }
        for (PixelFragment& spot : pixelFragments) spot.place /= spot.looks;
    }

    void computeLight() {
        constexpr int count = 80;
        for (int i = 0; i < count; ++i) {
            const Vector3 towards = skyDirection(i, count, -0.4f);
            addLightFromDirection(
                towards, glm::mix(light.around, light.above, std::max(towards.y, 0.0f)) * (2.0f / count),
                256);
        }
        for (const PortraitSunlight& sun : light.suns) {
            constexpr int rays = 24;
            for (int i = 0; i < rays; ++i)
                addLightFromDirection(sunDirection(i, rays, sun.tilt, sun.turn, sun.softness),
                                      sun.colour * (1.0f / rays), 1024);
        }
        for (const PortraitLamp& lamp : light.lamps) {
            const Vector3 place = posedFigure.positionOnBone(lamp.bone, lamp.place);
            const DepthMap map = DepthMap::around(place, 9, posedFigure.corners);
            for (PixelFragment& spot : pixelFragments) {
                const Vector3 normal = posedFigure.surfaces[spot.surface].normal, way = place - spot.place;
                const float facing = glm::dot(normal, normalized(way));
                if (facing > 0)
                    spot.light += lamp.colour * (lamp.strength * facing / (glm::dot(way, way) + 0.08f) *
                                                 map.seen(spot.place + normal * lift));
            }
        }
    }

    void addLightFromDirection(const Vector3& towards, const Vector3& colour, int pixels) {
        const DepthMap map = DepthMap::along(-towards, 2.2f, pixels, posedFigure.corners);
        for (PixelFragment& spot : pixelFragments) {
            const Vector3 normal = posedFigure.surfaces[spot.surface].normal;
            if (const float facing = glm::dot(normal, towards); facing > 0)
                spot.light += colour * (facing * map.seen(spot.place + normal * lift));
        }
    }

    /// Bright colours keep their hue instead of turning white.
    Vector3 finalColour(const PixelFragment& spot) const {
        const Vector3 own = posedFigure.surfaces[spot.surface].colour;
        for (const Vector3& glow : light.glowColours)
            if (glm::distance(own, glow) < 0.01f) return own;
        const Vector3 colour = own * spot.light;
        const float most = std::max({colour.r, colour.g, colour.b});
        constexpr float begin = 0.7f;
        if (most <= begin) return colour;
        return colour * ((1 - (1 - begin) * std::exp((begin - most) / (1 - begin))) / most);
    }

    float haloOpacityAt(const PortraitLamp& lamp, int x, int y) const {
        const Vector2 middle = toSampleCoordinates(posedFigure.positionOnBone(lamp.bone, lamp.place)) /
                               static_cast<float>(samplesPerPixelSide);
        const float away =
            glm::distance(middle, Vector2(static_cast<float>(x), static_cast<float>(y)) + 0.5f);
        const float left = std::max(1 - away / (0.42f * scale / samplesPerPixelSide), 0.0f);
        return 0.6f * left * left * left;
    }

    const PosedFigure& posedFigure;
    const PortraitSettings& light;
    const int columns, rows;
    const float scale;
    std::vector<Look> looks;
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
        const PortraitSettings light = PortraitSettings::read(arguments[1], name);
        const PosedFigure posedFigure(arguments[2], arguments[3], light.middle);
        engine::files::write(arguments[4], PortraitRenderer(posedFigure, light).finished().encodePng());
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "drawportrait: %s\n", error.what());
        return 1;
    }
}
