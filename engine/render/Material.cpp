#include "engine/render/Material.h"

#include <memory>
#include <utility>

namespace engine {
namespace {

const ShaderName mainTextureName("_MainTex");
const ShaderName colourName("_Color");

}  // namespace

Material::Material(Handle<Shader> shader, std::string name)
    : Asset(std::move(name), "material"),
      ownShader(std::move(shader)),
      shaderName(ownShader ? ownShader->name() : "") {}

Material& Material::copy() const {
    auto made = std::make_unique<Material>(ownShader, name());
    made->ownQueue = ownQueue;
    made->values = values;
    made->ownKeywords = ownKeywords;
    return keep(std::move(made));
}

void Material::shader(Handle<Shader> shader) {
    if (!shader) return;
    ownShader = std::move(shader);
    shaderName = ownShader->name();
}

int Material::queue() const {
    return ownQueue >= 0 || !shader() ? ownQueue : ownShader->source().queue;
}

void Material::set(ShaderName property, ShaderValue value) {
    // A number for a colour, or a texture for a number, isn't what the shader asks for.
    if (has(property) && ownShader->property(property)->index() == value.index())
        values.set(property, std::move(value));
}

template <class T>
T Material::read(ShaderName property) const {
    if (!has(property)) return T();
    const ShaderValue* value = values.find(property);
    if (!value) value = ownShader->property(property);
    const T* fitting = std::get_if<T>(value);
    return fitting ? *fitting : T();
}
template float Material::read(ShaderName) const;
template Vector4 Material::read(ShaderName) const;
template Handle<Texture> Material::read(ShaderName) const;

std::vector<std::string> Material::textureNames() const {
    std::vector<std::string> names;
    if (ownShader)
        for (const auto& [name, value] : ownShader->source().properties)
            if (std::holds_alternative<Handle<Texture>>(value)) names.push_back(name.text());
    return names;
}

Handle<Texture> Material::mainTexture() const {
    return texture(mainTextureName);
}
void Material::mainTexture(Handle<Texture> texture) {
    set(mainTextureName, std::move(texture));
}
Colour Material::colour() const {
    return colour(colourName);
}
void Material::colour(const Colour& colour) {
    set(colourName, colour);
}

void Material::keyword(ShaderName name, bool on) {
    ownKeywords.set(name, on);
}

std::vector<std::string> Material::keywords() const {
    std::vector<std::string> names;
    for (const ShaderName name : ownKeywords.all()) names.push_back(name.text());
    return names;
}

}  // namespace engine
