#include "tools/place/Place.h"

#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/math/Matrix.h"
#include "tools/figure/WordReader.h"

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
Vector3 randomOffset(const Vector3& position) {
    const auto randomCoordinate = [&](float x, float y, float z) {
        const float noise = std::sin(glm::dot(glm::round(position * 20.0f), Vector3(x, y, z))) * 4375.85f;
        return (noise - std::floor(noise)) * 2 - 1;
    };
    return {randomCoordinate(12.99f, 78.23f, 45.16f), randomCoordinate(39.35f, 11.13f, 83.16f),
            randomCoordinate(73.16f, 52.24f, 9.15f)};
}

class PlaceReader {
public:
    void read(std::string_view text) {
        int lineNumber = 0;
        for (const std::string_view line : engine::text::split(text, "\n")) {
            ++lineNumber;
            try {
                if (WordReader words(line); !words.isEmpty())
                    line.starts_with(' ') || line.starts_with('\t') ? readIndentedLine(words)
                                                                    : readLine(words);
            } catch (const engine::Error& error) {
                throw FormatError("line {}: {}", lineNumber, error.what());
            }
        }
    }

    Place takePlace(std::string_view name) {
        currentShape = nullptr;
        Shape& wholeShape = findShape(name);
        place.polygons = std::move(wholeShape.polygons);
        place.lamps = std::move(wholeShape.lamps);
        place.models[0].name = name;
        return std::move(place);
    }

private:
    void readLine(WordReader& words) {
        const std::string_view keyword = words.next();
        if (keyword == "colour") {
            const std::string name(words.next());
            const engine::Colour colour = words.nextColour();
            place.paints.push_back({name, colour, !words.isEmpty() && words.next() == "glows"});
        } else if (keyword == "shape") {
            currentShape = &shapes[std::string(words.next())];
        } else if (keyword == "sky") {
            place.zenithColour = words.nextColour();
            place.horizonColour = words.nextColour();
            place.skyBrightness = words.nextNumber();
        } else if (keyword == "sun") {
            const engine::Colour colour = words.nextColour();
            const float strength = words.nextNumber(), tilt = words.nextNumber(), turn = words.nextNumber();
            place.suns.push_back({colour, strength, tilt, turn, words.nextNumber()});
        } else if (keyword == "near") {
            place.shadowDistance = words.nextNumber();
        } else if (keyword == "map") {
            place.lightmapSize = static_cast<int>(words.nextNumber());
        } else {
            throw FormatError("unknown word \"{}\"", keyword);
        }
    }

    void readIndentedLine(WordReader& words) {
        if (!currentShape) throw FormatError("there is no shape above this indented line");
        const std::string_view keyword = words.next();
        if (keyword == "put") return readShapeCopy(words);
        if (keyword == "model") return readShapeCopy(words, true);
        if (keyword == "round") return readCircleOfCopies(words);
        if (keyword == "row") return readRowOfCopies(words);
        if (keyword == "lamp") {
            const engine::Colour colour = words.nextColour();
            const float strength = words.nextNumber(), reach = words.nextNumber();
            currentShape->lamps.push_back({words.nextVector(), colour, strength, reach});
            return;
        }
        currentPaintIndex = findPaintIndex(words.next());
        if (keyword == "box")
            readBox(words);
        else if (keyword == "roof")
            readRoof(words);
        else if (keyword == "tube")
            readTube(words);
        else if (keyword == "disc")
            readDisc(words);
        else if (keyword == "mat")
            readGroundRectangle(words);
        else if (keyword == "ball")
            readBall(words);
        else if (keyword == "arch")
            readArch(words);
        else if (keyword == "stairs")
            readStairs(words);
        else if (keyword == "rope")
            readRope(words);
        else
            throw FormatError("unknown word \"{}\"", keyword);
    }

    // Solids and flat surfaces

    void readBox(WordReader& words) {
        const Vector3 bottomCentre = words.nextVector(), size = words.nextVector();
        addBox(bottomCentre, size, words.nextNumberOr(1));
    }
    void addBox(const Vector3& bottomCentre, const Vector3& size, float topScale = 1) {
        std::vector<Vector3> corners;
        for (int i = 0; i < 8; ++i) {
            const float halfWidth = i & 4 ? topScale / 2 : 0.5f;
            const float x = i & 1 ? halfWidth : -halfWidth, z = i & 2 ? halfWidth : -halfWidth;
            corners.push_back(bottomCentre + Vector3(x * size.x, i & 4 ? size.y : 0, z * size.z));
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

    void readRoof(WordReader& words) {
        const Vector3 bottomCentre = words.nextVector(), size = words.nextVector();
        const float x = size.x / 2, z = size.z / 2, halfRidgeLength = x - words.nextNumberOr(0);
        const Vector3 a = bottomCentre + Vector3(-x, 0, -z), b = bottomCentre + Vector3(x, 0, -z),
                      c = bottomCentre + Vector3(x, 0, z), d = bottomCentre + Vector3(-x, 0, z),
                      left = bottomCentre + Vector3(-halfRidgeLength, size.y, 0),
                      right = bottomCentre + Vector3(halfRidgeLength, size.y, 0);
        addSolid({{a, b, right, left}, {c, d, left, right}, {a, d, left}, {b, c, right}, {a, b, c, d}});
    }

    void readTube(WordReader& words) {
        const int sides = checkedCount(words.nextNumber(), 3);
        const Vector3 bottomCentre = words.nextVector();
        const float bottomRadius = words.nextNumber(), height = words.nextNumber(),
                    topRadius = words.nextNumber();
        const float maxCornerOffset = words.nextNumberOr(0);
        std::vector<Vector3> lower, upper;
        for (int i = 0; i < sides; ++i) {
            const Vector3 direction = cornerDirection(i, sides);
            const auto corner = [&](float radius, float y) {
                const Vector3 position = bottomCentre + direction * radius + Vector3(0, y, 0);
                return position + randomOffset(position) * Vector3(1, 0, 1) * maxCornerOffset;
            };
            lower.push_back(corner(bottomRadius, 0));
            upper.push_back(topRadius > 0 ? corner(topRadius, height) : bottomCentre + Vector3(0, height, 0));
        }
        std::vector<std::vector<Vector3>> faces{lower};
        if (topRadius > 0) faces.push_back(upper);
        for (std::size_t i = 0; i < lower.size(); ++i) {
            const std::size_t next = (i + 1) % lower.size();
            faces.push_back({lower[i], lower[next], upper[next], upper[i]});
            if (!(topRadius > 0)) faces.back().pop_back();
        }
        addSolid(std::move(faces));
    }

    void readDisc(WordReader& words) {
        const int sides = checkedCount(words.nextNumber(), 3);
        const Vector3 middle = words.nextVector();
        const float radius = words.nextNumber(), maxCornerOffset = words.nextNumberOr(0);
        Polygon polygon{{}, currentPaintIndex};
        for (int i = 0; i < sides; ++i) {
            const Vector3 position = middle + cornerDirection(i, sides) * radius;
            polygon.corners.push_back(position + randomOffset(position) * Vector3(1, 0, 1) * maxCornerOffset);
        }
        currentShape->polygons.push_back(std::move(polygon));
    }
    void readGroundRectangle(WordReader& words) {
        const Vector3 middle = words.nextVector();
        const float x = words.nextNumber() / 2, z = words.nextNumber() / 2;
        currentShape->polygons.push_back({{middle + Vector3(-x, 0, -z), middle + Vector3(-x, 0, z),
                                           middle + Vector3(x, 0, z), middle + Vector3(x, 0, -z)},
                                          currentPaintIndex});
    }

    void readBall(WordReader& words) {
        const int sides = checkedCount(words.nextNumber(), 3);
        const Vector3 centre = words.nextVector(), size = words.nextVector();
        const float maxCornerOffset = words.nextNumberOr(0);
        const int rows = std::max(sides / 2, 2);
        const auto corner = [&](int row, int side) {
            const float angle = glm::radians(180.0f * static_cast<float>(row) / static_cast<float>(rows));
            const bool isEnd = row == 0 || row == rows;
            const Vector3 direction =
                isEnd ? Vector3() : cornerDirection(side % sides, sides) * std::sin(angle);
            const Vector3 position = centre + (direction - Vector3(0, std::cos(angle), 0)) * size;
            return position + randomOffset(position) * maxCornerOffset;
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

    void readArch(WordReader& words) {
        const Vector3 bottomCentre = words.nextVector(), size = words.nextVector();
        const float thickness = words.nextNumber(), radius = size.x / 2;
        // If this number isn't 0, the arch is part of a wall with a straight top, which has this height.
        const float wallHeight = words.nextNumberOr(0);
        const Vector3 pillar{thickness, std::max(size.y, wallHeight), size.z};
        addBox(bottomCentre + Vector3(-radius - thickness / 2, 0, 0), pillar);
        addBox(bottomCentre + Vector3(radius + thickness / 2, 0, 0), pillar);
        constexpr int stones = 7;
        for (int stone = 0; stone < stones; ++stone) {
            std::vector<Vector3> corners;
            for (int i = 0; i < 8; ++i) {
                const float angle = glm::radians(180.0f * static_cast<float>(stone + (i & 1)) / stones);
                const float cornerRadius = i & 2 && wallHeight == 0 ? radius + thickness : radius;
                const float height =
                    i & 2 && wallHeight > 0 ? wallHeight : size.y + std::sin(angle) * cornerRadius;
                corners.push_back(bottomCentre + Vector3(-std::cos(angle) * cornerRadius, height,
                                                         i & 4 ? size.z / 2 : -size.z / 2));
            }
            addSolidWithEightCorners(corners);
        }
    }

    void readStairs(WordReader& words) {
        const Vector3 bottomCentre = words.nextVector(), size = words.nextVector();
        const int steps = checkedCount(words.nextNumber(), 1);
        const float height = size.y / static_cast<float>(steps), depth = size.z / static_cast<float>(steps);
        for (int i = 0; i < steps; ++i) {
            const auto step = static_cast<float>(i);
            addBox(bottomCentre + Vector3(0, 0, (step + 0.5f) * depth), {size.x, height * (step + 1), depth});
        }
    }

    void readRope(WordReader& words) {
        constexpr int parts = 8;
        constexpr float thickness = 0.025f;
        const Vector3 from = words.nextVector(), to = words.nextVector();
        const float sag = words.nextNumber();
        const auto positionAt = [&](float fraction) {
            return from + (to - from) * fraction - Vector3(0, sag * 4 * fraction * (1 - fraction), 0);
        };
        const Vector3 side = normalized(glm::cross(to - from, engine::axis::up)) * thickness;
        for (int part = 0; part < parts; ++part) {
            std::vector<Vector3> corners;
            for (int i = 0; i < 8; ++i)
                corners.push_back(positionAt(static_cast<float>(part + (i & 1)) / parts) +
                                  side * (i & 2 ? 1.0f : -1.0f) +
                                  Vector3(0, i & 4 ? thickness : -thickness, 0));
            addSolidWithEightCorners(corners);
        }
        if (words.isEmpty()) return;
        const int count = checkedCount(words.nextNumber(), 1);
        const Shape hangingShape = findShape(words.next());
        for (int i = 0; i < count; ++i)
            addCopy(hangingShape, positionAt((static_cast<float>(i) + 0.5f) / static_cast<float>(count)), 0,
                    1);
    }

    // Copies of other shapes

    void readShapeCopy(WordReader& words, bool isModel = false) {
        const std::string name(words.next());
        Shape shape = findShape(name);
        const Vector3 position = words.nextVector();
        float angleAndSize[] = {0, 1};
        for (float& number : angleAndSize)
            if (!words.isEmpty() && !words.nextIsPair()) number = words.nextNumber();
        while (!words.isEmpty()) {
            const std::string_view pair = words.next();
            const std::size_t oldPaint = findPaintIndex(pair.substr(0, pair.find('='))),
                              newPaint = findPaintIndex(pair.substr(pair.find('=') + 1));
            for (Polygon& polygon : shape.polygons)
                if (polygon.paintIndex == oldPaint) polygon.paintIndex = newPaint;
        }
        const std::size_t firstPolygonIndex = currentShape->polygons.size();
        const Matrix transform = addCopy(shape, position, angleAndSize[0], angleAndSize[1]);
        if (!isModel) return;
        if (std::ranges::count(place.models, name, &Model::name) > 0)
            throw FormatError("there is a model \"{}\" already", name);
        for (std::size_t i = firstPolygonIndex; i < currentShape->polygons.size(); ++i)
            currentShape->polygons[i].modelIndex = place.models.size();
        place.models.push_back({name, transform});
    }
    void readCircleOfCopies(WordReader& words) {
        const int count = checkedCount(words.nextNumber(), 1);
        const Shape shape = findShape(words.next());
        const Vector3 centre = words.nextVector();
        const float radius = words.nextNumber(), firstAngle = words.nextNumberOr(0);
        const bool isFullCircle = words.isEmpty();
        const float lastAngle = words.nextNumberOr(firstAngle + 360);
        const auto steps = static_cast<float>(isFullCircle ? count : std::max(count - 1, 1));
        for (int i = 0; i < count; ++i) {
            const float angle = firstAngle + (lastAngle - firstAngle) * static_cast<float>(i) / steps;
            const Vector3 direction{std::sin(glm::radians(angle)), 0, std::cos(glm::radians(angle))};
            addCopy(shape, centre + direction * radius, angle + 180, 1);
        }
    }
    void readRowOfCopies(WordReader& words) {
        const int count = checkedCount(words.nextNumber(), 1);
        const Shape shape = findShape(words.next());
        const Vector3 from = words.nextVector(), to = words.nextVector();
        const float angle = words.nextNumberOr(0);
        for (int i = 0; i < count; ++i)
            addCopy(shape,
                    from + (to - from) * (static_cast<float>(i) / static_cast<float>(std::max(count - 1, 1))),
                    angle, 1);
    }

    Matrix addCopy(const Shape& shape, const Vector3& position, float angle, float size) {
        const Matrix transform =
            composeMatrix(position, engine::Rotation::fromEuler({0, angle, 0}), Vector3(size));
        for (Polygon polygon : shape.polygons) {
            if (polygon.modelIndex != 0) throw FormatError("a model can't be part of another shape");
            for (Vector3& corner : polygon.corners) corner = transformPoint(transform, corner);
            currentShape->polygons.push_back(std::move(polygon));
        }
        for (Lamp lamp : shape.lamps) {
            lamp.position = transformPoint(transform, lamp.position);
            currentShape->lamps.push_back(lamp);
        }
        return transform;
    }

    /// Adds a solid. Its faces are turned away from its middle, in whichever order their corners are given.
    void addSolid(std::vector<std::vector<Vector3>> faces) {
        Vector3 centre(0);
        float cornerCount = 0;
        for (const auto& face : faces)
            for (const Vector3& corner : face) {
                centre += corner;
                ++cornerCount;
            }
        centre /= cornerCount;
        for (auto& face : faces) {
            Polygon polygon{std::move(face), currentPaintIndex};
            if (glm::dot(polygon.normal(), polygon.corners[0] - centre) < 0)
                std::ranges::reverse(polygon.corners);
            addPolygon(polygon);
        }
    }
    void addPolygon(const Polygon& polygon) {
        const auto& c = polygon.corners;
        const bool isNonPlanar = c.size() == 4 && std::abs(glm::dot(polygon.normal(), c[3] - c[0]) -
                                                           glm::dot(polygon.normal(), c[1] - c[0])) > 1e-3f;
        if (!isNonPlanar) return currentShape->polygons.push_back(polygon);
        currentShape->polygons.push_back({{c[0], c[1], c[2]}, currentPaintIndex});
        currentShape->polygons.push_back({{c[0], c[2], c[3]}, currentPaintIndex});
    }

    /// The direction of one corner of a polygon. If there are four or eight corners, the axes go through the
    /// middle of sides, not through corners.
    static Vector3 cornerDirection(int index, int sides) {
        const float angle =
            glm::radians(360.0f * (static_cast<float>(index) + 0.5f) / static_cast<float>(sides));
        return {std::sin(angle), 0, std::cos(angle)};
    }
    static int checkedCount(float number, int minimum) {
        if (!(number >= static_cast<float>(minimum) && number <= 1000))
            throw FormatError("{} isn't a number from {} to 1000", number, minimum);
        return static_cast<int>(number);
    }

    Shape& findShape(std::string_view name) {
        const auto found = shapes.find(std::string(name));
        if (found == shapes.end()) throw FormatError("there is no shape \"{}\"", name);
        if (&found->second == currentShape) throw FormatError("\"{}\" can't hold itself", name);
        return found->second;
    }
    std::size_t findPaintIndex(std::string_view name) const {
        const auto found = std::ranges::find(place.paints, name, &SurfacePaint::name);
        if (found == place.paints.end()) throw FormatError("there is no colour \"{}\"", name);
        return static_cast<std::size_t>(found - place.paints.begin());
    }

    Place place;
    std::map<std::string, Shape> shapes;
    Shape* currentShape = nullptr;
    std::size_t currentPaintIndex = 0;
};

}  // namespace

/// The normal is computed from all corners, because the first three may lie on one line.
Vector3 Polygon::normal() const {
    Vector3 sum(0);
    for (std::size_t i = 1; i + 1 < corners.size(); ++i)
        sum += glm::cross(corners[i] - corners[0], corners[i + 1] - corners[0]);
    return normalized(sum);
}

Place Place::read(std::string_view text, std::string_view shapeName) {
    PlaceReader reader;
    reader.read(text);
    return reader.takePlace(shapeName);
}
