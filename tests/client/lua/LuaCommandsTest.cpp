#include "client/core/LogManager.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/update/CWebUpdateBackMgr.h"
#include "client/resource/update/CWebUpdateResMgr.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/script/State.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace client {
namespace {

TEST(LuaCommands, scriptsSteerTheBackgroundDownloadsByNumber) {
    CWebUpdateBackMgr& download = CWebUpdateBackMgr::getInstance();
    CWebUpdateResMgr& update = CWebUpdateResMgr::getInstance();
    LuaUtil::setValue(50, 12.5);
    EXPECT_EQ(update.SAVE_INTERVAL, 12);
    LuaUtil::setValue(63, "5");
    EXPECT_EQ(download.maxErrorDownNum, 5);
    LuaUtil::setValue(65, 0.5);
    EXPECT_EQ(download.calcDownIntervalTime, 0.5f);
    download.m_totalSize = 9'000'000'000;
    EXPECT_EQ(LuaUtil::setValue(57, {}), engine::Value(9'000'000'000));
    EXPECT_EQ(LuaUtil::setValue(53, {}), engine::Value(download.isUpdatingBgOver));
    EXPECT_THAT([] { LuaUtil::setValue(63, "many"); },
                testing::ThrowsMessage<engine::ArgumentError>(
                    testing::StartsWith("command 63 (failures after which a file is given up for now): ")));
    EXPECT_TRUE(LuaUtil::setValue(-1, 5).isNone());

    const engine::script::State scripts([](const std::string&) { return std::nullopt; });
    update.inlayFileParam = engine::make<FileListLoadParam>();
    const auto file = engine::script::Table::make();
    for (const char* number : {"type", "size", "isModel", "loadLv", "state"}) file.set(number, 2);
    file.set("path", "/made/by/a/script");
    file.set("md5", "a");
    LuaUtil::setValue(51, file.value());
    EXPECT_EQ(update.getInlayFileVo("/made/by/a/script")->size(), 2);
}

TEST(LuaCommands, scriptsKeepTheFightLog) {
    const engine::TemporaryFolder folder;
    engine::Application::getInstance().packagedAssetsPath(folder.path);
    LuaUtil::setValue(10000, "attack");
    LuaUtil::setValue(10003, 7);
    LuaUtil::setValue(10002, {});
    EXPECT_EQ(engine::files::readText(folder / "fightLog.txt"), "attack\n7\n");
    LuaUtil::setValue(10001, {});
    EXPECT_TRUE(LogManager::getInstance().fightList.empty());
}

}  // namespace
}  // namespace client
