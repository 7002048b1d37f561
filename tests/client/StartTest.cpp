#include "client/CommandLine.h"
#include "client/Recording.h"
#include "client/core/Deployment.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Settings.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/core/Zip.h"
#include "engine/image/Image.h"
#include "engine/input/Input.h"
#include "engine/net/WebRequest.h"
#include "engine/scene/Frame.h"
#include "standin/content/ContentServer.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tools/pack/Packing.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <initializer_list>

namespace client {
namespace {

using engine::Platform;
using testing::HasSubstr;

CommandLine readCommandLine(std::initializer_list<const char*> arguments) {
    return CommandLine::read({arguments.begin(), arguments.size()});
}

std::string errorMessageFor(std::initializer_list<const char*> arguments) {
    try {
        readCommandLine(arguments);
        return "no error";
    } catch (const engine::ArgumentError& error) {
        return error.what();
    }
}

TEST(CommandLine, onlyTheSettingsArgumentIsRequired) {
    const CommandLine commandLine = readCommandLine({"--settings", "s.json"});
    EXPECT_EQ(commandLine.platform, Platform::windowsPlayer);
    EXPECT_EQ(commandLine.settingsFile, "s.json");
    EXPECT_FALSE(commandLine.isHeadless);

    const CommandLine phoneCommandLine =
        readCommandLine({"--headless", "--platform", "android", "--size", "2400x1080", "--settings", "s"});
    EXPECT_EQ(phoneCommandLine.platform, Platform::android);
    EXPECT_EQ(phoneCommandLine.width, 2400);
    EXPECT_EQ(phoneCommandLine.height, 1080);
    EXPECT_TRUE(phoneCommandLine.isHeadless);
}

TEST(CommandLine, errorMessagesMentionTheInvalidArgument) {
    EXPECT_THAT(errorMessageFor({}), HasSubstr("--settings is missing"));
    EXPECT_THAT(errorMessageFor({"--settings"}), HasSubstr("--settings needs a value"));
    EXPECT_THAT(errorMessageFor({"--settings", "s", "--platform", "toaster"}), HasSubstr("android"));
    EXPECT_THAT(errorMessageFor({"--settings", "s", "--colour", "red"}), HasSubstr("--colour"));
    for (const char* size : {"", "12", "0x5", "-1x5", "5x5x5", "99999999999x5"})
        EXPECT_THAT(errorMessageFor({"--settings", "s", "--size", size}), HasSubstr("--size")) << size;
}

TEST(Recording, aRecordingSendsEachInputAtItsTime) {
    engine::Clock::getInstance().freeze();
    engine::Input& input = engine::Input::getInstance();
    Recording recording(
        "# a tap\n\n1 press 10 20\r\n1 drag 30 40\n1.25 release\n1.25 key f1\n1.25 type 你 好 \r\n2 quit");
    std::vector<std::string> inputsSeen;
    while (!engine::Application::getInstance().isQuitting()) {
        recording.play();
        input.beginFrame();
        inputsSeen.push_back(fmt::format("{}{}", input.pointer().x, input.isPointerDown() ? " down" : "") +
                             (input.wentDown(engine::Key::f1) ? " f1" : ""));
        for (const engine::Input::TypingEvent& typing : input.typingEvents())
            inputsSeen.back() += typing.characters;
        engine::Clock::getInstance().advance(0.25);
    }
    EXPECT_THAT(inputsSeen,
                testing::ElementsAre("0", "0", "0", "0", "10 down", "30 f1你 好 ", "30", "30", "30"));
}

TEST(Recording, aLongFrameSkipsNoRecordedInput) {
    engine::Clock::getInstance().freeze();
    engine::Input& input = engine::Input::getInstance();
    Recording recording("0.1 press 10 20\n0.2 release\n0.6 press 30 40");
    std::string pointerStates;
    for (const double frameSeconds : {0.0, 9.0, 0.01, 0.01, 9.0, 9.0}) {
        engine::Clock::getInstance().advance(frameSeconds);
        recording.play();
        input.beginFrame();
        pointerStates += input.isPointerDown() ? 'v' : '-';
    }
    EXPECT_EQ(pointerStates, "-v---v");
}

TEST(Recording, aRecordingPressesTheButtonsOfAMessageBox) {
    static std::string clickedButtons;
    WindowMananger& windowManager = WindowMananger::getInstance();
    windowManager.init();
    const auto messageBox = engine::make<TipsData>();
    messageBox->type = 2;  // without a cancel button
    messageBox->onSubClick = [](const engine::Value& box) {
        clickedButtons += box.asShared<TipsData>()->des;
    };
    messageBox->onCancelClick = [](const engine::Value&) { clickedButtons += "cancelled"; };
    messageBox->des = "again?";
    openWindow("TipsWindow", messageBox);
    ASSERT_TRUE(windowManager.isWindowShowing("TipsWindow"));
    engine::Frame::getInstance().run();  // builds the window
    Recording("0 cancel\n0 confirm\n0 confirm").play();
    EXPECT_EQ(clickedButtons, "again?");
    EXPECT_FALSE(windowManager.isWindowShowing("TipsWindow"));
}

TEST(Recording, aRecordingFailsIfAScriptThrowsMeanwhile) {
    const Recording emptyRecording(""), recording("1 quit");
    engine::log::error("there is no picture");
    EXPECT_FALSE(recording.hasFailed());
    engine::runGuarded("a script", [] { throw engine::FormatError("it makes no sense"); });
    EXPECT_TRUE(recording.hasFailed());
    EXPECT_FALSE(emptyRecording.hasFailed());
}

TEST(Recording, theErrorMessageQuotesTheInvalidLineOfARecording) {
    for (const char* invalidLine : {"press 1 2", "1 press 1", "1 press a b", "1 dance", "1 key enter!",
                                    "1 release 5", "1 type", "1 turn 5", "1 print skill", "0 quit"})
        try {
            Recording(std::string("0.5 release\n") + invalidLine);
            ADD_FAILURE() << invalidLine;
        } catch (const engine::FormatError& error) {
            EXPECT_THAT(error.what(), HasSubstr("line 2 of the recording, \"" + std::string(invalidLine)));
        }
}

TEST(Settings, theSampleSettingsAreCompleteAndTheDocumentationExplainsThem) {
    std::string loggedText;
    engine::log::startListening([&](const engine::LogLine& line) { loggedText += line.text; });
    engine::readSettings(engine::files::read("sample/settings.json"),
                         Deployment::getInstance().allSettings());
    EXPECT_EQ(loggedText, "");

    const std::string page = engine::files::read("docs/release.md");
    for (const engine::Setting& setting : Deployment::getInstance().allSettings())
        EXPECT_THAT(page, HasSubstr(fmt::format("| `{}` | {} |\n", setting.key, setting.description)));
}

TEST(Client, onAndroidPackagedFilesAreReadFromTheApk) {
    const engine::TemporaryFolder folder;
    engine::files::write(folder / "game.apk",
                         engine::makeZip({{"assets/sdkConfig.txt", "{\"Platform\": \"nosdk\"}"}}));
    engine::platform(Platform::android);
    engine::Application& application = engine::Application::getInstance();
    application.dataPath(folder / "game.apk");

    const auto request = engine::WebRequest::get(application.packagedAssetsPath() + "/sdkConfig.txt");
    while (!request->isDone()) engine::Frame::getInstance().run();
    EXPECT_EQ(request->error(), "");
    EXPECT_EQ(request->text(), "{\"Platform\": \"nosdk\"}");
}

/// Runs the client's program in a process of its own, as from a shell.
class ClientProgramTest : public testing::Test {
protected:
    int runClient(const std::string& arguments, const std::string& launcher = "") {
        const std::string command =
            launcher + CLIENT_PROGRAM " --headless --data " + folder.path + " " + arguments;
        const int status = std::system((command + " 2> " + folder / "log").c_str());
        clientLog = engine::files::read(folder / "log");
        return WEXITSTATUS(status);
    }

    engine::TemporaryFolder folder;
    std::string clientLog;
};

TEST_F(ClientProgramTest, theClientPlaysARecordingWithoutAScreenAndQuits) {
    engine::files::write(folder / "tour",
                         "0 press 5 5\n0.1 release\n0.3 picture " + folder / "a.png" + "\n0.3 quit\n");
    engine::files::write(folder / "game.apk", engine::makeZip({{"assets/sdkConfig.txt", "{}"}}));
    EXPECT_EQ(runClient("--platform android --package " + folder / "game.apk" +
                        " --settings sample/settings.json --play " + folder / "tour"),
              0)
        << clientLog;
    EXPECT_THAT(clientLog, HasSubstr("play: 0.1 release"));
    EXPECT_THAT(clientLog, testing::Not(HasSubstr("Error:")));
    EXPECT_EQ(engine::Image::decode(engine::files::read(folder / "a.png")).width(), 1280);
}

TEST_F(ClientProgramTest, aSignalEndsTheClientEvenDuringAnEndlessScript) {
    engine::files::write(folder / "scripts/main.lua", R"(
        function onFrame()
            print "looping"
            while true do pcall(function() while true do end end) end
        end
        onFrameEnd = onFrame
    )");
    const tools::ScriptPack pack = tools::makeScriptPack(folder / "scripts");
    engine::files::write(folder / "content/lua/casual.gl", pack.scripts);
    engine::files::write(folder / "content/lua/casualDes.gl", pack.index);
    standin::ContentServer server(folder / "content");
    std::string settings = engine::files::readText("sample/settings.json");
    settings = engine::text::replaceAll(settings, "127.0.0.1:8091", server.webServer().host());
    engine::files::write(folder / "settings", settings);

    engine::files::write(folder / "end.sh", R"(
        timeout -s KILL 60 "$@" &
        for i in $(seq 600); do
            grep -q looping "$LOG" && break
            sleep 0.1
        done
        kill $!
        wait $!
    )");
    EXPECT_EQ(
        runClient("--settings " + folder / "settings", "LOG=" + folder / "log" + " sh " + folder / "end.sh "),
        0);
    EXPECT_THAT(clientLog, HasSubstr("client: the end"));
}

TEST_F(ClientProgramTest, theClientRefusesInvalidSettingsAndLogsTheirNames) {
    engine::files::write(folder / "settings", "{\"loginKey\": \"hunter2\"}");
    EXPECT_EQ(runClient("--settings " + folder / "settings"), 1);
    EXPECT_THAT(clientLog, HasSubstr("\"loginKey\" must have 32 characters"));
    EXPECT_THAT(clientLog, testing::Not(HasSubstr("hunter2")));
}

}  // namespace
}  // namespace client
