#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/PrimitiveShapes.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/DeveloperWindow.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/text/GlyphAtlas.h"
#include "tests/engine/ui/UiTest.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

/// Tests the picture that the player sees. Other tests of widgets only check draw calls.
class UiRenderingTest : public UiTest {
protected:
    UiRenderingTest() {
        camera.clear = Camera::Clear::colour;
        camera.background = {0, 0, 0, 1};
    }

    void draw() {
        runFrame();
        runFrame();
        screenshot = Graphics::latestFrame();
        ASSERT_FALSE(screenshot.isEmpty());
    }
    /// The colour of a pixel, counted from the middle of the picture.
    Colour colourAt(int x, int y) const { return screenshot.pixel(400 + x, 300 + y); }

    Window window{{.title = "", .width = 800, .height = 600, .isHeadless = true}};
    Graphics graphics{window};
    Image screenshot;
};

constexpr float colourTolerance = 0.03f;  // because graphics drivers round differently

TEST_F(UiRenderingTest, slicedSpritesHaveSharpEdgesAndNoSeams) {
    // An opaque square in the middle of the atlas. The pixels around it are white, but transparent.
    Image atlasImage(32, 32);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x) {
            const bool isInside = x >= 8 && x < 24 && y >= 8 && y < 24;
            atlasImage.pixel(x, y, isInside ? Colour{0.2f, 0.4f, 0.6f, 1} : Colour{1, 1, 1, 0});
        }
    Atlas& atlas = makeObject("atlas", panel.object()).add<Atlas>();
    atlas.texture = Texture::make(std::move(atlasImage));
    atlas.sprites = {{.name = "box", .x = 8, .y = 8, .width = 16, .height = 16, .border = {5, 5, 5, 5}}};
    Sprite& sprite = makeObject("sprite", panel.object()).add<Sprite>();
    sprite.atlas(atlas);
    sprite.spriteName("box");
    sprite.drawType(PictureWidget::DrawType::sliced);
    sprite.size(101, 61);  // odd numbers: without rounding, the edges would lie in the middle of pixels
    draw();
    int litPixelCount = 0;
    for (int y = -40; y < 40; ++y)
        for (int x = -60; x < 60; ++x) {
            const Colour colour = colourAt(x, y);
            if (colour.b < colourTolerance) continue;
            ++litPixelCount;
            ASSERT_NEAR(colour.r, 0.2f, colourTolerance) << x << ", " << y;
            ASSERT_NEAR(colour.g, 0.4f, colourTolerance) << x << ", " << y;
            ASSERT_NEAR(colour.b, 0.6f, colourTolerance) << x << ", " << y;
        }
    EXPECT_EQ(litPixelCount, 101 * 61);
}

TEST_F(UiRenderingTest, anAtlasGetsMipLevelsWhenASpriteIsDrawnSmall) {
    Image stripes(64, 64);
    for (int i = 0; i < 64 * 64; ++i)
        stripes.pixel(i % 64, i / 64, (i + 2) % 8 < 4 ? Colour{1, 0, 0, 1} : Colour{0, 1, 0, 1});
    Atlas& atlas = makeObject("atlas", panel.object()).add<Atlas>();
    atlas.texture = Texture::make(std::move(stripes));
    atlas.sprites = {{.name = "stripes", .width = 64, .height = 64, .border = {}}};
    Sprite& sprite = makeObject("sprite", panel.object()).add<Sprite>();
    sprite.atlas(atlas);
    sprite.spriteName("stripes");
    sprite.size(32, 32);
    draw();
    // A sprite that pops up is small only for a moment, so it needs no mip levels.
    for (const float scale : {0.0f, 0.3f, 0.6f, 1.0f}) {
        sprite.transform().localScale(Vector3(scale));
        runFrame();
    }
    draw();
    EXPECT_FALSE(atlas.texture->hasMipmaps);
    sprite.size(8, 8);
    draw();
    for (int x = -3; x < 3; ++x) EXPECT_NEAR(colourAt(x, 0).r, 0.5f, colourTolerance) << x;

    atlas.texture->hasMipmaps = false;
    sprite.size(256, 256);
    sprite.drawType(PictureWidget::DrawType::tiled);
    sprite.transform().localScale(Vector3(1.0f / 8));
    draw();
    for (int x = -15; x < 15; ++x) EXPECT_NEAR(colourAt(x, 0).r, 0.5f, colourTolerance) << x;
}

TEST_F(UiRenderingTest, panelsFadeOutTowardsTheirEdges) {
    Picture& surface = makePicture(panel.object(), Texture::make(Image(1, 1, {255, 255, 255, 255})));
    surface.size(200, 100);
    panel.clipping = Panel::Clipping::soft;
    panel.clipRegion = {0, 0, 100, 60};
    panel.clipSoftness = {20, 0};
    draw();
    EXPECT_NEAR(colourAt(0, 0).r, 1, colourTolerance);
    EXPECT_NEAR(colourAt(0, 28).r, 1, colourTolerance);
    EXPECT_EQ(colourAt(0, 32).r, 0) << "the upper edge should be hard";
    EXPECT_EQ(colourAt(52, 0).r, 0);
    for (int x = 30; x < 49; ++x) EXPECT_GT(colourAt(x, 0).r, colourAt(x + 1, 0).r) << x;
    EXPECT_NEAR(colourAt(40, 0).r, 0.5f, 0.1f);
}

TEST_F(UiRenderingTest, radialFillsAndMeshesHaveSmoothEdges) {
    const auto countPartlyLitPixels = [&] {
        draw();
        int count = 0;
        for (int y = -60; y < 60; ++y)
            for (int x = -60; x < 60; ++x)
                count += colourAt(x, y).r > colourTolerance && colourAt(x, y).r < 1 - colourTolerance;
        return count;
    };
    Picture& surface = makePicture(panel.object(), Texture::make(Image(1, 1, {255, 255, 255, 255})));
    surface.drawType(PictureWidget::DrawType::filled);
    surface.fillDirection(PictureWidget::FillDirection::round360);
    for (const bool isInverted : {false, true}) {
        surface.isFillInverted(isInverted);
        surface.fillAmount(0.2f);
        const int count = countPartlyLitPixels();
        EXPECT_GT(count, 40) << "each pixel of the edge should be smoothed";
        EXPECT_LT(count, 120);
        surface.fillAmount(1);
        EXPECT_EQ(countPartlyLitPixels(), 0);
    }
    surface.destroy();

    SceneObject& kite = makeObject("kite", panel.object());
    Mesh::Shape& shape = kite.add<MeshHolder>().mesh().editShape();
    shape.vertices = {
        {{0, -50, 0}, {}, {}}, {{-30, 0, 0}, {}, {}}, {{0, 50, 0}, {}, {}}, {{30, 0, 0}, {}, {}}};
    shape.triangles = {0, 1, 2, 0, 2, 3};
    kite.add<MeshRenderer>().material(Material::make("UI/Free mesh"));
    EXPECT_EQ(countPartlyLitPixels(), 0);
    antialiasEdges(kite.get<MeshHolder>()->mesh().editShape(), 1);
    EXPECT_GT(countPartlyLitPixels(), 150);
}

TEST_F(UiRenderingTest, glyphsAreSharpAndHaveTheLabelsColour) {
    Label& label = makeLabel(panel.object(), "一");  // a character that is a single horizontal stroke
    label.fontSize(48);
    label.colour({1, 0.5f, 0, 1});
    for (const Vector2& position : {Vector2(0, 0), Vector2(0.4f, 0.3f)}) {
        label.transform().localPosition(Vector3(position, 0));
        draw();
        int fullyLitPixels = 0, partlyLitPixels = 0;
        for (int y = -30; y < 30; ++y) {
            const Colour colour = colourAt(0, y);
            if (colour.r > 1 - colourTolerance) {
                ++fullyLitPixels;
                EXPECT_NEAR(colour.g, 0.5f, colourTolerance);
            } else if (colour.r > colourTolerance) {
                ++partlyLitPixels;
            }
        }
        EXPECT_GE(fullyLitPixels, 2);
        EXPECT_LE(partlyLitPixels, 1) << "the edges of the glyph should be aligned with the pixels";
    }
}

TEST_F(UiRenderingTest, nameTagsInTheWorldAreHiddenBehindWalls) {
    camera.object().shown(false);
    Camera& worldCamera = SceneObject::make("eye").add<Camera>();
    worldCamera.clear = Camera::Clear::colour;
    worldCamera.background = {0, 0, 0, 1};
    SceneObject& nameTagParent = SceneObject::make("things");
    nameTagParent.add<Panel>().setDepthAndQueue(3500);
    const auto addNameTag = [&](float x, float distance, float scale) -> Label& {
        SceneObject& tag = SceneObject::make("tag", nameTagParent);
        tag.transform().position({x, 0, distance});
        tag.transform().localScale(Vector3(scale));
        Label& label = tag.add<Label>();
        label.fontSize(20);
        label.text("Ember");
        return label;
    };
    // Both tags look equally large on the screen, so they use the same glyphs in the GlyphAtlas.
    const Label& nearTag = addNameTag(-2, 10, 0.01f);
    const Label& farTag = addNameTag(4, 20, 0.02f);
    const auto glyphUvOf = [](const Label& label, std::size_t firstVertex) {
        return label.drawCall()->mesh.shape().vertices.at(firstVertex).uv;
    };
    draw();
    ASSERT_EQ(nearTag.drawCall(), farTag.drawCall());
    const std::size_t firstVertexOfFarTag = nearTag.drawCall()->mesh.shape().vertices.size() / 2;
    EXPECT_EQ(glyphUvOf(nearTag, 0), glyphUvOf(farTag, firstVertexOfFarTag));
    const auto highestBrightnessBetween = [&](int from, int to) {
        float highestBrightness = 0;
        for (int x = from; x < to; ++x)
            for (int y = -20; y < 20; ++y) highestBrightness = std::max(highestBrightness, colourAt(x, y).g);
        return highestBrightness;
    };
    EXPECT_GT(highestBrightnessBetween(-170, -40), 0.8f);
    EXPECT_GT(highestBrightnessBetween(40, 170), 0.8f);

    SceneObject& wall = makePrimitiveObject(PrimitiveShape::quad, "wall");
    wall.transform().position({0, 0, 15});
    wall.transform().localScale({30, 10, 1});
    wall.get<MeshRenderer>()->material()->colour({1, 0, 0, 1});
    draw();
    EXPECT_GT(highestBrightnessBetween(-170, -40), 0.8f);
    EXPECT_EQ(highestBrightnessBetween(40, 170), 0) << "the wall should hide the distant name tag";
}

TEST_F(UiRenderingTest, nameTagsUseGlyphsNoLargerThanTheirSizeOnTheScreen) {
    camera.object().shown(false);
    Camera& worldCamera = SceneObject::make("eye").add<Camera>();
    SceneObject& nameTagParent = SceneObject::make("things");
    nameTagParent.transform().localScale(Vector3(0.014f));
    nameTagParent.transform().position({0, 0, -10});
    nameTagParent.add<Panel>().setDepthAndQueue(3500);
    const auto glyphHeightOf = [&](const char* text) {
        Label& label = SceneObject::make("tag", nameTagParent).add<Label>();
        label.fontSize(26);
        label.text(text);
        draw();
        const auto& glyphVertices = label.drawCall()->mesh.shape().vertices;
        return std::abs(glyphVertices.at(2).uv.y - glyphVertices.at(0).uv.y) *
               GlyphAtlas::getInstance().texture()->height();
    };
    Atlas& atlas = makeObject("atlas", panel.object()).add<Atlas>();
    atlas.texture = Texture::make(64, 64);
    atlas.sprites = {{.name = "icon", .width = 64, .height = 64, .border = {}}};
    Sprite& icon = SceneObject::make("icon", nameTagParent).add<Sprite>();
    icon.atlas(atlas);
    icon.spriteName("icon");
    EXPECT_LT(glyphHeightOf("behind the eye"), 26);
    worldCamera.layers = 0;
    EXPECT_LT(glyphHeightOf("hidden with all its layer"), 26);
    EXPECT_FALSE(atlas.texture->hasMipmaps)
        << "no camera has drawn the icon small, so its atlas needs no mipmaps";

    worldCamera.layers = -1;
    worldCamera.isOrthographic = true;
    worldCamera.orthographicSize = 10;
    nameTagParent.transform().position({0, 0, 10});
    EXPECT_LT(glyphHeightOf("on a flat picture"), 26);

    const float heightWithoutMap = glyphHeightOf("beside a map");
    Camera& mapCamera = SceneObject::make("map").add<Camera>();
    mapCamera.isOrthographic = true;
    mapCamera.orthographicSize = 100;
    mapCamera.target = RenderTexture::make(1024, 1024);
    EXPECT_EQ(glyphHeightOf("beside a map"), heightWithoutMap);
}

TEST_F(UiRenderingTest, theDeveloperWindowIsDrawnOverEverything) {
    class Painter : public Component {
        void onDeveloperWindow(std::optional<Key> pressed) override {
            DeveloperWindow gui(pressed);
            gui.colour = {1, 0, 0, 1};
            gui.label({10, 20, 300, 60}, "████");
        }
    };
    SceneObject::make("developer").add<Painter>();
    makePicture(panel.object(), Texture::make(Image(1, 1, {0, 0, 255, 255}))).size(800, 600);
    draw();
    EXPECT_NEAR(screenshot.pixel(20, 600 - 32).r, 1, colourTolerance);
    EXPECT_NEAR(screenshot.pixel(20, 600 - 90).b, 1, colourTolerance);
}

}  // namespace
}  // namespace engine
