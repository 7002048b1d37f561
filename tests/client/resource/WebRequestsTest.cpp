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
        while (heard.size() < count) {
            engine::Frame::getInstance().run();
            std::this_thread::yield();
        }
    }

    C_MotorWebRequest& web = C_MotorWebRequest::Instance();
};

TEST_F(WebRequestsTest, webRequestsReturnTexturesBundlesSoundsOrFiles) {
    const auto note = [this](const char* name, bool hasSucceeded) {
        heard.push_back(std::string(name) + (hasSucceeded ? "" : " failed"));
    };
    const std::string picture = file("a.png", engine::Image(3, 2).encodePng());
    web.GetTexture(picture, [&](const auto& texture) { note("texture", texture && texture->width() == 3); });
    web.GetTexture(picture + "?",
                   [&](const auto& texture) { note("lost texture", static_cast<bool>(texture)); });
    web.GetAssetBundle(file("b", makeTestBundle({{"t", "text", "x"}})),
                       [&](const auto& bundle) { note("bundle", static_cast<bool>(bundle)); });
    web.GetAudioClip(file("c.wav", makeToneWav(440, 2)),
                     [&](const auto& clip) { note("sound", clip && clip->length() == 2); });
    web.GetAudioClip(picture + "?", [&](const auto&) { note("lost sound", true); });
    web.DownloadFile(picture, folder / "copy",
                     [&](const auto& request) { note("download", request->error().empty()); });
    web.Get(picture + "?", [&](const auto& request) { note("get", request->error().empty()); });
    waitForAnswers(6);
    EXPECT_THAT(heard, testing::UnorderedElementsAre("texture", "lost texture failed", "bundle", "sound",
                                                     "download", "get failed"));
    EXPECT_EQ(engine::files::read(folder / "copy"), engine::files::read(folder / "a.png"));
}

TEST_F(WebRequestsTest, webRequestsSendFormsAndRawBytes) {
    httplib::Server server;
    server.set_keep_alive_max_count(1);  // otherwise stop() would wait for idle connections
    std::string token, bytes;
    server.Post("/form", [&](const httplib::Request& request, httplib::Response&) {
        token = request.get_file_value("tokenstr").content;
    });
    server.Put("/bytes", [&](const httplib::Request& request, httplib::Response&) { bytes = request.body; });
    const std::string address = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1"));
    std::thread thread([&] { server.listen_after_bind(); });

    web.Post(address + "/form", engine::Json::Members{{"a", 1}},
             [&](const auto&) { heard.push_back("form"); });
    web.UploadByPut(address + "/bytes", "raw",
                    [&](bool isDone) { heard.push_back(isDone ? "bytes" : "failed"); });
    web.UploadByPut(address + "/nowhere", "raw",
                    [&](bool isDone) { heard.push_back(isDone ? "lost" : "refused"); });
    waitForAnswers(3);
    server.stop();
    thread.join();
    EXPECT_THAT(heard, testing::UnorderedElementsAre("form", "bytes", "refused"));
    EXPECT_EQ(AESClass::getDecryptPhpContent(token), R"({"a":1})");
    EXPECT_EQ(bytes, "raw");
}

}  // namespace
}  // namespace client
