#include "engine/EngineClasses.h"
#include "engine/app/Files.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Error.h"
#include "engine/core/Zip.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tools/pack/Packing.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

namespace tools {
namespace {

TEST(Packing, theClientCanOpenAPackedBundle) {
    const std::string folder = testing::TempDir() + "packing";
    engine::files::removeFolder(folder);
    engine::registerEngineClasses();
    engine::files::write(folder + "/a.txt", "first by name");
    engine::files::write(folder + "/inner/lamp.template.json", R"({"name": "lamp"})");
    engine::files::write(folder + "/order.txt", "inner/lamp.template.json\n");

    const std::string bytes = makeBundle(folder);
    EXPECT_EQ(bytes, makeBundle(folder));
    const auto bundle = engine::Bundle::open(bytes);
    ASSERT_TRUE(bundle);
    EXPECT_EQ(bundle->names(), (std::vector<std::string>{"inner/lamp.template.json", "a.txt"}));
    EXPECT_TRUE(bundle->find<engine::Template>("inner/lamp.template.json"));
    bundle->unload();

    const std::string packagePath = folder + "/new/game.apk";
    writePackage(folder, packagePath);
    writePackage(folder, packagePath);
    EXPECT_EQ(engine::ZipArchive::fromFile(packagePath).members().size(), 3u)
        << "the package shouldn't contain itself";
    EXPECT_EQ(engine::ZipArchive::fromFile(packagePath).read("inner/lamp.template.json"),
              R"({"name": "lamp"})");
    EXPECT_EQ(makeFileList(folder + "/inner"),
              "/lamp.template.json,77f31c973a6cffa460e5eb92d070823b,16,1,0\n");
    engine::files::write(folder + "/order.txt", "gone.txt");
    EXPECT_THROW(makeBundle(folder), engine::ArgumentError);
    engine::files::removeFolder(folder);
    EXPECT_THROW(makeBundle(folder), engine::FileError);
}

TEST(Packing, packingAnUnknownKindOfFileReportsTheFileName) {
    engine::registerEngineClasses();
    for (const char* name : {"inner/walk.dance.json", "steps.dance"}) {
        const engine::TemporaryFolder folder;
        engine::files::write(folder / "walk.json", "{}");
        EXPECT_NO_THROW(makeBundle(folder.path));
        engine::files::write(folder / name, "{}");
        try {
            makeBundle(folder.path);
            ADD_FAILURE() << name << " was packed";
        } catch (const engine::ArgumentError& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(name));
        }
    }
}

TEST(Packing, packingABrokenScriptReportsTheLineNumber) {
    const engine::TemporaryFolder folder;
    const auto errorWhenPacking = [&folder]() -> std::string {
        try {
            makeScriptPack(folder.path);
            return "none";
        } catch (const engine::Error& error) {
            return error.what();
        }
    };
    engine::files::write(folder / "town/inn.lua", "return {\n    1\n    2\n}\n");
    EXPECT_THAT(errorWhenPacking(), testing::StartsWith("town/inn.lua:3: "));
    engine::files::write(folder / "town/inn.lua", "return {1, 2}");
    EXPECT_EQ(errorWhenPacking(), "none");
    engine::files::write(folder / "tables/inn.lua", "return {}");
    EXPECT_THAT(errorWhenPacking(),
                testing::AllOf(testing::HasSubstr("town/inn.lua"), testing::HasSubstr("tables/inn.lua")));
}

}  // namespace
}  // namespace tools
