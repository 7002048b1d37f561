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
        picture = Graphics::picture();
        ASSERT_FALSE(picture.isEmpty());
    }
    /// The colour of a pixel, counted from the middle of the picture.
    Colour at(int x, int y) const { return picture.pixel(400 + x, 300 + y); }

    Window window{{.title = "", .width = 800, .height = 600, .isHeadless = true}};
    Graphics graphics{window};
    Image picture;
};

constexpr float near = 0.03f;  // tolerance for colours, because graphics drivers round differently

TEST_F(UiRenderingTest, slicedSpritesHaveSharpEdgesAndNoSeams) {
    // An opaque square in the middle of the atlas. The pixels around it are white, but transparent.
    Image atlasImage(32, 32);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x) {
            const bool isInside = x >= 8 && x < 24 && y >= 8 && y < 24;
            atlasImage.pixel(x, y, isInside ? Colour{0.2f, 0.4f, 0.6f, 1} : Colour{1, 1, 1, 0});
        }
    Atlas& atlas = make("atlas", panel.object()).add<Atlas>();
    atlas.texture = Texture::make(std::move(atlasImage));
    atlas.sprites = {{.name = "box", .x = 8, .y = 8, .width = 16, .height = 16, .border = {5, 5, 5, 5}}};
    Sprite& sprite = make("sprite", panel.object()).add<Sprite>();
    sprite.atlas(atlas);
    sprite.spriteName("box");
    sprite.drawType(PictureWidget::DrawType::sliced);
    sprite.size(101, 61);  // odd numbers: without rounding, the edges would lie in the middle of pixels
    draw();
    int lit = 0;
    for (int y = -40; y < 40; ++y)
        for (int x = -60; x < 60; ++x) {
            const Colour colour = at(x, y);
            if (colour.b < near) continue;
            ++lit;
            ASSERT_NEAR(colour.r, 0.2f, near) << x << ", " << y;
            ASSERT_NEAR(colour.g, 0.4f, near) << x << ", " << y;
            ASSERT_NEAR(colour.b, 0.6f, near) << x << ", " << y;
        }
    EXPECT_EQ(lit, 101 * 61);
}

TEST_F(UiRenderingTest, anAtlasGetsMipLevelsWhenASpriteIsDrawnSmall) {
    Image stripes(64, 64);
    for (int i = 0; i < 64 * 64; ++i)
        stripes.pixel(i % 64, i / 64, (i + 2) % 8 < 4 ? Colour{1, 0, 0, 1} : Colour{0, 1, 0, 1});
    Atlas& atlas = make("atlas", panel.object()).add<Atlas>();
    atlas.texture = Texture::make(std::move(stripes));
    atlas.sprites = {{.name = "stripes", .width = 64, .height = 64, .border = {}}};
    Sprite& sprite = make("sprite", panel.object()).add<Sprite>();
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
    for (int x = -3; x < 3; ++x) EXPECT_NEAR(at(x, 0).r, 0.5f, near) << x;

    atlas.texture->hasMipmaps = false;
    sprite.size(256, 256);
    sprite.drawType(PictureWidget::DrawType::tiled);
    sprite.transform().localScale(Vector3(1.0f / 8));
    draw();
    for (int x = -15; x < 15; ++x) EXPECT_NEAR(at(x, 0).r, 0.5f, near) << x;
}

TEST_F(UiRenderingTest, panelsFadeOutTowardsTheirEdges) {
    Picture& surface = makePicture(panel.object(), Texture::make(Image(1, 1, {255, 255, 255, 255})));
    surface.size(200, 100);
    panel.clipping = Panel::Clipping::soft;
    panel.clipRegion = {0, 0, 100, 60};
    panel.clipSoftness = {20, 0};
    draw();
    EXPECT_NEAR(at(0, 0).r, 1, near);
    EXPECT_NEAR(at(0, 28).r, 1, near);
    EXPECT_EQ(at(0, 32).r, 0) << "a hard edge above";
    EXPECT_EQ(at(52, 0).r, 0);
    for (int x = 30; x < 49; ++x) EXPECT_GT(at(x, 0).r, at(x + 1, 0).r) << x;
    EXPECT_NEAR(at(40, 0).r, 0.5f, 0.1f);
}

TEST_F(UiRenderingTest, radialFillsAndMeshesHaveSmoothEdges) {
    const auto countPartlyLitPixels = [&] {
        draw();
        int count = 0;
        for (int y = -60; y < 60; ++y)
            for (int x = -60; x < 60; ++x) count += at(x, y).r > near && at(x, y).r < 1 - near;
        return count;
    };
    Picture& surface = makePicture(panel.object(), Texture::make(Image(1, 1, {255, 255, 255, 255})));
    surface.drawType(PictureWidget::DrawType::filled);
    surface.fillDirection(PictureWidget::FillDirection::round360);
    for (const bool isInverted : {false, true}) {
        surface.isFillInverted(isInverted);
        surface.fillAmount(0.2f);
        const int count = countPartlyLitPixels();
        EXPECT_GT(count, 40) << "one for each pixel of the edge";
        EXPECT_LT(count, 120);
        surface.fillAmount(1);
        EXPECT_EQ(countPartlyLitPixels(), 0);
    }
    surface.destroy();

    SceneObject& star = make("kite", panel.object());
    Mesh::Shape& shape = star.add<MeshHolder>().mesh().change();
    shape.vertices = {
        {{0, -50, 0}, {}, {}}, {{-30, 0, 0}, {}, {}}, {{0, 50, 0}, {}, {}}, {{30, 0, 0}, {}, {}}};
    shape.triangles = {0, 1, 2, 0, 2, 3};
    star.add<MeshRenderer>().material(Material::make("UI/Free mesh"));
    EXPECT_EQ(countPartlyLitPixels(), 0);
    antialiasEdges(star.get<MeshHolder>()->mesh().change(), 1);
    EXPECT_GT(countPartlyLitPixels(), 150);
}

TEST_F(UiRenderingTest, lettersAreSharpAndHaveTheLabelsColour) {
    Label& label = makeLabel(panel.object(), "一");  // a character that is a single horizontal stroke
    label.fontSize(48);
    label.colour({1, 0.5f, 0, 1});
    for (const Vector2& place : {Vector2(0, 0), Vector2(0.4f, 0.3f)}) {
        label.transform().localPosition(Vector3(place, 0));
        draw();
        int full = 0, partly = 0;
        for (int y = -30; y < 30; ++y) {
            const Colour colour = at(0, y);
            if (colour.r > 1 - near) {
                ++full;
                EXPECT_NEAR(colour.g, 0.5f, near);
            } else if (colour.r > near) {
                ++partly;
            }
        }
        EXPECT_GE(full, 2);
        EXPECT_LE(partly, 1) << "its edges lie on pixels";
    }
}

TEST_F(UiRenderingTest, nameTagsInTheWorldAreHiddenBehindWalls) {
    camera.object().shown(false);
    Camera& worldCamera = SceneObject::make("eye").add<Camera>();
    worldCamera.clear = Camera::Clear::colour;
    worldCamera.background = {0, 0, 0, 1};
    SceneObject& things = SceneObject::make("things");
    things.add<Panel>().place(3500);
    const auto addNameTag = [&](float x, float distance, float scale) -> Label& {
        SceneObject& tag = SceneObject::make("tag", things);
        tag.transform().position({x, 0, distance});
        tag.transform().localScale(Vector3(scale));
        Label& label = tag.add<Label>();
        label.fontSize(20);
        label.text("Ember");
        return label;
    };
    // Both tags look equally large on the screen, so they use the same letters in the GlyphAtlas.
    const Label& near = addNameTag(-2, 10, 0.01f);
    const Label& far = addNameTag(4, 20, 0.02f);
    const auto glyphUvOf = [](const Label& label, std::size_t first) {
        return label.drawCall()->mesh.shape().vertices.at(first).uv;
    };
    draw();
    ASSERT_EQ(near.drawCall(), far.drawCall());
    const std::size_t half = near.drawCall()->mesh.shape().vertices.size() / 2;
    EXPECT_EQ(glyphUvOf(near, 0), glyphUvOf(far, half));
    const auto highestBrightnessBetween = [&](int from, int to) {
        float most = 0;
        for (int x = from; x < to; ++x)
            for (int y = -20; y < 20; ++y) most = std::max(most, at(x, y).g);
        return most;
    };
    EXPECT_GT(highestBrightnessBetween(-170, -40), 0.8f);
    EXPECT_GT(highestBrightnessBetween(40, 170), 0.8f);

    SceneObject& wall = makePrimitiveObject(PrimitiveShape::quad, "wall");
    wall.transform().position({0, 0, 15});
    wall.transform().localScale({30, 10, 1});
    wall.get<MeshRenderer>()->material()->colour({1, 0, 0, 1});
    draw();
    EXPECT_GT(highestBrightnessBetween(-170, -40), 0.8f);
    EXPECT_EQ(highestBrightnessBetween(40, 170), 0) << "it stands behind the wall";
}

TEST_F(UiRenderingTest, nameTagsUseGlyphsNoLargerThanTheirSizeOnTheScreen) {
    camera.object().shown(false);
    Camera& worldCamera = SceneObject::make("eye").add<Camera>();
    SceneObject& things = SceneObject::make("things");
    things.transform().localScale(Vector3(0.014f));
    things.transform().position({0, 0, -10});
    things.add<Panel>().place(3500);
    const auto glyphHeightOf = [&](const char* text) {
        Label& label = SceneObject::make("tag", things).add<Label>();
        label.fontSize(26);
        label.text(text);
        draw();
        const auto& letter = label.drawCall()->mesh.shape().vertices;
        return std::abs(letter.at(2).uv.y - letter.at(0).uv.y) *
               GlyphAtlas::getInstance().texture()->height();
    };
    Atlas& atlas = make("atlas", panel.object()).add<Atlas>();
    atlas.texture = Texture::make(64, 64);
    atlas.sprites = {{.name = "icon", .width = 64, .height = 64, .border = {}}};
    Sprite& icon = SceneObject::make("icon", things).add<Sprite>();
    icon.atlas(atlas);
    icon.spriteName("icon");
    EXPECT_LT(glyphHeightOf("behind the eye"), 26);
    worldCamera.layers = 0;
    EXPECT_LT(glyphHeightOf("hidden with all its layer"), 26);
    EXPECT_FALSE(atlas.texture->hasMipmaps) << "nobody has seen it small";

    worldCamera.layers = -1;
    worldCamera.isOrthographic = true;
    worldCamera.orthographicSize = 10;
    things.transform().position({0, 0, 10});
    EXPECT_LT(glyphHeightOf("on a flat picture"), 26);

    const float before = glyphHeightOf("beside a map");
    Camera& map = SceneObject::make("map").add<Camera>();
    map.isOrthographic = true;
    map.orthographicSize = 100;
    map.target = RenderTexture::make(1024, 1024);
    EXPECT_EQ(glyphHeightOf("beside a map"), before);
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
    EXPECT_NEAR(picture.pixel(20, 600 - 32).r, 1, near);
    EXPECT_NEAR(picture.pixel(20, 600 - 90).b, 1, near);
}

}  // namespace
}  // namespace engine
