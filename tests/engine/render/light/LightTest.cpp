#include "engine/core/Json.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/PrimitiveShapes.h"
#include "engine/render/Quality.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/light/HQMainLightShadowCasterPass.h"
#include "engine/render/light/Light.h"
#include "engine/render/light/Lightmaps.h"
#include "engine/render/light/PlanarMirror.h"
#include "engine/render/light/RendererFeatures.h"
#include "engine/render/light/Surroundings.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"

#include <glm/ext/matrix_clip_space.hpp>
#include <gmock/gmock.h>

#include <array>
#include <chrono>
#include <cmath>
#include <map>
#include <optional>
#include <thread>
#include <vector>

namespace engine {
namespace {

using testing::FloatNear;

constexpr float brightnessTolerance = 0.02f;

/// White ground of 10 x 10 in the plane y = 0, seen from above in a picture of 80 x 80. It is lit by grey
/// ambient light, and by a sun that shines straight down.
class LightTest : public testing::Test {
protected:
    LightTest() {
        registerRenderClasses();
        camera.isOrthographic = true;
        camera.transform().position({0, 10, 0});
        camera.transform().euler({90, 0, 0});
        camera.background = {0, 0, 0, 1};
        sun.type = Light::Type::directional;
        sun.intensity = 0.5f;
        sun.transform().euler({90, 0, 0});
        surroundings().ambient = {0.2f, 0.2f, 0.2f, 1};
        ground.material(Material::make("Model/Lit"));
        Quality::getInstance().shadowResolution = ShadowResolution::low;
    }
    ~LightTest() override {
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }

    static Surroundings& surroundings() { return Surroundings::current(); }

    /// Adds a horizontal square of 2 x 2.
    static MeshRenderer& addSquare(const Vector3& position) {
        SceneObject& object = makePrimitiveObject(PrimitiveShape::plane, "square");
        object.transform().position(position);
        object.transform().localScale({0.2f, 1, 0.2f});
        MeshRenderer& square = *object.get<MeshRenderer>();
        square.material(Material::make("Model/Lit"));
        return square;
    }
    void draw() {
        Frame::getInstance().run();
        picture = Graphics::latestFrame();
    }
    /// The brightness of the picture where it shows this position of the ground.
    float brightnessAt(float x, float z) const {
        return picture.pixel(static_cast<int>(40 + x * 8), static_cast<int>(40 + z * 8)).r;
    }

    Window window{{.title = "", .width = 80, .height = 80, .isHeadless = true}};
    std::optional<Graphics> graphics{std::in_place, window};
    Camera& camera = SceneObject::make("eye").add<Camera>();
    Light& sun = SceneObject::make("sun").add<Light>();
    MeshRenderer& ground = *makePrimitiveObject(PrimitiveShape::plane, "ground").get<MeshRenderer>();
    Image picture;
};

TEST_F(LightTest, surfacesThatFaceTheSunAreBrighter) {
    draw();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(0.7f, brightnessTolerance));
    sun.transform().euler({30, 0, 0});
    draw();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(0.45f, brightnessTolerance));

    // If the mesh contains normals, they are used instead of those of its flat triangles, and they rotate
    // with the model.
    Mesh& mesh = ground.object().get<MeshHolder>()->mesh();
    mesh.editShape().lightingData.assign(mesh.shape().vertices.size(),
                                         {normalized({0, 0.5f, -std::sqrt(0.75f)}), {}});
    draw();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(0.7f, brightnessTolerance));
    ground.transform().euler({0, 180, 0});
    draw();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(0.2f, brightnessTolerance));
}

TEST_F(LightTest, modelIsLitOnlyByTheBrightestSunOfItsLayer) {
    Light& otherSun = SceneObject::make("other").add<Light>();
    otherSun.type = Light::Type::directional;
    otherSun.transform().euler({90, 0, 0});
    otherSun.intensity = 0.7f;
    draw();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(0.9f, brightnessTolerance));
    otherSun.layers = layer::mask(layer::uiModel);
    draw();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(0.7f, brightnessTolerance));
    otherSun.object().shown(false);
    sun.enabled(false);
    draw();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(0.2f, brightnessTolerance));
}

TEST_F(LightTest, objectsCastShadowsWhereTheyBlockTheSun) {
    sun.shadows = ShadowQuality::soft;
    // The sun shines towards +x, so the shadow of a square that is 2 above the ground lies 2 beside it.
    sun.transform().euler({45, 90, 0});
    const float litBrightness = 0.2f + 0.5f * std::sqrt(0.5f);
    MeshRenderer& square = addSquare({-2, 2, 0});
    for (const int cascades : {1, 2, 4}) {
        Quality::getInstance().shadowCascades = cascades;
        draw();
        for (const auto& [x, z] : {std::pair(0.0f, 0.0f), {0.5f, 0.5f}, {-0.5f, -0.5f}})
            EXPECT_THAT(brightnessAt(x, z), FloatNear(0.2f, brightnessTolerance))
                << cascades << " cascades at " << x;
        for (const auto& [x, z] : {std::pair(1.4f, 0.0f), {0.0f, 1.4f}, {0.0f, -1.4f}, {4.0f, 4.0f}})
            EXPECT_THAT(brightnessAt(x, z), FloatNear(litBrightness, brightnessTolerance))
                << cascades << " cascades at " << x << ", " << z;
    }
    for (const int invalidResolution : {-1, 9}) {
        Quality::getInstance().shadowResolution = static_cast<ShadowResolution>(invalidResolution);
        draw();
        EXPECT_THAT(brightnessAt(0, 0), FloatNear(0.2f, brightnessTolerance)) << invalidResolution;
        EXPECT_THAT(brightnessAt(4, 4), FloatNear(litBrightness, brightnessTolerance)) << invalidResolution;
    }
    Quality::getInstance().shadowResolution = ShadowResolution::low;

    sun.shadowStrength = 0.5f;
    draw();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear((0.2f + litBrightness) / 2, brightnessTolerance));
    sun.shadowStrength = 1;

    const auto isFullyLit = [&] {
        draw();
        return std::abs(brightnessAt(0, 0) - litBrightness) < brightnessTolerance;
    };
    square.castsShadows = false;
    EXPECT_TRUE(isFullyLit());
    square.castsShadows = true;
    ground.receivesShadows = false;
    EXPECT_TRUE(isFullyLit());
    ground.receivesShadows = true;
    camera.rendersShadows = false;
    EXPECT_TRUE(isFullyLit());
    camera.rendersShadows = true;
    Quality::getInstance().shadowDistance = 5;
    EXPECT_TRUE(isFullyLit());
    Quality::getInstance().shadowDistance = 20;
    EXPECT_FALSE(isFullyLit());
}

TEST_F(LightTest, shadowEdgesStayInPlaceWhileTheCameraMoves) {
    sun.shadows = ShadowQuality::soft;
    sun.transform().euler({50, 70, 0});
    addSquare({-1, 1, 0}).transform().euler({0, 20, 0});
    const auto groundBrightnessSeenFrom = [&](float x) {
        camera.transform().position({x, 10, 0});
        draw();
        std::vector<float> row;
        for (float groundX = -3; groundX < 3; groundX += 0.125f)
            row.push_back(brightnessAt(groundX - x, 0.5f));
        return row;
    };
    const std::vector<float> initialBrightness = groundBrightnessSeenFrom(0);
    for (const float x : {0.125f, 0.25f, 1.0f, -1.5f})
        EXPECT_THAT(groundBrightnessSeenFrom(x),
                    testing::Pointwise(testing::FloatNear(brightnessTolerance), initialBrightness))
            << x;
}

TEST_F(LightTest, shadowMapCanBeLimitedToAChosenArea) {
    using ShadowPass = HQMainLightShadowCasterPass;
    sun.shadows = ShadowQuality::soft;
    sun.transform().euler({45, 90, 0});
    const Vector3 firstPosition(-3, 2, -2), secondPosition(-3, 2, 2);
    addSquare(firstPosition);
    addSquare(secondPosition);
    const auto drawAndFindShadows = [&] {
        draw();
        const auto isDark = [&](const Vector3& squarePosition) {
            return brightnessAt(squarePosition.x + 2, squarePosition.z) < 0.3f;
        };
        return std::pair(isDark(firstPosition), isDark(secondPosition));
    };
    const std::pair bothShadows(true, true), onlyFirstShadow(true, false);

    ShadowPass::HighQualityShadow = true;
    EXPECT_EQ(drawAndFindShadows(), bothShadows) << "until an area is chosen, both squares must cast shadows";
    ShadowPass::viewMatrix = inverse(composeMatrix(firstPosition, sun.transform().rotation(), {1, 1, 1}));
    for (int column = 0; column < 4; ++column) ShadowPass::viewMatrix[column][2] *= -1;
    const auto makeProjection = [](float halfWidth) {
        return glm::orthoRH_NO(-halfWidth, halfWidth, -1.2f, 1.2f, -5.0f, 5.0f);
    };
    ShadowPass::projMatrix = makeProjection(1.2f);
    EXPECT_EQ(drawAndFindShadows(), onlyFirstShadow);
    Quality::getInstance().shadowCascades = 4;
    EXPECT_EQ(drawAndFindShadows(), onlyFirstShadow);
    ShadowPass::projMatrix = makeProjection(0);
    EXPECT_EQ(drawAndFindShadows(), bothShadows) << "an area of size 0 must be ignored";
    ShadowPass::projMatrix = makeProjection(1.2f);
    ShadowPass::HighQualityShadow = false;
    EXPECT_EQ(drawAndFindShadows(), bothShadows);
}

TEST_F(LightTest, pointAndSpotLightsShineOnlyWithinTheirRangeAndCone) {
    sun.enabled(false);
    surroundings().ambient = {0, 0, 0, 1};
    Light& lamp = SceneObject::make("lamp").add<Light>();
    lamp.transform().position({0, 2, 0});
    lamp.transform().euler({90, 0, 0});
    lamp.intensity = 2;
    lamp.range = 4;
    draw();
    EXPECT_THAT(
        brightnessAt(0, 0),
        FloatNear(0.5f * 0.88f, brightnessTolerance));  // the light fades towards the end of its range
    EXPECT_GT(brightnessAt(2, 0), 0.05f);
    EXPECT_EQ(brightnessAt(4, 0), 0);

    lamp.type = Light::Type::spot;
    lamp.spotAngle = 60;
    lamp.innerSpotAngle = 40;
    draw();
    EXPECT_THAT(brightnessAt(0.5f, 0), FloatNear(0.4f, 0.05f));
    EXPECT_EQ(brightnessAt(1.4f, 0), 0);
}

TEST_F(LightTest, theSunAndNearLampsShineEvenIfASceneHasTooManyLights) {
    sun.enabled(false);
    for (int i = 0; i < 20; ++i) SceneObject::make("distant").add<Light>().transform().position({100, 0, 0});
    Light& lamp = SceneObject::make("lamp").add<Light>();
    lamp.transform().position({0, 2, 0});
    lamp.range = 4;
    draw();
    const float lampBrightness = brightnessAt(0, 0);
    EXPECT_GT(lampBrightness, 0.3f);
    sun.enabled(true);
    draw();
    EXPECT_GT(brightnessAt(0, 0), lampBrightness + 0.3f);
}

TEST_F(LightTest, distantObjectsFadeIntoTheFogInEveryFogMode) {
    camera.isOrthographic = false;
    surroundings().hasFog = true;
    surroundings().fogColour = {0, 0, 0, 1};
    surroundings().fogStart = 5;
    surroundings().fogEnd = 25;
    surroundings().fogDensity = 0.05f;
    for (const auto& [mode, transmittance] : {std::pair(FogMode::linear, 0.75f),
                                              {FogMode::exponential, std::exp(-0.5f)},
                                              {FogMode::exponentialSquared, std::exp(-0.25f)}}) {
        surroundings().fogMode = mode;
        draw();
        EXPECT_THAT(picture.pixel(40, 40).r, FloatNear(0.7f * transmittance, brightnessTolerance))
            << static_cast<int>(mode);
    }
    surroundings().hasFog = false;
    draw();
    EXPECT_THAT(picture.pixel(40, 40).r, FloatNear(0.7f, brightnessTolerance));
}

TEST_F(LightTest, neighbouringFloorPartsWithTheSameLightmapHaveNoVisibleSeam) {
    ground.object().shown(false);
    Image lightmap(64, 32);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 64; ++x)
            lightmap.pixel(x, y, x < 32 ? Colour{0.25f, 0.25f, 0.25f, 1} : Colour{1, 1, 1, 1});
    lightmaps::replace({{.colour = Texture::make(lightmap)}});
    for (const int side : {0, 1}) {
        MeshRenderer& floorHalf = *makePrimitiveObject(PrimitiveShape::plane, "half").get<MeshRenderer>();
        floorHalf.transform().position({side ? 2.5f : -2.5f, 0, 0});
        floorHalf.transform().localScale({0.5f, 1, 1});
        floorHalf.material(Material::make("Model/Lit"));
        floorHalf.lightmapIndex = 0;
        // Both halves of the floor use only dark pixels of the lightmap, but the bright pixels begin right
        // beside them.
        floorHalf.lightmapRegion = {0.234375f, 1, side ? 0.25f : 0.0078125f, 0};
    }
    draw();
    for (int x = 1; x < 79; ++x)
        EXPECT_THAT(picture.pixel(x, 40).r, FloatNear(0.5f, brightnessTolerance)) << x;

    lightmaps::replace({});
    draw();
    EXPECT_THAT(brightnessAt(2, 0), FloatNear(0.7f, brightnessTolerance));
}

TEST_F(LightTest, shadowsRemoveTheSunlightThatIsBakedIntoALightmap) {
    sun.shadows = ShadowQuality::soft;
    sun.transform().euler({45, 90, 0});
    addSquare({-2, 2, 0});
    const Image bakedSunlight(1, 1, {90, 90, 90, 255});
    lightmaps::replace({{.colour = Texture::make(bakedSunlight)}});
    ground.lightmapIndex = 0;
    draw();
    const float bakedBrightness = 2 * 90 / 255.0f;
    EXPECT_THAT(brightnessAt(3, 0), FloatNear(bakedBrightness, brightnessTolerance));
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(bakedBrightness - 0.5f * std::sqrt(0.5f), brightnessTolerance));

    // A lightmap that has a shadow mask doesn't include the light of the sun.
    lightmaps::replace({{.colour = Texture::make(Image(1, 1, {25, 25, 25, 255})),
                         .shadowMask = Texture::make(Image(1, 1, {255, 0, 0, 255}))}});
    draw();
    EXPECT_THAT(brightnessAt(3, 0), FloatNear(0.2f + 0.5f * std::sqrt(0.5f), brightnessTolerance));
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(0.2f, brightnessTolerance));
}

/// Finds textures by their names, as a bundle does.
class TextureResolver final : public ReferenceResolver {
public:
    Tracked* find(std::string_view reference, Filter filter) const override {
        const auto entry = textures.find(reference);
        return entry != textures.end() && filter(*entry->second) ? entry->second.get() : nullptr;
    }
    std::map<std::string, Handle<Texture>, std::less<>> textures{{"a", Texture::make(1, 1)},
                                                                 {"b", Texture::make(1, 1)}};
};

TEST_F(LightTest, eachSceneHasItsOwnLightmapsAndFog) {
    const TextureResolver textureResolver;
    const auto loadScene = [&](const char* textureName, const char* fog) {
        const std::string text = std::string(R"({"objects": [{"name": "floor", "components": [
            {"class": "MeshRenderer", "lightmapIndex": 0, "lightmapPlace": [0.5, 0.5, 0, 0.5]},
            {"class": "SceneLightmaps", "maps": [{"colour": ")") +
                                 textureName + R"("}]}, {"class": "Surroundings", "hasFog": )" + fog +
                                 "}]}]}";
        return Handle<Scene>(Scenes::getInstance().load(textureName, Json::read(text), textureResolver));
    };
    const Handle<Scene> firstScene = loadScene("a", "true"), secondScene = loadScene("b", "false");
    const auto lightmapIndexIn = [](const Handle<Scene>& scene) {
        return scene->roots()[0]->get<MeshRenderer>()->lightmapIndex;
    };
    EXPECT_EQ(lightmapIndexIn(firstScene), 0);
    EXPECT_EQ(lightmapIndexIn(secondScene), 1);
    ASSERT_EQ(lightmaps::all().size(), 2u);
    EXPECT_EQ(lightmaps::all()[1].colour, textureResolver.textures.at("b"));

    EXPECT_FALSE(Surroundings::current().hasFog);
    Scenes::getInstance().active(*firstScene);
    EXPECT_TRUE(Surroundings::current().hasFog);
    Scenes::getInstance().active(*secondScene);
    EXPECT_FALSE(Surroundings::current().hasFog);

    Scenes::getInstance().unload(*firstScene);
    Frame::getInstance().run();
    ASSERT_EQ(lightmaps::all().size(), 1u);
    EXPECT_EQ(lightmaps::all()[0].colour, textureResolver.textures.at("b"));
    EXPECT_EQ(lightmapIndexIn(secondScene), 0);
    Scenes::getInstance().unload(*secondScene);
    Frame::getInstance().run();
    EXPECT_TRUE(lightmaps::all().empty());
}

TEST_F(LightTest, actorsCanCastAPlanarShadowOnTheGround) {
    sun.transform().euler({45, 90, 0});
    const float litBrightness = 0.2f + 0.5f * std::sqrt(0.5f);
    RendererFeature& shadowFeature = *RendererFeatures::getInstance().find("PlanarShadowBefore");
    shadowFeature.overrideMaterial->set("_GroundHeight", 0.02f);
    shadowFeature.overrideMaterial->colour({0, 0, 0, 0.5f});
    // Two shadows in the same place aren't darker than one.
    for (int i = 0; i < 2; ++i) addSquare({-2, 2, 0}).object().layer(layer::actor);
    draw();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(litBrightness, brightnessTolerance));
    shadowFeature.isActive = true;
    draw();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(litBrightness / 2, brightnessTolerance));
    EXPECT_THAT(brightnessAt(1.4f, 0), FloatNear(litBrightness, brightnessTolerance));
}

TEST_F(LightTest, drawNowDrawsAllModelsWithTheGivenShader) {
    Shader& heightShader = Asset::giveToEngine(std::make_unique<Shader>(Shader::Source{
        .name = "depths",
        .properties = {{"_Color", Vector4(1)}},
        .fragmentSource = "vec4 shade() { return vec4(_Color.r, worldPosition.y, 1.0, 1.0); }"}));
    ground.material()->colour({0.25f, 0, 0, 1});
    ground.transform().position({0, 0.75f, 0});
    RenderTexture& texture = RenderTexture::make(8, 8, 0, RenderTexture::Format::redAndGreen);
    camera.target = texture;
    camera.enabled(false);
    camera.drawNow(heightShader);
    const Colour pixel = texture.read().pixel(4, 4);
    EXPECT_THAT(pixel.r, FloatNear(0.25f, brightnessTolerance));
    EXPECT_THAT(pixel.g, FloatNear(0.75f, brightnessTolerance));
    EXPECT_EQ(pixel.b, 0);
}

TEST_F(LightTest, downloadedShadersCanUseLightAndTheShaderLevel) {
    ground.material(Material::make(Asset::giveToEngine(std::make_unique<Shader>(Shader::Source{
        .name = "level", .fragmentSource = "vec4 shade() { return vec4(float(LEVEL) / 1000.0); }"}))));
    for (const int level : {200, 300, 600}) {
        Quality::getInstance().shaderLevel = level;
        draw();
        EXPECT_THAT(brightnessAt(0, 0), FloatNear(static_cast<float>(level) / 1000, brightnessTolerance));
    }
    ground.material(Material::make(Asset::giveToEngine(std::make_unique<Shader>(
        Json::read(R"({"fragment": ["vec4 shade() { return lit(vec4(0.5)); }"]})"), "content"))));
    draw();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(0.35f, brightnessTolerance));
}

TEST_F(LightTest, mirrorReflectsOnlyTheChosenLayers) {
    camera.object().tag("MainCamera");
    camera.isOrthographic = false;
    camera.transform().position({0, 5, -5});
    camera.transform().euler({45, 0, 0});
    Material& mirrorMaterial = Material::make("Model/Mirror");
    mirrorMaterial.set("_Reflection", 1);
    ground.material(mirrorMaterial);
    PlanarMirror& mirror = ground.object().add<PlanarMirror>();
    // The signs are outside of the camera's view. The camera sees only their reflections in the ground.
    const auto addColouredSign = [](float x, const Colour& colour) -> SceneObject& {
        SceneObject& sign = makePrimitiveObject(PrimitiveShape::quad, "sign");
        sign.transform().position({x, 5, 5});
        sign.transform().localScale({2, 2, 2});
        sign.get<MeshRenderer>()->material()->colour(colour);
        return sign;
    };
    const Colour red{1, 0, 0, 1}, green{0, 1, 0, 1}, black{0, 0, 0, 1};
    addColouredSign(-1, red);
    SceneObject& rightSign = addColouredSign(1, green);
    // This sign is below the ground, so the mirror doesn't show it.
    addColouredSign(0, Colour{0, 0, 1, 1}).transform().position({0, -5, -3});
    draw();
    EXPECT_EQ(picture.pixel(37, 40), red);
    EXPECT_EQ(picture.pixel(43, 40), green);
    rightSign.layer(layer::actor);
    mirror.layers = layer::mask(layer::standard);
    draw();
    EXPECT_EQ(picture.pixel(37, 40), red);
    EXPECT_EQ(picture.pixel(43, 40), black);
    ground.object().shown(false);
    ground.object().shown(true);
    draw();
    EXPECT_EQ(picture.pixel(37, 40), red);
}

TEST_F(LightTest, skyIsDrawnBehindAllModels) {
    Material& sky = Material::make("Sky");
    sky.set("_GroundColor", Colour{0, 0, 1, 1});
    surroundings().sky = sky;
    camera.isOrthographic = false;
    camera.fieldOfView = 90;
    draw();
    EXPECT_GT(picture.pixel(2, 2).b, 0.6f);
    EXPECT_LT(picture.pixel(2, 2).r, 0.5f);
    EXPECT_THAT(picture.pixel(40, 40).r, FloatNear(0.7f, brightnessTolerance));
    sky.destroy();
    draw();
    EXPECT_EQ(picture.pixel(2, 2), (Colour{0, 0, 0, 1}));
}

TEST_F(LightTest, modelsAppearFullyLitOnceTheirShadersAreCompiled) {
    const auto drawUntilComplete = [this] {
        int frames = 0;
        do {
            draw();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        } while (!Graphics::isPictureComplete() && ++frames < 20000);
        EXPECT_TRUE(Graphics::isPictureComplete());
    };
    sun.shadows = ShadowQuality::hard;
    addSquare({3, 2, 0});
    draw();
    const float litBrightness = brightnessAt(0, 0), shadowBrightness = brightnessAt(3, 0);

    graphics.reset();
    graphics.emplace(window, Graphics::ShaderCompilation::delaysModels);
    SceneObject& sky = SceneObject::make("sky");
    sky.add<Surroundings>();
    drawUntilComplete();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(litBrightness, brightnessTolerance));
    EXPECT_THAT(brightnessAt(3, 0), FloatNear(shadowBrightness, brightnessTolerance));

    // Fog needs a new variant of the shader. Until that is compiled, a visible model is drawn with the old
    // one.
    camera.isOrthographic = false;
    surroundings().hasFog = true;
    surroundings().fogMode = FogMode::linear;
    surroundings().fogStart = 0;
    surroundings().fogEnd = 1;
    surroundings().fogColour = {1, 1, 1, 1};
    draw();
    EXPECT_GT(brightnessAt(0, 0), 0.1f);
    drawUntilComplete();
    EXPECT_THAT(brightnessAt(0, 0), FloatNear(1, brightnessTolerance));

    // The sky stays visible while its shader is compiled again for multisampling.
    ground.object().shown(false);
    surroundings().sky = Material::make("Sky");
    drawUntilComplete();
    EXPECT_GT(brightnessAt(0, 0), 0.1f);
    Quality::getInstance().samplesPerPixel = 2;
    draw();
    EXPECT_GT(brightnessAt(0, 0), 0.1f);
    Quality::getInstance().samplesPerPixel = 1;
}

}  // namespace
}  // namespace engine
