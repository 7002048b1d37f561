#include "client/config/ByteArray.h"
#include "client/config/tables/BodilyConfigData.h"
#include "client/config/tables/BusConfigData.h"
#include "client/config/tables/ErrorCodeConfigData.h"
#include "client/config/tables/FirstConfigData.h"
#include "client/config/tables/IosReplaceConfigData.h"
#include "client/config/tables/LangConfigData.h"
#include "client/config/tables/LoadingTipsConfigData.h"
#include "client/config/tables/ModuleReData.h"
#include "client/config/tables/RoleConfigData.h"
#include "client/config/tables/SoundConfigData.h"
#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

namespace client {
namespace {

using namespace std::string_literals;
using testing::ElementsAre;

/// Converts the text form of a table to its binary form, and reads that. So each test covers both forms.
template <class Table>
std::shared_ptr<Table> readTable(const std::string& text) {
    const std::string binaryForm = engine::make<Table>()->decodeFromStr(text);
    const auto table = engine::make<Table>();
    ByteArray reader(binaryForm);
    table->decodeFromByteArray(reader);
    return table;
}

TEST(ConfigTables, aTableFileHasAHeaderARowCountAndTheRows) {
    const std::string file =
        "\3\0old"s + "\2\0\0\0"s + "\5\0\0\0\2\0hi"s + "\xFF\xFF\xFF\xFF\4\0a\\nb"s + "rest";
    const auto table = engine::make<LangConfigData>();
    ByteArray reader(file);
    table->decodeFromByteArray(reader);
    EXPECT_THAT(table->lanDic,
                testing::UnorderedElementsAre(testing::Pair(5, "hi"), testing::Pair(-1, "a\nb")));

    // A file that is cut short anywhere is refused, and the table keeps its rows.
    for (std::size_t length = 0; length < file.size() - 4; ++length) {
        ByteArray truncatedReader(std::string_view(file).substr(0, length));
        EXPECT_THROW(table->decodeFromByteArray(truncatedReader), engine::FormatError) << length;
    }
    EXPECT_EQ(table->lanDic.size(), 2u);
}

TEST(ConfigTables, aLaterTextReplacesTheOneWithTheSameNumber) {
    std::string loggedText;
    engine::log::startListening([&](const engine::LogLine& line) { loggedText += line.text; });
    EXPECT_EQ(readTable<LangConfigData>("5\nfirst\n5\nsecond\n6")->lanDic.at(5), "second");
    EXPECT_EQ(loggedText, "same lang:5same lang:5");
    EXPECT_EQ(readTable<ErrorCodeConfigData>("7\nfull\\nup\n7\nover")->configs.at(7), "over");
    // The text form of the error table has "\n" for a line break, and the binary form has a real one.
    EXPECT_EQ(readTable<ErrorCodeConfigData>("7\nfull\\nup")->configs.at(7), "full\nup");
}

TEST(ConfigTables, theStartupTablesAlwaysIncludeTheForbiddenRoleNames) {
    const auto startupTables = readTable<FirstConfigData>("lang\n1\n1\ntb_hero\n2\n2\nhalf\n1");
    ASSERT_EQ(startupTables->getOneTypeList().size(), 2u);
    EXPECT_EQ(startupTables->getOneTypeList()[0].fileName, "lang");
    EXPECT_EQ(startupTables->getOneTypeList()[1].fileName, "roleName");
    EXPECT_EQ(startupTables->getFirstFileList().size(), 2u);
    ASSERT_EQ(startupTables->getSecondFileList().size(), 1u);
    EXPECT_EQ(startupTables->getFileData("tb_hero").type, 2);
    EXPECT_EQ(startupTables->getFileData("half").sort, -1);
    EXPECT_EQ(readTable<FirstConfigData>("")->fileList.size(), 1u);
}

TEST(ConfigTables, tableRowsKeepTheOrderOfTheLinesInTheFile) {
    EXPECT_THAT(readTable<RoleConfigData>("a\r\n\nb c\na\n")->list, ElementsAre("a", "b c", "a"));
    const auto bus = readTable<BusConfigData>("0.5\nslow\n2\nfast\n3");
    ASSERT_EQ(bus->_list.size(), 2u);
    EXPECT_EQ(bus->_list[0].p, 0.5f);
    EXPECT_EQ(bus->_list[1].r, "fast");
    const auto modules = readTable<ModuleReData>("bag,BagWin,SellWin\r\nshop,SellWin\n");
    EXPECT_EQ(modules->getModuleByWin("SellWin"), "bag");
    EXPECT_EQ(modules->getModuleByWin("sellwin"), std::nullopt);
}

TEST(ConfigTables, soundsAndModelSizesAreReadFromTheirTables) {
    const auto sounds = readTable<SoundConfigData>("denglubgm,100,1,2,3,4,-5,6,7,40,8,login\n");
    const SoundStruct& sound = sounds->configs.at("denglubgm");
    EXPECT_EQ(sound.fileName, "login");
    EXPECT_EQ(sound.unique, 4);
    EXPECT_EQ(sound.px, -5.0f);
    EXPECT_EQ(sound.maxDistance, 40.0f);
    EXPECT_THROW(readTable<SoundConfigData>("short,1,2"), engine::FormatError);
    EXPECT_THROW(readTable<SoundConfigData>("large,70000,1,2,3,4,5,6,7,8,9,x"), engine::FormatError);

    const auto bodies = readTable<BodilyConfigData>("ogre,0,1,2,3,2.5\nghost,2,1,1,1,0\n");
    const BodilyConfigStruct* ogre = bodies->getConfig("ogre");
    EXPECT_EQ(ogre->center(), engine::Vector3(0, 1, 0));
    EXPECT_EQ(ogre->size(), engine::Vector3(2, 3, 2.5f));
    EXPECT_EQ(ogre->position(), engine::Vector3(0, 0, 0));
    // The row has a centre, but the flag for the centre isn't 1, so the default centre is used.
    EXPECT_EQ(bodies->getConfig("ghost")->center(), engine::Vector3(0, 1, 0));
    EXPECT_EQ(bodies->getConfig("nobody"), nullptr);
}

TEST(ConfigTables, eachEditionOfTheGameCanUseOtherTableFiles) {
    const auto fileReplacements =
        readTable<IosReplaceConfigData>("2,lang,lang_b,error,error_b,alone\n3,lang,x\n3,role,y\n");
    EXPECT_EQ(fileReplacements->getReplaceName(2, "lang"), "lang_b");
    EXPECT_EQ(fileReplacements->getReplaceName(2, "alone"), "alone");
    EXPECT_EQ(fileReplacements->getReplaceName(3, "lang"),
              "lang");  // the later row of edition 3 replaces the first
    EXPECT_EQ(fileReplacements->getReplaceName(4, "lang"), "lang");
}

TEST(ConfigTables, aLoadingTipStaysForFiveSeconds) {
    engine::Clock& clock = engine::Clock::getInstance();
    clock.freeze();
    const auto tips = readTable<LoadingTipsConfigData>("1\nrest\n2\nbuild\n3\nshare\n4");
    std::set<std::string> shownTips;
    for (int i = 0; i < 200; ++i) {
        const std::string tip = tips->getShowTipsByRandom();
        clock.advance(4.9);
        EXPECT_EQ(tips->getShowTipsByRandom(), tip);
        clock.advance(0.2);
        shownTips.insert(tip);
    }
    EXPECT_THAT(shownTips, ElementsAre("build", "rest", "share"));
    EXPECT_EQ(readTable<LoadingTipsConfigData>("")->getShowTipsByRandom(), "");
}

}  // namespace
}  // namespace client
