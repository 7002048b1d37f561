#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Settings.h"
#include "engine/app/StoredSettings.h"
#include "engine/core/Log.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace engine {
namespace {

using testing::HasSubstr;
using testing::Not;

class SettingsTest : public testing::Test {
protected:
    /// Reads these settings. Returns the log lines and the error message that this causes.
    std::string readAndTakeMessages(std::string_view json) {
        std::string text;
        const int listenerKey = log::startListening([&](const LogLine& line) { text += line.text; });
        try {
            readSettings(json, settingsTable);
        } catch (const Error& error) {
            text += error.what();
        }
        log::stopListening(listenerKey);
        return text;
    }

    std::string host = "before";
    std::string secret;
    std::int64_t vector = 0;
    const Setting settingsTable[3] = {
        {"host", &host, ""}, {"secret", &secret, "", 4}, {"vector", &vector, ""}};
};

TEST_F(SettingsTest, settingsAreReadIntoTheirVariables) {
    EXPECT_EQ(readAndTakeMessages(R"({"vector": -9223372036854775808, "secret": "abcd", "host": ""})"), "");
    EXPECT_EQ(host, "");
    EXPECT_EQ(secret, "abcd");
    EXPECT_EQ(vector, INT64_MIN);
}

TEST_F(SettingsTest, errorsShowTheNameOfASettingButNeverItsValue) {
    const std::string wrongValueMessages =
        readAndTakeMessages(R"({"secret": "hunter2", "vector": 18446744073709551615})");
    EXPECT_THAT(wrongValueMessages, HasSubstr(R"("host" is missing)"));
    EXPECT_THAT(wrongValueMessages, HasSubstr(R"("secret" must have 4 characters)"));
    EXPECT_THAT(wrongValueMessages, HasSubstr(R"("vector" must be a whole number)"));
    EXPECT_EQ(host, "before") << "a setting was changed although another one is invalid";

    const std::string unknownNameMessages =
        readAndTakeMessages(R"({"host": "h", "secret": "abcd", "vector": 1, "hots": "hunter2"})");
    EXPECT_THAT(unknownNameMessages, HasSubstr("\"hots\""));

    const std::string syntaxErrorMessages = readAndTakeMessages("{\n\"secret\": \"hunter2\" \"hunter2\"}");
    EXPECT_NE(syntaxErrorMessages, "");
    for (const std::string& text : {wrongValueMessages, unknownNameMessages, syntaxErrorMessages,
                                    readAndTakeMessages("[\"hunter2\"]"), readAndTakeMessages("hunter2")})
        EXPECT_THAT(text, Not(HasSubstr("hunter2")));
}

TEST(StoredSettings, storedSettingsSurviveARestart) {
    const TemporaryFolder folder;
    const std::string path = folder / "stored.json";
    StoredSettings& settings = StoredSettings::getInstance();
    settings.open(path);
    settings.setInt("volume", -5);
    settings.setFloat("battery", 0.1f);
    settings.setFloat("whole", 1);
    settings.setString("login", "{\"名\": 1}\n");
    settings.setInt("gone", 1);
    settings.remove("gone");
    EXPECT_FALSE(files::exists(path)) << "the file was written before save() was called";
    settings.save();

    settings.open(path);
    EXPECT_EQ(settings.getInt("volume", 7), -5);
    EXPECT_EQ(settings.getFloat("battery"), 0.1f);
    EXPECT_EQ(settings.getFloat("whole"), 1);
    EXPECT_EQ(settings.getString("login"), "{\"名\": 1}\n");
    EXPECT_FALSE(settings.has("gone"));
    EXPECT_EQ(settings.getInt("gone", 7), 7);
    EXPECT_EQ(settings.getInt("login", 7), 7) << "a text was read as a number instead of the default value";

    files::remove(path);
    settings.setInt("volume", -5);
    settings.save();
    EXPECT_FALSE(files::exists(path)) << "nothing changed, so nothing is written";
}

TEST(StoredSettings, savingSettingsIsRetriedAfterAFailure) {
    const TemporaryFolder folder;
    const std::string path = folder / "stored.json";
    Clock& clock = Clock::getInstance();
    clock.freeze();
    int loggedLineCount = 0;
    const int listenerKey = log::startListening([&](const LogLine&) { ++loggedLineCount; });
    StoredSettings& settings = StoredSettings::getInstance();
    settings.open(path);
    const auto saveEveryFrameForSeconds = [&](int seconds) {
        for (int i = 0; i < seconds * 50; ++i, clock.advance(0.02)) settings.save();
    };

    files::makeFolder(path);  // a folder of this name, so that the file can't be written
    settings.setInt("volume", 3);
    saveEveryFrameForSeconds(60);
    EXPECT_EQ(loggedLineCount, 1) << "repeated failures must be logged only once";
    files::removeFolder(path);
    saveEveryFrameForSeconds(10);
    EXPECT_TRUE(files::exists(path));

    files::remove(path);
    files::makeFolder(path);
    settings.setInt("volume", 4);
    settings.save();
    files::removeFolder(path);
    Application::getInstance().quit();
    settings.save();
    EXPECT_TRUE(files::exists(path)) << "the settings weren't saved when the application ended";
    log::stopListening(listenerKey);
}

TEST(StoredSettings, aDamagedSettingsFileIsRenamedAndReplaced) {
    const TemporaryFolder folder;
    const std::string path = folder / "stored.json";
    for (const char* damagedJson : {"", "{\"a\": 1", "[]"}) {
        files::write(path, damagedJson);
        StoredSettings& settings = StoredSettings::getInstance();
        settings.open(path);
        EXPECT_FALSE(settings.has("a"));
        EXPECT_EQ(files::read(path + ".broken"), damagedJson);
        settings.setInt("a", 2);
        settings.save();
        settings.open(path);
        EXPECT_EQ(settings.getInt("a"), 2);
    }
}

}  // namespace
}  // namespace engine
