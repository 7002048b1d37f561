#include "engine/render/Shader.h"

#include "engine/assets/Bundle.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/render/BuiltInShaders.h"
#include "engine/render/Material.h"
#include "engine/render/gl/GlDevice.h"

#include <algorithm>
#include <array>
#include <set>
#include <utility>

namespace engine {
namespace {

constexpr std::array<std::string_view, 5> blendNames{"none", "alpha", "add", "multiply", "hidden"};

/// Scripts and tables also use this name for "Unlit/Transparent Colored".
constexpr std::string_view spriteShaderAlias = "Unlit - Transparent Colored";

/// All existing shaders, the oldest first.
std::vector<Handle<Shader>>& existingShaders() {
    static std::vector<Handle<Shader>>& instance = *new std::vector<Handle<Shader>>;
    return instance;
}
std::uint64_t createdShaderCount = 1, destroyedShaderCount = 0;

Handle<Shader> findExistingShader(std::string_view name) {
    destroyedShaderCount += std::erase(existingShaders(), nullptr);
    const auto found = std::ranges::find_if(
        existingShaders(), [&](const Handle<Shader>& shader) { return shader->name() == name; });
    return found == existingShaders().end() ? nullptr : *found;
}

Shader::Blend blendNamed(const std::string& name) {
    const auto found = std::ranges::find(blendNames, name);
    if (found == blendNames.end()) throw FormatError("no blending is called \"{}\"", name);
    return static_cast<Shader::Blend>(found - blendNames.begin());
}

ShaderValue defaultValueFrom(const Json& content) {
    if (content.isText()) return Handle<Texture>();
    if (!content.isList()) return content.toFloat();
    if (content.list().size() == 16) {
        Matrix matrix;
        for (int i = 0; i < 16; ++i) matrix[i / 4][i % 4] = content[static_cast<std::size_t>(i)].toFloat();
        return matrix;
    }
    return Vector4(content[0].toFloat(), content[1].toFloat(), content[2].toFloat(), content[3].toFloat(1));
}

std::vector<std::string> textsOf(const Json& list) {
    std::vector<std::string> texts;
    for (const Json& entry : list.list()) texts.push_back(entry.toText());
    return texts;
}

Shader::Source shaderSourceFrom(const Json& content, std::string name) {
    Shader::Source source;
    source.name = content["name"].toText(name);
    source.queue = content["queue"].toInt32(source.queue);
    source.blend = blendNamed(content["blend"].toText("none"));
    source.testsDepth = content["testsDepth"].toBoolean(source.testsDepth);
    source.writesDepth = content["writesDepth"].toBoolean(source.blend == Shader::Blend::none);
    source.showsBacks = content["showsBacks"].toBoolean(source.showsBacks);
    source.drawsEachPixelOnce = content["drawsOnce"].toBoolean(source.drawsEachPixelOnce);
    source.repeatsTextures = content["repeats"].toBoolean(source.repeatsTextures);
    for (const auto& [property, value] : content["properties"].members())
        source.properties.push_back({property, defaultValueFrom(value)});
    source.keywords = textsOf(content["keywords"]);
    for (const Json& line : content["fragment"].list()) source.fragmentSource += line.toText() + '\n';
    return source;
}

}  // namespace

Shader::Shader(Source source) : Asset(source.name), ownSource(std::move(source)) {
    existingShaders().emplace_back(this);
    ++createdShaderCount;
}

Shader::Shader(const Json& content, std::string name) : Shader(shaderSourceFrom(content, std::move(name))) {}

Handle<Shader> Shader::named(std::string_view name, const Handle<Bundle>& preferredBundle) {
    if (name == spriteShaderAlias) name = builtInShaders().front().name;
    if (preferredBundle)
        for (const Handle<Asset>& asset : preferredBundle->allOfKind("shader"))
            if (auto* const bundledShader = dynamic_cast<Shader*>(asset.get());
                bundledShader && bundledShader->name() == name)
                return bundledShader;
    if (const Handle<Shader> found = findExistingShader(name)) return found;
    const auto builtInSource = std::ranges::find(builtInShaders(), name, &Source::name);
    if (builtInSource != builtInShaders().end())
        return giveToEngine(std::make_unique<Shader>(*builtInSource));

    // The name of a shader stands inside its file, so this reads the shaders of all open bundles. It does
    // that again only after a bundle was opened or a shader was destroyed.
    static std::uint64_t versionAtLastSearch = 0;
    const std::uint64_t currentVersion = Bundle::totalOpened() + destroyedShaderCount;
    if (std::exchange(versionAtLastSearch, currentVersion) == currentVersion) return nullptr;
    for (const Handle<Bundle>& bundle : std::vector(Bundle::allOpenBundles()))
        if (bundle) bundle->allOfKind("shader");
    return findExistingShader(name);
}

std::uint64_t Shader::registryVersion() {
    return createdShaderCount + Bundle::totalOpened();
}

const ShaderValue* Shader::property(ShaderInputName name) const {
    const auto found = std::ranges::find(ownSource.properties, name, &ShaderValues::Entry::name);
    return found == ownSource.properties.end() ? nullptr : &found->value;
}

ShaderVariantCollection::ShaderVariantCollection(const Json& content, std::string name, Handle<Bundle> bundle)
    : Asset(std::move(name)), homeBundle(bundle) {
    for (const Json& variant : content["variants"].list())
        variants.push_back(
            {variant["shader"].toText(), textsOf(variant["keywords"]), textsOf(variant["properties"])});
}

void ShaderVariantCollection::warmUp() {
    areShadersCompiled = true;
    GlDevice* const device = GlDevice::current();
    for (const Variant& variant : variants) {
        Material sampleMaterial(Shader::named(variant.shaderName, homeBundle));
        for (const std::string& keyword : variant.keywords) sampleMaterial.keyword(keyword, true);
        for (const std::string& property : variant.properties)
            if (sampleMaterial.has(property))
                sampleMaterial.set(property, *sampleMaterial.shader()->property(property));
        // Without a graphics device there is nothing to compile.
        if (!sampleMaterial.shader() || (device && !device->prepare(sampleMaterial)))
            areShadersCompiled = false;
    }
}

int ShaderVariantCollection::shaderCount() const {
    std::set<std::string> names;
    for (const Variant& variant : variants) names.insert(variant.shaderName);
    return static_cast<int>(names.size());
}

}  // namespace engine
