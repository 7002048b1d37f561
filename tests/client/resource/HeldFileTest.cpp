#include "client/resource/holders/BinrayLoadParam.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "tests/client/resource/LoaderTest.h"

#include <utility>

namespace client {
namespace {

using HeldTextFile = HeldFile<JsonLoadParam>;

class HeldFileTest : public LoaderTest {
protected:
    HeldFileTest() {
        const auto loadedFile = load(LoadFileType::TXT, address, {.isReal = true});
        loader.returnResource(loadedFile, "test");
    }
    std::int32_t countOwners() {
        const auto loadedFile = loader.getResource(address, "count");
        loader.returnResource(loadedFile, "count");
        std::int32_t count = 0;
        for (; loadedFile->haveEle(); ++count) loadedFile->returnTo("bag");
        for (std::int32_t i = 0; i < count; ++i) loadedFile->getOut("bag");
        return count;
    }

    const std::string address = writeFile("a.txt", "text");
};

TEST_F(HeldFileTest, aFileIsInUseUntilItsLastOwnerReturnsIt) {
    {
        HeldTextFile firstFile(address, "bag");
        EXPECT_EQ(firstFile->text(), "text");
        HeldTextFile secondFile(address, "bag");
        EXPECT_EQ(countOwners(), 2);

        HeldTextFile movedFile = std::move(firstFile);
        EXPECT_FALSE(firstFile);  // NOLINT: tests the object that was moved from
        EXPECT_EQ(movedFile->text(), "text");
        HeldTextFile& sameFile = movedFile;
        movedFile = std::move(sameFile);
        EXPECT_EQ(movedFile->text(), "text");
        EXPECT_EQ(countOwners(), 2);

        secondFile = std::move(movedFile);
        EXPECT_EQ(countOwners(), 1);
        secondFile = HeldTextFile(address, "bag");
        EXPECT_EQ(countOwners(), 1);
    }
    EXPECT_EQ(countOwners(), 0);
}

TEST_F(HeldFileTest, missingFilesAndFilesOfAnotherTypeAreNull) {
    {
        HeldFile<BinrayLoadParam> binaryFile(address, "bag");
        EXPECT_FALSE(binaryFile);
        EXPECT_EQ(countOwners(), 1);
        binaryFile.giveBack();
        binaryFile.giveBack();
        EXPECT_EQ(countOwners(), 0);
    }
    EXPECT_FALSE(HeldTextFile("/nowhere.txt", "bag"));
    EXPECT_FALSE(HeldTextFile());

    const HeldTextFile freedFile(address, "bag");
    loader.clearAllRes();
    EXPECT_FALSE(freedFile) << "the freed file is still accessible";
}

TEST_F(HeldFileTest, aLoadCallbackMayFreeItsFile) {
    const std::string otherAddress = writeFile("b.txt", "b");
    const auto readAndFreeFile = [&](LoadRequest& request, const engine::Value&) {
        HeldTextFile heldFile(request, "bag");
        notifications.push_back(heldFile ? heldFile->text() : "nothing");
        heldFile.giveBack(true);
    };
    loader.LoadTxt(otherAddress, readAndFreeFile, {.isReal = true});
    loader.LoadTxt(otherAddress, readAndFreeFile, {.isReal = true});
    waitUntil([&] { return notifications.size() == 2; });
    EXPECT_THAT(notifications, testing::Each("b"));
    EXPECT_FALSE(loader.hasResource(otherAddress));
}

}  // namespace
}  // namespace client
