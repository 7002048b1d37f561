#include "tools/place/Place.h"

#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/math/Matrix.h"
#include "tools/figure/Words.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <string_view>
#include <utility>

using engine::FormatError;
using engine::Matrix;
using engine::normalized;
using engine::transformPoint;
using engine::Vector3;

namespace {

struct Shape {
    std::vector<Polygon> polygons;
    std::vector<Lamp> lamps;
};

/// A random offset for a corner. It is always the same for the same position, so that surfaces which touch
/// each other still do so after their corners are moved.
Vector3 randomOffset(const Vector3& place) {
    const auto part = [&](float x, float y, float z) {
        const float noise = std::sin(glm::dot(glm::round(place * 20.0f), Vector3(x, y, z))) * 4375.85f;
        return (noise - std::floor(noise)) * 2 - 1;
    };
    return {part(12.99f, 78.23f, 45.16f), part(39.35f, 11.13f, 83.16f), part(73.16f, 52.24f, 9.15f)};
}

class PlaceReader {
public:
    void read(std::string_view text) {
        int number = 0;
        for (const std::string_view line : engine::text::split(text, "\n")) {
            ++number;
            try {
                if (Words words(line); !words.isEmpty())
                    line.starts_with(' ') || line.starts_with('\t') ? readIndentedLine(words)
                                                                    : readLine(words);
            } catch (const engine::Error& error) {
                throw FormatError("line {}: {}", number, error.what());
            }
        }
    }

    Place finished(std::string_view name) {
        current = nullptr;
        Shape& whole = shape(name);
        place.polygons = std::move(whole.polygons);
        place.lamps = std::move(whole.lamps);
        place.models[0].name = name;
        return std::move(place);
    }

private:
    void readLine(Words& words) {
        const std::string_view what = words.next();
        if (what == "colour") {
            const std::string name(words.next());
            const engine::Colour colour = words.colour();
            place.paints.push_back({name, colour, !words.isEmpty() && words.next() == "glows"});
        } else if (what == "shape") {
            current = &shapes[std::string(words.next())];
        } else if (what == "sky") {
            place.zenithColour = words.colour();
            place.horizonColour = words.colour();
            place.skyBrightness = words.number();
        } else if (what == "sun") {
            const engine::Colour colour = words.colour();
            const float strength = words.number(), tilt = words.number(), turn = words.number();
            place.suns.push_back({colour, strength, tilt, turn, words.number()});
        } else if (what == "near") {
            place.near = words.number();
        } else if (what == "map") {
            place.lightmapSize = static_cast<int>(words.number());
        } else {
            throw FormatError("unknown word \"{}\"", what);
        }
    }

    void readIndentedLine(Words& words) {
        if (!current) throw FormatError("there is no shape above this indented line");
        const std::string_view what = words.next();
        if (what == "put") return readShapeCopy(words);
        if (what == "model") return readShapeCopy(words, true);
        if (what == "round") return readCircleOfCopies(words);
        if (what == "row") return readRowOfCopies(words);
        if (what == "lamp") {
            const engine::Colour colour = words.colour();
            const float strength = words.number(), reach = words.number();
            current->lamps.push_back({words.vector(), colour, strength, reach});
            return;
        }
        paint = findPaintIndex(words.next());
        if (what == "box")
            readBox(words);
        else if (what == "roof")
            readRoof(words);
        else if (what == "tube")
            readTube(words);
        else if (what == "disc")
            readDisc(words);
        else if (what == "mat")
            readGroundRectangle(words);
        else if (what == "ball")
            readBall(words);
        else if (what == "arch")
            readArch(words);
        else if (what == "stairs")
            readStairs(words);
        else if (what == "rope")
            readRope(words);
        else
            throw FormatError("unknown word \"{}\"", what);
    }

    // Solids and flat surfaces

    void readBox(Words& words) {
        const Vector3 foot = words.vector(), size = words.vector();
        addBox(foot, size, words.numberOr(1));
    }
    void addBox(const Vector3& foot, const Vector3& size, float top = 1) {
        std::vector<Vector3> corners;
        for (int i = 0; i < 8; ++i) {
            const float wide = i & 4 ? top / 2 : 0.5f;
            const float x = i & 1 ? wide : -wide, z = i & 2 ? wide : -wide;
            corners.push_back(foot + Vector3(x * size.x, i & 4 ? size.y : 0, z * size.z));
        }
        addSolidWithEightCorners(corners);
    }
    /// Each bit of a corner's index stands for one of three directions.
    void addSolidWithEightCorners(const std::vector<Vector3>& c) {
        addSolid({{c[0], c[1], c[3], c[2]},
                  {c[4], c[5], c[7], c[6]},
                  {c[0], c[1], c[5], c[4]},
                  {c[2], c[3], c[7], c[6]},
                  {c[0], c[2], c[6], c[4]},
                  {c[1], c[3], c[7], c[5]}});
    }

    void readRoof(Words& words) {
        const Vector3 foot = words.vector(), size = words.vector();
        const float x = size.x / 2, z = size.z / 2, ridge = x - words.numberOr(0);
        const Vector3 a = foot + Vector3(-x, 0, -z), b = foot + Vector3(x, 0, -z),
                      c = foot + Vector3(x, 0, z), d = foot + Vector3(-x, 0, z),
                      left = foot + Vector3(-ridge, size.y, 0), right = foot + Vector3(ridge, size.y, 0);
        addSolid({{a, b, right, left}, {c, d, left, right}, {a, d, left}, {b, c, right}, {a, b, c, d}});
    }

    void readTube(Words& words) {
        const int sides = checkedCount(words.number(), 3);
        const Vector3 foot = words.vector();
        const float below = words.number(), height = words.number(), above = words.number();
        const float maxCornerOffset = words.numberOr(0);
        std::vector<Vector3> lower, upper;
        for (int i = 0; i < sides; ++i) {
            const Vector3 way = cornerDirection(i, sides);
            const auto corner = [&](float radius, float y) {
                const Vector3 at = foot + way * radius + Vector3(0, y, 0);
                return at + randomOffset(at) * Vector3(1, 0, 1) * maxCornerOffset;
            };
            lower.push_back(corner(below, 0));
            upper.push_back(above > 0 ? corner(above, height) : foot + Vector3(0, height, 0));
        }
        std::vector<std::vector<Vector3>> faces{lower};
        if (above > 0) faces.push_back(upper);
        for (std::size_t i = 0; i < lower.size(); ++i) {
            const std::size_t next = (i + 1) % lower.size();
            faces.push_back({lower[i], lower[next], upper[next], upper[i]});
            if (!(above > 0)) faces.back().pop_back();
        }
        addSolid(std::move(faces));
    }

    void readDisc(Words& words) {
        const int sides = checkedCount(words.number(), 3);
        const Vector3 middle = words.vector();
        const float radius = words.number(), maxCornerOffset = words.numberOr(0);
        Polygon polygon{{}, paint};
        for (int i = 0; i < sides; ++i) {
            const Vector3 at = middle + cornerDirection(i, sides) * radius;
            polygon.corners.push_back(at + randomOffset(at) * Vector3(1, 0, 1) * maxCornerOffset);
        }
        current->polygons.push_back(std::move(polygon));
    }
    void readGroundRectangle(Words& words) {
        const Vector3 middle = words.vector();
        const float x = words.number() / 2, z = words.number() / 2;
        current->polygons.push_back({{middle + Vector3(-x, 0, -z), middle + Vector3(-x, 0, z),
                                      middle + Vector3(x, 0, z), middle + Vector3(x, 0, -z)},
                                     paint});
    }

    void readBall(Words& words) {
        const int sides = checkedCount(words.number(), 3);
        const Vector3 centre = words.vector(), size = words.vector();
        const float maxCornerOffset = words.numberOr(0);
        const int rows = std::max(sides / 2, 2);
        const auto corner = [&](int row, int side) {
            const float angle = glm::radians(180.0f * static_cast<float>(row) / static_cast<float>(rows));
            const bool isEnd = row == 0 || row == rows;
            const Vector3 way = isEnd ? Vector3() : cornerDirection(side % sides, sides) * std::sin(angle);
            const Vector3 at = centre + (way - Vector3(0, std::cos(angle), 0)) * size;
            return at + randomOffset(at) * maxCornerOffset;
        };
        std::vector<std::vector<Vector3>> faces;
        for (int row = 0; row < rows; ++row)
            for (int side = 0; side < sides; ++side) {
                const Vector3 a = corner(row, side), b = corner(row, side + 1), c = corner(row + 1, side + 1),
                              d = corner(row + 1, side);
                if (row > 0) faces.push_back({a, b, c});
                if (row < rows - 1) faces.push_back({a, c, d});
            }
        addSolid(std::move(faces));
    }

    void readArch(Words& words) {
        const Vector3 foot = words.vector(), size = words.vector();
        const float strong = words.number(), radius = size.x / 2;
        // If this number isn't 0, the arch is part of a wall with a straight top, which has this height.
        const float top = words.numberOr(0);
        const Vector3 pillar{strong, std::max(size.y, top), size.z};
        addBox(foot + Vector3(-radius - strong / 2, 0, 0), pillar);
        addBox(foot + Vector3(radius + strong / 2, 0, 0), pillar);
        constexpr int stones = 7;
        for (int stone = 0; stone < stones; ++stone) {
            std::vector<Vector3> corners;
            for (int i = 0; i < 8; ++i) {
                const float angle = glm::radians(180.0f * static_cast<float>(stone + (i & 1)) / stones);
                const float far = i & 2 && top == 0 ? radius + strong : radius;
                const float height = i & 2 && top > 0 ? top : size.y + std::sin(angle) * far;
                corners.push_back(foot +
                                  Vector3(-std::cos(angle) * far, height, i & 4 ? size.z / 2 : -size.z / 2));
            }
            addSolidWithEightCorners(corners);
        }
    }

    void readStairs(Words& words) {
        const Vector3 foot = words.vector(), size = words.vector();
        const int steps = checkedCount(words.number(), 1);
        const float height = size.y / static_cast<float>(steps), depth = size.z / static_cast<float>(steps);
        for (int i = 0; i < steps; ++i) {
            const auto step = static_cast<float>(i);
            addBox(foot + Vector3(0, 0, (step + 0.5f) * depth), {size.x, height * (step + 1), depth});
        }
    }

    void readRope(Words& words) {
        constexpr int parts = 8;
        constexpr float strong = 0.025f;
        const Vector3 from = words.vector(), to = words.vector();
        const float sag = words.number();
        const auto at = [&](float share) {
            return from + (to - from) * share - Vector3(0, sag * 4 * share * (1 - share), 0);
        };
        const Vector3 side = normalized(glm::cross(to - from, engine::axis::up)) * strong;
        for (int part = 0; part < parts; ++part) {
            std::vector<Vector3> corners;
            for (int i = 0; i < 8; ++i)
                corners.push_back(at(static_cast<float>(part + (i & 1)) / parts) +
                                  side * (i & 2 ? 1.0f : -1.0f) + Vector3(0, i & 4 ? strong : -strong, 0));
            addSolidWithEightCorners(corners);
        }
        if (words.isEmpty()) return;
        const int count = checkedCount(words.number(), 1);
        const Shape hangingShape = shape(words.next());
        for (int i = 0; i < count; ++i)
            add(hangingShape, at((static_cast<float>(i) + 0.5f) / static_cast<float>(count)), 0, 1);
    }

    // Copies of other shapes

    void readShapeCopy(Words& words, bool isModel = false) {
        const std::string name(words.next());
        Shape piece = shape(name);
        const Vector3 at = words.vector();
        float angleAndSize[] = {0, 1};
        for (float& number : angleAndSize)
            if (!words.isEmpty() && !words.nextIsPair()) number = words.number();
        while (!words.isEmpty()) {
            const std::string_view pair = words.next();
            const std::size_t from = findPaintIndex(pair.substr(0, pair.find('='))),
                              to = findPaintIndex(pair.substr(pair.find('=') + 1));
            for (Polygon& polygon : piece.polygons)
                if (polygon.paint == from) polygon.paint = to;
        }
        const std::size_t first = current->polygons.size();
        const Matrix standing = add(piece, at, angleAndSize[0], angleAndSize[1]);
        if (!isModel) return;
        if (std::ranges::count(place.models, name, &Model::name) > 0)
            throw FormatError("there is a model \"{}\" already", name);
        for (std::size_t i = first; i < current->polygons.size(); ++i)
            current->polygons[i].model = place.models.size();
        place.models.push_back({name, standing});
    }
    void readCircleOfCopies(Words& words) {
        const int count = checkedCount(words.number(), 1);
        const Shape piece = shape(words.next());
        const Vector3 centre = words.vector();
        const float radius = words.number(), first = words.numberOr(0);
        const bool isFullCircle = words.isEmpty();
        const float last = words.numberOr(first + 360);
        const auto steps = static_cast<float>(isFullCircle ? count : std::max(count - 1, 1));
        for (int i = 0; i < count; ++i) {
            const float turn = first + (last - first) * static_cast<float>(i) / steps;
            const Vector3 way{std::sin(glm::radians(turn)), 0, std::cos(glm::radians(turn))};
            add(piece, centre + way * radius, turn + 180, 1);
        }
    }
    void readRowOfCopies(Words& words) {
        const int count = checkedCount(words.number(), 1);
        const Shape piece = shape(words.next());
        const Vector3 from = words.vector(), to = words.vector();
        const float turn = words.numberOr(0);
        for (int i = 0; i < count; ++i)
            add(piece,
                from + (to - from) * (static_cast<float>(i) / static_cast<float>(std::max(count - 1, 1))),
                turn, 1);
    }

    Matrix add(const Shape& piece, const Vector3& at, float turn, float size) {
        const Matrix move = placement(at, engine::Rotation::fromEuler({0, turn, 0}), Vector3(size));
        for (Polygon polygon : piece.polygons) {
            if (polygon.model != 0) throw FormatError("a model can't be part of another shape");
            for (Vector3& corner : polygon.corners) corner = transformPoint(move, corner);
            current->polygons.push_back(std::move(polygon));
        }
        for (Lamp lamp : piece.lamps) {
            lamp.place = transformPoint(move, lamp.place);
            current->lamps.push_back(lamp);
        }
        return move;
    }

    /// Adds a solid. Its faces are turned away from its middle, in whichever order their corners are given.
    void addSolid(std::vector<std::vector<Vector3>> faces) {
        Vector3 middle(0);
        float corners = 0;
        for (const auto& face : faces)
            for (const Vector3& corner : face) {
                middle += corner;
                ++corners;
            }
        middle /= corners;
        for (auto& face : faces) {
            Polygon polygon{std::move(face), paint};
            if (glm::dot(polygon.normal(), polygon.corners[0] - middle) < 0)
                std::ranges::reverse(polygon.corners);
            addPolygon(polygon);
        }
    }
    void addPolygon(const Polygon& polygon) {
        const auto& c = polygon.corners;
        const bool isNonPlanar = c.size() == 4 && std::abs(glm::dot(polygon.normal(), c[3] - c[0]) -
                                                           glm::dot(polygon.normal(), c[1] - c[0])) > 1e-3f;
        if (!isNonPlanar) return current->polygons.push_back(polygon);
        current->polygons.push_back({{c[0], c[1], c[2]}, paint});
        current->polygons.push_back({{c[0], c[2], c[3]}, paint});
    }

    /// The direction of one corner of a polygon. If there are four or eight corners, the axes go through the
    /// middle of sides, not through corners.
    static Vector3 cornerDirection(int number, int sides) {
        const float angle =
            glm::radians(360.0f * (static_cast<float>(number) + 0.5f) / static_cast<float>(sides));
        return {std::sin(angle), 0, std::cos(angle)};
    }
    static int checkedCount(float number, int least) {
        if (!(number >= static_cast<float>(least) && number <= 1000))
            throw FormatError("{} isn't a number from {} to 1000", number, least);
        return static_cast<int>(number);
    }

    Shape& shape(std::string_view name) {
        const auto found = shapes.find(std::string(name));
        if (found == shapes.end()) throw FormatError("there is no shape \"{}\"", name);
        if (&found->second == current) throw FormatError("\"{}\" can't hold itself", name);
        return found->second;
    }
    std::size_t findPaintIndex(std::string_view name) const {
        const auto found = std::ranges::find(place.paints, name, &SurfacePalette::name);
        if (found == place.paints.end()) throw FormatError("there is no colour \"{}\"", name);
        return static_cast<std::size_t>(found - place.paints.begin());
    }

    Place place;
    std::map<std::string, Shape> shapes;
    Shape* current = nullptr;
    std::size_t paint = 0;
};

}  // namespace

/// The normal is computed from all corners, because the first three may lie on one line.
Vector3 Polygon::normal() const {
    Vector3 sum(0);
    for (std::size_t i = 1; i + 1 < corners.size(); ++i)
        sum += glm::cross(corners[i] - corners[0], corners[i + 1] - corners[0]);
    return normalized(sum);
}

Place Place::read(std::string_view text, std::string_view shape) {
    PlaceReader reading;
    reading.read(text);
    return reading.finished(shape);
}
