#include "engine/app/Files.h"
#include "engine/assets/AssetKind.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Log.h"
#include "engine/core/Zip.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ReadyShapes.h"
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
    MaterialTest() { describeRenderClasses(); }
    ~MaterialTest() override {
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }
};

TEST_F(MaterialTest, keepsOnlyWhatItsShaderKnows) {
    Material& material = Material::make("Unlit - Transparent Colored");
    EXPECT_EQ(material.shader(), Shader::named("Unlit/Transparent Colored"));
    EXPECT_EQ(material.queue(), 3000);
    EXPECT_EQ(material.number("_Bright"), 1);
    material.set("_Hue", 30);
    material.set("_Hue", Colour());   // no number
    material.set("_isUiClip", 1.0f);  // only models have it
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
    EXPECT_EQ(material.number("_Hue"), 30) << "a swap and back changes nothing";

    Material& blank = Material::make("never heard of");
    blank.colour({1, 0, 0, 1});
    EXPECT_EQ(blank.mainTexture(), nullptr);
}

TEST_F(MaterialTest, isCopiedForTheRendererThatChangesIt) {
    SceneObject& first = makeObject(ReadyShape::quad, "first");
    SceneObject& second = first.copy();
    const auto of = [](SceneObject& object) { return object.get<MeshRenderer>(); };
    const Handle<Material> shared = of(first)->sharedMaterial();
    EXPECT_EQ(of(second)->sharedMaterial(), shared);

    const Handle<Material> own = of(first)->material();
    own->queue(3005);
    EXPECT_EQ(of(first)->material(), own);
    EXPECT_EQ(of(first)->sharedMaterial(), own) << "it is what shows";
    EXPECT_EQ(of(second)->sharedMaterial()->queue(), 2000);

    // The copy stays for as long as anybody shows it.
    SceneObject& third = first.copy();
    first.destroy();
    Frame::getInstance().run();
    EXPECT_EQ(of(third)->sharedMaterial(), own);
    third.destroy();
    Frame::getInstance().run();
    EXPECT_FALSE(own);
    EXPECT_TRUE(shared);
}

TEST_F(MaterialTest, listsKeepTheirOrderAndTheirGaps) {
    MeshRenderer& model = *makeObject(ReadyShape::quad, "model").get<MeshRenderer>();
    Material& one = Material::make("Model/Unlit");
    Material& two = Material::make("Model/Glow");
    model.sharedMaterials({one, nullptr, two});
    const auto own = model.materials();
    ASSERT_EQ(own.size(), 3);
    EXPECT_FALSE(own[1]);
    EXPECT_EQ(own[2]->shader(), two.shader());
    model.sharedMaterials({own[2], own[0]});
    EXPECT_TRUE(own[0] && own[2]) << "moved, not dropped";
    EXPECT_EQ(model.materials()[0], own[2]);
}

TEST_F(MaterialTest, comesOutOfBundlesWithItsShader) {
    addBasicAssetKinds();
    std::string problems;
    const int listener = log::listen([&](const LogLine& line) { problems += line.text + '\n'; });
    const std::string grey = R"({"name": "XE/Grey", "queue": 3100, "blend": "alpha",
        "properties": {"_MainTex": "texture", "_Strength": 0.5}, "keywords": ["_PBS_ON"],
        "fragment": ["vec4 shade() { return sampled(_MainTex, uv); }"]})";
    const Handle<Bundle> bundle = Bundle::open(makeZip({
        {"bundle.json", R"({"assets": [
            {"name": "ink.material.json", "kind": "material", "file": "ink"},
            {"name": "lost.material.json", "kind": "material", "file": "lost"},
            {"name": "all.shadervariants", "kind": "shaderVariants", "file": "all"},
            {"name": "Grey.Shader", "kind": "shader", "file": "grey"},
            {"name": "board.png", "kind": "texture", "file": "board"}]})"},
        {"ink", R"({"shader": "XE/Grey", "values": {"_MainTex": "board", "_Strength": 0.75, "_Other": 1},
                    "keywords": ["_PBS_ON"]})"},
        {"lost", R"({"shader": "nobody's"})"},
        {"grey", grey},
        {"all", R"({"variants": [{"shader": "XE/Grey"}, {"shader": "XE/Grey", "keywords": ["_PBS_ON"]}]})"},
        {"board", Image(3, 2).encodePng()},
    }));
    const Handle<Material> ink = bundle->find<Material>("ink");
    ASSERT_TRUE(ink);
    EXPECT_EQ(ink->queue(), 3100);
    EXPECT_EQ(ink->number("_Strength"), 0.75f);
    EXPECT_EQ(ink->mainTexture()->width(), 3);
    EXPECT_TRUE(ink->keyword("_PBS_ON"));
    EXPECT_FALSE(bundle->find<Material>("lost"));
    EXPECT_THAT(problems, HasSubstr("there is no shader 'nobody's'"));
    log::stopListening(listener);

    const auto variants = bundle->find<ShaderVariantCollection>("all");
    EXPECT_FALSE(variants->isWarmedUp());
    variants->warmUp();
    EXPECT_TRUE(variants->isWarmedUp());
    EXPECT_EQ(variants->shaderCount(), 1);
    EXPECT_EQ(variants->variantCount(), 2);

    bundle->unload();
    EXPECT_FALSE(Shader::named("XE/Grey"));
}

TEST_F(MaterialTest, texturesAreReportedWithWhatTheyTake) {
    Texture::make(64, 16).name("board");
    RenderTexture::make(10, 10).hasMipLevels = false;
    const TextureReport report = textureReport();
    ASSERT_EQ(report.textures.size(), 2);
    EXPECT_EQ(report.textures[0].name, "board");
    EXPECT_EQ(report.textures[0].mipCount, 7);
    EXPECT_EQ(report.textures[1].mipCount, 1);
    EXPECT_EQ(report.currentBytes, 4 * 64 * 16 + 400);
    EXPECT_EQ(report.streamedCount, 0);
}

TEST_F(MaterialTest, sampleMaterialsAreWhatTheClientAsksFor) {
    std::vector<ZipInput> files;
    std::string list;
    for (const char* name : {"mask.material.json", "radarMaterial.material.json", "start.shadervariants"}) {
        files.push_back({name, files::read(std::string("sample/shader/shaderpackage/") + name)});
        list += fmt::format(R"({}{{"name": "{}", "kind": "{}", "file": "{}"}})", list.empty() ? "" : ", ",
                            name, AssetKind::ofFile(name)->name, name);
    }
    files.push_back({"bundle.json", "{\"assets\": [" + list + "]}"});
    const Handle<Bundle> bundle = Bundle::open(makeZip(files));
    EXPECT_EQ(bundle->find<Material>("mask")->shader(), Shader::named("UI/Mask"));
    EXPECT_TRUE(bundle->find<Material>("radarMaterial")->has("_showRect"));
    const auto variants = bundle->find<ShaderVariantCollection>("start");
    variants->warmUp();
    EXPECT_TRUE(variants->isWarmedUp());
}

}  // namespace
}  // namespace engine
