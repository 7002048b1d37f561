#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/ui/controls/ButtonList.h"
#include "client/ui/controls/DragList.h"
#include "client/ui/controls/PoolManager.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UIBaseSkin.h"
#include "client/ui/controls/UICreate.h"
#include "engine/core/Error.h"
#include "tests/engine/ui/UiTest.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include <cmath>

namespace client {
namespace {

using engine::SceneObject;
using engine::Vector2;
using testing::ElementsAre;

/// Adds its data to `clickedCells` when it is clicked, and counts the cells that are made and filled.
class ClickRecordingCell : public DragListCell {
public:
    explicit ClickRecordingCell(const SceneObject& parent) : DragListCell(parent) { ++createdCellCount; }
    static inline int createdCellCount = 0;
    static inline int filledCellCount = 0;
    static inline std::string clickedCells;

    void onCellClick() override { clickedCells += _data.text() + " "; }
    std::string text() const { return _data.text(); }

protected:
    void doSetData(const engine::Value& data) override {
        DragListCell::doSetData(data);
        name(data.text());
        ++filledCellCount;
    }
};

/// A screen of 800 x 600 pixels. In its middle is a list of 200 x 100 with cells of 100 x 20.
class ListsTest : public engine::UiTest {
protected:
    ListsTest() {
        ClickRecordingCell::createdCellCount = ClickRecordingCell::filledCellCount = 0;
        ClickRecordingCell::clickedCells.clear();
        window.add<engine::Panel>();
        GlobalVar::uiCam2D(camera.object().get<engine::EventCamera>());
        list->setListCell<ClickRecordingCell>(20, 100, 2, 0, 5);
        list->setOffsetPos(-50, 40);
    }
    void fillList(std::int32_t count) const {
        engine::ValueList entries;
        for (std::int32_t i = 0; i < count; ++i) entries.emplace_back(i);
        list->setArrayData(std::move(entries));
    }
    void runFrames(int frameCount) {
        for (int i = 0; i < frameCount; ++i) {
            runFrame(0.02f);
            FrameTimerManager::getInstance().frameHandle(engine::Clock::getInstance().timeScale() > 0);
        }
    }
    void drag(const Vector2& from, const Vector2& to) {
        press(from);
        engine::Input::getInstance().reportTouch(engine::Input::mouseFinger, engine::TouchPhase::moved, to);
        runFrames(1);
        release(to);
    }
    float scrollPosition() const { return list->container()->transform().localPosition().y; }
    std::vector<std::string> visibleCellNames() const {
        std::vector<std::string> names;
        for (const SceneObject& cell : list->container()->children())
            if (cell.shown()) names.push_back(cell.name());
        std::ranges::sort(names);
        return names;
    }

    SceneObject& window = makeObject("window", root);
    const std::shared_ptr<DragList> list =
        engine::make<DragList>(window, engine::Vector4(0, 0, 200, 100), DragContainer::Horizontal);
};

TEST_F(ListsTest, onlyVisibleListEntriesHaveACell) {
    fillList(10'000);
    EXPECT_THAT(visibleCellNames(), ElementsAre("0", "1", "2", "3", "4", "5", "6", "7", "8", "9"));
    drag({400, 300}, {400, 300 + 25 * 4});
    EXPECT_EQ(scrollPosition(), 140);
    EXPECT_THAT(visibleCellNames(), ElementsAre("10", "11", "12", "13", "14", "15", "16", "17", "8", "9"));
    EXPECT_LE(ClickRecordingCell::createdCellCount, 12);
    const int previousCellCount = ClickRecordingCell::createdCellCount;
    for (int i = 0; i < 50; ++i) drag({400, 200}, {400, 500});
    EXPECT_EQ(ClickRecordingCell::createdCellCount, previousCellCount)
        << "dragging created new cells instead of reusing the old ones";

    fillList(3);
    EXPECT_THAT(visibleCellNames(), ElementsAre());  // the 3 cells are above the visible part
    runFrames(200);
    EXPECT_EQ(scrollPosition(), 40);
    EXPECT_THAT(visibleCellNames(), ElementsAre("0", "1", "2"));
}

TEST_F(ListsTest, aListThatIsDraggedPastItsEndMovesBack) {
    fillList(20);  // 10 lines, 245 high
    EXPECT_EQ(list->minPos(), 40);
    EXPECT_EQ(list->maxPos(), 185);
    drag({400, 300}, {400, 200});
    EXPECT_LT(scrollPosition(), 0);
    press({400, 300});  // stops the moving list
    const float heldPosition = scrollPosition();
    runFrames(5);
    EXPECT_EQ(scrollPosition(), heldPosition);
    release({400, 300});
    runFrames(100);
    EXPECT_EQ(scrollPosition(), 40);
}

TEST_F(ListsTest, listsStillScrollWhileTheGameIsPaused) {
    engine::Clock::getInstance().timeScale(0);
    fillList(20);
    drag({400, 300}, {400, 400});
    EXPECT_EQ(scrollPosition(), 140);
    drag({400, 300}, {400, 100});
    EXPECT_LT(scrollPosition(), 0);
    runFrames(100);
    EXPECT_EQ(scrollPosition(), 40);
    engine::Clock::getInstance().timeScale(1);
}

TEST_F(ListsTest, aPressWithoutDraggingSelectsACell) {
    fillList(20);
    press({360, 340});
    release({360, 340});
    press({450, 313});
    release({450, 313});
    EXPECT_EQ(ClickRecordingCell::clickedCells, "0 3 ");
    drag({360, 340}, {360, 360});
    EXPECT_EQ(ClickRecordingCell::clickedCells, "0 3 ");

    press({360, 340});
    list->dragable(false);
    release({360, 340});
    press({360, 340});
    release({360, 340});
    EXPECT_EQ(ClickRecordingCell::clickedCells, "0 3 ");
}

TEST_F(ListsTest, aContainerScrollsOnlyIfItsContentIsTooLarge) {
    const auto scrollArea =
        engine::make<DragContainer>(window, engine::Vector4(0, 0, 200, 100), DragContainer::Horizontal);
    const auto text = UICreate::createLabel(scrollArea->container(), "low", 0, 0, 100, 30, 20);
    EXPECT_EQ(scrollArea->minPos(), scrollArea->maxPos());
    text->SetDimensions(100, 300);
    scrollArea->resetSize();
    EXPECT_FLOAT_EQ(scrollArea->maxPos() - scrollArea->minPos(), 200);
}

TEST_F(ListsTest, pressingATabSelectsIt) {
    std::vector<std::int32_t> selectedTabs;
    auto tabs = engine::make<ButtonList>(window, std::vector<std::string>{"Heroes", "Bag", "Mail"}, 70,
                                         TabItem::Layout{.side = 1});
    tabs->setLocation(-300, 200);
    tabs->onListClick([&](std::int32_t index) { selectedTabs.push_back(index); });
    runFrame();
    press({125, 430});  // the second tab, 70 below the first
    EXPECT_THAT(selectedTabs, ElementsAre(1));
    EXPECT_THROW(tabs->setListName(3, "none"), std::out_of_range);
    tabs->setRedDot(3, true);
    tabs->setSelected(9);
    EXPECT_THAT(selectedTabs, ElementsAre(1, 9));

    const std::weak_ptr<ButtonList> weakTabs = tabs;
    std::exchange(tabs, nullptr)->dispose();
    runFrame();
    EXPECT_TRUE(weakTabs.expired()) << "the disposed tab list is still in memory";
}

/// Disposes its list when it is clicked, like an entry that closes its window.
class ListDisposingCell : public DragListCell {
public:
    using DragListCell::DragListCell;
    static inline std::shared_ptr<DragList> ownerList;
    void onCellClick() override { std::exchange(ownerList, nullptr)->dispose(); }
};

TEST_F(ListsTest, aClickedCellMayDisposeItsList) {
    ListDisposingCell::ownerList =
        engine::make<DragList>(window, engine::Vector4(0, 0, 200, 100), DragContainer::Horizontal);
    const std::weak_ptr<DragList> weakList = ListDisposingCell::ownerList;
    ListDisposingCell::ownerList->setListCell<ListDisposingCell>(20, 100, 1, 0, 0);
    ListDisposingCell::ownerList->setArrayData(engine::ValueList(3, "close"));
    list->dispose();
    runFrame();
    press({400, 300});
    runFrames(1);
    release({400, 300});
    EXPECT_EQ(ListDisposingCell::ownerList, nullptr);
    runFrames(2);
    EXPECT_TRUE(weakList.expired()) << "the disposed list is still in memory";
    EXPECT_EQ(window.childCount(), 0);
}

/// Gives its list other data when the list fills this cell.
class DataReplacingCell : public DragListCell {
public:
    using DragListCell::DragListCell;
    static inline std::shared_ptr<DragList> ownerList;
    static inline std::vector<std::size_t> nextEntryCounts;

protected:
    void doSetData(const engine::Value& data) override {
        DragListCell::doSetData(data);
        name(data.text());
        if (nextEntryCounts.empty()) return;
        const std::size_t entryCount = nextEntryCounts.back();
        nextEntryCounts.pop_back();
        ownerList->setArrayData(
            engine::ValueList(entryCount, fmt::format("one of {} in a memory of its own", entryCount)));
    }
};

TEST_F(ListsTest, aListMayGetNewDataWhileItFillsItsCells) {
    DataReplacingCell::ownerList = list;
    DataReplacingCell::nextEntryCounts = {3, 400};
    list->setListCell<DataReplacingCell>(20, 100, 1, 0, 5);
    fillList(5);
    EXPECT_EQ(visibleCellNames(), std::vector<std::string>(3, "one of 3 in a memory of its own"));
    DataReplacingCell::nextEntryCounts = {0};
    fillList(5);
    EXPECT_THAT(visibleCellNames(), ElementsAre());
    DataReplacingCell::ownerList = nullptr;
}

TEST_F(ListsTest, aControlInThePoolForgetsThatItWasPressed) {
    SceneObject::make("pool");
    UICreate::registerPoolableTypes();
    const auto label = UICreate::createLabel(window, "hold", 0, 200, 200, 40, 20);
    label->pivot(engine::Pivot::centre);
    bool isPressed = false;
    label->addClickFuntion([&](const auto&) {
        isPressed = true;
        label->mouseEnable(false);
    });
    runFrame();
    press({400, 500});
    EXPECT_EQ(label->mainContent()->transform().localScale(), engine::Vector3(1))
        << "the label is still enlarged after its listener has disabled it";
    EXPECT_TRUE(isPressed);
    release({400, 500});

    label->clearListener();
    label->mouseEnable(true);
    label->addClickFuntion([](const auto&) {});
    press({400, 500});
    ASSERT_TRUE(PoolManager::returnPoolObject(label));
    runFrames(50);
    ASSERT_EQ(UICreate::createLabel(window, "new", 0, 200, 200, 40, 20), label);
    label->addMouseUpFuntion([](const auto&) {
        FAIL() << "the reused label reported the end of a press that began before its reuse";
    });
    release({400, 500});
}

TEST_F(ListsTest, aButtonDisabledWhilePressedShowsItsNormalSpriteAgain) {
    const auto image = UICreate::createUIAtlasImage(window, "", "free", 0, 200, 100, 40);
    const auto& sprite = dynamic_cast<const engine::Sprite&>(*image->widget);
    image->clickSprite("pressed");
    image->addClickFuntion([&](const auto&) { image->mouseEnable(false); });
    runFrame();
    press({400, 500});
    EXPECT_EQ(sprite.spriteName(), "pressed");
    release({400, 500});
    EXPECT_EQ(sprite.spriteName(), "free");
}

class BagSkin : public UIBaseSkin {
public:
    std::vector<UIItemStruct> items;
    std::vector<UIItemStruct> getSkinList() const override { return items; }
};

TEST_F(ListsTest, aSkinCanBuildNestedControls) {
    BagSkin skin;
    skin.items = {{.type = UIBaseSkin::UI_CONTAINER, .name = "row", .x = 5},
                  {.type = UIBaseSkin::UI_SPRITE, .name = "icon", .parent = "row", .width = 9, .height = 9},
                  {.type = UIBaseSkin::UI_LABEL,
                   .name = "count",
                   .parent = "icon",
                   .depth = 7,
                   .pivot = 9,
                   .txt = "3"}};
    UIBaseSkin::ControlsByName builtItems;
    skin.buildSkin(window, builtItems);
    EXPECT_EQ(builtItems.size(), 2u);
    EXPECT_EQ(UICreate::getPath(*builtItems.at("count")->mainContent()),
              "UI Root/window/row/AtlasImage/TextField");
    EXPECT_EQ(builtItems.at("count")->depth(), 7);

    skin.items = {{.type = UIBaseSkin::UI_LABEL, .name = "count", .parent = "nowhere"}};
    EXPECT_THROW(skin.buildSkin(window, builtItems), engine::ArgumentError);
}

}  // namespace
}  // namespace client
