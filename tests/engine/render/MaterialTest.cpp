#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/assets/AssetKind.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Zip.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/PrimitiveShapes.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/TextureReport.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class MaterialTest : public testing::Test {
protected:
    MaterialTest() { registerRenderClasses(); }
    ~MaterialTest() override {
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }
};

TEST_F(MaterialTest, materialHasOnlyThePropertiesOfItsShader) {
    Material& material = Material::make("Unlit - Transparent Colored");
    EXPECT_EQ(material.shader(), Shader::named("Unlit/Transparent Colored"));
    EXPECT_EQ(material.queue(), 3000);
    EXPECT_EQ(material.number("_Bright"), 1);
    material.set("_Hue", 30);
    material.set("_Hue", Colour());   // ignored, because a colour isn't a number
    material.set("_isUiClip", 1.0f);  // ignored, because only shaders of models have this property
    material.colour({1, 0, 0, 0.5f});
    EXPECT_EQ(material.number("_Hue"), 30);
    EXPECT_FALSE(material.has("_isUiClip"));
    EXPECT_EQ(material.number("_isUiClip"), 0);
    EXPECT_EQ(material.colour("_Color"), (Colour{1, 0, 0, 0.5f}));
    EXPECT_THAT(material.textureNames(), ElementsAre("_MainTex"));

    material.shader(Shader::named("never heard of"));
    EXPECT_EQ(material.shader(), Shader::named("Unlit/Transparent Colored"));
    material.shader(Shader::named("Model/Unlit"));
    EXPECT_EQ(material.number("_Hue"), 0);
    EXPECT_EQ(material.queue(), 2000);
    material.shader(Shader::named("Unlit/Transparent Colored"));
    EXPECT_EQ(material.number("_Hue"), 30) << "a value must survive a change to another shader and back";

    Material& blank = Material::make("never heard of");
    blank.colour({1, 0, 0, 1});
    EXPECT_EQ(blank.mainTexture(), nullptr);
}

TEST_F(MaterialTest, rendererThatChangesASharedMaterialGetsItsOwnCopy) {
    SceneObject& first = makePrimitiveObject(PrimitiveShape::quad, "first");
    SceneObject& second = first.copy();
    const auto rendererOf = [](SceneObject& object) { return object.get<MeshRenderer>(); };
    const Handle<Material> sharedMaterial = rendererOf(first)->sharedMaterial();
    EXPECT_EQ(rendererOf(second)->sharedMaterial(), sharedMaterial);

    const Handle<Material> ownMaterial = rendererOf(first)->material();
    ownMaterial->queue(3005);
    EXPECT_EQ(rendererOf(first)->material(), ownMaterial);
    EXPECT_EQ(rendererOf(first)->sharedMaterial(), ownMaterial) << "the renderer must use its own copy";
    EXPECT_EQ(rendererOf(second)->sharedMaterial()->queue(), 2000);

    // A copied object gets its own copy of the material.
    ownMaterial->colour({1, 0, 0, 1});
    SceneObject& third = first.copy();
    EXPECT_EQ(rendererOf(third)->sharedMaterial()->colour(), ownMaterial->colour());
    ownMaterial->colour({0, 0, 1, 1});
    EXPECT_EQ(rendererOf(third)->sharedMaterial()->colour(), (Colour{1, 0, 0, 1}));

    // A renderer's own copy of a material exists for as long as any renderer uses it.
    rendererOf(third)->sharedMaterials({ownMaterial});
    first.destroy();
    Frame::getInstance().run();
    Frame::getInstance().run();
    EXPECT_EQ(rendererOf(third)->sharedMaterial(), ownMaterial);
    third.destroy();
    Frame::getInstance().run();
    Frame::getInstance().run();
    EXPECT_FALSE(ownMaterial);
    EXPECT_TRUE(sharedMaterial);
}

TEST_F(MaterialTest, replacedMaterialCanBeSetAgainOnItsRenderer) {
    MeshRenderer& hero = *makePrimitiveObject(PrimitiveShape::quad, "hero").get<MeshRenderer>();
    MeshRenderer& shadow = *makePrimitiveObject(PrimitiveShape::quad, "shadow").get<MeshRenderer>();
    const Handle<Material> heroMaterial = hero.material();
    Material& flash = Material::make("Model/Glow");
    for (int hit = 0; hit < 100; ++hit) {
        hero.material(flash);
        hero.material()->colour({1, 0, 0, 1});
        Frame::getInstance().run();
        hero.material(heroMaterial);
        EXPECT_EQ(hero.material(), heroMaterial);
    }
    EXPECT_LT(Asset::all().size(), 60) << "unused copies of the flash material must be destroyed";

    // A material is kept if another renderer gets it in the frame in which its first renderer is destroyed.
    const Handle<Material> keptMaterial = heroMaterial;
    hero.object().destroyNow();
    shadow.sharedMaterials({keptMaterial});
    Frame::getInstance().run();
    EXPECT_EQ(shadow.sharedMaterial(), keptMaterial);
}

TEST_F(MaterialTest, materialOfACopiedModelStaysUsableAfterItWasReplaced) {
    MeshRenderer& original = *makePrimitiveObject(PrimitiveShape::quad, "hero").get<MeshRenderer>();
    original.material()->colour({1, 0, 0, 1});
    MeshRenderer& hero = *original.object().copy().get<MeshRenderer>();
    const Handle<Material> skin = hero.material();
    EXPECT_NE(hero.object().copy().get<MeshRenderer>()->sharedMaterial(), skin)
        << "a copy of a copied model must get its own material, too";

    Material& flash = Material::make("Model/Glow");
    hero.material(Material::make("Model/Transparent"));
    for (int hit = 0; hit < 100; ++hit) {
        const Handle<Material> stealth = hero.material();
        hero.material(flash);
        hero.material()->colour({1, 1, 1, 1});
        Frame::getInstance().run();
        Frame::getInstance().run();
        ASSERT_TRUE(stealth) << hit;
        hero.material(stealth);
    }
    ASSERT_TRUE(skin);
    hero.material(skin);
    EXPECT_EQ(hero.material()->colour(), (Colour{1, 0, 0, 1}));
}

TEST_F(MaterialTest, materialListsKeepTheirOrderAndEmptyEntries) {
    MeshRenderer& model = *makePrimitiveObject(PrimitiveShape::quad, "model").get<MeshRenderer>();
    Material& firstMaterial = Material::make("Model/Unlit");
    Material& secondMaterial = Material::make("Model/Glow");
    model.sharedMaterials({firstMaterial, nullptr, secondMaterial});
    const auto ownMaterials = model.materials();
    ASSERT_EQ(ownMaterials.size(), 3);
    EXPECT_FALSE(ownMaterials[1]);
    EXPECT_EQ(ownMaterials[2]->shader(), secondMaterial.shader());
    model.sharedMaterials({ownMaterials[2], ownMaterials[0]});
    EXPECT_TRUE(ownMaterials[0] && ownMaterials[2])
        << "a material that changes its place in the list must not be destroyed";
    EXPECT_EQ(model.materials()[0], ownMaterials[2]);
}

TEST_F(MaterialTest, materialsAndTheirShadersAreLoadedFromBundles) {
    addBasicAssetKinds();
    std::string problems;
    const int listenerKey = log::startListening([&](const LogLine& line) { problems += line.text + '\n'; });
    const std::string greyShader = R"({"name": "XE/Grey", "queue": 3100, "blend": "alpha",
        "properties": {"_MainTex": "texture", "_Strength": 0.5}, "keywords": ["_PBS_ON"],
        "fragment": ["vec4 shade() { return sampled(_MainTex, uv); }"]})";
    const Handle<Bundle> bundle = Bundle::open(makeZip({
        {"bundle.json", R"({"assets": [
            {"name": "ink.material.json", "kind": "material", "file": "ink"},
            {"name": "lost.material.json", "kind": "material", "file": "lost"},
            {"name": "bare.material.json", "kind": "material", "file": "bare"},
            {"name": "all.shadervariants", "kind": "shaderVariants", "file": "all"},
            {"name": "Grey.Shader", "kind": "shader", "file": "grey"},
            {"name": "board.png", "kind": "texture", "file": "board"}]})"},
        {"ink", R"({"shader": "XE/Grey", "values": {"_MainTex": "board", "_Strength": 0.75, "_Other": 1},
                    "keywords": ["_PBS_ON"]})"},
        {"lost", R"({"shader": "nobody's"})"},
        {"bare", R"({"shader": "XE/Grey", "values": {"_MainTex": "no picture", "_Strength": 0.25}})"},
        {"grey", greyShader},
        {"all", R"({"variants": [{"shader": "XE/Grey"}, {"shader": "XE/Grey", "keywords": ["_PBS_ON"]}]})"},
        {"board", Image(3, 2).encodePng()},
    }));
    const Handle<Material> ink = bundle->find<Material>("ink");
    ASSERT_TRUE(ink);
    EXPECT_EQ(ink->queue(), 3100);
    EXPECT_EQ(ink->number("_Strength"), 0.75f);
    EXPECT_EQ(ink->mainTexture()->width(), 3);
    EXPECT_TRUE(ink->keyword("_PBS_ON"));
    EXPECT_FALSE(bundle->find<Material>("lost")->shader());
    EXPECT_EQ(bundle->find<Material>("bare")->number("_Strength"), 0.25f)
        << "a missing texture must not affect the other values";
    EXPECT_THAT(problems,
                HasSubstr("material 'bare.material.json': _MainTex: there is nothing of the right kind"));
    EXPECT_THAT(problems,
                HasSubstr("material 'lost.material.json' waits, since there is no shader 'nobody's'"));
    log::stopListening(listenerKey);

    const auto variants = bundle->find<ShaderVariantCollection>("all");
    EXPECT_FALSE(variants->isWarmedUp());
    variants->warmUp();
    EXPECT_TRUE(variants->isWarmedUp());
    EXPECT_EQ(variants->shaderCount(), 1);
    EXPECT_EQ(variants->variantCount(), 2);

    bundle->unload();
    EXPECT_FALSE(Shader::named("XE/Grey"));
}

/// A bundle with the shader "XE/Skin", unless `queue` is 0, and a material for it if `hasMaterial`.
std::string makeBundleWithSkinShader(int queue, bool hasMaterial = true) {
    Json assets{Json::List()};
    std::vector<ContentToZip> files{{"bundle.json", ""}};
    const auto addAsset = [&](const char* name, const char* kind, const std::string& bytes) {
        assets.add(Json().set("name", name).set("kind", kind).set("file", name));
        files.push_back({name, bytes});
    };
    if (hasMaterial)
        addAsset("skin.material.json", "material",
                 R"({"shader": "XE/Skin", "values": {"_Gloss": 0.25, "_Color": 1, "_Other": 3}})");
    if (queue > 0)
        addAsset("skin.shader", "shader",
                 fmt::format(
                     R"({{"name": "XE/Skin", "queue": {}, "fragment": ["vec4 shade() {{ return _Color; }}"],
                            "properties": {{"_Gloss": 1, "_Color": [1, 1, 1, 1]}}}})",
                     queue));
    files.front().bytes = Json().set("assets", assets).write();
    return makeZip(files);
}

TEST_F(MaterialTest, materialPrefersTheShaderInItsOwnBundle) {
    addBasicAssetKinds();
    const Handle<Bundle> otherBundle = Bundle::open(makeBundleWithSkinShader(2100)),
                         ownBundle = Bundle::open(makeBundleWithSkinShader(2200));
    EXPECT_EQ(otherBundle->find<Material>("skin")->queue(), 2100);
    const Handle<Material> skin = ownBundle->find<Material>("skin");
    EXPECT_EQ(skin->queue(), 2200);
    otherBundle->unload();
    EXPECT_EQ(skin->queue(), 2200);
    // When its shader is destroyed, a material looks for another one with the same name.
    skin->shader()->destroy();
    EXPECT_TRUE(skin->shader());
    EXPECT_EQ(skin->number("_Gloss"), 0.25f);
    ownBundle->unload();
}

TEST_F(MaterialTest, materialFindsItsShaderInAnotherBundleAfterOneIsUnloaded) {
    addBasicAssetKinds();
    const Handle<Bundle> firstBundle = Bundle::open(makeBundleWithSkinShader(2100, false));
    const Handle<Bundle> secondBundle = Bundle::open(makeBundleWithSkinShader(2200, false));
    const Material& skin = Material::make("XE/Skin");
    EXPECT_EQ(skin.queue(), 2100);
    EXPECT_EQ(skin.queue(), 2100) << "the second look-up must find the same shader";
    firstBundle->unload();
    EXPECT_EQ(skin.queue(), 2200);
    skin.shader()->destroy();
    EXPECT_EQ(skin.queue(), 2200) << "a destroyed shader must be loaded again";
    secondBundle->unload();
    EXPECT_FALSE(skin.shader());
}

TEST_F(MaterialTest, materialKeepsItsValuesUntilItsShaderIsLoaded) {
    addBasicAssetKinds();
    const Handle<Material> skin = Bundle::open(makeBundleWithSkinShader(0))->find<Material>("skin");
    EXPECT_FALSE(skin->shader());
    skin->set("_Gloss", skin->number("_Gloss") + 0.5f);
    EXPECT_EQ(skin->copy().number("_Gloss"), 0.75f);
    const Handle<Bundle> shaderBundle = Bundle::open(makeBundleWithSkinShader(2100, false));
    EXPECT_EQ(skin->queue(), 2100);
    EXPECT_EQ(skin->number("_Gloss"), 0.75f);
    EXPECT_EQ(skin->colour(), Colour()) << "a number must not be used as a colour";
    EXPECT_FALSE(skin->has("_Other"));

    shaderBundle->unload();
    EXPECT_FALSE(skin->shader());
    Bundle::open(makeBundleWithSkinShader(2300, false));
    EXPECT_EQ(skin->queue(), 2300);
    for (const auto bundles = Bundle::allOpenBundles(); const auto& bundle : bundles) bundle->unload();
}

/// A bundle with the texture "leather" of this width, and a material that uses it if `hasMaterial`.
std::string makeBundleWithLeatherTexture(int width, bool hasMaterial = false) {
    std::string assets = R"({"name": "art/leather.png", "kind": "texture", "file": "leather"})";
    if (hasMaterial) assets += R"(, {"name": "bag.material.json", "kind": "material", "file": "bag"})";
    return makeZip({{"bundle.json", R"({"assets": [)" + assets + "]}"},
                    {"leather", Image(width, 1).encodePng()},
                    {"bag", R"({"shader": "Model/Unlit", "values": {"_MainTex": "leather"}})"}});
}

/// Waits up to 5 s, and returns 0 if the material still has no texture then.
int waitForTextureAndReturnWidth(const Material& material) {
    const double deadline = Clock::getInstance().realSeconds() + 5;
    while (!material.mainTexture() && Clock::getInstance().realSeconds() < deadline)
        Frame::getInstance().run();
    return material.mainTexture() ? material.mainTexture()->width() : 0;
}

TEST_F(MaterialTest, materialLoadsItsTextureAgainAfterItWasDestroyed) {
    addBasicAssetKinds();
    const Handle<Bundle> otherBundle = Bundle::open(makeBundleWithLeatherTexture(2)),
                         ownBundle = Bundle::open(makeBundleWithLeatherTexture(3, true));
    const Handle<Material> bag = ownBundle->find<Material>("bag");
    MeshRenderer& hero = *makePrimitiveObject(PrimitiveShape::quad, "hero").get<MeshRenderer>();
    hero.sharedMaterials({bag});
    const Handle<Material> skin = hero.material();
    for (int repetition = 0; repetition < 2; ++repetition) {
        ownBundle->find<Texture>("leather")->destroy();
        EXPECT_EQ(waitForTextureAndReturnWidth(*bag), 3)
            << "the texture must come from the material's own bundle";
        EXPECT_EQ(waitForTextureAndReturnWidth(*skin), 3);
    }

    // A destroyed texture is loaded again even if it was set by code and not by the material's file.
    skin->mainTexture(otherBundle->find<Texture>("leather"));
    otherBundle->find<Texture>("leather")->destroy();
    EXPECT_EQ(waitForTextureAndReturnWidth(*skin), 2);
    for (const auto& bundle : {ownBundle, otherBundle}) bundle->unload();
}

TEST_F(MaterialTest, materialGetsItsTextureFromABundleThatIsOpenedLater) {
    addBasicAssetKinds();
    const Handle<Bundle> ownBundle = Bundle::open(
        makeZip({{"bundle.json", R"({"assets": [{"name": "bag", "kind": "material", "file": "bag"}]})"},
                 {"bag", R"({"shader": "Model/Unlit", "values": {"_MainTex": "leather"}})"}}));
    const Handle<Material> bag = ownBundle->find<Material>("bag");
    for (int width = 2; width < 5; ++width) {
        EXPECT_FALSE(bag->mainTexture());
        const Handle<Bundle> textureBundle = Bundle::open(makeBundleWithLeatherTexture(width));
        EXPECT_EQ(waitForTextureAndReturnWidth(*bag), width);
        textureBundle->unload();
    }
    ownBundle->unload();
}

TEST_F(MaterialTest, boneWeightsOfAMeshFromABundleAddUpToOne) {
    addBasicAssetKinds();
    const Handle<Bundle> bundle = Bundle::open(
        makeZip({{"bundle.json", R"({"assets": [{"name": "arm.mesh.json", "kind": "mesh", "file": "arm"}]})"},
                 {"arm", R"({"points": [[0, 0, 0], [0, 1, 0], [1, 0, 2]], "triangles": [0, 1, 2, -1],
                             "uv": [[0, 0], [0, 1]], "colours": [[1, 0, 0]], "parts": [3],
                             "bones": [{"position": [0, 1, 0], "rotation": [0, 0, 90]}, {}],
                             "weights": [[0, 0.5, 1, 0.3], [1, 0], [0, -1, 1, 2, 0, 0, 0, 0, 7, 7]]})"}}));
    const Mesh::Shape& shape = bundle->find<Mesh>("arm")->shape();
    ASSERT_EQ(shape.vertices.size(), 3);
    EXPECT_EQ(shape.vertices[1].uv, Vector2(0, 1));
    EXPECT_EQ(shape.vertices[0].colour, PackedColour(Colour{1, 0, 0, 1}));
    EXPECT_EQ(shape.vertices[2].colour, PackedColour());
    EXPECT_THAT(shape.triangles, ElementsAre(0, 1, 2, ~0u));
    EXPECT_THAT(shape.partStarts, ElementsAre(3));
    EXPECT_EQ(shape.inverseBindPoses.size(), 2);
    EXPECT_NEAR(transformPoint(shape.inverseBindPoses[0], {0, 2, 0}).x, 1, 1e-6);
    EXPECT_FLOAT_EQ(shape.weights[0].shares[0], 0.625f);
    EXPECT_FLOAT_EQ(shape.weights[0].shares[1], 0.375f);
    EXPECT_EQ(shape.weights[1].shares[0], 1) << "a vertex without weights must follow the first bone";
    EXPECT_EQ(shape.weights[2].shares[1], 1);
    bundle->unload();
}

TEST_F(MaterialTest, invalidColoursNormalsAndPartsOfAMeshAreIgnored) {
    addBasicAssetKinds();
    const Handle<Bundle> bundle = Bundle::open(makeZip(
        {{"bundle.json", R"({"assets": [{"name": "a.mesh.json", "kind": "mesh", "file": "a"}]})"},
         {"a", R"({"points": [[0, 0, 0], [0, 1, 0], [1, 0, 2]], "triangles": [0, 1, 2], "uv": [[0, 0, 0]],
                           "colours": "red", "parts": ["x"], "normals": []})"}}));
    const Mesh::Shape& shape = bundle->find<Mesh>("a")->shape();
    EXPECT_EQ(shape.vertices.size(), 3);
    EXPECT_EQ(shape.triangles.size(), 3);
    EXPECT_TRUE(shape.partStarts.empty());
    bundle->unload();
}

TEST_F(MaterialTest, textureReportContainsMipLevelsAndMemoryUse) {
    Texture::make(64, 16).name("board");
    RenderTexture::make(10, 10).hasMipmaps = false;
    const TextureReport report = textureReport();
    ASSERT_EQ(report.textures.size(), 2);
    EXPECT_EQ(report.textures[0].name, "board");
    EXPECT_EQ(report.textures[0].mipLevelCount, 7);
    EXPECT_EQ(report.textures[1].mipLevelCount, 1);
    EXPECT_EQ(report.currentBytes, 4 * 64 * 16 + 400);
    EXPECT_EQ(report.streamedTextureCount, 0);
}

TEST_F(MaterialTest, sampleContentHasTheMaterialsAndShadersThatTheClientUses) {
    std::vector<ContentToZip> files;
    std::string assets;
    for (const std::string& file : files::filesIn("sample/shader/shaderpackage")) {
        const std::string name = file.substr(file.rfind('/') + 1);
        files.push_back({name, files::read(file)});
        assets += fmt::format(R"({}{{"name": "{}", "kind": "{}", "file": "{}"}})", assets.empty() ? "" : ", ",
                              name, AssetKind::findByFileName(name)->name, name);
    }
    files.push_back({"bundle.json", "{\"assets\": [" + assets + "]}"});
    const Handle<Bundle> bundle = Bundle::open(makeZip(files));
    EXPECT_EQ(bundle->find<Material>("mask")->shader(), Shader::named("UI/Mask"));
    EXPECT_TRUE(bundle->find<Material>("radarMaterial")->has("_showRect"));
    for (const char* name :
         {"genShadow", "receiveShadow", "RoleShader_Hide", "Transparent_Gray", "XE/Character/CharacterMain"})
        EXPECT_TRUE(Shader::named(name)) << name;
    const auto variants = bundle->find<ShaderVariantCollection>("start");
    variants->warmUp();
    EXPECT_TRUE(variants->isWarmedUp());
}

}  // namespace
}  // namespace engine
