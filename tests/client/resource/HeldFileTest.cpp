#include "client/resource/holders/BinrayLoadParam.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/loader/Held.h"
#include "tests/client/resource/LoaderTest.h"

#include <utility>

namespace client {
namespace {

using File = Held<JsonLoadParam>;

class HeldFileTest : public LoaderTest {
protected:
    HeldFileTest() {
        const auto holder = load(LoadFileType::TXT, address, {.isReal = true});
        loader.returnResource(holder, "test");
    }
    /// Returns how many owners use the file at the moment.
    std::int32_t uses() {
        const auto holder = loader.getResource(address, "count");
        loader.returnResource(holder, "count");
        std::int32_t count = 0;
        for (; holder->haveEle(); ++count) holder->returnTo("bag");
        for (std::int32_t i = 0; i < count; ++i) holder->getOut("bag");
        return count;
    }

    const std::string address = file("a.txt", "text");
};

TEST_F(HeldFileTest, aFileIsInUseUntilItsLastOwnerReturnsIt) {
    {
        File first(address, "bag");
        EXPECT_EQ(first->text(), "text");
        File second(address, "bag");
        EXPECT_EQ(uses(), 2);

        File moved = std::move(first);
        EXPECT_FALSE(first);  // NOLINT: tests the object that was moved from
        EXPECT_EQ(moved->text(), "text");
        File& itself = moved;
        moved = std::move(itself);
        EXPECT_EQ(moved->text(), "text");
        EXPECT_EQ(uses(), 2);

        second = std::move(moved);
        EXPECT_EQ(uses(), 1);
        second = File(address, "bag");
        EXPECT_EQ(uses(), 1);
    }
    EXPECT_EQ(uses(), 0);
}

TEST_F(HeldFileTest, missingFilesAndFilesOfAnotherTypeAreNull) {
    {
        Held<BinrayLoadParam> bytes(address, "bag");
        EXPECT_FALSE(bytes);
        EXPECT_EQ(uses(), 1);
        bytes.giveBack();
        bytes.giveBack();
        EXPECT_EQ(uses(), 0);
    }
    EXPECT_FALSE(File("/nowhere.txt", "bag"));
    EXPECT_FALSE(File());

    const File lost(address, "bag");
    loader.clearAllRes();
    EXPECT_FALSE(lost) << "it was freed in spite of its use";
}

TEST_F(HeldFileTest, aLoadCallbackMayFreeItsFile) {
    const std::string other = file("b.txt", "b");
    const auto take = [&](LoadRequest& request, const engine::Value&) {
        File taken(request, "bag");
        heard.push_back(taken ? taken->text() : "nothing");
        taken.giveBack(true);
    };
    loader.LoadTxt(other, take, {.isReal = true});
    loader.LoadTxt(other, take, {.isReal = true});
    waitUntil([&] { return heard.size() == 2; });
    EXPECT_THAT(heard, testing::Each("b"));
    EXPECT_FALSE(loader.hasResource(other));
}

}  // namespace
}  // namespace client
