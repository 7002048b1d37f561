#include "engine/app/Application.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>

namespace engine {
namespace {

TEST(Platform, thePlatformIsWindowsByDefault) {
    EXPECT_EQ(platform(), Platform::windowsPlayer);
    platform(Platform::android);
    EXPECT_TRUE(isPhone());
    EXPECT_FALSE(isWindows());
    EXPECT_EQ(platformFromName(platformName()), Platform::android);
    EXPECT_EQ(platformFromName("toaster"), std::nullopt);
}

TEST(Application, thePathOfPackagedAssetsDependsOnThePlatform) {
    Application& application = Application::getInstance();
    application.dataPath("\\games\\app/");
    EXPECT_EQ(application.packagedAssetsPath(), "/games/app/StreamingAssets");
    platform(Platform::iphone);
    EXPECT_EQ(application.packagedAssetsPath(), "/games/app/Raw");
    platform(Platform::android);
    EXPECT_EQ(application.packagedAssetsPath(), "jar:file:///games/app!/assets");
    application.packagedAssetsPath("/elsewhere");
    EXPECT_EQ(application.packagedAssetsPath(), "/elsewhere");
}

/// Replaces xdg-open, with which the system opens addresses, and records its arguments.
class FakeXdgOpen {
public:
    FakeXdgOpen() {
        mkfifo((folder / "told").c_str(), 0600);
        files::write(folder / "xdg-open", "#!/bin/sh\nprintf '%s|' \"$#\" \"$@\" > " + folder / "told");
        std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
        setenv("PATH", (folder.path + ":" + std::getenv("PATH")).c_str(), 1);
    }
    std::string receivedArguments() const { return files::read(folder / "told"); }

private:
    TemporaryFolder folder;
};

TEST(Application, openUrlOpensWebPagesAndAppsButNoFiles) {
    const FakeXdgOpen opener;
    Application& application = Application::getInstance();
    std::string loggedText;
    log::startListening([&](const LogLine& line) { loggedText += line.text + "\n"; });

    for (const std::string address : {"HTTPS://host/?a=$(reboot)&b=';reboot", "http://host/profile:1",
                                      "market://details?id=game;reboot", "tel:110"}) {
        application.openUrl(address);
        EXPECT_EQ(opener.receivedArguments(), "1|" + address + "|");
    }
    EXPECT_EQ(loggedText, "");

    for (const char* address :
         {"", "http", "https:", "/etc/passwd", "File:///etc/passwd", "c:/autoexec.bat", "../passwd:", "-h",
          "--version:1", "https://host/ b", "javascript:http://x", "content://contacts", "intent://x",
          "help:/etc/passwd", "trash:///", "smb://host/share", "file://host/share/a.exe", "shell:startup",
          "a-browser://File:///x"}) {
        loggedText.clear();
        application.openUrl(address);
        EXPECT_NE(loggedText.find("isn't opened"), std::string::npos) << address;
    }
}

}  // namespace
}  // namespace engine
