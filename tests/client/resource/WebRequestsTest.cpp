#include "client/core/crypto/AESClass.h"
#include "client/resource/C_MotorWebRequest.h"
#include "engine/assets/Bundle.h"
#include "engine/audio/AudioClip.h"
#include "engine/scene/Frame.h"
#include "tests/client/media/ToneFile.h"
#include "tests/client/resource/LoaderTest.h"
#include "tests/client/resource/MakeTestBundle.h"

#include <httplib.h>

namespace client {
namespace {

class WebRequestsTest : public LoaderTest {
protected:
    void waitForAnswers(std::size_t count) {
        while (notifications.size() < count) {
            engine::Frame::getInstance().run();
            std::this_thread::yield();
        }
    }

    C_MotorWebRequest& webRequests = C_MotorWebRequest::Instance();
};

TEST_F(WebRequestsTest, webRequestsReturnTexturesBundlesSoundsOrFiles) {
    const auto recordResult = [this](const char* name, bool hasSucceeded) {
        notifications.push_back(std::string(name) + (hasSucceeded ? "" : " failed"));
    };
    const std::string pictureAddress = writeFile("a.png", engine::Image(3, 2).encodePng());
    webRequests.GetTexture(pictureAddress, [&](const auto& texture) {
        recordResult("texture", texture && texture->width() == 3);
    });
    webRequests.GetTexture(pictureAddress + "?", [&](const auto& texture) {
        recordResult("lost texture", static_cast<bool>(texture));
    });
    webRequests.GetAssetBundle(writeFile("b", makeTestBundle({{"t", "text", "x"}})), [&](const auto& bundle) {
        recordResult("bundle", static_cast<bool>(bundle));
    });
    webRequests.GetAudioClip(writeFile("c.wav", makeToneWav(440, 2)),
                             [&](const auto& clip) { recordResult("sound", clip && clip->length() == 2); });
    webRequests.GetAudioClip(pictureAddress + "?", [&](const auto&) { recordResult("lost sound", true); });
    webRequests.DownloadFile(pictureAddress, folder / "copy", [&](const auto& request) {
        recordResult("download", request->error().empty());
    });
    webRequests.Get(pictureAddress + "?",
                    [&](const auto& request) { recordResult("get", request->error().empty()); });
    waitForAnswers(6);
    EXPECT_THAT(notifications, testing::UnorderedElementsAre("texture", "lost texture failed", "bundle",
                                                             "sound", "download", "get failed"));
    EXPECT_EQ(engine::files::read(folder / "copy"), engine::files::read(folder / "a.png"));
}

TEST_F(WebRequestsTest, webRequestsSendFormsAndRawBytes) {
    httplib::Server server;
    server.set_keep_alive_max_count(1);  // otherwise stop() would wait for idle connections
    std::string token, receivedBytes;
    server.Post("/form", [&](const httplib::Request& request, httplib::Response&) {
        token = request.get_file_value("tokenstr").content;
    });
    server.Put("/bytes",
               [&](const httplib::Request& request, httplib::Response&) { receivedBytes = request.body; });
    const std::string address = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1"));
    std::thread thread([&] { server.listen_after_bind(); });

    webRequests.Post(address + "/form", engine::Json::Members{{"a", 1}},
                     [&](const auto&) { notifications.push_back("form"); });
    webRequests.UploadByPut(address + "/bytes", "raw",
                            [&](bool isDone) { notifications.push_back(isDone ? "bytes" : "failed"); });
    webRequests.UploadByPut(address + "/nowhere", "raw",
                            [&](bool isDone) { notifications.push_back(isDone ? "lost" : "refused"); });
    waitForAnswers(3);
    server.stop();
    thread.join();
    EXPECT_THAT(notifications, testing::UnorderedElementsAre("form", "bytes", "refused"));
    EXPECT_EQ(AESClass::getDecryptPhpContent(token), R"({"a":1})");
    EXPECT_EQ(receivedBytes, "raw");
}

}  // namespace
}  // namespace client
