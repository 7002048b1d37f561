#include "engine/assets/Bundle.h"
#include "engine/core/Log.h"
#include "engine/core/Zip.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/PrimitiveShapes.h"
#include "engine/render/Quality.h"
#include "engine/render/volume/Volume.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scenes.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>
#include <optional>

namespace engine {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;
using Kind = VolumeEffect::Kind;

/// A picture of 160 x 80 with one unit for each pixel and the origin in the middle: a white square of 40 x 40
/// in the world, and a green line of the user interface along the lower edge.
class VolumeTest : public testing::Test {
protected:
    VolumeTest() {
        registerRenderClasses();
        camera.isOrthographic = true;
        camera.orthographicSize = 40;
        camera.background = {0, 0, 0, 1};
        camera.layers = layer::mask(layer::standard);
        square.transform().position({0, 0, 5});
        square.transform().localScale({40, 40, 1});

        uiCamera.isOrthographic = uiCamera.isOverlay = true;
        uiCamera.orthographicSize = 40;
        uiCamera.clear = Camera::Clear::depth;
        uiCamera.layers = layer::mask(layer::ui);
        uiCamera.object().tag("UICamera");
        camera.stack = {uiCamera};
        uiObject.layer(layer::ui);
        uiObject.transform().position({0, 0, 5});
        uiLine.material = Material::make("Unlit/Transparent Colored");
        uiLine.mesh.editShape().addRectangle({-80, -40, 160, 1}, {0, 0, 1, 1}, Colour{0, 1, 0, 1});
    }
    ~VolumeTest() override {
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }

    static Volume& addPostProcessingVolume() {
        Volume& volume = SceneObject::make("volume").add<Volume>();
        volume.profile = VolumeProfile::make();
        return volume;
    }
    const Image& draw() {
        Frame::getInstance().run();
        return picture = Graphics::latestFrame();
    }
    /// The brightness of the world at this pixel. The middle of the picture is (0, 0).
    float brightnessAt(int x, int y) const { return picture.pixel(80 + x, 40 + y).r; }
    bool isUserInterfaceSharp() const {
        for (int x = 0; x < 160; x += 20)
            if (picture.pixel(x, 0) != Colour{0, 1, 0, 1} || picture.pixel(x, 1).g == 1) return false;
        return true;
    }

    Window window{{.title = "", .width = 160, .height = 80, .isHeadless = true}};
    std::optional<Graphics> graphics{std::in_place, window};
    Camera& camera = SceneObject::make("eye").add<Camera>();
    Camera& uiCamera = SceneObject::make("flat eye").add<Camera>();
    SceneObject& square = makePrimitiveObject(PrimitiveShape::quad, "square");
    SceneObject& uiObject = SceneObject::make("floor");
    DrawCall uiLine{uiObject};
    Image picture;
};

TEST_F(VolumeTest, vignetteCanFadeTheWorldButNotTheUserInterface) {
    const Image originalPicture = draw();
    EXPECT_TRUE(isUserInterfaceSharp());
    const Volume& volume = addPostProcessingVolume();
    VolumeEffect& fade = volume.profile->add(Kind::vignette);
    fade.set("centre", Vector2(-10, -10));
    fade.set("intensity", 1);
    fade.set("smoothness", 0.01f);
    for (const float remainingBrightness : {0.75f, 0.5f, 0.0f}) {
        fade.set("colour", Colour{remainingBrightness, remainingBrightness, remainingBrightness, 1});
        draw();
        for (const auto& [x, y] : {std::pair(0, 0), std::pair(-19, -19), std::pair(19, 19)})
            EXPECT_NEAR(brightnessAt(x, y), remainingBrightness, 0.01f);
        EXPECT_TRUE(isUserInterfaceSharp());
    }
    fade.set("colour", Colour{1, 1, 1, 1});
    EXPECT_EQ(draw().data(), originalPicture.data()) << "a white vignette must not change the picture";
    fade.set("colour", Colour{0, 0, 0, 1});
    EXPECT_NE(draw().data(), originalPicture.data());
    fade.isActive = false;
    EXPECT_EQ(draw().data(), originalPicture.data());
}

TEST_F(VolumeTest, vignetteDarkensTheEdgesOfThePicture) {
    square.transform().localScale({200, 200, 1});
    VolumeEffect& vignette = addPostProcessingVolume().profile->add(Kind::vignette);
    vignette.set("intensity", 0.4f);
    draw();
    EXPECT_GT(brightnessAt(0, 0), 0.99f);
    EXPECT_LT(brightnessAt(60, 0), 0.9f);
    EXPECT_LT(brightnessAt(79, 39), brightnessAt(60, 0) - 0.1f);
    EXPECT_NEAR(brightnessAt(-60, 0), brightnessAt(59, 0), 0.01f);
}

TEST_F(VolumeTest, blurEffectChangesTheWorldButNotTheUserInterface) {
    VolumeEffect& blur = addPostProcessingVolume().profile->add(Kind::blur);
    blur.set("GrabWidth", 2);
    blur.set("GrabHeight", 4);
    draw();
    EXPECT_EQ(brightnessAt(-21, 0), 0) << "there must be no blur before enableEffect is set";
    blur.set("enableEffect", true);
    draw();
    EXPECT_TRUE(isUserInterfaceSharp());
    EXPECT_GT(brightnessAt(0, 0), 0.99f);
    EXPECT_NEAR(brightnessAt(-20, 0), 0.5f, 0.15f);
    EXPECT_GT(brightnessAt(0, 25), brightnessAt(25, 0) + 0.02f)
        << "the blur must reach farther up than to the side";
    EXPECT_EQ(brightnessAt(-60, 0), 0);
    // Values that scripts may set by mistake.
    for (const float invalidValue : {0.0f, -5.0f, 1e9f, std::nanf("")})
        for (const char* name : {"GrabWidth", "GrabHeight", "Size"}) {
            blur.set(name, invalidValue);
            draw();
            EXPECT_TRUE(isUserInterfaceSharp()) << name << " " << invalidValue;
        }
}

TEST_F(VolumeTest, depthOfFieldBlursDistantObjects) {
    SceneObject& farSquare = makePrimitiveObject(PrimitiveShape::quad, "far");
    farSquare.transform().position({-50, 0, 100});
    farSquare.transform().localScale({20, 40, 1});
    addPostProcessingVolume().profile->add(Kind::depthOfField).set("end", 20);
    for (const bool isOrthographic : {true, false})
        for (const int samples : {1, 2}) {
            Quality::getInstance().samplesPerPixel = samples;
            camera.isOrthographic = isOrthographic;
            if (!isOrthographic) {
                // With these values, the near and the far square look as large as in the orthographic view.
                camera.fieldOfView = 2 * std::atan(40.0f / 5) * 180 / std::numbers::pi_v<float>;
                farSquare.transform().position(Vector3(-50, 0, 5) * 20.0f);
                farSquare.transform().localScale(Vector3(20, 40, 1) * 20.0f);
            }
            draw();
            EXPECT_EQ(brightnessAt(-20, 0), 1) << isOrthographic << samples;
            EXPECT_EQ(brightnessAt(19, 0), 1) << isOrthographic << samples;
            EXPECT_NEAR(brightnessAt(-60, 0), 0.6f, 0.2f) << isOrthographic << samples;
            EXPECT_GT(brightnessAt(-62, 0), 0.05f) << isOrthographic << samples;
            EXPECT_TRUE(isUserInterfaceSharp());
        }
}

TEST_F(VolumeTest, bloomMakesOnlyBrightObjectsGlow) {
    const Volume& volume = addPostProcessingVolume();
    volume.profile->add(Kind::bloom).set("intensity", 1);
    draw();
    EXPECT_GT(brightnessAt(25, 0), 0.05f);
    EXPECT_GT(brightnessAt(25, 0), brightnessAt(35, 0));
    EXPECT_EQ(brightnessAt(79, 0), 0);
    square.get<MeshRenderer>()->material()->colour({0.5f, 0.5f, 0.5f, 1});
    draw();
    EXPECT_EQ(brightnessAt(25, 0), 0);
    EXPECT_NEAR(brightnessAt(0, 0), 0.5f, 0.01f);
}

TEST_F(VolumeTest, newerVolumesOverrideTheSettingsOfOlderOnes) {
    Volume& olderVolume = addPostProcessingVolume();
    Volume& newerVolume = addPostProcessingVolume();
    VolumeEffect& olderVignette = olderVolume.profile->add(Kind::vignette);
    olderVignette.set("centre", Vector2(-10, -10));
    olderVignette.set("intensity", 1);
    newerVolume.profile->add(Kind::vignette).set("colour", Colour{0.5f, 0.5f, 0.5f, 1});
    draw();
    EXPECT_NEAR(brightnessAt(0, 0), 0.5f, 0.01f)
        << "settings that the newer volume lacks must come from the older one";
    olderVignette.set("colour", Colour{0, 0, 0, 1});
    olderVolume.enabled(false);
    olderVolume.enabled(true);
    draw();
    EXPECT_NEAR(brightnessAt(0, 0), 0.5f, 0.01f)
        << "switching a volume off and on must not make it the newest one";
    newerVolume.profile->destroy();
    draw();
    EXPECT_EQ(brightnessAt(0, 0), 0);
    olderVolume.object().destroy();
    draw();
    EXPECT_EQ(brightnessAt(0, 0), 1);
}

TEST_F(VolumeTest, renderScaleChangesTheWorldButNotTheUserInterface) {
    SceneObject& thinSquare = makePrimitiveObject(PrimitiveShape::quad, "thin");
    thinSquare.transform().position({50.5f, 0, 5});
    thinSquare.transform().localScale({1, 40, 1});
    Quality::getInstance().renderScale = 0.5f;
    draw();
    EXPECT_TRUE(isUserInterfaceSharp());
    EXPECT_EQ(brightnessAt(0, 0), 1);
    EXPECT_EQ(brightnessAt(-22, 0), 0);
    EXPECT_NE(brightnessAt(50, 0), 1) << "at half the render scale, a line of one pixel must look blurred";
    for (const float invalidScale : {0.0f, -1.0f, 1e9f, std::nanf("")}) {
        Quality::getInstance().renderScale = invalidScale;
        draw();
        EXPECT_TRUE(isUserInterfaceSharp()) << invalidScale;
        EXPECT_GT(brightnessAt(0, 0), 0.99f) << invalidScale;
    }
    Quality::getInstance().renderScale = 1;
    draw();
    EXPECT_EQ(brightnessAt(50, 0), 1);
}

TEST_F(VolumeTest, invalidValuesInAVolumeProfileAreLoggedAndSkipped) {
    std::string problems;
    const int listenerKey = log::startListening([&](const LogLine& line) { problems += line.text + '\n'; });
    const Handle<Bundle> bundle = Bundle::open(makeZip({
        {"bundle.json", R"({"assets": [{"name": "street", "kind": "volumeProfile", "file": "street"}]})"},
        {"street", R"({"effects": [
            {"kind": "bloom", "active": false, "intensity": 0.8, "colour": [1, 1, 1]},
            {"kind": "sepia"},
            {"kind": "vignette", "colour": [1, 0.5, 0], "intensity": "much"},
            {"kind": "blur", "enableEffect": true}]})"},
    }));
    const auto profile = bundle->find<VolumeProfile>("street");
    ASSERT_TRUE(profile);
    ASSERT_EQ(profile->effects().size(), 3u);
    const VolumeEffect& bloom = *profile->find(Kind::bloom);
    EXPECT_FALSE(bloom.isActive);
    EXPECT_EQ(bloom.number("intensity"), 0.8f);
    const VolumeEffect& vignette = *profile->find(Kind::vignette);
    EXPECT_EQ(vignette.colour("colour"), (Colour{1, 0.5f, 0, 1}));
    EXPECT_FALSE(vignette.isSet("intensity"));
    EXPECT_EQ(profile->find(Kind::blur)->number("enableEffect"), 1);
    EXPECT_FALSE(profile->find(Kind::depthOfField));
    EXPECT_THAT(problems, AllOf(HasSubstr("volume 'street': bloom: colour: "), HasSubstr("\"sepia\""),
                                HasSubstr("volume 'street': vignette: intensity: "), Not(HasSubstr("blur"))));
    log::stopListening(listenerKey);
}

}  // namespace
}  // namespace engine
