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

class AsyncOperation;

/// A shader together with values for its properties. A change is visible on everything that is drawn with the
/// material. Main thread only.
///
///     Material& grey = Material::make("Transparent_Gray");
///     grey.mainTexture(portrait);
class Material : public Asset {
public:
    explicit Material(Handle<Shader> shader, std::string name = "");
    /// The material looks for a shader with this name, first in `bundle`, then everywhere. While there is
    /// none, because its bundle isn't open, the material draws nothing and keeps its values.
    explicit Material(std::string_view shader, std::string name = "", Handle<Bundle> bundle = {});

    static Material& make(Handle<Shader> shader) { return giveToEngine(std::make_unique<Material>(shader)); }
    static Material& make(std::string_view shader) {
        return giveToEngine(std::make_unique<Material>(shader));
    }
    Material& copy() const;

    const Handle<Shader>& shader() const {
        if (!ownShader) findShader();
        return ownShader;
    }
    /// Replaces the shader and keeps the values. An empty handle, which Shader::named() returns for an
    /// unknown name, is ignored.
    void shader(Handle<Shader> shader);

    /// Sends the material's textures to the graphics device. Returns false while some are missing.
    bool prepare() override;

    /// The render queue: materials with a lower number are drawn first. Until it is set, it is that of the
    /// shader.
    int queue() const;
    void queue(int queue) { ownQueue = queue; }

    /// A property that the shader doesn't have can't be set, and reads as 0 or empty.
    bool has(ShaderInputName property) const { return find(property); }
    void set(ShaderInputName property, ShaderValue value);
    /// If `texture` is empty or is destroyed later, the material looks for a texture called `name`, first in
    /// its own bundle, then in the other open bundles, and loads it in the background. Textures that were set
    /// without a name are loaded again, too, if they came from a bundle.
    void set(ShaderInputName property, const Handle<Texture>& texture, std::string name);
    /// True if this material has a value of its own for the property, even if that equals the default.
    bool isSet(ShaderInputName property) const { return values.find(property); }
    void set(ShaderInputName property, float number) { set(property, ShaderValue(number)); }
    void set(ShaderInputName property, const Colour& colour) { set(property, toVector(colour)); }
    float number(ShaderInputName property) const { return read<float>(property); }
    Vector4 vector(ShaderInputName property) const { return read<Vector4>(property); }
    Colour colour(ShaderInputName property) const { return toColour(vector(property)); }
    Handle<Texture> texture(ShaderInputName property) const { return read<Handle<Texture>>(property); }
    std::vector<std::string> textureNames() const;

    // The properties "_MainTex" and "_Color".
    Handle<Texture> mainTexture() const;
    void mainTexture(Handle<Texture> texture);
    Colour colour() const;
    void colour(const Colour& colour);

    void keyword(ShaderInputName name, bool on);
    bool keyword(ShaderInputName name) const { return ownKeywords.isOn(name); }
    std::vector<std::string> keywords() const;

    /// Whether textures repeat beyond their edges. They do only if the shader allows it, too.
    bool repeatsTextures = true;

private:
    friend class DrawList;
    friend class GlDevice;
    friend class Renderer;
    template <class T>
    friend class OwnCopy;

    /// From where a missing texture is loaded.
    struct TextureOrigin {
        ShaderInputName property;
        Handle<Bundle> bundle;
        std::string name;
        std::uint64_t openedBundleCountAtLastSearch = 0;  ///< 0 unless that search failed
        std::shared_ptr<const AsyncOperation> loadProgress = {};
    };

    void findShader() const;
    void findTexture(ShaderInputName property) const;
    /// The value that was set for this material, or null.
    const ShaderValue* ownValue(ShaderInputName property) const;
    const ShaderValue* find(ShaderInputName property) const;
    template <class T>
    T read(ShaderInputName property) const;

    mutable Handle<Shader> ownShader;
    std::string shaderName;
    Handle<Bundle> homeBundle;  ///< the material's own bundle, searched first for its shader and textures
    mutable std::uint64_t searchedRegistryVersion = 0;
    int ownQueue = -1;
    mutable ShaderValues values;
    mutable std::vector<TextureOrigin> textureOrigins;
    ShaderKeywords ownKeywords;
    int holderCount = -1;  ///< see OwnCopy

    static inline std::uint64_t createdMaterialCount = 0;
    const std::uint64_t serial =
        ++createdMaterialCount;  ///< gives materials a fixed order when a DrawList is sorted
};

}  // namespace engine
