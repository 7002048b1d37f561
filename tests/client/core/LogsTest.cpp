#include "client/core/GlobalVar.h"
#include "client/core/LogManager.h"
#include "client/core/OutLog.h"
#include "client/core/RecordeBundles.h"
#include "client/resource/UrlManager.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/device/Window.h"
#include "engine/input/Input.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tests/engine/scene/SceneTest.h"

#include <thread>

namespace client {
namespace {

using engine::Platform;
using engine::SceneObject;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;
using testing::StartsWith;

const std::string byteOrderMark = "\xEF\xBB\xBF";

/// In these tests, the client runs on Android. `folder` is its data folder, which is empty at first.
class Logs : public engine::SceneTest {
protected:
    Logs() {
        engine::platform(Platform::android);
        engine::Application::getInstance().persistentDataPath(folder.path);
    }

    std::vector<std::string> linesOf(const std::string& file) const {
        const std::string text = engine::files::readText(folder / file);
        const auto lines = engine::text::split(text, "\n");
        EXPECT_EQ(lines.back(), "") << "the last line of the file must end with a line break";
        return {lines.begin(), lines.end() - 1};
    }

    engine::TemporaryFolder folder;
};

TEST_F(Logs, errorsOfThisRunAreWrittenToTheErrorLogWithTheirStack) {
    engine::files::write(folder / "outLog.txt", "from an earlier run");
    OutLog::Log({"lost"});
    SceneObject::make("entry").add<OutLog>();
    runFrame();

    engine::log::info("plain");
    engine::log::warn("warning");
    OutLog::Log({"login", 7, true});
    engine::log::error("no such table");
    runFrame();
    const auto lines = linesOf("outLog.txt");
    ASSERT_GT(lines.size(), 2);
    EXPECT_EQ(lines[0], "login, 7, True");
    EXPECT_EQ(lines[1], "no such table");
    EXPECT_THAT(engine::files::read(folder / "outLog.txt"),
                AllOf(StartsWith(byteOrderMark + "login"), HasSubstr("errorsOfThisRun")));
}

TEST_F(Logs, theErrorLogAcceptsLinesFromAllThreads) {
    OutLog& log = SceneObject::make("entry").add<OutLog>();
    runFrame();
    log.enabled(false);
    std::vector<std::thread> downloads;
    for (int i = 0; i < 4; ++i)
        downloads.emplace_back([] {
            for (int line = 0; line < 25; ++line) OutLog::Log({line});
        });
    for (std::thread& download : downloads) download.join();
    runFrame();
    EXPECT_FALSE(engine::files::exists(folder / "outLog.txt")) << "a disabled OutLog must not write its file";
    log.enabled(true);
    runFrame();
    EXPECT_EQ(linesOf("outLog.txt").size(), 100);
    EXPECT_EQ(OutLog::mLines().size(), 21);
    EXPECT_EQ(OutLog::mLines().back(), "24");
}

TEST_F(Logs, anUnwritableErrorLogIsReportedOnceAndLosesNoLines) {
    SceneObject::make("entry").add<OutLog>();
    runFrame();
    engine::files::makeFolder(folder / "outLog.txt");
    OutLog::Log({"first"});
    OutLog::Log({"second"});
    loggedLines.clear();
    for (int i = 0; i < 5; ++i) runFrame();
    EXPECT_THAT(loggedLines, ElementsAre(HasSubstr("outLog.txt")));
    engine::files::removeFolder(folder / "outLog.txt");
    runFrame();
    EXPECT_THAT(linesOf("outLog.txt"), ElementsAre("first", "second"));
}

TEST_F(Logs, theErrorLogHasALimitedSizeInMemoryAndOnDisk) {
    SceneObject::make("entry").add<OutLog>();
    runFrame();
    engine::files::makeFolder(folder / "outLog.txt");
    for (int i = 0; i < 10'000; ++i) OutLog::Log({i});
    runFrame();
    engine::files::removeFolder(folder / "outLog.txt");
    runFrame();
    const auto bufferedLines = linesOf("outLog.txt");
    EXPECT_LT(bufferedLines.size(), 5000);
    EXPECT_EQ(bufferedLines.back(), "9999");

    constexpr std::size_t maxLogBytes = 8 << 20;
    const std::string stack(100'000, 'x');
    for (int i = 0; i < 300; ++i) {
        OutLog::Log({i, stack});
        runFrame();
        ASSERT_LT(engine::files::fileSize(folder / "outLog.txt"), maxLogBytes * 5 / 4);
    }
    const auto remainingLines = linesOf("outLog.txt");
    EXPECT_GT(remainingLines.size(), maxLogBytes / stack.size() - 2);
    for (std::size_t i = 0; i < remainingLines.size(); ++i)
        ASSERT_THAT(remainingLines[i], StartsWith(std::to_string(300 - remainingLines.size() + i) + ", x"))
            << "the shortened log must only have whole lines";
}

TEST_F(Logs, developersCanCopyAndClearTheLogsOnTheScreen) {
    engine::Screen::getInstance().resize(800, 600);
    const engine::Window window({.title = "", .width = 800, .height = 600, .isHeadless = true});
    const auto press = [this](float x, float yFromTop) {
        for (const auto phase : {engine::TouchPhase::began, engine::TouchPhase::ended}) {
            engine::Input::getInstance().reportTouch(engine::Input::mouseFinger, phase, {x, 600 - yFromTop});
            runFrame();
        }
    };
    SceneObject::make("entry").add<OutLog>();
    GlobalVar::mustShowLog = true;
    runFrame();
    OutLog::Log({"no such table"});
    LogManager::getInstance().list = {"connecting", "connected"};
    runFrame();

    constexpr float cleanButtonY = 410, showLogButtonY = 445, closeButtonY = 480, copyButtonY = 515;
    press(400, copyButtonY);
    EXPECT_EQ(engine::clipboardText(), "")
        << "the copy button must do nothing while the log window is closed";
    press(700, 20);
    press(400, showLogButtonY);
    press(400, copyButtonY);
    EXPECT_EQ(engine::clipboardText(), "connected\nconnecting\n");
    press(400, cleanButtonY);
    EXPECT_THAT(OutLog::mLines(), ElementsAre());
    EXPECT_THAT(LogManager::getInstance().list, ElementsAre());
    EXPECT_THAT(linesOf("outLog.txt"), ElementsAre("no such table"));

    press(400, closeButtonY);
    OutLog::Log({"another"});
    press(400, cleanButtonY);
    EXPECT_THAT(OutLog::mLines(), ElementsAre("another"));
}

TEST_F(Logs, theStackTraceContainsTheCallingFunctions) {
    EXPECT_THAT(OutLog::stackTrace(), MatchesRegex("\r\n FileName=.* fullname=.*Logs.* function=TestBody.*"));
}

TEST_F(Logs, writingTheFightLogReplacesTheOldFile) {
    LogManager& log = LogManager::getInstance();
    log.WriteFightLogToTxt();
    EXPECT_FALSE(engine::files::exists(folder / "fightLog.txt"));
    log.addFightLog("{attack}");
    log.addFightLog("hurt {}", true);
    EXPECT_THAT(loggedLines, ElementsAre("hurt {}"));
    for (int i = 0; i < 2; ++i) log.WriteFightLogToTxt();
    EXPECT_EQ(engine::files::read(folder / "fightLog.txt"), byteOrderMark + "{attack}\nhurt {}\n");
    log.clearFightLog();
    log.WriteFightLogToTxt();
    EXPECT_EQ(linesOf("fightLog.txt").size(), 2);

    engine::platform(Platform::windowsPlayer);
    engine::Application::getInstance().packagedAssetsPath(folder / "packaged");
    log.addFightLog("on a desktop");
    log.WriteFightLogToTxt();
    EXPECT_THAT(linesOf("packaged/fightLog.txt"), ElementsAre("on a desktop"));
}

TEST_F(Logs, theDebugLogKeepsItsNewestHundredLines) {
    for (int i = 0; i <= 100; ++i) LogManager::getInstance().showLog(std::to_string(i));
    const auto& list = LogManager::getInstance().list;
    EXPECT_EQ(list.size(), 100);
    EXPECT_THAT(list.front(), MatchesRegex("1 Time: [0-9.]+"));
}

class ResourceLogTest : public Logs {
protected:
    void startRecording() { recorder.InitRecorde(); }
    /// The names of the recorded resources, without their times.
    std::vector<std::string> recordedNames() const {
        std::vector<std::string> resourceNames;
        for (const std::string& line : linesOf(logFile)) {
            EXPECT_THAT(line, MatchesRegex(".+----time:20..-..-.. ..:..:.."));
            resourceNames.push_back(line.substr(0, line.find("----time:")));
        }
        return resourceNames;
    }

    RecordeBundles& recorder = RecordeBundles::getInstance();
    const std::string logFile = "qzResources/RecordLoadResTool/res_log.txt";
};

TEST_F(ResourceLogTest, eachRequestedResourceIsRecordedOnceAcrossAllRuns) {
    UrlManager::serverResourcesPath = "http://content/res";
    startRecording();
    for (const char* path : {"/a.ab", "http://content/res/b.ab", "/a.ab"}) recorder.Recorde(path);
    recorder.WriteToFile(true);
    EXPECT_THAT(recordedNames(), ElementsAre("/a.ab", "/b.ab"));

    startRecording();  // the next run of the client
    for (const char* path : {"/b.ab", "/c.ab"}) recorder.Recorde(path);
    recorder.WriteToFile(true);
    EXPECT_THAT(recordedNames(), ElementsAre("/a.ab", "/b.ab", "/c.ab"));
}

TEST_F(ResourceLogTest, theResourceLogIsSavedOnceAMinuteUnlessSwitchedOff) {
    startRecording();
    const auto savedNameCountAfter = [this](double seconds) {
        engine::Clock::getInstance().advance(seconds);
        recorder.OnFrame();
        return engine::files::exists(folder / logFile) ? recordedNames().size() : 0;
    };
    recorder.Recorde("/a.ab");
    EXPECT_EQ(savedNameCountAfter(59), 0);
    EXPECT_EQ(savedNameCountAfter(2), 1);
    recorder.setRecordeBundle(false);
    recorder.Recorde("/b.ab");
    EXPECT_EQ(savedNameCountAfter(100), 1);
    recorder.CleanSubBundles();
    recorder.Recorde("/c.ab");
    recorder.Recorde("/b.ab");
    recorder.setRecordeBundle(true);
    EXPECT_EQ(savedNameCountAfter(0), 3);
    EXPECT_THAT(recordedNames(), ElementsAre("/a.ab", "/c.ab", "/b.ab"));
}

TEST_F(ResourceLogTest, resourceNamesThatCouldntBeSavedAreSavedLater) {
    startRecording();
    engine::files::makeFolder(folder / logFile);
    recorder.Recorde("/a.ab");
    recorder.WriteToFile(true);
    engine::files::removeFolder(folder / logFile);
    recorder.WriteToFile(true);
    EXPECT_THAT(recordedNames(), ElementsAre("/a.ab"));
    engine::files::removeFolder(folder / "qzResources");

    engine::platform(Platform::other);
    startRecording();
    recorder.Recorde("/b.ab");
    recorder.WriteToFile(true);
    EXPECT_THAT(engine::files::foldersIn(folder.path), ElementsAre());
}

}  // namespace
}  // namespace client
