#include "client/resource/FileLists.h"
#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/holders/ShaderLoadParam.h"
#include "client/resource/holders/ShaderMananger.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/tween/Tween.h"
#include "tests/client/resource/LoaderTest.h"
#include "tests/client/resource/MakeTestBundle.h"

namespace client {
namespace {

using engine::Handle;
using engine::SceneObject;
using testing::HasSubstr;

const char* const skinShader = R"({"name": "Skin", "properties": {"_PBS": 1, "_Color": [1, 1, 1, 1]},
    "keywords": ["_PBS_ON"], "fragment": ["vec4 shade() { return _Color; }"]})";

class ModelsTest : public LoaderTest {
protected:
    template <class Holder>
    std::shared_ptr<Holder> load(std::int32_t type, const std::string& path, const std::string& bundle) {
        storeResource(path, bundle);
        return std::dynamic_pointer_cast<Holder>(LoaderTest::load(type, path));
    }
    std::shared_ptr<M3dLoadParam> loadSparks() {
        return load<M3dLoadParam>(LoadFileType::MOTOR3D, "/effect/sparks.ab",
                                  makeTestBundle({{"spark", "template", R"({"name": "a"})"},
                                                  {"smoke", "template", R"({"name": "b"})"}}));
    }
};

TEST_F(ModelsTest, returnedModelInstancesAreReusedInTheSameOrder) {
    const auto sparksBundle = loadSparks();
    std::vector<Handle<SceneObject>> instances;
    SceneObject& parent = SceneObject::make("parent");
    for (int i = 0; i < 10; ++i) {
        instances.push_back(sparksBundle->getHolon("spark"));
        EXPECT_EQ(instances.back()->name(), "spark");
        EXPECT_TRUE(instances.back()->isLive());
        instances.back()->parent(parent);
    }
    // Returned instances wait in a queue, and are given out again in the same order.
    for (int round = 0; round < 100; ++round) {
        for (const auto& instance : instances) {
            loader.returnResource(sparksBundle, "other", "spark", instance);
            EXPECT_FALSE(instance->shown());
            EXPECT_FALSE(instance->parent());
        }
        for (const auto& instance : instances) EXPECT_EQ(sparksBundle->getHolon("spark"), instance);
    }
    EXPECT_EQ(sparksBundle->instanceNum, 10);
}

TEST_F(ModelsTest, aReusedModelInstanceIsResetAndHasOneOwner) {
    const auto sparksBundle = loadSparks();
    const auto spark = sparksBundle->getHolon("spark");
    spark->transform().localScale({0, 0, 0});
    const auto scaleTween = engine::Tween::scale(*spark, 5, 1);
    loader.returnResource(sparksBundle, "test", "spark", spark);
    loader.returnResource(sparksBundle, "test", "spark", spark);  // returned a second time by mistake

    EXPECT_EQ(sparksBundle->getHolon("spark"), spark);
    EXPECT_NE(sparksBundle->getHolon("spark"), spark);
    EXPECT_FALSE(scaleTween->isRunning());
    EXPECT_EQ(spark->transform().localScale(), engine::Vector3(1));
}

TEST_F(ModelsTest, theInstanceLimitCountsAllModelsOfTheBundle) {
    const auto sparksBundle = loadSparks();
    const auto spark = sparksBundle->getHolon("spark", 2);
    const auto smoke = sparksBundle->getHolon("smoke", 2);
    EXPECT_FALSE(sparksBundle->getHolon("spark", 2));
    EXPECT_TRUE(sparksBundle->getHolon("spark"));  // without a limit

    // A returned instance can be reused even if the limit is reached.
    loader.returnResource(sparksBundle, "test", "spark", spark);
    EXPECT_EQ(sparksBundle->getHolon("spark", 0), spark);

    // Destroyed instances don't count towards the limit, whether they were in use or not.
    loader.returnResource(sparksBundle, "test", "smoke", smoke);
    smoke->destroyNow();
    EXPECT_FALSE(sparksBundle->getHolon("spark", 2));
    EXPECT_EQ(sparksBundle->instanceNum, 2);
    spark->destroyNow();
    loader.returnResource(sparksBundle, "test", "spark", spark);
    EXPECT_EQ(sparksBundle->instanceNum, 1);
    EXPECT_TRUE(sparksBundle->getHolon("spark", 2));

    EXPECT_FALSE(sparksBundle->getHolon("fog"));
    EXPECT_THAT(loggedText, HasSubstr("no fog in /effect/sparks.ab"));
}

TEST_F(ModelsTest, freeingABundleDestroysItsUnusedModelInstances) {
    const auto sparksBundle = loadSparks();
    const auto usedInstance = sparksBundle->getHolon("spark");
    const auto unusedInstance = sparksBundle->getHolon("spark");
    loader.returnResource(sparksBundle, "other", "spark", unusedInstance);
    const auto bundle = sparksBundle->getAB();
    loader.clearAllRes();
    EXPECT_FALSE(bundle);
    EXPECT_FALSE(unusedInstance);
    EXPECT_TRUE(usedInstance->isLive());
    EXPECT_FALSE(sparksBundle->getHolon("spark"));
    loader.returnResource(sparksBundle, "test", "spark", usedInstance);
    EXPECT_FALSE(usedInstance);
}

TEST_F(ModelsTest, aPackagedBundleIsCopiedIntoTheLocalFolder) {
    engine::files::write(folder / "game.apk",
                         engine::makeZip({{"assets/qzResources/model/hero.ab",
                                           makeTestBundle({{"hero", "template", "{}"}})}}));
    const auto entry = engine::make<CWebUpdateVo>();
    entry->path("/model/hero.ab");
    entry->md5("packaged");
    FileLists& lists = FileLists::getInstance();
    lists.inlayFileParam = engine::make<FileListLoadParam>();
    lists.inlayFileParam->setAutpUpdateVo(entry);
    lists.localFileParam = engine::make<FileListLoadParam>();
    lists.fileVersionLoaded = true;
    EXPECT_TRUE(LoaderTest::load(LoadFileType::MOTOR3D, "/model/hero.ab"));
    waitUntil([] { return UrlManager::isNewestFileInInlay("/model/hero.ab") == 1; });
}

TEST_F(ModelsTest, newModelsDontUsePhysicallyBasedShading) {
    const auto heroBundle = load<M3dLoadParam>(
        LoadFileType::MOTOR3D, "/model/hero.ab",
        makeTestBundle({{"Skin.shader", "shader", skinShader},
                        {"skin", "material", R"({"shader": "Skin", "keywords": ["_PBS_ON"]})"},
                        {"hero", "template",
                         R"({"name": "hero", "children": [{"name": "cape", "shown": false, "components":
                       [{"class": "SkinnedMeshRenderer", "materials": ["skin"]}]}]})"}}));
    const auto material = heroBundle->getAB()->find<engine::Material>("skin");
    EXPECT_EQ(material->number("_PBS"), 1);
    const auto hero = heroBundle->getHolon("hero");
    EXPECT_EQ(hero->child(0)->get<engine::SkinnedMeshRenderer>()->sharedMaterial(), material);
    EXPECT_EQ(material->number("_PBS"), 0);
    EXPECT_FALSE(material->keyword("_PBS_ON"));

    // SetKeywordsInSkinnedMesh() changes only the materials of visible objects.
    ShaderMananger::SetKeywordsInSkinnedMesh(*hero, {}, {"_PBS_ON"});
    EXPECT_FALSE(material->keyword("_PBS_ON"));
    hero->child(0)->shown(true);
    ShaderMananger::SetKeywordsInSkinnedMesh(*hero, {}, {"_PBS_ON"});
    EXPECT_TRUE(material->keyword("_PBS_ON"));
}

TEST_F(ModelsTest, theShaderBundleStaysLoadedWhenAllResourcesAreFreed) {
    ShaderMananger& shaders = ShaderMananger::getInstance();
    EXPECT_FALSE(shaders.getShader("Skin"));
    storeResource(
        "/shader/shaderpackage.ab",
        makeTestBundle({{"a/Skin.Shader", "shader", skinShader},
                        {"start.shadervariants", "shaderVariants", R"({"variants": [{"shader": "Skin"}]})"},
                        {"bad.shadervariants", "shaderVariants", R"({"variants": [{"shader": "Lost"}]})"},
                        {"wireframe", "material", R"({"shader": "Skin"})"}}));
    shaders.init();
    waitUntil([&] { return static_cast<bool>(shaders.getShader("Skin")); });
    // A shader is also found by the name of its file.
    EXPECT_EQ(shaders.getShader("skin"), shaders.getShader("Skin"));
    EXPECT_FALSE(shaders.getShader("wireframe"));
    EXPECT_THAT(loggedText, HasSubstr("shadervariant warmup failed!  bad.shadervariants\n"
                                      "total warmupInfo, totalShader:1  totalVariants:1\n"));

    const auto material = shaders.getMaterial("wireframe");
    loader.clearAllRes();
    EXPECT_TRUE(material);
}

}  // namespace
}  // namespace client
