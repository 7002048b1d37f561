#include "engine/render/RenderAssets.h"

#include "engine/assets/AssetKind.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/math/Rotation.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

#include <algorithm>
#include <array>
#include <memory>

namespace engine {
namespace {

/// Reads the lists in the JSON of one mesh, for example "points". If a list has a mistake, the mistake is
/// logged and the result is empty.
class MeshDataReader {
public:
    MeshDataReader(const std::string& meshName, const ContentValue& content)
        : meshName(meshName), content(content) {}

    /// The list with this name, or an empty one if it is missing.
    template <class T>
    std::vector<T> read(std::string_view name) const {
        return read<T>(name, [this](const Json& entry) {
            T value;
            readContent(content.withJson(entry), value);
            return value;
        });
    }
    template <class T, class EntryReader>
    std::vector<T> read(std::string_view name, const EntryReader& readEntry) const {
        std::vector<T> values;
        try {
            const Json::List& list = content.json()[name].list();
            values.reserve(list.size());
            for (const Json& entry : list) values.push_back(readEntry(entry));
            return values;
        } catch (const Error& error) {
            log::error("mesh '{}': {}: {}", meshName, name, error.what());
            return {};
        }
    }

private:
    const std::string& meshName;
    const ContentValue& content;
};

Mesh::BoneWeights boneWeightsFrom(const Json::List& numbers) {
    Mesh::BoneWeights weights;
    weights.shares = {};
    for (std::size_t i = 0; i + 1 < std::min<std::size_t>(numbers.size(), 8); i += 2) {
        weights.bones[i / 2] = static_cast<std::uint8_t>(std::clamp(numbers[i].toFloat(), 0.0f, 255.0f));
        weights.shares[i / 2] = std::max(numbers[i + 1].toFloat(), 0.0f);
    }
    // Export tools round the shares of the bones. If the sum weren't 1, the vertex would be displaced.
    const float sum = weights.shares[0] + weights.shares[1] + weights.shares[2] + weights.shares[3];
    if (!(sum > 0)) return {};
    for (float& share : weights.shares) share /= sum;
    return weights;
}

/// Background threads call this function, too: a scene may have thousands of meshes, which would delay the
/// main thread.
std::unique_ptr<Asset> readMesh(AssetKind::Source source) {
    const Json json = Json::read(source.bytes);
    const ContentValue content(json, source.references);
    constexpr std::array<std::string_view, 9> knownMembers{
        "points", "uv", "colours", "normals", "lightmapUv", "parts", "bones", "weights", "triangles"};
    for (const auto& [name, value] : json.members())
        if (std::ranges::find(knownMembers, name) == knownMembers.end())
            log::warn("mesh '{}': a mesh has no \"{}\"", source.name, name);

    const MeshDataReader reader(source.name, content);
    const auto points = reader.read<Vector3>("points");
    const auto uv = reader.read<Vector2>("uv");
    const auto colours = reader.read<Colour>("colours");
    Mesh::Shape shape;
    shape.vertices.reserve(points.size());
    for (std::size_t i = 0; i < points.size(); ++i)
        shape.vertices.push_back(
            {points[i], i < uv.size() ? uv[i] : Vector2(), i < colours.size() ? colours[i] : Colour()});
    const auto normals = reader.read<Vector3>("normals");
    const auto lightmapUv = reader.read<Vector2>("lightmapUv");
    if (!normals.empty() || !lightmapUv.empty())
        for (std::size_t i = 0; i < points.size(); ++i)
            shape.lightingData.push_back({i < normals.size() ? normalized(normals[i]) : Vector3(),
                                          i < lightmapUv.size() ? lightmapUv[i] : shape.vertices[i].uv});
    // A negative index becomes one that no vertex has, so its triangle is ignored.
    const auto readIndex = [](const Json& entry) { return static_cast<std::uint32_t>(entry.toInt32()); };
    shape.triangles = reader.read<std::uint32_t>("triangles", readIndex);
    shape.partStarts = reader.read<std::uint32_t>("parts", readIndex);
    shape.inverseBindPoses = reader.read<Matrix>("bones", [&](const Json& bone) {
        Vector3 position;
        Rotation rotation;
        if (bone.has("position")) readContent(content.withJson(bone["position"]), position);
        if (bone.has("rotation")) readContent(content.withJson(bone["rotation"]), rotation);
        return inverse(composeMatrix(position, rotation, {1, 1, 1}));
    });
    shape.weights = reader.read<Mesh::BoneWeights>(
        "weights", [](const Json& entry) { return boneWeightsFrom(entry.list()); });
    return std::make_unique<Mesh>(source.name, std::move(shape));
}

ShaderValue shaderValueFrom(const ContentValue& content) {
    if (content.json().isNumber()) return content.json().toFloat();
    if (content.json().isList()) {
        Colour colour;
        readContent(content, colour);
        return toVector(colour);
    }
    Tracked* texture = content.referencedObject(
        [](Tracked& candidate) { return dynamic_cast<Texture*>(&candidate) != nullptr; });
    return Handle<Texture>(dynamic_cast<Texture*>(texture));
}

/// If a value has a mistake, the mistake is logged and the value is left out.
std::unique_ptr<Asset> readMaterial(AssetKind::Source source) {
    const Json json = Json::read(source.bytes);
    const std::string shaderName = json["shader"].toText();
    if (shaderName.empty()) throw FormatError("it names no shader");

    auto material = std::make_unique<Material>(shaderName, source.name, source.bundle);
    if (json.has("queue")) material->queue(json["queue"].toInt32());
    material->repeatsTextures = json["repeats"].toBoolean(true);
    for (const Json& keyword : json["keywords"].list()) material->keyword(keyword.toText(), true);
    for (const auto& [name, value] : json["values"].members()) {
        ShaderValue shaderValue = Handle<Texture>();
        try {
            shaderValue = shaderValueFrom(ContentValue(value, source.references));
        } catch (const Error& error) {
            log::error("material '{}': {}: {}", source.name, name, error.what());
            if (!value.isText()) continue;  // the name of a texture is kept: its bundle may be opened later
        }
        if (!value.isText())
            material->set(name, shaderValue);
        else if (const auto texture = std::get<Handle<Texture>>(shaderValue))
            material->set(name, texture, texture->name());
        else
            material->set(name, texture, value.toText());
    }
    return material;
}

std::unique_ptr<Asset> readShader(AssetKind::Source source) {
    return std::make_unique<Shader>(Json::read(source.bytes), source.name);
}

std::unique_ptr<Asset> readShaderVariants(AssetKind::Source source) {
    return std::make_unique<ShaderVariantCollection>(Json::read(source.bytes), source.name, source.bundle);
}

}  // namespace

void registerRenderAssetKinds() {
    AssetKind::add(
        {.name = "mesh", .fileExtensions = ".mesh.json", .read = &readMesh, .canReadOnAnyThread = true});
    AssetKind::add({.name = "material", .fileExtensions = ".material.json", .read = &readMaterial});
    AssetKind::add({.name = "shader", .fileExtensions = ".shader", .read = &readShader});
    AssetKind::add(
        {.name = "shaderVariants", .fileExtensions = ".shadervariants", .read = &readShaderVariants});
}

}  // namespace engine
