#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/assets/Bundle.h"
#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Zip.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"
#include "engine/video/VideoClasses.h"
#include "engine/video/VideoPlayer.h"
#include "tests/engine/net/RawServer.h"
#include "tests/engine/video/TestVideo.h"

#include <gmock/gmock.h>

#include <cmath>
#include <optional>
#include <thread>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class VideoPlayerTest : public testing::Test {
protected:
    VideoPlayerTest() {
        Clock::getInstance().freeze();
        Application::getInstance().persistentDataPath(folder.path);
        player.failed = [this](const std::string& message) { failures.push_back(message); };
    }
    ~VideoPlayerTest() override {
        Scenes::getInstance().dispose();
        Asset::disposeAll();
        VideoPlayer::stopAll();
    }

    void runFrame(double seconds = 1.0 / 60) {
        Clock::getInstance().advance(seconds);
        Frame::getInstance().run();
    }
    template <class Condition>
    void runFramesUntil(Condition condition, double seconds = 1.0 / 60) {
        while (!condition()) {
            runFrame(seconds);
            std::this_thread::yield();
        }
    }
    std::string saveTestVideo(const std::string& name, const TestVideoSettings& settings) {
        files::write(folder / name, makeTestVideo(settings));
        return folder / name;
    }

    const TemporaryFolder folder;
    VideoPlayer& player = SceneObject::make("screen").add<VideoPlayer>();
    std::vector<std::string> failures;
};

TEST_F(VideoPlayerTest, aVideoPlaysToItsEndAndCanBeRestarted) {
    player.prepare();
    player.play();  // without a video, neither call has an effect
    runFrame();
    EXPECT_FALSE(player.isPlaying());

    player.url(saveTestVideo("film.mp4", {}));
    player.play();
    EXPECT_EQ(player.frame(), 0);
    runFramesUntil([&] { return player.frame() > 0; });
    EXPECT_EQ(player.frame(), 1);
    EXPECT_NEAR(player.length(), 0.4, 0.03);

    runFramesUntil([&] { return player.frame() > 3; });
    player.pause();
    const auto frameAtPause = player.frame();
    runFrame(5);
    EXPECT_EQ(player.frame(), frameAtPause);
    player.play();
    runFramesUntil([&] { return !player.isPlaying(); });
    EXPECT_EQ(player.frame(), 12);

    player.play();
    runFramesUntil([&] { return player.frame() < 12; });
    player.stop();
    EXPECT_EQ(player.frame(), 0);
    runFrame();
    EXPECT_EQ(player.frame(), 0);
    player.play();
    runFramesUntil([&] { return player.frame() == 1; });
    EXPECT_THAT(failures, IsEmpty());
}

TEST_F(VideoPlayerTest, eachVideoFrameIsShownAtItsTime) {
    player.url(saveTestVideo("film.mp4", {}));
    runFramesUntil([&] { return player.frame() == 1; });
    runFrame(0.001);
    for (int number = 2; number <= 12; ++number) {
        runFrame(0.03);
        EXPECT_EQ(player.frame(), number - 1);
        runFrame(1.0 / testVideoFramesPerSecond - 0.03);
        // The decoder may deliver the picture some frames later. No time passes in these frames.
        runFramesUntil([&] { return player.frame() == number; }, 0);
    }
    // After a long frame the video skips pictures, so that it isn't late.
    player.url(saveTestVideo("film.mp4", {.pictureCount = 90}));
    player.play();
    runFramesUntil([&] { return player.frame() == 1; });
    runFrame(2.001);
    runFramesUntil([&] { return player.frame() == 61; }, 0);
}

TEST_F(VideoPlayerTest, aLoopingVideoAlwaysShowsAFrame) {
    player.url(saveTestVideo("film.mp4", {.pictureCount = 3}));
    player.isLooping = true;  // the video starts without play(), because playsOnAwake is true
    for (int round = 0; round < 5; ++round) {
        runFramesUntil([&] { return player.frame() == 3; });
        runFramesUntil([&] { return player.frame() != 3; });
        EXPECT_GT(player.frame(), 0);
    }
    player.isLooping = false;
    runFramesUntil([&] { return !player.isPlaying(); });

    // A video may also consist of a single picture.
    player.url(saveTestVideo("still.mp4", {.pictureCount = 1}));
    player.isLooping = true;
    player.play();
    runFramesUntil([&] { return player.frame() == 1; });
    for (int i = 0; i < 100; ++i) runFrame();
    EXPECT_TRUE(player.isPlaying());
}

TEST_F(VideoPlayerTest, videosRunInRealTimeAndPauseWhileHidden) {
    Clock::getInstance().timeScale(0);
    player.url(saveTestVideo("film.mp4", {}));
    runFramesUntil([&] { return player.frame() > 1; });
    player.object().shown(false);
    const auto frameWhenHidden = player.frame();
    for (int i = 0; i < 100; ++i) runFrame();
    EXPECT_EQ(player.frame(), frameWhenHidden);
    player.object().shown(true);
    runFramesUntil([&] { return player.frame() > frameWhenHidden; });
}

TEST_F(VideoPlayerTest, videosCanOnlyBeOpenedFromFilesAndWebServers) {
    const std::string path =
        saveTestVideo("film.ab", {});  // the format is recognised by the bytes, not by the name
    files::write(folder / "game.apk", makeZip({{"assets/video/film.mp4", files::read(path)}}));
    const std::string video = files::read(path);
    RawServer server(
        {"HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(video.size()) + "\r\n\r\n" + video});
    for (const std::string& address :
         {path, "file://" + path, "jar:file://" + folder.path + "/game.apk!/assets/video/film.mp4",
          server.address()}) {
        player.url(address);
        player.play();
        runFramesUntil([&] { return player.frame() > 0 || !failures.empty(); });
        EXPECT_THAT(failures, IsEmpty()) << address;
    }
    const std::string refusedAddresses[]{"concat:" + path,    "subfile,,start,0,end,0,,:" + path,
                                         "tcp://127.0.0.1:1", "data:video/mp4;base64,AAAA",
                                         folder.path,         "/dev/zero"};
    for (const std::string& address : refusedAddresses) {
        failures.clear();
        player.url(address);
        player.play();
        runFramesUntil([&] { return !failures.empty(); });
        EXPECT_THAT(failures, ElementsAre(HasSubstr("no such file"))) << address;
    }
    EXPECT_EQ(player.frame(), 0);
}

TEST_F(VideoPlayerTest, aVideoPlaysThePartThatAStalledServerHasSent) {
    const std::string video = makeTestVideo({.pictureCount = 90, .width = 320, .height = 240});
    RawServer server({"HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(video.size()) + "\r\n\r\n" +
                      video.substr(0, video.size() * 3 / 4)},
                     RawServer::AfterResponse::keepOpen);
    player.url(server.address());
    player.play();
    runFramesUntil([&] { return player.frame() > 10; });
    for (int i = 0; i < 1000; ++i) runFrame();  // the game doesn't stop while the server sends nothing
    EXPECT_TRUE(player.isPlaying());
    EXPECT_LT(player.frame(), 90);
    player.object().destroy();
    runFrame();
    server.waitForDisconnect(0);
    EXPECT_THAT(failures, IsEmpty());
}

TEST_F(VideoPlayerTest, aTruncatedVideoPlaysAndReportsItsErrorOnce) {
    const std::string video = makeTestVideo({.pictureCount = 60, .width = 320, .height = 240});
    files::write(folder / "cut.mp4", video.substr(0, video.size() * 3 / 4));
    player.url(folder / "cut.mp4");
    player.isLooping = true;
    player.play();
    for (int round = 0; round < 3; ++round) {
        runFramesUntil([&] { return player.frame() > 10; });
        runFramesUntil([&] { return player.frame() < 10; });
    }
    EXPECT_EQ(failures.size(), 1);
    EXPECT_TRUE(player.isPlaying());
}

TEST_F(VideoPlayerTest, theErrorCallbackMayChangeOrDestroyTheVideoPlayer) {
    const std::string validVideoPath = saveTestVideo("film.mp4", {});
    player.failed = [&](const std::string&) {
        player.url(validVideoPath);
        player.play();
    };
    player.url("/missing");
    player.play();
    runFramesUntil([&] { return player.frame() > 0; });

    const Handle<SceneObject> object = player.object();
    player.failed = [&](const std::string&) { player.object().destroyNow(); };
    player.url("/missing");
    player.play();
    runFramesUntil([&] { return !object; });
}

TEST_F(VideoPlayerTest, theSoundOfAVideoPlaysAndPausesWithIt) {
    const auto loudness = [] {
        float sum = 0;
        for (const float sample : AudioOutput::getInstance().renderSamples(0.05)) sum += std::abs(sample);
        return sum / (0.05f * AudioOutput::sampleRate * AudioOutput::channels);
    };
    player.url(saveTestVideo("film.mp4", {.pictureCount = 60, .toneHertz = 440}));
    player.isLooping = true;
    runFramesUntil([&] { return loudness() > 0.1f; });
    player.pause();
    loudness();  // skips the next 0.05 seconds, in which the sound fades out
    EXPECT_EQ(loudness(), 0);
    player.play();
    runFramesUntil([&] { return loudness() > 0.1f; });
    runFrame(3600);  // as if the application had been suspended for an hour
    for (int i = 0; i < 60; ++i) runFrame();
    const auto secondsAtResume = Clock::getInstance().realSeconds();
    runFramesUntil([&] { return loudness() > 0.1f; });
    EXPECT_LT(Clock::getInstance().realSeconds() - secondsAtResume, 600);
    SceneObject& object = player.object();
    player.destroy();
    runFrame();
    EXPECT_FALSE(object.get<AudioSource>());
}

TEST_F(VideoPlayerTest, videoClipsFromBundlesCanBePlayed) {
    registerVideoClasses();
    const auto openBundle = [](const std::string& videoBytes) {
        return Bundle::open(makeZip(
            {{"bundle.json", R"({"assets": [{"name": "film", "kind": "videoClip", "file": "film.mp4"}]})"},
             {"film.mp4", videoBytes}}));
    };
    const Handle<Bundle> bundle = openBundle(makeTestVideo({}));
    const auto clip = bundle->find<VideoClip>("film");
    ASSERT_TRUE(clip);
    player.url("/missing");
    player.clip(clip);  // replaces the URL
    player.play();
    runFramesUntil([&] { return player.frame() > 0; });
    EXPECT_THAT(failures, IsEmpty());
    bundle->unload();
    runFrame();
    EXPECT_FALSE(player.isPlaying());

    EXPECT_THAT(openBundle("no video")->all(), IsEmpty());
}

class VideoRenderingTest : public VideoPlayerTest {
protected:
    VideoRenderingTest() {
        registerRenderClasses();
        player.target(target);
    }
    /// The colour at this point of the target. x and y go from 0 to 1.
    Colour colourAt(float x, float y) const {
        const Image image = target.read();
        return image.pixel(static_cast<int>(x * static_cast<float>(image.width())),
                           static_cast<int>(y * static_cast<float>(image.height())));
    }
    bool showsVideoAt(float x, float y) const {
        return colourAt(x, y).a > 0.9f && colourAt(x, y).r + colourAt(x, y).g > 0.8f;
    }
    bool isClear(float x, float y) const { return colourAt(x, y).a < 0.01f; }

    Window window{{.title = "", .width = 60, .height = 40, .isHeadless = true}};
    std::optional<Graphics> graphics{std::in_place, window};
    RenderTexture& target = RenderTexture::make(60, 60, 0);
};

TEST_F(VideoRenderingTest, aVideoFitsItsTargetAndKeepsItsAspectRatio) {
    // The target still contains a white picture from an earlier use.
    target.fill(Texture::make(Image(1, 1, {255, 255, 255, 255})));
    player.url(saveTestVideo("film.mp4", {}));
    runFrame(0);
    EXPECT_TRUE(isClear(0.5f, 0.5f));

    player.play();
    runFramesUntil([&] { return player.frame() > 0; });
    player.pause();
    runFrame();
    EXPECT_TRUE(showsVideoAt(0.02f, 0.5f) && showsVideoAt(0.98f, 0.5f) && showsVideoAt(0.5f, 0.3f) &&
                showsVideoAt(0.5f, 0.7f));
    EXPECT_TRUE(isClear(0.5f, 0.2f) && isClear(0.5f, 0.8f));

    player.fit(VideoPlayer::Fit::height);
    runFrame();
    EXPECT_TRUE(showsVideoAt(0.02f, 0.02f) && showsVideoAt(0.98f, 0.98f));

    // When its target has changed, even a paused player draws its picture again.
    target.resize(200, 50);
    runFrame();
    EXPECT_TRUE(showsVideoAt(0.5f, 0.02f) && showsVideoAt(0.3f, 0.98f));
    EXPECT_TRUE(isClear(0.2f, 0.5f) && isClear(0.8f, 0.5f));
    target.release();
    runFrame();
    EXPECT_TRUE(showsVideoAt(0.5f, 0.5f));
    graphics.reset();
    runFrame();
    graphics.emplace(window);
    runFrame();
    EXPECT_TRUE(showsVideoAt(0.5f, 0.5f));

    player.url("/missing");
    runFrame();
    EXPECT_TRUE(isClear(0.5f, 0.5f));
    target.destroy();
    player.url(folder / "film.mp4");
    player.play();
    runFramesUntil([&] { return player.frame() > 1; });
}

}  // namespace
}  // namespace engine
