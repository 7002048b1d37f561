#include "client/camera/CameraControl.h"
#include "client/core/ContainerUtil.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/scene/Scene3DManager.h"
#include "client/scene/UIRoomDefine.h"
#include "client/scene/light/ModelLightManager.h"
#include "client/scene/shadow/ShadowMananger.h"
#include "client/sdk/DeviceQuality.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/PrimitiveShapes.h"
#include "engine/render/ShaderValues.h"
#include "engine/render/light/HQMainLightShadowCasterPass.h"
#include "engine/render/light/RendererFeatures.h"
#include "tests/client/config/TableScripts.h"
#include "tests/client/lua/ScriptsTest.h"
#include "tests/client/resource/MakeTestBundle.h"

#include <glm/geometric.hpp>

#include <cmath>

namespace client {
namespace {

using engine::Light;
using engine::SceneObject;
using engine::Vector3;
using HighQualityShadowPass = engine::HQMainLightShadowCasterPass;

/// Scene 1 is the main hall, and scene 2 is an arena. Each scene has its own sun.
class ModelLightTest : public ScriptsTest {
protected:
    ModelLightTest() {
        UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
        GlobalVar::mainSceneID = 1;
        Scene3DCreater::MIN_TIME = 0;
        startScripts(std::string(tableReadingScript) + R"(
            tables.tb_scene = {
                {scene = "scene 1", high_quality_shadow_enable = 1},
                {scene = "scene 2", isFightScene = 1, fight_pos_center = {0, 3, 0}},
            }
            tables.tb_global_const = {
                mainscene_hall_directlight_rot = {jsonvalue = {50, 180, 0}},
                mainscene_hall_directlight_shadow_strength = {strvalue = "0.5"},
                mainscene_roleroom_lightsetting = {strvalue = "lamp", jsonvalue = {255, 0, 51, 255, 2}},
                mainscene_summonroom_lightsetting = {strvalue = "altar", jsonvalue = {0, 0, 0, 0, 0}},
            }
            tables.tb_hero_clothes = {[100101] = {roleroom_light = {0, 51, 0, 255, 7}}, [100201] = {}}
        )");
        for (const int id : {1, 2})
            storeResource(fmt::format("/maps/{0}/{0}.ab", id),
                          makeTestBundle({{fmt::format("scene {}", id), "scene", R"(
                {"objects": [{"name": "scene", "children": [
                    {"name": "Directional Light", "components": [{"class": "Light", "type": 1, "shadows": 2}]},
                    {"name": "room", "children": [{"name": "lamp", "components": [{"class": "Light"}]}]}]}]})"}}));
        lights.initModelLight(SceneObject::make("Thing"));
    }
    ~ModelLightTest() override { Scene3DManager::instance().destoryAllScene(); }

    void openScene(int id) {
        bool isOpen = false;
        Scene3DManager::instance().OpenSceneBySceneId(
            id, [&](std::int32_t) { isOpen = true; }, false, 0);
        while (!isOpen) {
            runFrame(0.001);
            std::this_thread::yield();
        }
    }
    void run(const char* script) { luaManager.lua()->runCode(script, "test"); }
    static Light& modelLight(const char* name) { return *ContainerUtil::getConainer(name)->get<Light>(); }
    static Light& sceneLight(const char* path) {
        return *Scene3DManager::instance().curShowScene()->sceneRoot()->find(path)->get<Light>();
    }
    static void expectLightAngles(const Light& light, const Vector3& degrees) {
        EXPECT_LT(glm::distance(light.transform().forward(),
                                engine::Rotation::fromEuler(degrees) * engine::axis::forward),
                  1e-4f);
    }

    engine::Camera& camera =
        SceneObject::make("Main Camera", SceneObject::make("camRoot")).add<engine::Camera>();
    ModelLightManager& lights = ModelLightManager::instance();
};

TEST_F(ModelLightTest, scriptsCanChangeTheLightsOfModels) {
    run(R"(
        local lights = ModelLightManager.instance
        lights:initModelLight(nil)
        lights:setLeftLightSetting(5, 10, 30, 2, Vector4(255, 128, 0, 255))
        lights:setMainDirectLightSetting(Vector4(0, 255, 0, 255), 3)
        lights:lightEnable(true, false)
        assert(lights.PlanarShadowEnable)
    )");
    EXPECT_EQ(Light::all().size(), 2u) << "each of the three lights must exist once, and one is switched off";
    const Light& leftLight = modelLight("leftAtmoshpereLight");
    EXPECT_EQ(leftLight.range, 5);
    EXPECT_EQ(leftLight.innerSpotAngle, 10);
    EXPECT_EQ(leftLight.spotAngle, 30);
    EXPECT_EQ(leftLight.intensity, 2);
    EXPECT_NEAR(leftLight.colour.g, 0.502, 0.001);
    EXPECT_EQ(modelLight("UIModelLight").colour, (engine::Colour{0, 1, 0, 1}));
    lights.resetModelLight();
    EXPECT_EQ(modelLight("UIModelLight").intensity, 1.5f);

    SceneObject& model = SceneObject::make("model");
    model.transform().position({10, 0, 0});
    lights.setTranformWithModel(model.transform(), {0, 1, 0}, {-3, 1, 0}, {3, 1, 0});
    lights.setTranformWithModel(nullptr, {}, {}, {});
    EXPECT_EQ(leftLight.transform().position(), Vector3(7, 1, 0));
    EXPECT_GT(leftLight.transform().forward().x, 0.999f);
}

TEST_F(ModelLightTest, theMainHallHasItsOwnSunAndFightsHavePlanarShadows) {
    const auto& features = engine::RendererFeatures::getInstance();
    openScene(1);
    expectLightAngles(modelLight("UIModelLight"), {50, 180, 0});
    EXPECT_EQ(modelLight("UIModelLight").shadowStrength, 0.5f);
    expectLightAngles(sceneLight("Directional Light"), {45, 191, 0});
    EXPECT_TRUE(HighQualityShadowPass::HighQualityShadow);
    EXPECT_FALSE(features.features[0].isActive);
    EXPECT_EQ(sceneLight("Directional Light").shadows, engine::ShadowQuality::soft);

    openScene(2);
    EXPECT_FALSE(modelLight("UIModelLight").object().shown());
    EXPECT_FALSE(HighQualityShadowPass::HighQualityShadow);
    EXPECT_TRUE(features.features[0].isActive && features.features[1].isActive);
    EXPECT_FALSE(features.features[2].isActive) << "the reflecting floor must be switched off";
    EXPECT_NEAR(features.features[0].overrideMaterial->number("_GroundHeight"), 3.02, 1e-5);
    EXPECT_EQ(sceneLight("Directional Light").shadows, engine::ShadowQuality::none);
    for (const bool areShadowsOn : {false, true}) {
        CameraControl::Instance()->setCameraEnable(areShadowsOn);  // as the settings window does
        DeviceQuality::setLightShadow(areShadowsOn);
        EXPECT_EQ(features.features[0].isActive, areShadowsOn);
    }

    openScene(1);
    EXPECT_TRUE(modelLight("UIModelLight").object().shown());
    EXPECT_FALSE(features.features[0].isActive);
    EXPECT_EQ(sceneLight("Directional Light").shadows, engine::ShadowQuality::soft);
}

TEST_F(ModelLightTest, someClothesChangeTheLightOfTheHerosRoom) {
    const auto lampIntensity = [&](int roomId, std::int32_t clothesId) {
        CameraControl::Instance()->curRoomId = roomId;
        ModelLightManager::checkRoomLightSetting(clothesId);
        return sceneLight("room/lamp").intensity;
    };
    openScene(1);
    EXPECT_EQ(lampIntensity(UIRoomDefine::UIROOM_MAIN_HALL, 100101), 1);
    EXPECT_EQ(lampIntensity(UIRoomDefine::UIROOM_MAIN_ZHAOHUAN, 100101), 1)
        << "the room's settings name a light that doesn't exist";
    EXPECT_EQ(lampIntensity(UIRoomDefine::UIROOM_MAIN_JUESE, 100101), 7);
    EXPECT_EQ(sceneLight("room/lamp").colour, (engine::Colour{0, 0.2f, 0, 1}));
    EXPECT_EQ(lampIntensity(UIRoomDefine::UIROOM_MAIN_JUESE, 100201), 2);
    EXPECT_EQ(sceneLight("room/lamp").colour, (engine::Colour{1, 0, 0.2f, 1}));
    openScene(2);
    EXPECT_EQ(lampIntensity(UIRoomDefine::UIROOM_MAIN_JUESE, 100101), 1);
}

TEST_F(ModelLightTest, theHighQualityShadowMapCoversOnlyTheModelAndItsShadow) {
    SceneObject& model = SceneObject::make("model");
    model.transform().position({5, 1, 5});
    model.transform().localScale({2, 2, 2});
    const auto addModelPart = [&](float height) -> SceneObject& {
        SceneObject& part = engine::makePrimitiveObject(engine::PrimitiveShape::quad, "part", model);
        part.transform().localPosition({0, height, 0});
        return part;
    };
    const Vector3 lightDirection = modelLight("UIModelLight").transform().forward();
    // Returns how far the model's corners at these two heights are from the middle of the shadow map. 1 is
    // the edge of the map.
    const auto extentInShadowMap = [&](float bottom, float top) {
        Vector3 largestOffset(0);
        for (const Vector3& corner : {Vector3(4, bottom, 5), {6, bottom, 5}, {4, top, 5}, {6, top, 5}}) {
            const engine::Matrix worldToShadowMap =
                HighQualityShadowPass::projMatrix * HighQualityShadowPass::viewMatrix;
            largestOffset =
                glm::max(largestOffset, glm::abs(engine::transformPoint(worldToShadowMap, corner)));
            largestOffset.z = std::max(
                largestOffset.z, engine::transformPoint(worldToShadowMap, corner + lightDirection * 20.0f).z);
        }
        return largestOffset;
    };
    const auto fillsShadowMap = [](const Vector3& extent) {
        return glm::distance(extent, Vector3(1)) < 1e-3f;
    };

    SceneObject& body = addModelPart(0);
    lights.SetModelPlayerHighQualityShadow(model.transform());
    runFrame(0);
    EXPECT_TRUE(fillsShadowMap(extentInShadowMap(0, 2)));

    // The shadow map includes new parts of the model only after another call of
    // SetModelPlayerHighQualityShadow(). If a part is removed, the map keeps its size.
    addModelPart(1);
    runFrame(0);
    EXPECT_TRUE(fillsShadowMap(extentInShadowMap(0, 2)));
    lights.SetModelPlayerHighQualityShadow(model.transform());
    runFrame(0);
    EXPECT_TRUE(fillsShadowMap(extentInShadowMap(0, 4)));
    body.destroyNow();
    runFrame(0);
    EXPECT_TRUE(fillsShadowMap(extentInShadowMap(0, 4)));
    lights.SetModelPlayerHighQualityShadow(nullptr);
    runFrame(0);
    EXPECT_TRUE(fillsShadowMap(extentInShadowMap(0, 4)));

    // If a model has nothing to draw, the scene keeps its ordinary shadows.
    lights.SetModelPlayerHighQualityShadow(SceneObject::make("empty").transform());
    runFrame(0);
    EXPECT_FALSE(std::isfinite(HighQualityShadowPass::projMatrix[0][0]));
}

TEST_F(ModelLightTest, shadowsFromATopDownCameraCanBeSwitchedOnAndOff) {
    ShadowMananger& shadowManager = ShadowMananger::instance();
    std::vector<bool> shadowStates;
    MsgUtil::addEventListener("SHADOW_STATE_CHANGE", [&](const engine::Value&) {
        shadowStates.push_back(shadowManager.shadowState());
    });
    const auto shaderGlobal = [](const char* name) {
        return std::get<float>(*engine::shaderGlobals::find(name));
    };
    shadowManager.shadowState(false);
    EXPECT_FALSE(shadowManager.rTexture());
    shadowManager.shadowState(true);
    EXPECT_EQ(shadowManager.rTexture()->width(), 512);
    shadowManager.updateGray(35);
    shadowManager.updateCareamY(20);
    runFrame(0);
    shadowManager.updateMatrix();
    EXPECT_EQ(shaderGlobal("_showShadow"), 1);
    EXPECT_EQ(shaderGlobal("_shadowDark"), 0.35f);
    shadowManager.shadowState(false);
    shadowManager.updateGray(80);
    EXPECT_EQ(shaderGlobal("_showShadow"), 0);
    EXPECT_EQ(shaderGlobal("_shadowDark"), 0.35f);
    EXPECT_THAT(shadowStates, testing::ElementsAre(false, true, false));

    ShadowAdjust& shadowAdjust = SceneObject::make("place").add<ShadowAdjust>();
    std::string reportedPosition;
    MsgUtil::addEventListener("SHADOW_CAREAM_POS_UPDATE",
                              [&](const engine::Value& text) { reportedPosition = *text.asText(); });
    shadowAdjust.canAdjust = true;
    runFrame(0);
    EXPECT_EQ(reportedPosition, "-1,8,-4");
}

}  // namespace
}  // namespace client
