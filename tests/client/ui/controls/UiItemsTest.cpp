#include "client/ui/controls/IconText.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/controls/UiItems.h"
#include "engine/ui/text/TextMeasure.h"
#include "tests/client/ui/windows/WindowsTest.h"

namespace client {
namespace {

using engine::Colour;
using engine::SceneObject;
using engine::Vector2;
using testing::ElementsAre;

class UiItemsTest : public WindowsTest {
protected:
    UiItemsTest() {
        window.add<engine::Panel>();
        label->name("caption");
    }

    /// The icons on the label, each as "NAME X Y" with the position of its centre.
    std::vector<std::string> describeIcons() const {
        std::vector<std::string> descriptions;
        for (const SceneObject& icon : label->mainContent()->children()) {
            const Vector2 position = icon.transform().localPosition();
            descriptions.push_back(fmt::format("{} {} {}", icon.name(), position.x, position.y));
        }
        return descriptions;
    }

    SceneObject& window = UICreate::createHolon(ContainerUtil::getConainer("uiContainer"));
    const std::shared_ptr<TextField> label = UICreate::createLabel(window, "press", 10, 20, 101, 51, 20);
};

TEST_F(UiItemsTest, scriptsFindAndPressControlsByName) {
    EXPECT_EQ(uiItems::getUIItemSize("caption"), "101|51|60|20|0");
    EXPECT_EQ(uiItems::getUIItemSize("nobody"), "0|0|0|0|0");
    label->pivot(engine::Pivot::upperLeft);
    EXPECT_EQ(uiItems::getPivotOffset(*label), Vector2(50, -25));
    int presses = 0;
    label->addClickFuntion([&](const auto&) { ++presses; });
    uiItems::callUIItemClick("caption");
    uiItems::callUIItemClick("nobody");
    EXPECT_EQ(presses, 1);
}

TEST_F(UiItemsTest, invalidTextColoursBecomeWhite) {
    EXPECT_EQ(uiItems::colorHx16toRGB("ff8000"), Colour(1, 128 / 255.0f, 0, 1));
    for (const char* invalidColour : {"", "zz", "ff80", "-f8000", "ff80zz", "0xff80"})
        EXPECT_EQ(uiItems::colorHx16toRGB(invalidColour), Colour(1, 1, 1, 1)) << invalidColour;
}

TEST_F(UiItemsTest, iconsAppearAtTheirPositionsInTheText) {
    startScripts(R"(
        function getConfigInLua(table, row, column)
            if table == "tb_item" and row == 30103 then return column == "icon" and "splinter" or "items" end
            return ""
        end
    )");
    const auto showWithIcons = [&](const std::string& content) {
        IconText{.content = content, .space = "  ", .iconW = 20, .iconH = 20}.show(label);
    };
    label->SetDimensions(400, 40);
    showWithIcons("no icon 丨 3丨");
    EXPECT_THAT(describeIcons(), ElementsAre());

    showWithIcons("A  b 丨30103丨 and 丨7丨");
    EXPECT_EQ(label->text(), "A  b    and   ");
    const auto characters = engine::textMeasure::characterPositions(label->text());
    ASSERT_EQ(describeIcons().size(), 2u) << "ordinary spaces in the text must not get icons";
    const auto iconAreaLeft = characters[4].right.x, iconAreaRight = characters[7].left.x;
    const float iconX = label->mainContent()->child(0)->transform().localPosition().x;
    EXPECT_GT(iconX, iconAreaLeft);
    EXPECT_LT(iconX, iconAreaRight);
    EXPECT_EQ(label->mainContent()->child(1)->name(), "7");

    showWithIcons("now 丨30103丨");
    EXPECT_EQ(describeIcons().size(), 1u) << "the icons of the previous text are still there";

    label->SetDimensions(50, 90);
    showWithIcons("now丨7丨丨7丨丨7丨丨7丨丨7丨丨7丨");
    for (const auto& character : engine::textMeasure::characterPositions(label->text()))
        EXPECT_LE(character.right.x, 50);
    label->SetDimensions(50, 20);
    showWithIcons("now丨7丨丨7丨丨7丨");
    EXPECT_EQ(label->text(), "now      ")
        << "a line break was added, but the label has room for only one line";
    showWithIcons("now it is longer than that丨7丨");
    EXPECT_THAT(describeIcons(), ElementsAre()) << "an icon is shown for text that was cut off";

    label->overflowMethod(engine::Label::Overflow::shrink);
    showWithIcons("now丨7丨丨7丨丨7丨");
    EXPECT_EQ(label->text(), "now      ")
        << "a line break was added, which would halve the size of the characters";
    label->overflowMethod(engine::Label::Overflow::clamp);
    label->SetDimensions(48, 40);
    showWithIcons("当前丨7丨版本");
    EXPECT_EQ(label->text(), "当前  版本")
        << "a line break was added, which leaves no room for the last character";
}

TEST_F(UiItemsTest, scrollingAListDoesntMoveItsClippedArea) {
    auto& panel = UICreate::createHolon(window).add<engine::Panel>();
    panel.clipping = engine::Panel::Clipping::soft;
    panel.clipRegion = {0, 0, 360, 180};
    const auto unscrolledArea = uiItems::CalcClipArea2(panel);
    EXPECT_FLOAT_EQ(unscrolledArea.z - unscrolledArea.x, 1);
    EXPECT_FLOAT_EQ(unscrolledArea.w - unscrolledArea.y, 0.5f);
    EXPECT_FLOAT_EQ(unscrolledArea.x + unscrolledArea.z,
                    2000);  // the middle of the user interface is at x = 1000
    // When a list is scrolled, its panel moves in one direction and the clipped region in the other.
    panel.transform().localPosition({0, 90, 0});
    panel.clipOffset = {0, -90};
    EXPECT_FLOAT_EQ(uiItems::CalcClipArea2(panel).y, unscrolledArea.y);
}

TEST_F(UiItemsTest, aNewFadeOfAPanelReplacesThePreviousOne) {
    engine::Panel& panel = *window.get<engine::Panel>();
    uiItems::setFading("bag", panel, 0, 1, 1, false);
    runFramesFor(0.5);
    EXPECT_GT(panel.alpha(), 0);
    EXPECT_LT(panel.alpha(), 1);
    uiItems::setFading("bag", panel, 1, 0, 1, true);
    EXPECT_EQ(panel.alpha(), 1);
    uiItems::removeFading("bag");
    runFramesFor(2);
    EXPECT_EQ(panel.alpha(), 1);
}

}  // namespace
}  // namespace client
