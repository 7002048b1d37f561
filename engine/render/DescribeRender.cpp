#include "engine/assets/AssetKind.h"
#include "engine/core/Class.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/math/Rotation.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Quality.h"
#include "engine/render/RenderTexture.h"

#include <algorithm>
#include <array>
#include <memory>

namespace engine {
namespace {

struct BoneContent {
    Vector3 position;
    Rotation rotation;
};

/// A mesh as content writes it.
struct MeshContent {
    std::vector<Vector3> points;
    std::vector<Vector2> uv;
    std::vector<Colour> colours;
    std::vector<std::int32_t> triangles;
    std::vector<std::int32_t> parts;
    std::vector<BoneContent> bones;
    std::vector<std::vector<float>> weights;
};

std::vector<std::uint32_t> unsignedFrom(const std::vector<std::int32_t>& numbers) {
    return {numbers.begin(), numbers.end()};  // one below 0 leads nowhere, as it should
}

Mesh::Weights weightsFrom(const std::vector<float>& numbers) {
    Mesh::Weights weights;
    weights.shares = {};
    for (std::size_t i = 0; i + 1 < std::min<std::size_t>(numbers.size(), 8); i += 2) {
        weights.bones[i / 2] = static_cast<std::uint8_t>(std::clamp(numbers[i], 0.0f, 255.0f));
        weights.shares[i / 2] = std::max(numbers[i + 1], 0.0f);
    }
    const float sum = weights.shares[0] + weights.shares[1] + weights.shares[2] + weights.shares[3];
    if (!(sum > 0)) return {};
    for (float& share : weights.shares) share /= sum;
    return weights;
}

std::unique_ptr<Asset> readMesh(AssetKind::Source source) {
    const Json json = Json::read(source.bytes);
    MeshContent content;
    Class::of<MeshContent>().read(&content, {json, source.references});

    Mesh::Shape shape;
    for (std::size_t i = 0; i < content.points.size(); ++i)
        shape.vertices.push_back({content.points[i], i < content.uv.size() ? content.uv[i] : Vector2(),
                                  i < content.colours.size() ? content.colours[i] : Colour()});
    shape.triangles = unsignedFrom(content.triangles);
    shape.parts = unsignedFrom(content.parts);
    for (const BoneContent& bone : content.bones)
        shape.boneRests.push_back(inverse(placement(bone.position, bone.rotation, {1, 1, 1})));
    for (const std::vector<float>& weights : content.weights) shape.weights.push_back(weightsFrom(weights));
    return std::make_unique<Mesh>(source.name, std::move(shape));
}

std::unique_ptr<Asset> readMaterial(AssetKind::Source source) {
    const Json json = Json::read(source.bytes);
    const std::string shaderName = json["shader"].toText();
    const Handle<Shader> shader = Shader::named(shaderName);
    if (!shader) throw FormatError("there is no shader '{}'", shaderName);

    auto material = std::make_unique<Material>(shader, source.name);
    if (json.has("queue")) material->queue(json["queue"].toInt32());
    for (const Json& keyword : json["keywords"].list()) material->keyword(keyword.toText(), true);
    for (const auto& [name, value] : json["values"].members()) {
        const ContentValue content(value, source.references);
        if (value.isNumber()) {
            material->set(name, value.toFloat());
        } else if (value.isList()) {
            Colour colour;
            readContent(content, colour);
            material->set(name, colour);
        } else {
            Tracked* texture =
                content.reference([](Tracked& found) { return dynamic_cast<Texture*>(&found) != nullptr; });
            material->set(name, Handle<Texture>(dynamic_cast<Texture*>(texture)));
        }
    }
    return material;
}

void addAssetKinds() {
    AssetKind::add({.name = "mesh", .endings = ".mesh.json", .read = readMesh});
    AssetKind::add({.name = "material", .endings = ".material.json", .read = readMaterial});
    AssetKind::add({.name = "shader",
                    .endings = ".shader",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        return std::make_unique<Shader>(Json::read(source.bytes), source.name);
                    }});
    AssetKind::add({.name = "shaderVariants",
                    .endings = ".shadervariants",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        return std::make_unique<ShaderVariantCollection>(Json::read(source.bytes),
                                                                         source.name);
                    }});
}

}  // namespace

void describeRenderClasses() {
    addAssetKinds();

    describe<BoneContent>("Bone")
        .field<&BoneContent::position>("position")
        .field<&BoneContent::rotation>("rotation");
    describe<MeshContent>("Mesh")
        .field<&MeshContent::points>("points")
        .field<&MeshContent::uv>("uv")
        .field<&MeshContent::colours>("colours")
        .field<&MeshContent::triangles>("triangles")
        .field<&MeshContent::parts>("parts")
        .field<&MeshContent::bones>("bones")
        .field<&MeshContent::weights>("weights");

    describe<Camera, Component>("Camera")
        .field<&Camera::isOrthographic>("isOrthographic")
        .field<&Camera::fieldOfView>("fieldOfView")
        .field<&Camera::orthographicSize>("orthographicSize")
        .field<&Camera::nearPlane>("nearPlane")
        .field<&Camera::farPlane>("farPlane")
        .field<&Camera::layers>("layers")
        .field<&Camera::clear>("clear")
        .field<&Camera::background>("background")
        .field<&Camera::depth>("depth")
        .field<&Camera::isOverlay>("isOverlay")
        .field<&Camera::stack>("stack")
        .field<&Camera::target>("target")
        .field<&Camera::rendersShadows>("rendersShadows")
        .field<&Camera::edgeSmoothing>("edgeSmoothing");
    describe<TextureStreaming, Component>("TextureStreaming")
        .property<float, &TextureStreaming::mipBias, &TextureStreaming::mipBias>("mipBias");

    using Materials = std::vector<Handle<Material>>;
    describe<Renderer, Component>("Renderer")
        .field<&Renderer::sortingOrder>("sortingOrder")
        .property<Materials, &Renderer::sharedMaterials, &Renderer::sharedMaterials>("materials");
    describe<MeshHolder, Component>("MeshHolder")
        .property<Handle<Mesh>, &MeshHolder::sharedMesh, &MeshHolder::sharedMesh>("mesh");
    describe<MeshRenderer, Renderer>("MeshRenderer");
    describe<SkinnedMeshRenderer, Renderer>("SkinnedMeshRenderer")
        .field<&SkinnedMeshRenderer::mesh>("mesh")
        .field<&SkinnedMeshRenderer::bones>("bones");

    describe<ParticleSystem, Renderer>("ParticleSystem")
        .field<&ParticleSystem::isLooping>("isLooping")
        .field<&ParticleSystem::playsOnAwake>("playsOnAwake")
        .field<&ParticleSystem::stopAction>("stopAction")
        .field<&ParticleSystem::scaling>("scaling")
        .field<&ParticleSystem::ignoresTimeScale>("ignoresTimeScale")
        .field<&ParticleSystem::speed>("speed")
        .field<&ParticleSystem::largestCount>("largestCount")
        .field<&ParticleSystem::duration>("duration")
        .field<&ParticleSystem::rate>("rate")
        .field<&ParticleSystem::burst>("burst")
        .field<&ParticleSystem::life>("life")
        .field<&ParticleSystem::startSpeed>("startSpeed")
        .field<&ParticleSystem::startSize>("startSize")
        .field<&ParticleSystem::startTurn>("startTurn")
        .field<&ParticleSystem::turnSpeed>("turnSpeed")
        .field<&ParticleSystem::spread>("spread")
        .field<&ParticleSystem::radius>("radius")
        .field<&ParticleSystem::gravity>("gravity")
        .field<&ParticleSystem::staysBehind>("staysBehind")
        .field<&ParticleSystem::colour>("colour")
        .field<&ParticleSystem::endColour>("endColour")
        .field<&ParticleSystem::sizeOverLife>("sizeOverLife");
}

}  // namespace engine
