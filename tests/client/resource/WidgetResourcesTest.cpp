#include "client/resource/holders/AtlasLoadParam.h"
#include "client/resource/holders/FontLoadParam.h"
#include "client/resource/holders/TextureLoadParam.h"
#include "engine/render/DrawCall.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Sprite.h"
#include "tests/client/resource/LoaderTest.h"

#include <filesystem>

namespace client {
namespace {

/// Draws widgets that use pictures, or atlases and fonts of the sample game.
class WidgetResourcesTest : public LoaderTest {
protected:
    template <class Holder>
    std::shared_ptr<Holder> load(std::int32_t type, const std::string& url) {
        return std::dynamic_pointer_cast<Holder>(LoaderTest::load(type, url, {.isReal = true}));
    }
    template <class T>
    T& add(const char* name) {
        return engine::SceneObject::make(name, window).add<T>();
    }
    template <class T>
    bool isDrawn(T& widget) const {
        widget.drawAtOnce();
        return widget.drawCall() && !widget.drawCall()->mesh.isEmpty();
    }

    const std::string content = "file://" + std::filesystem::absolute(SAMPLE_CONTENT "/uiatlas/").string();
    engine::SceneObject& window = engine::SceneObject::make("window");
    engine::Panel& panel = window.add<engine::Panel>();
};

TEST_F(WidgetResourcesTest, spritesAreDrawnUntilTheirAtlasIsFreed) {
    const auto atlas = load<AtlasLoadParam>(LoadFileType::ATLAS, content + "loginAtlas.ab");
    ASSERT_TRUE(atlas->uiatlas());
    EXPECT_EQ(atlas->uiatlas()->name(), "loginAtlas");
    auto& button = add<engine::Sprite>("button");
    button.atlas(atlas->uiatlas());
    button.spriteName("ui_notice_dlzh");
    button.takeOwnSize();
    EXPECT_EQ(button.width(), 259);
    EXPECT_TRUE(isDrawn(button));

    loader.returnResource(atlas, "test", true);
    EXPECT_FALSE(button.atlas());
    EXPECT_FALSE(isDrawn(button));
}

TEST_F(WidgetResourcesTest, theBuiltInFontReplacesAFontThatWasFreed) {
    auto& label = add<engine::Label>("label");
    label.text("你好");
    for (const char* name : {"heiti_font", "gemunulibre_font", "zhongheijian_font", "aldrich_font"}) {
        const auto font = load<FontLoadParam>(LoadFileType::FONT, content + name + ".ab");
        ASSERT_TRUE(font->font()) << name;
        EXPECT_EQ(font->font()->name(), name);
        label.font(font->font());
        EXPECT_GT(label.printedSize().x, 30) << name;
        loader.returnResource(font, "test", true);
        EXPECT_FALSE(label.font());
        EXPECT_TRUE(isDrawn(label)) << name;
    }
}

TEST_F(WidgetResourcesTest, aPictureIsDrawnUntilItsFileIsFreed) {
    const std::string file = this->file("picture.png", engine::Image(20, 10).encodePng());
    const auto scene = load<TextureLoadSceneParam>(LoadFileType::IMG_SCENE, file);
    EXPECT_TRUE(scene->texture2d()->hasMipmaps);
    loader.returnResource(scene, "test", true);

    const auto image = load<TextureLoadParam>(LoadFileType::IMG, file);
    EXPECT_FALSE(image->texture2d()->hasMipmaps);
    auto& picture = add<engine::Picture>("picture");
    picture.texture(image->texture2d());
    picture.takeOwnSize();
    EXPECT_EQ(picture.width(), 20);
    EXPECT_TRUE(isDrawn(picture));
    loader.returnResource(image, "test", true);
    EXPECT_FALSE(isDrawn(picture));
}

}  // namespace
}  // namespace client
