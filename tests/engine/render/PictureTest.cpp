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
MATCHER_P(looksLike, expectedColour, "") {
    const auto differ = [](float actualLevel, float expectedLevel) {
        return std::abs(actualLevel - expectedLevel) > 0.03f;
    };
    if (!differ(arg.r, expectedColour.r) && !differ(arg.g, expectedColour.g) &&
        !differ(arg.b, expectedColour.b) && !differ(arg.a, expectedColour.a))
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
        uiRoot.layer(layer::ui);
        uiRoot.transform().position({1000, 0, 0});
        uiRoot.transform().localScale(Vector3(2.0f / 40));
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
        drawCalls.clear();
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }

    DrawCall& addWidget(const Rect& area, const Colour& colour, int queue = 3000) {
        DrawCall& call = *drawCalls.emplace_back(std::make_unique<DrawCall>(uiRoot));
        call.material = transparentMaterial;
        call.queue = queue;
        call.mesh.editShape().addRectangle(area, {0, 0, 1, 1}, colour);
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
        picture = Graphics::latestFrame();
    }
    /// The colour of this pixel. The middle of the picture is (0, 0).
    Colour colourAt(int x, int y) const { return picture.pixel(30 + x, 20 + y); }

    Window window{{.title = "", .width = 60, .height = 40, .isHeadless = true}};
    std::optional<Graphics> graphics{std::in_place, window};
    Camera& camera = SceneObject::make("eye").add<Camera>();
    SceneObject& uiRoot = SceneObject::make("root");
    Camera& uiCamera = SceneObject::make("flat eye", uiRoot).add<Camera>();
    Material& transparentMaterial = Material::make("Unlit/Transparent Colored");
    std::vector<std::unique_ptr<DrawCall>> drawCalls;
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
    addWidget({-4, -4, 8, 8}, white).texture = texture;
    draw();
    for (int i = 0; i < 64; ++i)
        EXPECT_THAT(colourAt(i % 8 - 4, i / 8 - 4), looksLike(image.pixel(i % 8, i / 8))) << i;
    EXPECT_THAT(colourAt(4, 0), looksLike(black));

    // Replaces a part of the texture, as an atlas does for a new glyph. The right column of the new part lies
    // outside of the texture.
    Image glyph(3, 3);
    for (int i = 0; i < 9; ++i) glyph.pixel(i % 3, i / 3, red);
    texture.replace(6, 5, glyph);
    draw();
    EXPECT_THAT(colourAt(2, 1), looksLike(red));
    EXPECT_THAT(colourAt(3, 3), looksLike(red));
    EXPECT_THAT(colourAt(1, 1), looksLike(image.pixel(5, 5)));

    texture.destroy();
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(black));
}

TEST_F(PictureTest, transparentWidgetsBlendWithTheColoursBehindThem) {
    addWidget({-10, -10, 20, 20}, {1, 0.5f, 0, 1});
    addWidget({-10, -10, 20, 10}, {0, 0.5f, 1, 0.5f}, 3001);
    addWidget({-10, -10, 10, 20}, white, 3002).alpha = 0.25f;
    draw();
    EXPECT_THAT(colourAt(5, 5), looksLike(Colour{1, 0.5f, 0, 1}));
    EXPECT_THAT(colourAt(5, -5), looksLike(Colour{0.5f, 0.5f, 0.5f, 1}));
    EXPECT_THAT(colourAt(-5, 5), looksLike(Colour{1, 0.625f, 0.25f, 1}));
}

TEST_F(PictureTest, panelsClipTheirWidgetsWithSoftEdges) {
    SceneObject& outerPanelObject = SceneObject::make("outer panel", uiRoot);
    outerPanelObject.transform().localPosition({5, 0, 0});
    DrawCall& call = addWidget({-30, -20, 60, 40}, white);
    call.clips = {
        {.coordinateSpace = uiRoot.transform(), .region = {-20, -10, 40, 20}, .softness = {8, 0}},
        {.coordinateSpace = outerPanelObject.transform(), .region = {-30, -20, 35, 25}, .softness = {}}};
    draw();
    const struct {
        int x, y;
        float brightness;
    } cases[] = {{-21, 0, 0}, {-16, 0, 0.56f}, {-11, 0, 1}, {0, 0, 1},   {9, 0, 1},
                 {10, 0, 0},  {0, 4, 1},       {0, 5, 0},   {0, -10, 1}, {0, -11, 0}};
    for (const auto& [x, y, brightness] : cases)
        EXPECT_THAT(colourAt(x, y), looksLike(Colour{brightness, brightness, brightness, 1}))
            << x << ", " << y;

    outerPanelObject.destroy();
    draw();
    EXPECT_THAT(colourAt(11, 0), looksLike(white)) << "a destroyed panel must not clip anything";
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
    RenderTexture& cameraTexture = RenderTexture::make(20, 20);
    modelCamera.target = cameraTexture;

    addWidget({-30, -20, 60, 40}, red);
    addWidget({-10, -10, 20, 20}, white, 3001).texture = cameraTexture;
    draw();
    EXPECT_THAT(colourAt(-3, 0), looksLike(green));
    EXPECT_THAT(colourAt(-8, 0), looksLike(red))
        << "the widget must be transparent where its camera sees no model";
    EXPECT_THAT(colourAt(3, 0), looksLike(Colour{0, 0.5f, 0.5f, 1}));
    EXPECT_THAT(colourAt(8, 0), looksLike(Colour{0.5f, 0, 0.5f, 1}));
    EXPECT_THAT(cameraTexture.read().pixel(18, 10), looksLike(Colour{0, 0, 1, 0.5f}));

    cameraTexture.resize(10, 10);
    draw();
    EXPECT_THAT(colourAt(-3, 0), looksLike(green));
    cameraTexture.destroy();
    draw();
    EXPECT_THAT(colourAt(-3, 0), looksLike(red))
        << "a camera whose texture was destroyed must not draw on the screen";
}

TEST_F(PictureTest, baseCamerasAreDrawnByDepthEachFollowedByItsOverlays) {
    addModel(green, 10);
    MeshRenderer& otherModel = addModel(blue, 5);
    otherModel.object().layer(layer::actor);
    otherModel.transform().localScale({2, 2, 2});
    Camera& secondCamera = SceneObject::make("second").add<Camera>();
    secondCamera.layers = layer::mask(layer::actor);
    secondCamera.clear = Camera::Clear::depth;
    secondCamera.depth = 1;
    addWidget({-30, -1, 60, 2}, red);
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(blue));
    EXPECT_THAT(colourAt(20, 0), looksLike(red));
    EXPECT_THAT(colourAt(0, 8), looksLike(green));

    secondCamera.depth = -1;
    camera.clear = Camera::Clear::depth;
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(red))
        << "the overlays of the camera with the higher depth must be drawn last";
    camera.removeOverlaysExcept(nullptr);
    draw();
    EXPECT_THAT(colourAt(20, 0), looksLike(black)) << "an overlay outside of every stack draws nothing";
    camera.enabled(false);
    secondCamera.enabled(false);
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(black));
}

TEST_F(PictureTest, widgetsCanCoverModelsThatAreNearerToTheCamera) {
    MeshRenderer& model = addModel(green, 5);
    DrawCall& call = addWidget({-20, -20, 40, 40}, red, 3000);
    const auto moveToUserInterface = [&](SceneObject& object, float distance, float size) {
        object.layer(layer::ui);
        object.transform().position({1000, 0, distance});
        object.transform().localScale(Vector3(size));
    };
    moveToUserInterface(model.object(), -10, 0.5f);
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(red))
        << "the widget must cover the model, although the model is nearer";
    model.material()->queue(3001);
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(green));

    model.material()->queue(2000);
    camera.layers = layer::mask(layer::ui);
    camera.stack.clear();
    camera.transform().position({1000, 0, -15});
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(green));
    call.isDrawnOverModels = true;
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(red));
}

TEST_F(PictureTest, maskHidesModelsThatAreBehindItAndDrawnAfterIt) {
    MeshRenderer& mask = addModel(white, 5);
    mask.material(Material::make("UI/Mask"));
    mask.transform().localScale({2, 20, 0});
    mask.material()->queue(2999);
    MeshRenderer& effect = addModel(green, 10);
    effect.material(Material::make("Model/Transparent"));
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(black));
    EXPECT_THAT(colourAt(12, 0), looksLike(white));
    mask.material()->queue(3001);
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(white));
}

TEST_F(PictureTest, modelsAndChartsAreClippedToARectangle) {
    MeshRenderer& model = addModel(white, 10);
    model.material()->set("_isUiClip", 1.0f);
    model.material()->set("_MaxX", 0.0f);
    model.material()->set("_MinY", -1.0f);
    draw();
    EXPECT_THAT(colourAt(-5, 0), looksLike(white));
    EXPECT_THAT(colourAt(5, 0), looksLike(black));
    EXPECT_THAT(colourAt(-5, -10), looksLike(black));
    model.material()->set("_isUiClip", 0.0f);
    draw();
    EXPECT_THAT(colourAt(5, 0), looksLike(white));

    // Triangles with missing vertices are skipped, and so are indices at the end that don't make a whole
    // triangle.
    SceneObject& object = SceneObject::make("chart", uiRoot);
    object.layer(layer::ui);
    Mesh::Shape& shape = object.add<MeshHolder>().mesh().editShape();
    shape.addRectangle({-30, -20, 60, 40}, {0, 0, 1, 1}, red);
    shape.triangles.insert(shape.triangles.begin(), {0, 1, 99});
    shape.triangles.insert(shape.triangles.end(), {0, 1});
    auto& chart = object.add<MeshRenderer>();
    chart.material(Material::make("UI/Free mesh"));
    chart.material()->set("_showRect", Vector4(0, -1, 0.5f, 1));
    shaderGlobals::set("_UIRoot", Vector4(uiRoot.transform().position(), 0));
    draw();
    EXPECT_THAT(colourAt(-1, 0), looksLike(white));
    EXPECT_THAT(colourAt(1, 0), looksLike(red));
    EXPECT_THAT(colourAt(8, 15), looksLike(red));
    EXPECT_THAT(colourAt(11, 0), looksLike(white));
}

TEST_F(PictureTest, materialCanChangeTheColoursOfACopiedTexture) {
    Image image(2, 1);
    image.pixel(0, 0, {1, 0, 0, 1});
    image.pixel(1, 0, {0, 1, 0, 0.5f});
    Texture& source = Texture::make(image);
    RenderTexture& target = RenderTexture::takeTemporary(2, 1);
    target.fill(source);
    EXPECT_THAT(target.read().pixel(0, 0), looksLike(red));
    EXPECT_THAT(target.read().pixel(1, 0), looksLike(Colour{0, 1, 0, 0.5f}));

    transparentMaterial.set("_Hue", 120.0f);
    target.fill(source, transparentMaterial);
    EXPECT_THAT(target.read().pixel(0, 0), looksLike(green));
    EXPECT_THAT(target.read().pixel(1, 0), looksLike(Colour{0, 0, 1, 0.5f}));
    transparentMaterial.set("_Hue", 0.0f);
    transparentMaterial.set("_Saturation", 0.0f);
    transparentMaterial.set("_Bright", 2.0f);
    target.fill(source, transparentMaterial);
    EXPECT_THAT(target.read().pixel(0, 0), looksLike(Colour{0.6f, 0.6f, 0.6f, 1}));

    const Handle<RenderTexture> returnedTexture = target;
    RenderTexture::giveBack(returnedTexture);
    EXPECT_EQ(returnedTexture, &RenderTexture::takeTemporary(2, 1));
    EXPECT_NE(returnedTexture, &RenderTexture::takeTemporary(2, 1));
}

TEST_F(PictureTest, everyBuiltInShaderCompilesWithAllPropertiesSet) {
    for (const Shader::Source& source : builtInShaders()) {
        Json variant, properties;
        for (const auto& property : source.properties) properties.add(property.name.text());
        variant.set("shader", source.name).set("properties", properties);
        ShaderVariantCollection variants(Json().set("variants", Json().add(variant)), "all");
        variants.warmUp();
        EXPECT_TRUE(variants.isWarmedUp()) << source.name;
    }
}

TEST_F(PictureTest, drawingContinuesDespiteABrokenShaderOrTexture) {
    std::string problems;
    const int listenerKey = log::startListening([&](const LogLine& line) { problems += line.text + '\n'; });
    addWidget({-30, -20, 60, 40}, red, 1).material = Material::make(Asset::giveToEngine(
        std::make_unique<Shader>(Shader::Source{.name = "broken", .fragmentSource = "vec4"})));
    addWidget({-30, -20, 60, 40}, white, 2).texture = Texture::fromBytes("no picture");
    addWidget({-10, -10, 20, 20}, green, 3);
    draw();
    draw();
    log::stopListening(listenerKey);
    EXPECT_THAT(colourAt(20, 0), looksLike(black));
    EXPECT_THAT(colourAt(0, 0), looksLike(green));
    EXPECT_THAT(problems, HasSubstr("shader 'broken'"));
    EXPECT_EQ(problems.find("shader 'broken'"), problems.rfind("shader 'broken'"))
        << "the broken shader must be reported only once";
}

TEST_F(PictureTest, multisampledFramebufferFollowsTheWindowSize) {
    addWidget({-30, -20, 60, 40}, green);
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
    model.material()->repeatsTextures = false;
    // Unlike opaque models, widgets use the opacity of their texture.
    addWidget({-30, -20, 60, 40}, white).texture = transparentTexture;
    draw();
    EXPECT_THAT(colourAt(-12, 0), looksLike(Colour{1, 0.5f, 0, 1}));
    EXPECT_THAT(colourAt(12, 0), looksLike(Colour{1, 0.5f, 0, 1}));
    EXPECT_THAT(colourAt(-20, 0), looksLike(black));

    // A change of the texture shows on the model and on the widget.
    Image dot(1, 1);
    dot.pixel(0, 0, green);
    transparentTexture.replace(0, 0, dot);
    draw();
    EXPECT_THAT(colourAt(-12, 0), looksLike(green));
    EXPECT_THAT(colourAt(-20, 0), looksLike(green));

    // If a shader blends, the colours of `_MainTex` are multiplied by their opacity, but not those of other
    // textures.
    Shader::Source source{.name = "lit glass",
                          .blend = Shader::Blend::alpha,
                          .properties = {{"_MainTex", Handle<Texture>()}, {"_LightMap", Handle<Texture>()}}};
    source.fragmentSource =
        "vec4 shade() { return vec4(sampled(_LightMap, uv).rgb, sampled(_MainTex, uv).a); }";
    model.material()->shader(Asset::giveToEngine(std::make_unique<Shader>(source)));
    model.material()->mainTexture(nullptr);
    model.material()->set("_LightMap", Handle<Texture>(Texture::make(image)));
    drawCalls.clear();
    draw();
    EXPECT_THAT(colourAt(-12, 0), looksLike(Colour{1, 0.5f, 0, 1}));
}

TEST_F(PictureTest, texturesThatAreDrawnSmallUseTheirMipLevels) {
    Image image(64, 64);
    for (int i = 0; i < 64 * 64; ++i) image.pixel(i % 64, i / 64, (i / 64 + i) % 4 < 2 ? red : green);
    addWidget({-4, -4, 8, 8}, white).texture = Texture::make(image);
    draw();
    for (int x = -4; x < 4; ++x) EXPECT_THAT(colourAt(x, 0), looksLike(Colour{0.5f, 0.5f, 0, 1})) << x;
}

TEST_F(PictureTest, materialDecidesWhetherItsTextureRepeats) {
    Image columnImage(1, 8);
    columnImage.pixel(0, 7, white);
    MeshRenderer& effect = addModel(white, 10);
    effect.material(Material::make("Model/Glow"));
    effect.material()->mainTexture(Texture::make(columnImage));
    draw();
    EXPECT_GT(colourAt(0, -17).r, 0.2f)
        << "a repeating texture must also show its upper edge at the lower one";
    effect.material()->repeatsTextures = false;
    draw();
    EXPECT_THAT(colourAt(0, -17), looksLike(black));
}

TEST_F(PictureTest, overlayCameraKeepsProportionsOnTargetsOfAnyShape) {
    // The same overlay camera draws on the screen and on a square texture.
    Camera& squareCamera = SceneObject::make("square").add<Camera>();
    squareCamera.layers = 0;
    RenderTexture& squareTexture = RenderTexture::make(40, 40);
    squareCamera.target = squareTexture;
    squareCamera.stack = {uiCamera};
    addWidget({-10, -10, 20, 20}, green);
    draw();
    const Image pictureOnSquareTexture = squareTexture.read();
    const auto isGreen = [](const Colour& colour) { return colour.g > 0.9f && colour.r < 0.1f; };
    EXPECT_TRUE(isGreen(colourAt(-9, 0)) && isGreen(colourAt(9, 0)) && !isGreen(colourAt(11, 0)));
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
    const auto countGreenModels = [this] {
        return (colourAt(-14, 0).g > 0.5f) + (colourAt(0, 0).g > 0.5f) + (colourAt(14, 0).g > 0.5f);
    };
    for (int frame = 1; frame <= 3; ++frame) {
        draw();
        EXPECT_EQ(countGreenModels(), frame);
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
    Material& newMaterial = Material::make("Model/Unlit");
    newMaterial.mainTexture(Texture::fromBytes(blueImage.encodePng()));
    newModel.object().shown(true);
    for (MeshRenderer* model : {&newModel, &hero}) model->sharedMaterials({newMaterial});
    draw();
    EXPECT_THAT(colourAt(-5, 0), looksLike(blue));
}

TEST_F(PictureTest, texturesFromFilesArePreparedInTheBackground) {
    // Columns of two alternating colours, which mix when the texture is drawn small. The upper half is half
    // transparent.
    Image image(512, 510);
    for (int i = 0; i < 512 * 510; ++i)
        image.pixel(i % 512, i / 512, {static_cast<float>(i % 2), 0.5f, 0, i / 512 < 255 ? 1 : 0.5f});
    Texture& stripes = Texture::fromBytes(image.encodePng());
    MeshRenderer& opaqueModel = addModel(white, 20);
    opaqueModel.transform().position({-8, 0, 20});
    MeshRenderer& transparentModel = addModel(white, 20);
    transparentModel.transform().position({8, 0, 20});
    transparentModel.material(Material::make("Model/Transparent"));
    for (MeshRenderer* model : {&opaqueModel, &transparentModel}) model->material()->mainTexture(stripes);
    draw();
    EXPECT_THAT(colourAt(-10, 2), looksLike(black));
    while (!opaqueModel.material()->prepare() || !transparentModel.material()->prepare()) draw();
    draw();
    const Colour colour{0.5f, 0.5f, 0, 1}, blendedColour{0.25f, 0.25f, 0, 1};
    EXPECT_THAT(colourAt(-14, 4), looksLike(colour));
    EXPECT_THAT(colourAt(-14, -4), looksLike(colour));
    EXPECT_THAT(colourAt(14, 4), looksLike(blendedColour));
    EXPECT_THAT(colourAt(14, -4), looksLike(colour));
    EXPECT_THAT(stripes.image().pixel(1, 0), looksLike(Colour{1, 0.5f, 0, 1}))
        << "the texture's image must stay readable after it was uploaded";
}

TEST_F(PictureTest, drawingContinuesAfterTheGraphicsContextWasLost) {
    Image image(300, 300);
    for (int i = 0; i < 300 * 300; ++i) image.pixel(i % 300, i / 300, green);
    addWidget({-5, -5, 10, 10}, white).texture = Texture::fromBytes(image.encodePng());
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(green));
    SDL_GL_MakeCurrent(window.handle(), nullptr);  // simulates a lost graphics context
    transparentMaterial.mainTexture(Texture::make(image));
    EXPECT_TRUE(transparentMaterial.prepare())
        << "prepare() must not make a loading scene wait for a lost graphics context";
    EXPECT_TRUE(Graphics::latestFrame().isEmpty());
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(green));
}

TEST_F(PictureTest, existingTexturesAreDrawnAfterGraphicsIsRecreated) {
    Image image(1, 1);
    image.pixel(0, 0, green);
    addWidget({-5, -5, 10, 10}, white).texture = Texture::make(image);
    draw();
    graphics.reset();
    draw();
    EXPECT_TRUE(picture.isEmpty());
    graphics.emplace(window);
    draw();
    EXPECT_THAT(colourAt(0, 0), looksLike(green));
}

TEST(GraphicsTest, missingGraphicsDriverIsLoggedOnceAndFramesStillRun) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    std::string lines;
    const int listenerKey = log::startListening([&](const LogLine& line) { lines += line.text + '\n'; });
    {
        Window window({.title = "", .width = 60, .height = 40, .isHeadless = true});
        const Graphics graphics(window);
        Camera& camera = SceneObject::make("eye").add<Camera>();
        makePrimitiveObject(PrimitiveShape::quad, "model").transform().position({0, 0, 5});
        RenderTexture& texture = RenderTexture::make(4, 4);
        camera.target = texture;
        for (int i = 0; i < 3; ++i) Frame::getInstance().run();
        EXPECT_TRUE(Graphics::latestFrame().isEmpty());
        EXPECT_TRUE(texture.read().isEmpty());
        texture.fill(Texture::make(2, 2));
        texture.release();
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }
    log::stopListening(listenerKey);
    unsetenv("SDL_VIDEODRIVER");
    EXPECT_THAT(lines, HasSubstr("there will be no picture"));
    EXPECT_EQ(std::ranges::count(lines, '\n'), 1) << lines;
}

}  // namespace
}  // namespace engine
