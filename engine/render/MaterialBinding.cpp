#include "engine/render/Material.h"
#include "engine/script/EngineBindings.h"
#include "engine/script/List.h"

namespace engine {
namespace {

template <class T>
void setValue(Material& material, std::string_view property, const T& value) {
    material.set(property, value);
}

template <class T>
void setGlobalShaderValue(std::string_view property, const T& value) {
    shaderGlobals::set(property, value);
}

}  // namespace

void bindShader(const script::Module& module) {
    module.bindClass<Shader, Tracked>("Shader")
        .function<[](std::string_view name) { return Shader::named(name); }>("named")
        .getter<[](const Shader& shader) { return shader.name(); }>("name")
        // These functions set values for all shaders at once.
        .function<&setGlobalShaderValue<float>>("setNumber")
        .function<&setGlobalShaderValue<Colour>>("setColour")
        .function<&setGlobalShaderValue<Vector4>>("setVector")
        .function<&setGlobalShaderValue<Handle<Texture>>>("setTexture")
        .function<[](std::string_view name, bool on) { shaderGlobals::keyword(name, on); }>("setKeyword");
}

void bindMaterial(const script::Module& module) {
    module.bindClass<Material, Tracked>("Material")
        .function<[](Handle<Shader> shader) -> Material& { return Material::make(shader); },
                  [](std::string_view shader) -> Material& { return Material::make(shader); }>("make")
        .method<&Material::copy>("copy")
        .method<[](Material& material) { material.destroy(); }>("destroy")
        .getter<[](const Material& material) { return material.name(); }>("name")
        .property<Handle<Shader>, &Material::shader, &Material::shader>("shader")
        .property<int, &Material::queue, &Material::queue>("queue")
        .property<Handle<Texture>, &Material::mainTexture, &Material::mainTexture>("mainTexture")
        .property<Colour, &Material::colour, &Material::colour>("colour")

        // All other properties of the shader, by name.
        .method<[](const Material& material, std::string_view name) { return material.has(name); }>("has")
        .method<[](const Material& material, std::string_view name) { return material.number(name); }>(
            "getNumber")
        .method<[](const Material& material, std::string_view name) { return material.colour(name); }>(
            "getColour")
        .method<[](const Material& material, std::string_view name) { return material.vector(name); }>(
            "getVector")
        .method<[](const Material& material, std::string_view name) { return material.texture(name); }>(
            "getTexture")
        .method<&setValue<float>>("setNumber")
        .method<&setValue<Colour>>("setColour")
        .method<&setValue<Vector4>>("setVector")
        .method<&setValue<Handle<Texture>>>("setTexture")
        .method<&Material::textureNames>("textureNames")
        .method<[](const Material& material, std::string_view name) { return material.keyword(name); }>(
            "hasKeyword")
        .method<[](Material& material, std::string_view name, bool on) { material.keyword(name, on); }>(
            "setKeyword")
        .method<static_cast<std::vector<std::string> (Material::*)() const>(&Material::keywords)>("keywords");
}

}  // namespace engine
