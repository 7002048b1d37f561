#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/ImageManager.h"
#include "client/ui/controls/UICreate.h"
#include "engine/render/Material.h"
#include "tests/client/resource/LoaderTest.h"

#include <httplib.h>

namespace client {
namespace {

using engine::SceneObject;
using testing::ElementsAre;

class ImageTest : public LoaderTest {
protected:
    ImageTest() {
        SceneObject::make("pool");
        store("/wide.png", engine::Image(1024, 512).encodePng());
        store("/small.png", engine::Image(20, 10).encodePng());
        store("/broken.png", "no picture");
    }
    void waitForTexture(const engine::Picture& picture) {
        waitUntil([&] { return picture.texture() != nullptr; });
    }

    SceneObject& window = SceneObject::make("window");
    const std::shared_ptr<Image> image = UICreate::createImage(window, "", 0, 0, 0, 0);
    const engine::Picture& shown = dynamic_cast<const engine::Picture&>(*image->widget);
};

TEST_F(ImageTest, aPictureTakesItsOwnSizeOrCoversTheScreen) {
    image->setUrl("/small.png");
    waitForTexture(shown);
    EXPECT_EQ(image->width(), 20);
    EXPECT_EQ(image->height(), 10);
    image->resetBgSize(true);
    image->setUrl("/wide.png");
    EXPECT_FALSE(shown.texture());
    waitForTexture(shown);
    EXPECT_EQ(image->width(), 1441);
    EXPECT_EQ(image->height(), 721);
}

TEST_F(ImageTest, aPictureThatArrivesTooLateIsntShown) {
    image->setUrl("/wide.png");
    image->setUrl("/small.png");
    waitForTexture(shown);
    EXPECT_EQ(image->width(), 20);
    image->setUrl("/wide.png");
    loader.LoadImg("/wide.png", successCallback("somebody else"));
    image->dispose();
    waitUntil([this] { return !heard.empty(); });
}

TEST_F(ImageTest, theDefaultPictureReplacesADamagedOne) {
    image->setDefUrl("/small.png", false);
    image->setUrl("/broken.png");
    image->setRoundSize(1, 0.5f, 0.5f, 0.5f);
    waitForTexture(shown);
    EXPECT_EQ(image->url(), "/small.png");
    EXPECT_TRUE(shown.ownMaterial()) << "a round portrait stays round";
}

TEST_F(ImageTest, damagedAndHugePicturesOfOtherPlayersAreRefused) {
    std::string claims = engine::Image(2, 3).encodePng();
    // The file now claims to have 7936 x 7936 pixels.
    claims.replace(16, 8, std::string("\0\0\x1f\0\0\0\x1f\0", 8));
    httplib::Server server;
    server.Get("/page",
               [](const auto&, httplib::Response& answer) { answer.set_content("<html>", "text/html"); });
    server.Get("/bomb",
               [&](const auto&, httplib::Response& answer) { answer.set_content(claims, "image/png"); });
    const std::string host = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1"));
    std::thread thread([&] { server.listen_after_bind(); });
    image->setDefUrl("/small.png", false);
    for (const char* path : {"/page", "/page", "/bomb"}) {
        image->setUrl(host + path, 98, true);
        waitForTexture(shown);
        EXPECT_EQ(image->url(), "/small.png");
        image->clearRes();
    }
    EXPECT_THAT(logged, testing::HasSubstr("7936 x 7936 is too large"));
    EXPECT_THAT(logged, testing::Not(testing::HasSubstr("exception")));
    server.stop();
    thread.join();
}

TEST_F(ImageTest, aRoundPictureDestroysItsPreviousMaterial) {
    image->SetDimensions(100, 200);
    image->setUrl("/small.png");
    image->setRoundSize(1, 0.5f, 0.5f, 0.3f);
    waitForTexture(shown);
    const engine::Handle<engine::Material> first = shown.ownMaterial();
    ASSERT_TRUE(first);
    image->setUrl("/small.png");
    EXPECT_FALSE(first);
    const engine::Handle<engine::Material> second = shown.ownMaterial();
    EXPECT_TRUE(second);
    image->clearRes();
    EXPECT_FALSE(second);
    EXPECT_FALSE(shown.ownMaterial());
}

TEST_F(ImageTest, aPictureIsCheckedBeforeItIsSent) {
    const ImageManager& checks = ImageManager::getInstance();
    const auto png = [](int width, int height) { return engine::Image(width, height).encodePng(); };
    const std::string good = png(2000, 9);
    const struct {
        std::string bytes;
        std::int32_t code, checkImgResult;
    } cases[]{{good, 0, 0},         {png(10, 8), 3, 1},   {png(2001, 9), 1, 1},
              {png(9, 3001), 1, 1}, {"no picture", 4, 4}, {good.substr(0, good.size() / 2), 4, 4}};
    for (const auto& [bytes, code, checkImgResult] : cases) {
        EXPECT_EQ(checks.checkPic({bytes}), code);
        engine::files::write(folder / "sent", bytes);
        EXPECT_EQ(checks.checkImg(folder / "sent"), checkImgResult);
    }
    EXPECT_EQ(checks.checkImg(folder / "none"), 4);
    engine::files::write(folder / "sent", std::string(5 * 1024 * 1024 + 1, 'x'));
    EXPECT_EQ(checks.checkImg(folder / "sent"), 2);
}

TEST_F(ImageTest, theResultOfAPictureCheckIsReportedByEvent) {
    MsgUtil::addEventListener("CHECKIMG_UPLOAD",
                              [this](const engine::Value& answer) { heard.push_back(*answer.asText()); });
    const std::string address = file("flat.png", engine::Image(10, 8).encodePng());
    ImageManager::getInstance().checkImgNew("");
    ImageManager::getInstance().checkImgNew(address);
    waitUntil([this] { return heard.size() == 2; });
    const std::string text = file("text.png", "no picture");
    ImageManager::getInstance().checkImgNew(text);
    waitUntil([this] { return heard.size() == 3; });
    const std::string missing = folder / "missing.png";
    for (int i = 0; i < 2; ++i) ImageManager::getInstance().checkImgNew(missing);
    waitUntil([this] { return heard.size() > 3; });
    EXPECT_EQ(heard.size(), 5u) << "neither question waits for the next try";
    MsgUtil::callFunc(EventsDefine::CONNECT_SUCCESS);  // the loader tries failed files again
    loader.LoadImg("/small.png", successCallback("later"));
    waitUntil([this] { return heard.size() == 6; });
    EXPECT_THAT(heard,
                ElementsAre("|4", address + "|3", text + "|4", missing + "|4", missing + "|4", "later"));
}

TEST_F(ImageTest, aPictureIsCroppedAtTheScaleThatThePlayerSaw) {
    engine::Image whole(4000, 40);  // as wide as a phone's photo
    whole.pixel(2000, 10, {1, 0, 0, 1});
    file("whole.png", whole.encodePng());
    const auto& manager = ImageManager::getInstance();
    const auto part =
        engine::Image::decode(manager.cutImage(folder / "whole.png", 2000, 20, 998, 4, 5, 6).data);
    EXPECT_EQ(part.width(), 5);
    EXPECT_EQ(part.height(), 6);
    EXPECT_EQ(part.pixel(2, 1), engine::Colour(1, 0, 0, 1));
    EXPECT_EQ(part.pixel(1, 1).a, 0);
    EXPECT_THROW(manager.cutImage(folder / "whole.png", 0, 20, 0, 0, 5, 5), engine::ArgumentError);
}

TEST_F(ImageTest, aPhotoThatIsTooLargeForTheMemoryIsReported) {
    MsgUtil::addEventListener("CHECKIMG_UPLOAD",
                              [this](const engine::Value& answer) { heard.push_back(*answer.asText()); });
    constexpr char beginning[] =  // the header of a PNG file with 16320 x 12240 pixels
        "\211PNG\r\n\032\n\0\0\0\015IHDR\0\0\077\300\0\0\057\320\010\002\0\0\0\134\017\017d";
    file("photo.png", {beginning, sizeof(beginning) - 1});
    const std::string photo = folder / "photo.png";
    EXPECT_THROW(ImageManager::getInstance().cutImage(photo, 500, 375, 0, 0, 50, 50), engine::Error);
    EXPECT_THAT(heard, ElementsAre(photo + "|1"));
}

}  // namespace
}  // namespace client
