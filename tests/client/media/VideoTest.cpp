#include "client/media/Video.h"
#include "client/resource/holders/VideoLoadParam.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/UICreate.h"
#include "engine/ui/Picture.h"
#include "engine/video/VideoPlayer.h"
#include "tests/client/lua/ScriptsTest.h"
#include "tests/client/resource/MakeTestBundle.h"
#include "tests/engine/video/TestVideo.h"

namespace client {
namespace {

using engine::SceneObject;
using testing::HasSubstr;
using testing::Not;

class VideoTest : public ScriptsTest {
protected:
    VideoTest() {
        SceneObject::make("pool");
        storeResource("/video/dusk.mp4.ab", engine::makeTestVideo({}));
        storeResource("/video/dawn.mp4", engine::makeTestVideo({.pictureCount = 3}));
    }
    ~VideoTest() override {
        engine::Scenes::getInstance().dispose();
        engine::VideoPlayer::stopAll();
    }

    std::shared_ptr<Video> makeVideo(const std::string& url) {
        return UICreate::createVideo(window, url, 10, 20, 64, 32);
    }
    static engine::Handle<engine::Texture> textureOf(const Image& image) {
        return dynamic_cast<engine::Picture&>(*image.widget).texture();
    }
    static engine::Handle<engine::Texture> textureOf(const Video& video) {
        return video.mainContent()->find("image")->get<engine::Picture>()->texture();
    }

    SceneObject& window = SceneObject::make("window");
};

TEST_F(VideoTest, anImageThatShowsAVideoAppearsWithItsFirstFrame) {
    const auto video = makeVideo("/video/dusk.mp4");
    EXPECT_EQ(video->url(), "/video/dusk.mp4.ab");
    EXPECT_EQ(video->name(), "Video");
    EXPECT_TRUE(video->isLooping());
    const auto outerImage = UICreate::createImage(window, "", 0, 0, 10, 10);
    outerImage->setEnable(false);
    video->setOuterImage(outerImage);
    EXPECT_EQ(textureOf(*outerImage), textureOf(*video));
    EXPECT_EQ(textureOf(*video)->width(), 64);

    runFramesFor(0.1);
    EXPECT_EQ(outerImage->isActive(), video->frame() > 0);
    runFramesUntil([&] { return video->frame() > 0; });
    runFramesFor(0.1);
    EXPECT_TRUE(outerImage->isActive());
    EXPECT_NEAR(video->length(), 0.4, 0.03);

    video->SetDimensions(100, 60);
    EXPECT_EQ(textureOf(*outerImage)->width(), 100);
    EXPECT_EQ(video->givenWidth, 64);

    video->dispose();
    EXPECT_FALSE(textureOf(*outerImage)) << "the image still shows the texture of the disposed video";
    // After dispose() these calls do nothing.
    video->url("/video/dawn.mp4");
    video->play();
    video->setOuterVideoClip("/video/dusk.mp4", nullptr);
    video->SetDimensions(10, 10);
    runFramesFor(0.1);
    EXPECT_EQ(video->frame(), 0);
}

TEST_F(VideoTest, listenersAreCalledWhenAnotherVideoIsSet) {
    startScripts(R"(
        local heard = {}
        local listener, other = {name = "listener"}, {name = "other"}
        local function loaded(self, content) heard[#heard + 1] = self.name .. " " .. content.name end
        local video
        function start(window)
            video = Video(window, "/video/dusk.mp4", 64, 32)
            video:addLoadCompleteFun(listener, loaded)
            video:addLoadCompleteFun(listener, loaded)
            video:addLoadCompleteFun(other, loaded)
            video.videoCBFunc = function() heard[#heard + 1] = "callback" end
            return video
        end
        function change(url) video.url = url end
        function forget() video:removeLoadCompleteFun(other, loaded) end
        function told()
            local text = table.concat(heard, ", ")
            heard = {}
            return text
        end
        function endInTheMiddle() video:addLoadCompleteFun({}, function() video:dispose() end) end
        function size() return video.width .. " x " .. video.height .. ", " .. tostring(video:frame()) end
    )");
    const auto video = call<std::shared_ptr<Video>>("start", &window);
    EXPECT_EQ(call<std::string>("told"), "");
    EXPECT_EQ(call<std::string>("size"), "64 x 32, 0");
    call("change", "/video/dawn.mp4");
    EXPECT_EQ(video->url(), "/video/dawn.mp4");
    EXPECT_EQ(call<std::string>("told"), "listener Video, other Video, callback");
    runFramesUntil([&] { return video->frame() > 0; });

    call("forget");
    video->setOuterVideoClip("/video/dusk.mp4", nullptr);
    EXPECT_EQ(call<std::string>("told"), "listener Video, callback");
    runFramesFor(0.5);
    EXPECT_EQ(video->frame(), 0) << "the previous video is still playing";
    video->setOuterVideoClip("/video/dusk.mp4", nullptr);
    EXPECT_EQ(call<std::string>("told"), "") << "listeners were called although the video is the same";

    call("endInTheMiddle");
    call("change", "/video/dawn.mp4");
    EXPECT_EQ(call<std::string>("told"), "listener Video");
    runFramesFor(0.1);
    EXPECT_THAT(loggedText, Not(HasSubstr("xception")));
}

TEST_F(VideoTest, preloadedVideoClipsCanBePlayed) {
    startScripts("function preload() LuaUtil.preLoadVideos {'/video/dusk.mp4', '/video/bundle'} end");
    storeResource("/video/bundle.ab", makeTestBundle({{"film", "videoClip", engine::makeTestVideo({})}}));
    const std::string paths[]{"/video/dusk.mp4", "/video/bundle"};  // a plain file, and a bundle
    call("preload");
    for (const std::string& path : paths) {
        runFramesUntil([&] { return loader.hasResource(path + ".ab"); });
        const auto holder =
            std::dynamic_pointer_cast<VideoLoadParam>(loader.getResource(path + ".ab", "test"));
        ASSERT_TRUE(holder->videoClip()) << path;
        const auto video = makeVideo("");
        video->setOuterVideoClip("/video/other", holder->videoClip());
        runFramesUntil([&] { return video->frame() > 0; });
        video->dispose();
    }
}

TEST_F(VideoTest, aDamagedVideoLogsWhyItCannotBePlayed) {
    storeResource("/video/broken.ab", "no video");
    const auto video = makeVideo("/video/broken");
    runFramesUntil([this] { return loggedText.find("_vPlayer_errorReceived") != loggedText.npos; });
    EXPECT_THAT(loggedText, HasSubstr("_vPlayer_errorReceived " + UrlManager::ResourcesRootPath() +
                                      "/video/broken.ab ,  message:"));
    EXPECT_EQ(video->frame(), 0);
}

TEST_F(VideoTest, aVideoListenerMayThrowOrAddAndRemoveListeners) {
    startScripts(R"(
        local heard = ""
        function start(window)
            video = Video(window, "", 64, 32)
            local first, second, third = {}, {}, {}
            local function once()
                heard = heard .. "once "
                video:removeLoadCompleteFun(first, once)
            end
            video:addLoadCompleteFun(first, once)
            video:addLoadCompleteFun(second, function() heard = heard .. "fails " error "no" end)
            video:addLoadCompleteFun(third, function()
                heard = heard .. "grows "
                for i = 1, 50 do video:addLoadCompleteFun({}, function() end) end
            end)
        end
        function change() heard = "" video.url = "/video/dawn.mp4" return heard end
    )");
    call("start", &window);
    EXPECT_EQ(call<std::string>("change"), "once fails grows ");
    EXPECT_EQ(call<std::string>("change"), "fails grows ");
}

}  // namespace
}  // namespace client
