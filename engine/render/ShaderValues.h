#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Colour.h"
#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"

#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace engine {

class Texture;

/// The name of a value or keyword that shaders read, like "_Color", stored as a number. Finding the number
/// takes time, so create the ShaderInputName only once where many values are set.
class ShaderInputName {
public:
    ShaderInputName(std::string_view name);
    ShaderInputName(const char* name) : ShaderInputName(std::string_view(name)) {}
    ShaderInputName(const std::string& name) : ShaderInputName(std::string_view(name)) {}

    const std::string& text() const;
    bool operator==(const ShaderInputName&) const = default;

private:
    int id;
};

/// A value for a shader: a number (integers, too), a colour or four numbers, a matrix, or a texture.
using ShaderValue = std::variant<float, Vector4, Matrix, Handle<Texture>>;

inline Vector4 toVector(const Colour& colour) {
    return {colour.r, colour.g, colour.b, colour.a};
}
inline Colour toColour(const Vector4& vector) {
    return {vector.x, vector.y, vector.z, vector.w};
}

/// A short list of values for a shader, each with its name.
class ShaderValues {
public:
    struct Entry {
        ShaderInputName name;
        ShaderValue value;

        bool operator==(const Entry&) const = default;
    };

    void set(ShaderInputName name, ShaderValue value);
    /// The value with this name, or null if it hasn't been set.
    const ShaderValue* find(ShaderInputName name) const;

private:
    std::vector<Entry> entries;
};

/// The keywords of a shader that are switched on.
class ShaderKeywords {
public:
    void set(ShaderInputName name, bool on);
    bool isOn(ShaderInputName name) const;
    const std::vector<ShaderInputName>& all() const { return enabledNames; }

private:
    std::vector<ShaderInputName> enabledNames;
};

/// Values and keywords for all shaders at once. They stay when scenes change. A value that a material sets
/// itself takes precedence. Main thread only.
namespace shaderGlobals {

void set(ShaderInputName name, ShaderValue value);
void set(ShaderInputName name, const Colour& colour);
void set(ShaderInputName name, float number);
const ShaderValue* find(ShaderInputName name);
void keyword(ShaderInputName name, bool on);
bool keyword(ShaderInputName name);

}  // namespace shaderGlobals
}  // namespace engine
