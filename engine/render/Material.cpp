#include "engine/render/Material.h"

#include "engine/assets/Bundle.h"
#include "engine/core/Log.h"
#include "engine/render/gl/GlDevice.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace engine {
namespace {

const ShaderInputName mainTextureProperty("_MainTex");
const ShaderInputName colourProperty("_Color");

}  // namespace

Material::Material(Handle<Shader> shader, std::string name) : Material("", std::move(name)) {
    this->shader(shader);
}

Material::Material(std::string_view shader, std::string name, Handle<Bundle> bundle)
    : Asset(std::move(name)), shaderName(shader), homeBundle(bundle) {}

Material& Material::copy() const {
    auto newMaterial = std::make_unique<Material>(shaderName, name(), homeBundle);
    newMaterial->ownShader = ownShader;
    newMaterial->ownQueue = ownQueue;
    newMaterial->values = values;
    newMaterial->textureOrigins = textureOrigins;
    newMaterial->ownKeywords = ownKeywords;
    newMaterial->repeatsTextures = repeatsTextures;
    return giveToEngine(std::move(newMaterial));
}

void Material::shader(Handle<Shader> shader) {
    if (!shader) return;
    ownShader = shader;
    shaderName = shader->name();
}

void Material::findShader() const {
    // Drawing calls this in each frame. So it searches only if there are new shaders, or if the old shader
    // was destroyed.
    const std::uint64_t registryVersion = Shader::registryVersion();
    if (shaderName.empty() || (searchedRegistryVersion == registryVersion && !ownShader.isObjectDestroyed()))
        return;
    ownShader = Shader::named(shaderName, homeBundle);
    if (!ownShader && searchedRegistryVersion == 0)
        log::warn("material '{}' waits, since there is no shader '{}'", name(), shaderName);
    searchedRegistryVersion = registryVersion;
}

bool Material::prepare() {
    GlDevice* const device = GlDevice::current();
    return !shader() || !device || device->uploadTextures(*this);
}

int Material::queue() const {
    return ownQueue >= 0 || !shader() ? ownQueue : ownShader->source().queue;
}

void Material::set(ShaderInputName property, ShaderValue value) {
    // Values of another type are ignored, like a number for a colour or a texture for a number.
    const ShaderValue* valueOfExpectedType = shader() ? ownShader->property(property) : &value;
    if (!valueOfExpectedType || valueOfExpectedType->index() != value.index()) return;
    std::erase_if(textureOrigins, [&](const TextureOrigin& origin) { return origin.property == property; });
    if (const auto* texture = std::get_if<Handle<Texture>>(&value);
        texture && *texture && (*texture)->bundle())
        textureOrigins.push_back({property, (*texture)->bundle(), (*texture)->name()});
    values.set(property, std::move(value));
}

void Material::set(ShaderInputName property, const Handle<Texture>& texture, std::string name) {
    set(property, texture);
    std::erase_if(textureOrigins, [&](const TextureOrigin& origin) { return origin.property == property; });
    if (isSet(property)) textureOrigins.push_back({property, homeBundle, std::move(name)});
}

void Material::findTexture(ShaderInputName property) const {
    const auto origin = std::ranges::find(textureOrigins, property, &TextureOrigin::property);
    const std::uint64_t openedBundleCount = Bundle::totalOpened();
    if (origin == textureOrigins.end() || !origin->bundle ||
        origin->openedBundleCountAtLastSearch == openedBundleCount)
        return;
    // The texture is loaded in the background, because decoding a large one here would delay the frame.
    if (!origin->loadProgress) origin->loadProgress = origin->bundle->loadInBackground(origin->name);
    if (!origin->loadProgress->isDone()) return;
    origin->loadProgress.reset();
    const auto isTexture = [](Tracked& asset) { return dynamic_cast<Texture*>(&asset) != nullptr; };
    auto* const found = dynamic_cast<Texture*>(origin->bundle->references().find(origin->name, isTexture));
    origin->openedBundleCountAtLastSearch = found ? 0 : openedBundleCount;
    if (!found) return;
    origin->name = found->name();
    values.set(property, Handle<Texture>(found));
}

const ShaderValue* Material::ownValue(ShaderInputName property) const {
    const ShaderValue* value = values.find(property);
    if (textureOrigins.empty() || !value) return value;
    if (const auto* texture = std::get_if<Handle<Texture>>(value); texture && !*texture)
        findTexture(property);
    return value;
}

const ShaderValue* Material::find(ShaderInputName property) const {
    const ShaderValue* value = ownValue(property);
    if (!shader()) return value;
    // A value that was set before the shader was found may be of another type. Then the default value is
    // used.
    const ShaderValue* defaultValue = ownShader->property(property);
    return value && defaultValue && value->index() == defaultValue->index() ? value : defaultValue;
}

template <class T>
T Material::read(ShaderInputName property) const {
    const T* typedValue = std::get_if<T>(find(property));
    return typedValue ? *typedValue : T();
}
template float Material::read(ShaderInputName) const;
template Vector4 Material::read(ShaderInputName) const;
template Handle<Texture> Material::read(ShaderInputName) const;

std::vector<std::string> Material::textureNames() const {
    std::vector<std::string> names;
    if (shader())
        for (const auto& [name, value] : ownShader->source().properties)
            if (std::holds_alternative<Handle<Texture>>(value)) names.push_back(name.text());
    return names;
}

Handle<Texture> Material::mainTexture() const {
    return texture(mainTextureProperty);
}
void Material::mainTexture(Handle<Texture> texture) {
    set(mainTextureProperty, std::move(texture));
}
Colour Material::colour() const {
    return colour(colourProperty);
}
void Material::colour(const Colour& colour) {
    set(colourProperty, colour);
}

void Material::keyword(ShaderInputName name, bool on) {
    ownKeywords.set(name, on);
}

std::vector<std::string> Material::keywords() const {
    std::vector<std::string> names;
    for (const ShaderInputName name : ownKeywords.all()) names.push_back(name.text());
    return names;
}

}  // namespace engine
