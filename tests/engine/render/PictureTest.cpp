#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/device/Window.h"
#include "engine/render/BuiltInShaders.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/PrimitiveShapes.h"
#include "engine/render/Quality.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scenes.h"

#include <SDL2/SDL_video.h>
#include <gmock/gmock.h>

#include <cstdlib>
#include <memory>
#include <optional>

namespace engine {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Ne;

const Colour red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1}, black{0, 0, 0, 1}, white;

/// Also matches a colour that differs a little, because graphics drivers round differently.
MATCHER_P(looksLike, wanted, "") {
    const auto differ = [](float one, float other) { return std::abs(one - other) > 0.03f; };
    if (!differ(arg.r, wanted.r) && !differ(arg.g, wanted.g) && !differ(arg.b, wanted.b) &&
        !differ(arg.a, wanted.a))
        return true;
    *result_listener << arg.r << ", " << arg.g << ", " << arg.b << ", " << arg.a;
    return false;
}

/// A picture of 60 x 40 with a user interface in front of an empty world, one unit for each pixel and the
/// origin in the middle.
class PictureTest : public testing::Test {
protected:
    PictureTest() {
        registerRenderClasses();
        root.layer(layer::ui);
        root.transform().position({1000, 0, 0});
        root.transform().localScale(Vector3(2.0f / 40));
        camera.layers = layer::mask(layer::standard);
        camera.background = black;
        uiCamera.isOrthographic = uiCamera.isOverlay = true;
        uiCamera.orthographicSize = 1;
        uiCamera.nearPlane = -30;
        uiCamera.clear = Camera::Clear::depth;
        uiCamera.layers = layer::mask(layer::ui);
        camera.stack = {uiCamera};
    }
    ~PictureTest() override {
        calls.clear();
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }

    DrawCall& add(const Rect& place, const Colour& colour, int queue = 3000) {
        DrawCall& call = *calls.emplace_back(std::make_unique<DrawCall>(root));
        call.material = pictures;
        call.queue = queue;
        call.mesh.change().addRectangle(place, {0, 0, 1, 1}, colour);
        return call;
    }
    /// Adds a square of 10 x 10 units in front of the camera that draws the world.
    MeshRenderer& addModel(const Colour& colour, float distance) {
        SceneObject& object = makePrimitiveObject(PrimitiveShape::quad, "model");
        object.transform().position({0, 0, distance});
        object.transform().localScale({10, 10, 10});
        MeshRenderer& model = *object.get<MeshRenderer>();
        model.material()->colour(colour);
        return model;
    }
    void draw() {
        Frame::getInstance().run();
        picture = Graphics::picture();
    }
    /// The colour of this pixel. The middle of the picture is (0, 0).
    Colour at(int x, int y) const { return picture.pixel(30 + x, 20 + y); }

    Window window{{.title = "", .width = 60, .height = 40, .isHeadless = true}};
    std::optional<Graphics> graphics{std::in_place, window};
    Camera& camera = SceneObject::make("eye").add<Camera>();
    SceneObject& root = SceneObject::make("root");
    Camera& uiCamera = SceneObject::make("flat eye", root).add<Camera>();
    Material& pictures = Material::make("Unlit/Transparent Colored");
    std::vector<std::unique_ptr<DrawCall>> calls;
    Image picture;
};

TEST_F(PictureTest, theGraphicsDriversNameAndVersionAreKnown) {
    EXPECT_THAT(deviceInfo().graphicsName, AllOf(Ne(""), Ne("none")));
    EXPECT_NE(deviceInfo().graphicsVersion, "");
}

TEST_F(PictureTest, eachTexturePixelIsDrawnAsOneScreenPixel) {
    Image image(8, 8);
    for (int i = 0; i < 64; ++i)
        image.pixel(i % 8, i / 8, {static_cast<float>(i % 2), static_cast<float>(i / 2 % 2), i / 63.0f, 1});
    Texture& texture = Texture::make(image);
    add({-4, -4, 8, 8}, white).texture = texture;
    draw();
    for (int i = 0; i < 64; ++i)
        EXPECT_THAT(at(i % 8 - 4, i / 8 - 4), looksLike(image.pixel(i % 8, i / 8))) << i;
    EXPECT_THAT(at(4, 0), looksLike(black));

    // Replaces a part of the texture, as an atlas does for a new glyph. The right column of the new part lies
    // outside of the texture.
    Image letter(3, 3);
    for (int i = 0; i < 9; ++i) letter.pixel(i % 3, i / 3, red);
    texture.replace(6, 5, letter);
    draw();
    EXPECT_THAT(at(2, 1), looksLike(red));
    EXPECT_THAT(at(3, 3), looksLike(red));
    EXPECT_THAT(at(1, 1), looksLike(image.pixel(5, 5)));

    texture.destroy();
    draw();
    EXPECT_THAT(at(0, 0), looksLike(black));
}

TEST_F(PictureTest, transparentWidgetsBlendWithTheColoursBehindThem) {
    add({-10, -10, 20, 20}, {1, 0.5f, 0, 1});
    add({-10, -10, 20, 10}, {0, 0.5f, 1, 0.5f}, 3001);
    add({-10, -10, 10, 20}, white, 3002).alpha = 0.25f;
    draw();
    EXPECT_THAT(at(5, 5), looksLike(Colour{1, 0.5f, 0, 1}));
    EXPECT_THAT(at(5, -5), looksLike(Colour{0.5f, 0.5f, 0.5f, 1}));
    EXPECT_THAT(at(-5, 5), looksLike(Colour{1, 0.625f, 0.25f, 1}));
}

TEST_F(PictureTest, panelsClipTheirWidgetsWithSoftEdges) {
    SceneObject& outer = SceneObject::make("outer panel", root);
    outer.transform().localPosition({5, 0, 0});
    DrawCall& call = add({-30, -20, 60, 40}, white);
    call.clips = {{.space = root.transform(), .region = {-20, -10, 40, 20}, .softness = {8, 0}},
                  {.space = outer.transform(), .region = {-30, -20, 35, 25}, .softness = {}}};
    draw();
    const struct {
        int x, y;
        float light;
    } cases[] = {{-21, 0, 0}, {-16, 0, 0.56f}, {-11, 0, 1}, {0, 0, 1},   {9, 0, 1},
                 {10, 0, 0},  {0, 4, 1},       {0, 5, 0},   {0, -10, 1}, {0, -11, 0}};
    for (const auto& [x, y, light] : cases)
        EXPECT_THAT(at(x, y), looksLike(Colour{light, light, light, 1})) << x << ", " << y;

    outer.destroy();
    draw();
    EXPECT_THAT(at(11, 0), looksLike(white)) << "a panel that is gone clips nothing";
}

TEST_F(PictureTest, widgetCanShowThePictureOfACamera) {
    MeshRenderer& model = addModel({0, 1, 0, 1}, 20);
    model.object().layer(layer::uiModel);
    MeshRenderer& transparentModel = addModel({0, 0, 1, 1}, 19);
    transparentModel.object().layer(layer::uiModel);
    transparentModel.object().transform().position({5, 0, 19});
    transparentModel.material(Material::make("Model/Transparent"));
    transparentModel.material()->colour({0, 0, 1, 0.5f});

    Camera& modelCamera = SceneObject::make("model eye").add<Camera>();
    modelCamera.layers = layer::mask(layer::uiModel);
    modelCamera.clear = Camera::Clear::colour;
    modelCamera.background = {0, 0, 0, 0};
    modelCamera.isOrthographic = true;
    modelCamera.orthographicSize = 10;
    modelCamera.depth = 5;  // has no effect here: cameras with a texture draw first
    RenderTexture& seen = RenderTexture::make(20, 20);
    modelCamera.target = seen;

    add({-30, -20, 60, 40}, red);
    add({-10, -10, 20, 20}, white, 3001).texture = seen;
    draw();
    EXPECT_THAT(at(-3, 0), looksLike(green));
    EXPECT_THAT(at(-8, 0), looksLike(red)) << "nothing there";
    EXPECT_THAT(at(3, 0), looksLike(Colour{0, 0.5f, 0.5f, 1}));
    EXPECT_THAT(at(8, 0), looksLike(Colour{0.5f, 0, 0.5f, 1}));
    EXPECT_THAT(seen.read().pixel(18, 10), looksLike(Colour{0, 0, 1, 0.5f}));

    seen.resize(10, 10);
    draw();
    EXPECT_THAT(at(-3, 0), looksLike(green));
    seen.destroy();
    draw();
    EXPECT_THAT(at(-3, 0), looksLike(red)) << "and its camera doesn't draw on the screen";
}

TEST_F(PictureTest, baseCamerasAreDrawnByDepthEachFollowedByItsOverlays) {
    addModel(green, 10);
    MeshRenderer& other = addModel(blue, 5);
    other.object().layer(layer::actor);
    other.transform().localScale({2, 2, 2});
    Camera& second = SceneObject::make("second").add<Camera>();
    second.layers = layer::mask(layer::actor);
    second.clear = Camera::Clear::depth;
    second.depth = 1;
    add({-30, -1, 60, 2}, red);
    draw();
    EXPECT_THAT(at(0, 0), looksLike(blue));
    EXPECT_THAT(at(20, 0), looksLike(red));
    EXPECT_THAT(at(0, 8), looksLike(green));

    second.depth = -1;
    camera.clear = Camera::Clear::depth;
    draw();
    EXPECT_THAT(at(0, 0), looksLike(red)) << "the stack of the higher camera comes last";
    camera.removeOverlaysExcept(nullptr);
    draw();
    EXPECT_THAT(at(20, 0), looksLike(black)) << "an overlay outside of every stack draws nothing";
    camera.enabled(false);
    second.enabled(false);
    draw();
    EXPECT_THAT(at(0, 0), looksLike(black));
}

TEST_F(PictureTest, widgetsCanCoverModelsThatAreNearerToTheCamera) {
    MeshRenderer& model = addModel(green, 5);
    DrawCall& call = add({-20, -20, 40, 40}, red, 3000);
    const auto place = [&](SceneObject& object, float distance, float size) {
        object.layer(layer::ui);
        object.transform().position({1000, 0, distance});
        object.transform().localScale(Vector3(size));
    };
    place(model.object(), -10, 0.5f);
    draw();
    EXPECT_THAT(at(0, 0), looksLike(red)) << "though the model is nearer";
    model.material()->queue(3001);
    draw();
    EXPECT_THAT(at(0, 0), looksLike(green));

    model.material()->queue(2000);
    camera.layers = layer::mask(layer::ui);
    camera.stack.clear();
    camera.transform().position({1000, 0, -15});
    draw();
    EXPECT_THAT(at(0, 0), looksLike(green));
    call.isDrawnOverModels = true;
    draw();
    EXPECT_THAT(at(0, 0), looksLike(red));
}

TEST_F(PictureTest, maskHidesModelsThatAreBehindItAndDrawnAfterIt) {
    MeshRenderer& mask = addModel(white, 5);
    mask.material(Material::make("UI/Mask"));
    mask.transform().localScale({2, 20, 0});
    mask.material()->queue(2999);
    MeshRenderer& effect = addModel(green, 10);
    effect.material(Material::make("Model/Transparent"));
    draw();
    EXPECT_THAT(at(0, 0), looksLike(black));
    EXPECT_THAT(at(12, 0), looksLike(white));
    mask.material()->queue(3001);
    draw();
    EXPECT_THAT(at(0, 0), looksLike(white));
}

TEST_F(PictureTest, modelsAndChartsAreClippedToARectangle) {
    MeshRenderer& model = addModel(white, 10);
    model.material()->set("_isUiClip", 1.0f);
    model.material()->set("_MaxX", 0.0f);
    model.material()->set("_MinY", -1.0f);
    draw();
    EXPECT_THAT(at(-5, 0), looksLike(white));
    EXPECT_THAT(at(5, 0), looksLike(black));
    EXPECT_THAT(at(-5, -10), looksLike(black));
    model.material()->set("_isUiClip", 0.0f);
    draw();
    EXPECT_THAT(at(5, 0), looksLike(white));

    // Triangles with missing vertices are skipped, and so are indices at the end that don't make a whole
    // triangle.
    SceneObject& object = SceneObject::make("chart", root);
    object.layer(layer::ui);
    Mesh::Shape& shape = object.add<MeshHolder>().mesh().change();
    shape.addRectangle({-30, -20, 60, 40}, {0, 0, 1, 1}, red);
    shape.triangles.insert(shape.triangles.begin(), {0, 1, 99});
    shape.triangles.insert(shape.triangles.end(), {0, 1});
    auto& chart = object.add<MeshRenderer>();
    chart.material(Material::make("UI/Free mesh"));
    chart.material()->set("_showRect", Vector4(0, -1, 0.5f, 1));
    shaderGlobals::set("_UIRoot", Vector4(root.transform().position(), 0));
    draw();
    EXPECT_THAT(at(-1, 0), looksLike(white));
    EXPECT_THAT(at(1, 0), looksLike(red));
    EXPECT_THAT(at(8, 15), looksLike(red));
    EXPECT_THAT(at(11, 0), looksLike(white));
}

TEST_F(PictureTest, materialCanChangeTheColoursOfACopiedTexture) {
    Image image(2, 1);
    image.pixel(0, 0, {1, 0, 0, 1});
    image.pixel(1, 0, {0, 1, 0, 0.5f});
    Texture& source = Texture::make(image);
    RenderTexture& target = RenderTexture::take(2, 1);
    target.fill(source);
    EXPECT_THAT(target.read().pixel(0, 0), looksLike(red));
    EXPECT_THAT(target.read().pixel(1, 0), looksLike(Colour{0, 1, 0, 0.5f}));

    pictures.set("_Hue", 120.0f);
    target.fill(source, pictures);
    EXPECT_THAT(target.read().pixel(0, 0), looksLike(green));
    EXPECT_THAT(target.read().pixel(1, 0), looksLike(Colour{0, 0, 1, 0.5f}));
    pictures.set("_Hue", 0.0f);
    pictures.set("_Saturation", 0.0f);
    pictures.set("_Bright", 2.0f);
    target.fill(source, pictures);
    EXPECT_THAT(target.read().pixel(0, 0), looksLike(Colour{0.6f, 0.6f, 0.6f, 1}));

    const Handle<RenderTexture> given = target;
    RenderTexture::giveBack(given);
    EXPECT_EQ(given, &RenderTexture::take(2, 1));
    EXPECT_NE(given, &RenderTexture::take(2, 1));
}

TEST_F(PictureTest, everyBuiltInShaderCompilesWithAllPropertiesSet) {
    for (const Shader::Source& source : builtInShaders()) {
        Json variant, properties;
        for (const auto& property : source.properties) properties.add(property.name.text());
        variant.set("shader", source.name).set("properties", properties);
        ShaderVariantCollection all(Json().set("variants", Json().add(variant)), "all");
        all.warmUp();
        EXPECT_TRUE(all.isWarmedUp()) << source.name;
    }
}

TEST_F(PictureTest, drawingContinuesDespiteABrokenShaderOrTexture) {
    std::string problems;
    const int listener = log::listen([&](const LogLine& line) { problems += line.text + '\n'; });
    add({-30, -20, 60, 40}, red, 1).material = Material::make(
        Asset::keep(std::make_unique<Shader>(Shader::Source{.name = "broken", .fragment = "vec4"})));
    add({-30, -20, 60, 40}, white, 2).texture = Texture::fromBytes("no picture");
    add({-10, -10, 20, 20}, green, 3);
    draw();
    draw();
    log::stopListening(listener);
    EXPECT_THAT(at(20, 0), looksLike(black));
    EXPECT_THAT(at(0, 0), looksLike(green));
    EXPECT_THAT(problems, HasSubstr("shader 'broken'"));
    EXPECT_EQ(problems.find("shader 'broken'"), problems.rfind("shader 'broken'")) << "told once";
}

TEST_F(PictureTest, multisampledFramebufferFollowsTheWindowSize) {
    add({-30, -20, 60, 40}, green);
    Quality::getInstance().samplesPerPixel = 2;
    Screen::getInstance().resize(90, 80);
    draw();
    EXPECT_EQ(picture.width(), 90);
    EXPECT_EQ(picture.height(), 80);
    EXPECT_THAT(picture.pixel(45, 40), looksLike(green));
    Quality::getInstance().samplesPerPixel = 1;
}

TEST_F(PictureTest, opaqueModelsIgnoreTheOpacityOfTheirTexture) {
    Image image(2, 1);
    image.pixel(0, 0, {1, 0.5f, 0, 0});
    image.pixel(1, 0, {1, 0.5f, 0, 0.02f});
    Texture& transparentTexture = Texture::make(image);
    transparentTexture.hasMipmaps = false;
    MeshRenderer& model = addModel(white, 10);
    model.material()->mainTexture(transparentTexture);
    model.material()->repeats = false;
    // Unlike opaque models, widgets use the opacity of their texture.
    add({-30, -20, 60, 40}, white).texture = transparentTexture;
    draw();
    EXPECT_THAT(at(-12, 0), looksLike(Colour{1, 0.5f, 0, 1}));
    EXPECT_THAT(at(12, 0), looksLike(Colour{1, 0.5f, 0, 1}));
    EXPECT_THAT(at(-20, 0), looksLike(black));

    // A change of the texture shows on the model and on the widget.
    Image dot(1, 1);
    dot.pixel(0, 0, green);
    transparentTexture.replace(0, 0, dot);
    draw();
    EXPECT_THAT(at(-12, 0), looksLike(green));
    EXPECT_THAT(at(-20, 0), looksLike(green));

    // If a shader blends, the colours of `_MainTex` are multiplied by their opacity, but not those of other
    // textures.
    Shader::Source source{.name = "lit glass",
                          .blend = Shader::Blend::alpha,
                          .properties = {{"_MainTex", Handle<Texture>()}, {"_LightMap", Handle<Texture>()}}};
    source.fragment = "vec4 shade() { return vec4(sampled(_LightMap, uv).rgb, sampled(_MainTex, uv).a); }";
    model.material()->shader(Asset::keep(std::make_unique<Shader>(source)));
    model.material()->mainTexture(nullptr);
    model.material()->set("_LightMap", Handle<Texture>(Texture::make(image)));
    calls.clear();
    draw();
    EXPECT_THAT(at(-12, 0), looksLike(Colour{1, 0.5f, 0, 1}));
}

TEST_F(PictureTest, texturesThatAreDrawnSmallUseTheirMipLevels) {
    Image image(64, 64);
    for (int i = 0; i < 64 * 64; ++i) image.pixel(i % 64, i / 64, (i / 64 + i) % 4 < 2 ? red : green);
    add({-4, -4, 8, 8}, white).texture = Texture::make(image);
    draw();
    for (int x = -4; x < 4; ++x) EXPECT_THAT(at(x, 0), looksLike(Colour{0.5f, 0.5f, 0, 1})) << x;
}

TEST_F(PictureTest, materialDecidesWhetherItsTextureRepeats) {
    Image ray(1, 8);
    ray.pixel(0, 7, white);
    MeshRenderer& effect = addModel(white, 10);
    effect.material(Material::make("Model/Glow"));
    effect.material()->mainTexture(Texture::make(ray));
    draw();
    EXPECT_GT(at(0, -17).r, 0.2f) << "the upper edge shows below";
    effect.material()->repeats = false;
    draw();
    EXPECT_THAT(at(0, -17), looksLike(black));
}

TEST_F(PictureTest, overlayCameraKeepsProportionsOnTargetsOfAnyShape) {
    // The same overlay camera draws on the screen and on a square texture.
    Camera& square = SceneObject::make("square").add<Camera>();
    square.layers = 0;
    RenderTexture& seen = RenderTexture::make(40, 40);
    square.target = seen;
    square.stack = {uiCamera};
    add({-10, -10, 20, 20}, green);
    draw();
    const Image pictureOnSquareTexture = seen.read();
    const auto isGreen = [](const Colour& colour) { return colour.g > 0.9f && colour.r < 0.1f; };
    EXPECT_TRUE(isGreen(at(-9, 0)) && isGreen(at(9, 0)) && !isGreen(at(11, 0)));
    EXPECT_TRUE(isGreen(pictureOnSquareTexture.pixel(11, 20)) &&
                isGreen(pictureOnSquareTexture.pixel(28, 20)));
    EXPECT_FALSE(isGreen(pictureOnSquareTexture.pixel(8, 20)) ||
                 isGreen(pictureOnSquareTexture.pixel(31, 20)));
}

TEST_F(PictureTest, onlyOneLargeTextureIsUploadedPerFrame) {
    Quality::getInstance().uploadMilliseconds = 0;
    Image image(512, 256);
    for (int i = 0; i < 512 * 256; ++i) image.pixel(i % 512, i / 512, green);
    for (const float x : {-12.0f, 0.0f, 12.0f}) {
        MeshRenderer& model = addModel(white, 20);
        model.transform().position({x, 0, 20});
        model.material()->mainTexture(Texture::make(image));
    }
    const auto count = [this] { return (at(-14, 0).g > 0.5f) + (at(0, 0).g > 0.5f) + (at(14, 0).g > 0.5f); };
    for (int frame = 1; frame <= 3; ++frame) {
        draw();
        EXPECT_EQ(count(), frame);
    }

    // While `uploadMilliseconds` is 0, Material::prepare() also sends only one large texture in each frame.
    Material& material = Material::make("Model/Unlit");
    material.mainTexture(Texture::make(image));
    EXPECT_TRUE(material.prepare());
    material.mainTexture(Texture::make(image));
    EXPECT_FALSE(material.prepare());
    draw();
    EXPECT_TRUE(material.prepare());
    Quality::getInstance().uploadMilliseconds = 4;
}

TEST_F(PictureTest, visibleModelStaysVisibleWhenItGetsANewMaterial) {
    Image blueImage(300, 300);
    for (int i = 0; i < 300 * 300; ++i) blueImage.pixel(i % 300, i / 300, blue);
    MeshRenderer& hero = addModel(green, 10);
    MeshRenderer& newModel = addModel(green, 9);
    newModel.transform().position({12, 0, 9});
    newModel.object().shown(false);
    draw();
    Material& frozen = Material::make("Model/Unlit");
    frozen.mainTexture(Texture::fromBytes(blueImage.encodePng()));
    newModel.object().shown(true);
    for (MeshRenderer* model : {&newModel, &hero}) model->sharedMaterials({frozen});
    draw();
    EXPECT_THAT(at(-5, 0), looksLike(blue));
}

TEST_F(PictureTest, texturesFromFilesArePreparedInTheBackground) {
    // Columns of two alternating colours, which mix when the texture is drawn small. The upper half is half
    // transparent.
    Image image(512, 510);
    for (int i = 0; i < 512 * 510; ++i)
        image.pixel(i % 512, i / 512, {static_cast<float>(i % 2), 0.5f, 0, i / 512 < 255 ? 1 : 0.5f});
    Texture& stripes = Texture::fromBytes(image.encodePng());
    MeshRenderer& solid = addModel(white, 20);
    solid.transform().position({-8, 0, 20});
    MeshRenderer& transparentModel = addModel(white, 20);
    transparentModel.transform().position({8, 0, 20});
    transparentModel.material(Material::make("Model/Transparent"));
    for (MeshRenderer* model : {&solid, &transparentModel}) model->material()->mainTexture(stripes);
    draw();
    EXPECT_THAT(at(-10, 2), looksLike(black));
    while (!solid.material()->prepare() || !transparentModel.material()->prepare()) draw();
    draw();
    const Colour colour{0.5f, 0.5f, 0, 1}, half{0.25f, 0.25f, 0, 1};
    EXPECT_THAT(at(-14, 4), looksLike(colour));
    EXPECT_THAT(at(-14, -4), looksLike(colour));
    EXPECT_THAT(at(14, 4), looksLike(half));
    EXPECT_THAT(at(14, -4), looksLike(colour));
    EXPECT_THAT(stripes.image().pixel(1, 0), looksLike(Colour{1, 0.5f, 0, 1})) << "code may still read it";
}

TEST_F(PictureTest, drawingContinuesAfterTheGraphicsContextWasLost) {
    Image image(300, 300);
    for (int i = 0; i < 300 * 300; ++i) image.pixel(i % 300, i / 300, green);
    add({-5, -5, 10, 10}, white).texture = Texture::fromBytes(image.encodePng());
    draw();
    EXPECT_THAT(at(0, 0), looksLike(green));
    SDL_GL_MakeCurrent(window.handle(), nullptr);  // simulates a lost graphics context
    pictures.mainTexture(Texture::make(image));
    EXPECT_TRUE(pictures.prepare()) << "a scene that is being loaded doesn't wait for it forever";
    EXPECT_TRUE(Graphics::picture().isEmpty());
    draw();
    EXPECT_THAT(at(0, 0), looksLike(green));
}

TEST_F(PictureTest, existingTexturesAreDrawnAfterGraphicsIsRecreated) {
    Image image(1, 1);
    image.pixel(0, 0, green);
    add({-5, -5, 10, 10}, white).texture = Texture::make(image);
    draw();
    graphics.reset();
    draw();
    EXPECT_TRUE(picture.isEmpty());
    graphics.emplace(window);
    draw();
    EXPECT_THAT(at(0, 0), looksLike(green));
}

TEST(GraphicsTest, missingGraphicsDriverIsLoggedOnceAndFramesStillRun) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    std::string lines;
    const int listener = log::listen([&](const LogLine& line) { lines += line.text + '\n'; });
    {
        Window window({.title = "", .width = 60, .height = 40, .isHeadless = true});
        const Graphics graphics(window);
        Camera& camera = SceneObject::make("eye").add<Camera>();
        makePrimitiveObject(PrimitiveShape::quad, "model").transform().position({0, 0, 5});
        RenderTexture& texture = RenderTexture::make(4, 4);
        camera.target = texture;
        for (int i = 0; i < 3; ++i) Frame::getInstance().run();
        EXPECT_TRUE(Graphics::picture().isEmpty());
        EXPECT_TRUE(texture.read().isEmpty());
        texture.fill(Texture::make(2, 2));
        texture.release();
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }
    log::stopListening(listener);
    unsetenv("SDL_VIDEODRIVER");
    EXPECT_THAT(lines, HasSubstr("there will be no picture"));
    EXPECT_EQ(std::ranges::count(lines, '\n'), 1) << lines;
}

}  // namespace
}  // namespace engine
