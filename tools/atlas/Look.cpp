#include "tools/atlas/Look.h"

#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

using engine::Colour;
using engine::FormatError;
using engine::Vector2;

Colour readColour(std::string_view text) {
    const auto colour = engine::colourFromHex(text);
    if (!colour) throw FormatError("'{}' is no colour", text);
    return *colour;
}

std::vector<std::string_view> splitWords(std::string_view line) {
    std::vector<std::string_view> words = engine::text::split(line, " ");
    std::erase(words, "");
    return words;
}

float distanceToLine(const Vector2& position, const Vector2& from, const Vector2& to) {
    const Vector2 direction = to - from;
    const float squaredLength = glm::dot(direction, direction);
    const float fraction =
        squaredLength > 0 ? std::clamp(glm::dot(position - from, direction) / squaredLength, 0.0f, 1.0f) : 0;
    return glm::length(position - from - direction * fraction);
}

}  // namespace

Icon::Part Icon::readPart(const std::vector<std::string_view>& words) {
    Part part;
    part.isCutOut = words[0] == "cut";
    std::size_t next = 1;
    const auto readNextNumber = [&] {
        if (next >= words.size()) throw FormatError("a path ends too early");
        return engine::readNumber<float>(words[next++]);
    };
    const auto readPoint = [&] {
        const float x = readNextNumber();
        return Vector2(x, readNextNumber());
    };
    if (words[0] == "line" ||
        (part.isCutOut && next < words.size() && words[next] != "M" && words[next] != "O"))
        part.lineWidth = readNextNumber();
    while (next < words.size()) {
        const std::string_view command = words[next++];
        if (command == "M") {
            part.lines.push_back({readPoint()});
            continue;
        }
        if (command == "O") {
            const Vector2 centre = readPoint();
            part.circles.push_back({centre, readNextNumber()});
            continue;
        }
        if (part.lines.empty()) throw FormatError("a path begins with M");
        Polyline& line = part.lines.back();
        if (command == "L") {
            line.push_back(readPoint());
        } else if (command == "C") {
            constexpr int steps = 12;
            const Vector2 start = line.back(), startControl = readPoint(), endControl = readPoint(),
                          end = readPoint();
            for (int i = 1; i <= steps; ++i) {
                const float t = static_cast<float>(i) / steps, oneMinusT = 1 - t;
                line.push_back(start * (oneMinusT * oneMinusT * oneMinusT) +
                               startControl * (3 * oneMinusT * oneMinusT * t) +
                               endControl * (3 * oneMinusT * t * t) + end * (t * t * t));
            }
        } else if (command == "Z") {
            line.push_back(line.front());
        } else {
            throw FormatError("'{}' is no part of a path", command);
        }
    }
    return part;
}

float Icon::Part::signedDistanceTo(const Vector2& position) const {
    float nearest = std::numeric_limits<float>::infinity();
    bool isInside = false;
    for (const Polyline& line : lines)
        for (std::size_t i = 1; i < line.size(); ++i) {
            const Vector2 &from = line[i - 1], &to = line[i];
            nearest = std::min(nearest, distanceToLine(position, from, to));
            if ((from.y > position.y) != (to.y > position.y) &&
                position.x < from.x + (position.y - from.y) / (to.y - from.y) * (to.x - from.x))
                isInside = !isInside;
        }
    nearest = lineWidth > 0 ? nearest - lineWidth / 2 : isInside ? -nearest : nearest;
    for (const Circle& circle : circles)
        nearest = std::min(nearest, glm::distance(position, circle.centre) - circle.radius);
    return nearest;
}

float Icon::signedDistanceTo(const Vector2& position) const {
    float nearest = std::numeric_limits<float>::infinity();
    for (const Part& part : parts) {
        const float partDistance = part.signedDistanceTo(position);
        nearest = part.isCutOut ? std::max(nearest, -partDistance) : std::min(nearest, partDistance);
    }
    return nearest;
}

Look Look::read(std::string_view text) {
    Look look;
    Icon* icon = nullptr;
    for (const std::string_view line : engine::text::split(text, "\n")) {
        const std::vector<std::string_view> words = splitWords(line);
        if (words.empty() || words[0].starts_with('#')) continue;
        if (words[0] == "colour" && words.size() == 6) {
            look.palettes[std::string(words[1])] = {readColour(words[2]), readColour(words[3]),
                                                    readColour(words[4]), readColour(words[5])};
        } else if (words[0] == "icon" && words.size() == 2) {
            icon = &look.icons[std::string(words[1])];
        } else if (icon && (words[0] == "line" || words[0] == "fill" || words[0] == "cut")) {
            icon->parts.push_back(Icon::readPart(words));
        } else {
            throw FormatError("'{}' is neither a colour nor an icon or a part of one", line);
        }
    }
    return look;
}

SurfacePalette Look::findSurfacePalette(std::string_view name) const {
    const std::size_t colon = name.find(':');
    const auto found = palettes.find(name.substr(0, colon));
    if (found == palettes.end()) throw FormatError("no colour is called '{}'", name);
    SurfacePalette palette = found->second;
    if (colon != std::string_view::npos) {
        const float opacity = engine::readNumber<float>(name.substr(colon + 1)) / 100;
        for (Colour* colour : {&palette.top, &palette.bottom, &palette.edge}) colour->a = opacity;
    }
    return palette;
}
