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
    T& addWidget(const char* name) {
        return engine::SceneObject::make(name, window).add<T>();
    }
    template <class T>
    bool isDrawn(T& widget) const {
        widget.drawAtOnce();
        return widget.drawCall() && !widget.drawCall()->mesh.isEmpty();
    }

    const std::string atlasFolder =
        "file://" + std::filesystem::absolute(SAMPLE_CONTENT "/uiatlas/").string();
    engine::SceneObject& window = engine::SceneObject::make("window");
    engine::Panel& panel = window.add<engine::Panel>();
};

TEST_F(WidgetResourcesTest, spritesAreDrawnUntilTheirAtlasIsFreed) {
    const auto atlasFile = load<AtlasLoadParam>(LoadFileType::ATLAS, atlasFolder + "loginAtlas.ab");
    ASSERT_TRUE(atlasFile->uiatlas());
    EXPECT_EQ(atlasFile->uiatlas()->name(), "loginAtlas");
    auto& button = addWidget<engine::Sprite>("button");
    button.atlas(atlasFile->uiatlas());
    button.spriteName("ui_notice_dlzh");
    button.takeOwnSize();
    EXPECT_EQ(button.width(), 259);
    EXPECT_TRUE(isDrawn(button));

    loader.returnResource(atlasFile, "test", true);
    EXPECT_FALSE(button.atlas());
    EXPECT_FALSE(isDrawn(button));
}

TEST_F(WidgetResourcesTest, theBuiltInFontReplacesAFontThatWasFreed) {
    auto& label = addWidget<engine::Label>("label");
    label.text("你好");
    for (const char* name : {"heiti_font", "gemunulibre_font", "zhongheijian_font", "aldrich_font"}) {
        const auto fontFile = load<FontLoadParam>(LoadFileType::FONT, atlasFolder + name + ".ab");
        ASSERT_TRUE(fontFile->font()) << name;
        EXPECT_EQ(fontFile->font()->name(), name);
        label.font(fontFile->font());
        EXPECT_GT(label.printedSize().x, 30) << name;
        loader.returnResource(fontFile, "test", true);
        EXPECT_FALSE(label.font());
        EXPECT_TRUE(isDrawn(label)) << name;
    }
}

TEST_F(WidgetResourcesTest, aPictureIsDrawnUntilItsFileIsFreed) {
    const std::string pictureAddress = this->writeFile("picture.png", engine::Image(20, 10).encodePng());
    const auto sceneTextureFile = load<TextureLoadSceneParam>(LoadFileType::IMG_SCENE, pictureAddress);
    EXPECT_TRUE(sceneTextureFile->texture2d()->hasMipmaps);
    loader.returnResource(sceneTextureFile, "test", true);

    const auto textureFile = load<TextureLoadParam>(LoadFileType::IMG, pictureAddress);
    EXPECT_FALSE(textureFile->texture2d()->hasMipmaps);
    auto& picture = addWidget<engine::Picture>("picture");
    picture.texture(textureFile->texture2d());
    picture.takeOwnSize();
    EXPECT_EQ(picture.width(), 20);
    EXPECT_TRUE(isDrawn(picture));
    loader.returnResource(textureFile, "test", true);
    EXPECT_FALSE(isDrawn(picture));
}

}  // namespace
}  // namespace client
