#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

struct Colour;
class Curve;
class Json;
struct Rotation;

/// Finds the object or asset that a text in the content refers to.
class ContentReferences {
public:
    virtual ~ContentReferences() = default;

    using Fits = bool (*)(Tracked& found);

    /// Null when nothing under that name fits.
    virtual Tracked* find(std::string_view reference, Fits fits) const = 0;
};

/// One value of loaded content, from which a described class reads a member. A value of the wrong form throws
/// ArgumentError. The JSON and the references must outlive it.
class ContentValue {
public:
    ContentValue(const Json& json, const ContentReferences& references)
        : content(json), references(references) {}

    const Json& json() const { return content; }

    /// Another value of the same content.
    ContentValue with(const Json& json) const { return {json, references}; }

    /// The entries of a list.
    std::size_t size() const;
    ContentValue at(std::size_t index) const;

    /// Null for JSON's null. Throws ArgumentError when nothing that fits has this name.
    Tracked* reference(ContentReferences::Fits fits) const;

private:
    const Json& content;
    const ContentReferences& references;
};

/// These read single values. Another type can be read, too, when a function of this name stands beside it.
void readContent(const ContentValue& content, bool& value);
void readContent(const ContentValue& content, std::int32_t& value);
void readContent(const ContentValue& content, float& value);
void readContent(const ContentValue& content, std::string& value);
void readContent(const ContentValue& content, Vector2& value);   // [x, y]
void readContent(const ContentValue& content, Vector3& value);   // [x, y, z]
void readContent(const ContentValue& content, Vector4& value);   // [x, y, z, w]
void readContent(const ContentValue& content, Rotation& value);  // [x, y, z] in degrees, or the four numbers
void readContent(const ContentValue& content, Colour& value);    // [r, g, b], or with opacity
void readContent(const ContentValue& content, Curve& value);     // [[time, value, slope in, slope out], …]

}  // namespace engine
