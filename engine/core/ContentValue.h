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
class ReferenceResolver {
public:
    virtual ~ReferenceResolver() = default;

    using Filter = bool (*)(Tracked& candidate);

    /// Null if there is no object or asset of this name that `filter` accepts.
    virtual Tracked* find(std::string_view reference, Filter filter) const = 0;
};

/// One value of loaded content, from which a described class reads a member. Reading a value as the wrong
/// type throws an Error. The JSON and the references must outlive this object.
class ContentValue {
public:
    ContentValue(const Json& json, const ReferenceResolver& references)
        : jsonValue(json), references(references) {}

    const Json& json() const { return jsonValue; }

    /// A ContentValue with the same references, but for another part of the content.
    ContentValue withJson(const Json& json) const { return {json, references}; }

    /// The entries, if the value is a list.
    std::size_t size() const;
    ContentValue at(std::size_t index) const;

    /// The object or asset to which this value refers. Null if the value is JSON's null. Throws ArgumentError
    /// if there is no object or asset of this name that `filter` accepts.
    Tracked* referencedObject(ReferenceResolver::Filter filter) const;

private:
    const Json& jsonValue;
    const ReferenceResolver& references;
};

/// To make another type readable from content, declare such a function beside that type.
void readContent(const ContentValue& content, bool& value);
void readContent(const ContentValue& content, std::int32_t& value);
void readContent(const ContentValue& content, float& value);
void readContent(const ContentValue& content, std::string& value);
void readContent(const ContentValue& content, Vector2& value);   // [x, y]
void readContent(const ContentValue& content, Vector3& value);   // [x, y, z]
void readContent(const ContentValue& content, Vector4& value);   // [x, y, z, w]
void readContent(const ContentValue& content, Rotation& value);  // [x, y, z] in degrees, or [x, y, z, w]
void readContent(const ContentValue& content, Colour& value);    // [r, g, b] or [r, g, b, opacity]
void readContent(const ContentValue& content, Curve& value);  // [[time, value, inTangent, outTangent], …]

}  // namespace engine
