#include "engine/core/Error.h"
#include "engine/video/VideoBytes.h"
#include "engine/video/VideoFile.h"
#include "tests/engine/video/TestVideo.h"

#include <gmock/gmock.h>

#include <random>

namespace engine {
namespace {

using testing::HasSubstr;

class VideoFileTest : public testing::Test {
protected:
    std::unique_ptr<VideoFile> openVideo(std::string bytes) {
        return std::make_unique<VideoFile>(
            VideoBytes::fromMemory(std::make_shared<const std::string>(std::move(bytes))),
            [this](double, std::span<const float> samples) { soundSampleCount += samples.size() / 2; },
            isStopped);
    }
    /// Reads all pictures of a video, which may be damaged, and returns how many there are.
    int countPictures(const std::string& bytes) {
        try {
            const auto file = openVideo(bytes);
            int count = 0;
            while (file->decodeNextPicture(0, 0)) ++count;
            return count;
        } catch (const Error&) {
            return 0;
        }
    }

    std::atomic<bool> isStopped = false;
    std::size_t soundSampleCount = 0;
};

TEST_F(VideoFileTest, aRewoundVideoReturnsAllFramesWithTheirTimesAgain) {
    const auto file = openVideo(makeTestVideo({.toneHertz = 440}));
    EXPECT_TRUE(file->hasSound());
    EXPECT_NEAR(file->length(), 0.4, 0.03);
    EXPECT_FLOAT_EQ(file->aspectRatio(), 2);
    for (int round = 0; round < 3; ++round) {
        soundSampleCount = 0;
        for (int number = 1; number <= 12; ++number) {
            const auto picture = file->decodeNextPicture(0, 0);
            ASSERT_TRUE(picture) << number;
            EXPECT_EQ(picture->number, number);
            EXPECT_NEAR(picture->time, (number - 1) / 30.0, 0.001);
            const Colour colour = picture->image.pixel(10, 10);
            EXPECT_NEAR(colour.g, (number - 1) / 11.0f, 0.04f) << number;
            EXPECT_NEAR(colour.r, 1 - colour.g, 0.06f) << number;
        }
        EXPECT_FALSE(file->decodeNextPicture(0, 0));
        EXPECT_NEAR(static_cast<double>(soundSampleCount), 0.4 * VideoFile::sampleRate, 2500);
        file->rewind();
    }
}

TEST_F(VideoFileTest, lateVideoFramesAreSkippedAndWideOnesScaledDown) {
    // In a row of 66 pixels, the scaler may write groups of pixels that reach beyond the end of the row.
    const auto file = openVideo(makeTestVideo({.width = 66, .height = 50}));
    const auto latePicture = file->decodeNextPicture(0.21, 30);
    ASSERT_TRUE(latePicture);
    EXPECT_EQ(latePicture->number, 7);
    EXPECT_EQ(latePicture->image.width(), 30);
    EXPECT_EQ(latePicture->image.height(), 22);
    const auto unscaledPicture = file->decodeNextPicture(0, 60);
    EXPECT_EQ(unscaledPicture->image.width(), 66);
    EXPECT_NEAR(unscaledPicture->image.pixel(65, 49).g, 7 / 11.0f, 0.04f);
    // If playback is far behind, decodeNextPicture() still returns every tenth picture and the last one.
    const auto longerVideo = openVideo(makeTestVideo({.pictureCount = 25}));
    for (const int number : {10, 20, 25}) EXPECT_EQ(longerVideo->decodeNextPicture(100, 0)->number, number);
    EXPECT_FALSE(longerVideo->decodeNextPicture(100, 0));
}

TEST_F(VideoFileTest, truncatedOrDamagedVideosDontCrashTheDecoder) {
    const std::string video = makeTestVideo({.toneHertz = 440});
    ASSERT_EQ(countPictures(video), 12);
    int highestPictureCount = 0;
    for (std::size_t length = 0; length < video.size(); length += video.size() / 20)
        highestPictureCount = std::max(highestPictureCount, countPictures(video.substr(0, length)));
    EXPECT_GT(highestPictureCount, 5);  // the pictures before the cut can be read

    std::mt19937 random(1);
    for (int round = 0; round < 60; ++round) {
        std::string damagedVideo = video;
        for (int i = 0; i < 6; ++i)
            damagedVideo[random() % damagedVideo.size()] = static_cast<char>(random());
        EXPECT_LE(countPictures(damagedVideo), 1000);
    }
}

TEST_F(VideoFileTest, playlistsAndOversizedVideosAreRejected) {
    const auto errorWhenOpening = [this](const std::string& bytes) -> std::string {
        try {
            openVideo(bytes);
            return "none";
        } catch (const Error& error) {
            return error.what();
        }
    };
    EXPECT_THAT(errorWhenOpening(makeTestVideo({.pictureCount = 1, .width = 5000, .height = 16})),
                HasSubstr("5000 x 16"));
    // Playlists and similar files contain paths and addresses, which the decoder must not open.
    const TemporaryFolder folder;
    const std::string referencedVideo = folder / "victim.mp4";
    files::write(referencedVideo, makeTestVideo({}));
    for (const std::string& playlist :
         {"ffconcat version 1.0\nfile '" + referencedVideo + "'\n",
          "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n" + referencedVideo + "\n",
          "<?xml version=\"1.0\"?><MPD xmlns=\"urn:mpeg:dash:schema:mpd:2011\"><BaseURL>" + referencedVideo +
              "</BaseURL></MPD>",
          std::string("v=0\r\no=- 0 0 IN IP4 127.0.0.1\r\nc=IN IP4 127.0.0.1\r\nm=video 5004 RTP/AVP 96\r\n"),
          std::string()})
        EXPECT_NE(errorWhenOpening(playlist), "none") << playlist;
}

}  // namespace
}  // namespace engine
