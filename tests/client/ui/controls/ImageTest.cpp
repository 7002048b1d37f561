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
        storeResource("/wide.png", engine::Image(1024, 512).encodePng());
        storeResource("/small.png", engine::Image(20, 10).encodePng());
        storeResource("/broken.png", "no picture");
    }
    void waitForTexture(const engine::Picture& picture) {
        waitUntil([&] { return picture.texture() != nullptr; });
    }

    SceneObject& window = SceneObject::make("window");
    const std::shared_ptr<Image> image = UICreate::createImage(window, "", 0, 0, 0, 0);
    const engine::Picture& shownPicture = dynamic_cast<const engine::Picture&>(*image->widget);
};

TEST_F(ImageTest, aPictureTakesItsOwnSizeOrCoversTheScreen) {
    image->setUrl("/small.png");
    waitForTexture(shownPicture);
    EXPECT_EQ(image->width(), 20);
    EXPECT_EQ(image->height(), 10);
    image->resetBgSize(true);
    image->setUrl("/wide.png");
    EXPECT_FALSE(shownPicture.texture());
    waitForTexture(shownPicture);
    EXPECT_EQ(image->width(), 1441);
    EXPECT_EQ(image->height(), 721);
}

TEST_F(ImageTest, aPictureThatArrivesTooLateIsntShown) {
    image->setUrl("/wide.png");
    image->setUrl("/small.png");
    waitForTexture(shownPicture);
    EXPECT_EQ(image->width(), 20);
    image->setUrl("/wide.png");
    loader.LoadImg("/wide.png", successCallback("somebody else"));
    image->dispose();
    waitUntil([this] { return !notifications.empty(); });
}

TEST_F(ImageTest, theDefaultPictureReplacesADamagedOne) {
    image->setDefUrl("/small.png", false);
    image->setUrl("/broken.png");
    image->setRoundSize(1, 0.5f, 0.5f, 0.5f);
    waitForTexture(shownPicture);
    EXPECT_EQ(image->url(), "/small.png");
    EXPECT_TRUE(shownPicture.ownMaterial()) << "the default picture isn't round";
}

TEST_F(ImageTest, damagedAndHugePicturesOfOtherPlayersAreRefused) {
    std::string oversizedPng = engine::Image(2, 3).encodePng();
    // The file now claims to have 7936 x 7936 pixels.
    oversizedPng.replace(16, 8, std::string("\0\0\x1f\0\0\0\x1f\0", 8));
    httplib::Server server;
    server.Get("/page",
               [](const auto&, httplib::Response& response) { response.set_content("<html>", "text/html"); });
    server.Get("/bomb", [&](const auto&, httplib::Response& response) {
        response.set_content(oversizedPng, "image/png");
    });
    const std::string serverUrl = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1"));
    std::thread serverThread([&] { server.listen_after_bind(); });
    image->setDefUrl("/small.png", false);
    for (const char* path : {"/page", "/page", "/bomb"}) {
        image->setUrl(serverUrl + path, 98, true);
        waitForTexture(shownPicture);
        EXPECT_EQ(image->url(), "/small.png");
        image->clearRes();
    }
    EXPECT_THAT(loggedText, testing::HasSubstr("7936 x 7936 is too large"));
    EXPECT_THAT(loggedText, testing::Not(testing::HasSubstr("exception")));
    server.stop();
    serverThread.join();
}

TEST_F(ImageTest, aRoundPictureDestroysItsPreviousMaterial) {
    image->SetDimensions(100, 200);
    image->setUrl("/small.png");
    image->setRoundSize(1, 0.5f, 0.5f, 0.3f);
    waitForTexture(shownPicture);
    const engine::Handle<engine::Material> firstMaterial = shownPicture.ownMaterial();
    ASSERT_TRUE(firstMaterial);
    image->setUrl("/small.png");
    EXPECT_FALSE(firstMaterial);
    const engine::Handle<engine::Material> secondMaterial = shownPicture.ownMaterial();
    EXPECT_TRUE(secondMaterial);
    image->clearRes();
    EXPECT_FALSE(secondMaterial);
    EXPECT_FALSE(shownPicture.ownMaterial());
}

TEST_F(ImageTest, aPictureIsCheckedBeforeItIsSent) {
    const ImageManager& manager = ImageManager::getInstance();
    const auto makePng = [](int width, int height) { return engine::Image(width, height).encodePng(); };
    const std::string validPng = makePng(2000, 9);
    const struct {
        std::string bytes;
        std::int32_t checkPicResult, checkImgResult;
    } cases[]{{validPng, 0, 0},         {makePng(10, 8), 3, 1},
              {makePng(2001, 9), 1, 1}, {makePng(9, 3001), 1, 1},
              {"no picture", 4, 4},     {validPng.substr(0, validPng.size() / 2), 4, 4}};
    for (const auto& [bytes, checkPicResult, checkImgResult] : cases) {
        EXPECT_EQ(manager.checkPic({bytes}), checkPicResult);
        engine::files::write(folder / "sent", bytes);
        EXPECT_EQ(manager.checkImg(folder / "sent"), checkImgResult);
    }
    EXPECT_EQ(manager.checkImg(folder / "none"), 4);
    engine::files::write(folder / "sent", std::string(5 * 1024 * 1024 + 1, 'x'));
    EXPECT_EQ(manager.checkImg(folder / "sent"), 2);
}

TEST_F(ImageTest, theResultOfAPictureCheckIsReportedByEvent) {
    MsgUtil::addEventListener("CHECKIMG_UPLOAD", [this](const engine::Value& answer) {
        notifications.push_back(*answer.asText());
    });
    const std::string address = writeFile("flat.png", engine::Image(10, 8).encodePng());
    ImageManager::getInstance().checkImgNew("");
    ImageManager::getInstance().checkImgNew(address);
    waitUntil([this] { return notifications.size() == 2; });
    const std::string textFileAddress = writeFile("text.png", "no picture");
    ImageManager::getInstance().checkImgNew(textFileAddress);
    waitUntil([this] { return notifications.size() == 3; });
    const std::string missingPath = folder / "missing.png";
    for (int i = 0; i < 2; ++i) ImageManager::getInstance().checkImgNew(missingPath);
    waitUntil([this] { return notifications.size() > 3; });
    EXPECT_EQ(notifications.size(), 5u) << "checkImgNew() must report both failures at once";
    MsgUtil::callFunc(EventsDefine::CONNECT_SUCCESS);  // the loader tries failed files again
    loader.LoadImg("/small.png", successCallback("later"));
    waitUntil([this] { return notifications.size() == 6; });
    EXPECT_THAT(notifications, ElementsAre("|4", address + "|3", textFileAddress + "|4", missingPath + "|4",
                                           missingPath + "|4", "later"));
}

TEST_F(ImageTest, aPictureIsCroppedAtTheScaleThatThePlayerSaw) {
    engine::Image wholeImage(4000, 40);  // as wide as a phone's photo
    wholeImage.pixel(2000, 10, {1, 0, 0, 1});
    writeFile("whole.png", wholeImage.encodePng());
    const auto& manager = ImageManager::getInstance();
    const auto croppedImage =
        engine::Image::decode(manager.cutImage(folder / "whole.png", 2000, 20, 998, 4, 5, 6).data);
    EXPECT_EQ(croppedImage.width(), 5);
    EXPECT_EQ(croppedImage.height(), 6);
    EXPECT_EQ(croppedImage.pixel(2, 1), engine::Colour(1, 0, 0, 1));
    EXPECT_EQ(croppedImage.pixel(1, 1).a, 0);
    EXPECT_THROW(manager.cutImage(folder / "whole.png", 0, 20, 0, 0, 5, 5), engine::ArgumentError);
}

TEST_F(ImageTest, aPhotoThatIsTooLargeForTheMemoryIsReported) {
    MsgUtil::addEventListener("CHECKIMG_UPLOAD", [this](const engine::Value& answer) {
        notifications.push_back(*answer.asText());
    });
    constexpr char pngHeader[] =  // the header of a PNG file with 16320 x 12240 pixels
        "\211PNG\r\n\032\n\0\0\0\015IHDR\0\0\077\300\0\0\057\320\010\002\0\0\0\134\017\017d";
    writeFile("photo.png", {pngHeader, sizeof(pngHeader) - 1});
    const std::string photoPath = folder / "photo.png";
    EXPECT_THROW(ImageManager::getInstance().cutImage(photoPath, 500, 375, 0, 0, 50, 50), engine::Error);
    EXPECT_THAT(notifications, ElementsAre(photoPath + "|1"));
}

}  // namespace
}  // namespace client
