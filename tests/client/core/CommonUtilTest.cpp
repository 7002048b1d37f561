#include "client/core/CommonUtil.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/java/JavaStandIn.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(CommonUtil, theBatteryLevelIsReadFromThePhone) {
    engine::JavaStandIn& phone = engine::JavaStandIn::getInstance();
    phone.batteryLevel = 0.25f;
    EXPECT_EQ(CommonUtil::getBatteryLevel(), 80);  // the default value on all platforms except Android
    engine::platform(engine::Platform::android);
    EXPECT_EQ(CommonUtil::getBatteryLevel(), 25);
    phone.setAnswer(engine::JavaStandIn::activityClassName, "registerReceiver",
                    [](auto&, auto&) -> engine::Value {
                        return engine::make<engine::JavaObject>("intent without extras");
                    });
    EXPECT_EQ(CommonUtil::getBatteryLevel(), 50);
    phone.setAnswer(engine::JavaStandIn::activityClassName, "registerReceiver",
                    [](auto&, auto&) -> engine::Value { throw engine::JavaError("not allowed"); });
    EXPECT_EQ(CommonUtil::getBatteryLevel(), 80);
}

TEST(CommonUtil, theTextureReportIsWrittenToAFile) {
    const engine::TemporaryFolder folder;
    engine::Application::getInstance().dataPath(folder.path);
    CommonUtil::showTextureInfo();
    EXPECT_TRUE(engine::files::readText(folder / "textureInfo.txt").starts_with("纹理内存：0,串内存：0,"));

    // On Android, dataPath() is the application package, so the file is written to persistentDataPath().
    engine::platform(engine::Platform::android);
    engine::Application::getInstance().persistentDataPath(folder / "persistent");
    CommonUtil::showTextureInfo();
    EXPECT_TRUE(engine::files::exists(folder / "persistent/textureInfo.txt"));
}

TEST(CommonUtil, theMd5DigestOfATextIsCorrect) {
    EXPECT_EQ(CommonUtil::getMD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
}

}  // namespace
}  // namespace client
