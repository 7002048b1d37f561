#pragma once

#include "engine/assets/Asset.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderValues.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Progress;

/// A shader with its values. A change shows on everything that is drawn with the material. Main thread only.
///
///     Material& grey = Material::make("Transparent_Gray");
///     grey.mainTexture(portrait);
class Material : public Asset {
public:
    explicit Material(Handle<Shader> shader, std::string name = "");
    /// Looks for the shader in its own bundle first, then everywhere. While there is none, because it is
    /// still to come or its bundle was closed, the material draws nothing and keeps all values for it.
    explicit Material(std::string_view shader, std::string name = "", Handle<Bundle> bundle = {});

    static Material& make(Handle<Shader> shader) { return keep(std::make_unique<Material>(shader)); }
    static Material& make(std::string_view shader) { return keep(std::make_unique<Material>(shader)); }
    Material& copy() const;

    const Handle<Shader>& shader() const {
        if (!ownShader) findShader();
        return ownShader;
    }
    /// The values stay. An empty handle, which Shader::named() gives for an unknown name, changes nothing.
    void shader(Handle<Shader> shader);

    /// Brings its textures to the graphics device.
    bool prepare() override;

    /// When it is drawn, low numbers first. That of the shader until it is set.
    int queue() const;
    void queue(int queue) { ownQueue = queue; }

    /// Properties that the shader doesn't have can't be set. They read as 0 or empty.
    bool has(ShaderName property) const { return find(property); }
    void set(ShaderName property, ShaderValue value);
    /// While the texture is missing, or after it was destroyed, one called `name` is read in the background,
    /// from the bundle of this material or another one. A texture that is set without a name is read again
    /// from its own bundle.
    void set(ShaderName property, const Handle<Texture>& texture, std::string name);
    /// Also true when it was set to its default value.
    bool isSet(ShaderName property) const { return values.find(property); }
    void set(ShaderName property, float number) { set(property, ShaderValue(number)); }
    void set(ShaderName property, const Colour& colour) { set(property, toVector(colour)); }
    float number(ShaderName property) const { return read<float>(property); }
    Vector4 vector(ShaderName property) const { return read<Vector4>(property); }
    Colour colour(ShaderName property) const { return toColour(vector(property)); }
    Handle<Texture> texture(ShaderName property) const { return read<Handle<Texture>>(property); }
    std::vector<std::string> textureNames() const;

    // "_MainTex" and "_Color".
    Handle<Texture> mainTexture() const;
    void mainTexture(Handle<Texture> texture);
    Colour colour() const;
    void colour(const Colour& colour);

    void keyword(ShaderName name, bool on);
    bool keyword(ShaderName name) const { return ownKeywords.isOn(name); }
    std::vector<std::string> keywords() const;

    /// Whether textures repeat beyond their edges. The shader has to allow it, too.
    bool repeats = true;

private:
    friend class DrawList;
    friend class GlDevice;
    friend class Renderer;
    template <class T>
    friend class OwnCopy;

    /// Where a missing texture is read from.
    struct Origin {
        ShaderName property;
        Handle<Bundle> bundle;
        std::string name;
        std::uint64_t searchedAt = 0;  ///< Bundle::totalOpened() at the latest search in vain
        std::shared_ptr<const Progress> reading = {};
    };

    void findShader() const;
    void findTexture(ShaderName property) const;
    /// Null when it isn't set here.
    const ShaderValue* own(ShaderName property) const;
    const ShaderValue* find(ShaderName property) const;
    template <class T>
    T read(ShaderName property) const;

    mutable Handle<Shader> ownShader;
    std::string shaderName;
    Handle<Bundle> home;                   ///< where its shader is looked for first
    mutable std::uint64_t searchedAt = 0;  ///< Shader::arrivals() at the latest search
    int ownQueue = -1;
    mutable ShaderValues values;
    mutable std::vector<Origin> origins;
    ShaderKeywords ownKeywords;
    int holders = -1;  ///< see OwnCopy

    static inline std::uint64_t made = 0;
    const std::uint64_t serial = ++made;  ///< tells them apart when they are sorted
};

}  // namespace engine
