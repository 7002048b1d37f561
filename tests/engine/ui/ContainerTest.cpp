#include "engine/physics/BoxCollider.h"
#include "engine/ui/ContainerMembers.h"
#include "engine/ui/EventListener.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Localisation.h"
#include "tests/engine/ui/UiTest.h"

namespace engine {
namespace {

/// Tests controls that consist of several widgets, like sliders and lists. All positions are in pixels from
/// the middle of the screen.
class ContainerTest : public UiTest {
protected:
    template <class T>
    T& addControl(const std::string& name, const Vector2& position, const Vector2& size) {
        Picture& background = makePicture(panel.object(), redTexture, 0, position);
        background.object().name(name);
        background.size(static_cast<int>(size.x), static_cast<int>(size.y));
        background.object().add<BoxCollider>();
        background.resizesCollider(true);
        return background.object().add<T>();
    }
    void touch(TouchPhase phase, const Vector2& position) {
        Input::getInstance().reportTouch(Input::mouseFinger, phase, position + Vector2(400, 300));
        runFrame();
    }
    void tap(const Vector2& position) {
        touch(TouchPhase::began, position);
        touch(TouchPhase::ended, position);
    }
};

TEST_F(ContainerTest, onlyOneToggleOfAGroupIsOn) {
    Toggle* toggles[2];
    std::string recordedChanges;
    for (int i = 0; i < 2; ++i) {
        toggles[i] = &addControl<Toggle>("toggle", {i * 100, 0}, {50, 50});
        toggles[i]->group = 7;
        toggles[i]->mark = makePicture(toggles[i]->object(), blueTexture, 1);
        toggles[i]->onChange = [&recordedChanges, i, &toggles] {
            recordedChanges += std::to_string(i) + (toggles[i]->isOn() ? "+ " : "- ");
        };
    }
    runFrame();
    tap({0, 0});
    tap({100, 0});
    tap({100, 0});
    EXPECT_EQ(recordedChanges, "0+ 0- 1+ ");
    EXPECT_EQ(toggles[0]->mark->alpha(), 0);
    EXPECT_EQ(toggles[1]->mark->alpha(), 1);

    toggles[1]->group = 0;
    toggles[1]->check = [](bool isOn) { return isOn; };
    tap({100, 0});
    EXPECT_TRUE(toggles[1]->isOn()) << "the toggle should stay on because its check refuses the change";
    toggles[1]->check = {};
    // The touch begins and ends within one frame, as on a phone that is busy.
    Input::getInstance().reportTouch(Input::mouseFinger, TouchPhase::began, {500, 300});
    Input::getInstance().reportTouch(Input::mouseFinger, TouchPhase::ended, {500, 300});
    runFrame();
    runFrame();
    EXPECT_FALSE(toggles[1]->isOn());
}

TEST_F(ContainerTest, aSliderFollowsTheTouchEvenOutsideItsArea) {
    auto& slider = addControl<Slider>("slider", {0, 0}, {200, 20});
    slider.back = slider.object().get<Widget>();
    slider.bar = makePicture(slider.object(), blueTexture, 1);
    slider.bar->height(10);
    slider.knob = makeObject("knob", slider.object());
    slider.steps = 11;
    int finishedDragCount = 0;
    slider.onDragFinished = [&] { ++finishedDragCount; };
    const auto barCorner = [&] {
        const Rect area = slider.bar->area();
        return Vector2(slider.bar->transform().localPosition()) + Vector2(area.x, area.y);
    };
    runFrame();
    EXPECT_EQ(slider.bar->width(), 0);

    touch(TouchPhase::began, {-22, 0});
    EXPECT_FLOAT_EQ(slider.value(), 0.4f);
    EXPECT_EQ(slider.bar->width(), 80);
    EXPECT_LT(glm::distance(barCorner(), Vector2(-100, -5)), 0.01f);
    EXPECT_NEAR(slider.knob->transform().localPosition().x, -20, 0.01f);
    touch(TouchPhase::moved, {300, 200});
    EXPECT_EQ(slider.value(), 1);
    EXPECT_EQ(finishedDragCount, 0);
    touch(TouchPhase::ended, {300, 200});
    EXPECT_EQ(finishedDragCount, 1);
    touch(TouchPhase::moved, {0, 0});
    EXPECT_EQ(slider.value(), 1) << "the slider shouldn't follow a touch that has ended";

    dynamic_cast<Picture&>(*slider.bar).drawType(PictureWidget::DrawType::filled);
    slider.value(0.3f);
    EXPECT_EQ(dynamic_cast<Picture&>(*slider.bar).fillAmount(), slider.value());
}

TEST_F(ContainerTest, aScrollBarShowsWhichPartOfAListIsVisible) {
    auto& scrollBar = addControl<ScrollBar>("scroll bar", {0, 0}, {20, 200});
    scrollBar.back = scrollBar.object().get<Widget>();
    scrollBar.bar = makePicture(scrollBar.object(), blueTexture, 1);
    scrollBar.isUpward = true;
    scrollBar.barSize(0.25f);
    const auto barCentreY = [&] { return scrollBar.bar->transform().localPosition().y; };
    runFrame();
    EXPECT_EQ(scrollBar.bar->height(), 50);
    EXPECT_NEAR(barCentreY(), -75, 0.01f);
    touch(TouchPhase::began, {0, 0});
    EXPECT_NEAR(scrollBar.value(), 0.5f, 0.01f);
    EXPECT_NEAR(barCentreY(), 0, 0.01f);
    scrollBar.barSize(1);
    touch(TouchPhase::moved, {0, 50});
    EXPECT_NEAR(scrollBar.value(), 0.5f, 0.01f)
        << "the scroll bar shouldn't move while the whole list is visible";
}

TEST_F(ContainerTest, aListFollowsTheTouchAndSpringsBackAtItsEnd) {
    panel.clipping = Panel::Clipping::soft;
    panel.clipRegion = {0, 0, 100, 100};
    panel.clipSoftness = {0, 0};
    auto& list = panel.object().add<ScrollView>();
    auto& gapCollider = panel.object().add<BoxCollider>();
    gapCollider.size({100, 100, 0});
    std::string recordedEvents;
    for (int i = 0; i < 5; ++i) {
        // Together, the rows reach from y = 45 to -145.
        auto& row = addControl<EventListener>("row", {0, 30 - i * 40}, {100, 30});
        row.click = [&recordedEvents, i](SceneObject&) { recordedEvents += std::to_string(i); };
    }
    list.onDragFinished = [&recordedEvents] { recordedEvents += "."; };
    const auto listTop = [&] { return panel.transform().localPosition().y + 45; };
    const auto listTopAfterOneSecond = [&] {
        for (int i = 0; i < 60; ++i) runFrame(1 / 60.0);
        return listTop();
    };
    runFrame();
    touch(TouchPhase::began, {0, 30});
    touch(TouchPhase::moved, {0, 38});  // a finger always moves a little
    touch(TouchPhase::ended, {0, 38});
    EXPECT_EQ(listTopAfterOneSecond(), 45);
    EXPECT_EQ(recordedEvents, "0");
    EXPECT_FALSE(list.wasDragged());

    touch(TouchPhase::began, {0, 30});
    touch(TouchPhase::moved, {0, 70});
    EXPECT_NEAR(listTop(), 85, 0.01f);
    EXPECT_NEAR(panel.finalClipRegion().y, -40, 0.01f)
        << "the visible region should stay at its place on the screen";
    touch(TouchPhase::ended, {0, 70});
    EXPECT_TRUE(list.wasDragged());
    EXPECT_NEAR(listTopAfterOneSecond(), 85, 0.01f);
    tap({0, 30});
    EXPECT_EQ(recordedEvents, "0.1") << "a drag is no click";

    // A drag may also begin between two rows.
    touch(TouchPhase::began, {0, 10});
    touch(TouchPhase::moved, {0, 310});
    touch(TouchPhase::ended, {0, 310});
    EXPECT_GT(listTop(), 300);
    Clock::getInstance().timeScale(0);
    EXPECT_NEAR(listTopAfterOneSecond(), 140, 0.01f)
        << "the list should spring back to its end even while the game is paused";
    list.showBeginning();
    EXPECT_NEAR(listTop(), 50, 0.01f);
    EXPECT_EQ(gapCollider.centre().y, panel.finalClipRegion().y);
}

TEST_F(ContainerTest, controlsThatIgnoreDragsPassThemToTheSurroundingList) {
    panel.clipping = Panel::Clipping::soft;
    auto& list = panel.object().add<ScrollView>();
    auto& innerList = makeObject("inner", panel.object()).add<ScrollView>();
    SceneObject& row = addControl<Grid>("row", {0, 0}, {100, 30}).object();
    row.parent(innerList.object());
    row.add<ProgressWidget>();
    auto& slider = row.add<Slider>();
    const auto listScrolledByDrag = [&] {
        std::string scrolledList;
        list.onDragFinished = [&] { scrolledList += "list"; };
        innerList.onDragFinished = [&] { scrolledList += "inner"; };
        const Vector2 rowPosition(row.transform().position() * 300.0f - Vector3(300'000, 0, 0));
        touch(TouchPhase::began, rowPosition);
        touch(TouchPhase::moved, rowPosition + Vector2(0, 20));
        touch(TouchPhase::ended, rowPosition + Vector2(0, 20));
        return scrolledList;
    };
    runFrame();
    EXPECT_EQ(listScrolledByDrag(), "") << "the slider should keep the drag for itself";
    slider.enabled(false);
    EXPECT_EQ(listScrolledByDrag(), "inner");
    innerList.enabled(false);
    EXPECT_EQ(listScrolledByDrag(), "list");

    const auto& toggle = row.add<Toggle>();
    EXPECT_EQ(listScrolledByDrag(), "list");
    EXPECT_FALSE(toggle.isOn()) << "a drag shouldn't switch the toggle";
}

TEST_F(ContainerTest, aGridPlacesItsEntriesInCellsOfEqualSize) {
    auto& grid = panel.object().add<Grid>();
    grid.maxChildrenPerLine = 2;
    grid.cellSize = {10, 20};
    int changeCount = 0;
    grid.onChange = [&] { ++changeCount; };
    SceneObject* entries[3];
    for (SceneObject*& entry : entries) entry = &makeObject("entry", panel.object(), {7, 7});
    runFrame();
    EXPECT_EQ(entries[1]->transform().localPosition(), Vector3(10, 0, 0));
    EXPECT_EQ(entries[2]->transform().localPosition(), Vector3(0, -20, 0));
    runFrame();
    EXPECT_EQ(changeCount, 1);
    entries[0]->shown(false);
    grid.arrangement = Grid::Arrangement::columns;
    runFrame();
    EXPECT_EQ(entries[2]->transform().localPosition(), Vector3(0, -20, 0));
    EXPECT_EQ(entries[1]->transform().localPosition(), Vector3(0, 0, 0));
}

TEST_F(ContainerTest, aWidgetTweenCanRunOnceOrRepeatedlyOrBackAndForth) {
    using Style = WidgetTween::Style;
    auto& tween = makeObject("moving", panel.object()).add<PositionTween>();
    tween.to = {100, 0, 0};
    tween.delay = 0.5f;
    int endCount = 0;
    tween.onFinished = [&] { ++endCount; };
    const auto positionXAfter = [&](double seconds) {
        runFrame(seconds);
        return std::lround(tween.transform().localPosition().x);
    };
    EXPECT_EQ(positionXAfter(0.25), 0);
    EXPECT_EQ(positionXAfter(0.5), 25);
    EXPECT_EQ(positionXAfter(5), 100);
    EXPECT_EQ(endCount, 1);
    tween.play(false);
    EXPECT_EQ(positionXAfter(0.25), 75);
    EXPECT_EQ(positionXAfter(1), 0);
    EXPECT_EQ(endCount, 2);

    tween.style = Style::pingPong;
    tween.delay = 0;
    tween.restart();
    EXPECT_EQ(positionXAfter(0.75), 75);
    EXPECT_EQ(positionXAfter(0.5), 75);
    EXPECT_EQ(positionXAfter(1), 25);
    tween.style = Style::loop;
    EXPECT_EQ(positionXAfter(1), 25);
    tween.duration = 0;
    EXPECT_EQ(positionXAfter(1), 100);
    EXPECT_EQ(endCount, 2);

    auto& widthTween = makePicture(panel.object(), redTexture).object().add<WidthTween>();
    widthTween.to = 50;
    runFrame(0.5);
    EXPECT_EQ(widthTween.object().get<Widget>()->width(), 75);
}

TEST_F(ContainerTest, settingTheLanguageLoadsItsTexts) {
    int callbackCount = 0;
    Localisation::onLocalise = [&] { ++callbackCount; };
    Localisation::load = [](const std::string& language) {
        return language == "de" ? "hello = Guten Abend\n\nsum = 1 + 1 = 2\nlines=a\\nb" : "";
    };
    EXPECT_EQ(Localisation::get("hello"), "hello");
    Localisation::language("de");
    EXPECT_EQ(Localisation::get("hello"), "Guten Abend");
    EXPECT_EQ(Localisation::get("sum"), "1 + 1 = 2");
    EXPECT_EQ(Localisation::get("lines"), "a\nb");
    Localisation::language("de");
    EXPECT_EQ(callbackCount, 1);
    Localisation::language("en");
    EXPECT_FALSE(Localisation::exists("hello"));
}

TEST_F(ContainerTest, tapsPlaceTheCaretAndDragsSelectText) {
    auto& input = addControl<InputField>("input", {0, 0}, {200, 40});
    Label& label = makeLabel(input.object(), "", 1);
    label.size(180, 40);
    label.lineLimit(1);
    label.pivot(Pivot::left);
    label.transform().localPosition({-90, 0, 0});
    input.label = label;
    input.value("a中👩‍👩‍👧b");
    runFrame();
    // Returns the point right after this text. The text must be the beginning of what the field shows.
    const auto positionAfterText = [&](const char* text) {
        Label& measuringLabel = makeLabel(panel.object(), text);
        measuringLabel.overflow(Label::Overflow::resizeFreely);
        const float width = measuringLabel.printedSize().x;
        measuringLabel.object().destroy();
        return Vector2(-90 + width, 0);
    };
    tap(positionAfterText("a中") + Vector2(3, 0));
    EXPECT_TRUE(input.isFocused());
    EXPECT_EQ(input.selectionEnd(), 2);
    tap(positionAfterText("a中👩") + Vector2(1, 0));
    EXPECT_NE(input.selectionEnd(), 4) << "the caret shouldn't be inside the emoji of a family";
    tap({95, 0});
    EXPECT_EQ(input.selectionEnd(), 11);

    touch(TouchPhase::began, positionAfterText("a"));
    touch(TouchPhase::moved, {-300, 100});
    EXPECT_EQ(input.selectionStart(), 1);
    EXPECT_EQ(input.selectionEnd(), 0);
    touch(TouchPhase::ended, {-300, 100});
    Input::getInstance().reportTextInput("A");
    runFrame();
    EXPECT_TRUE(input.value().starts_with("A中")) << input.value();

    const std::string line = "A line that is much longer than the room that it has here";
    input.value(line);
    input.selectionStart(0);
    input.selectionEnd(0);
    runFrame();
    touch(TouchPhase::began, {0, 0});
    touch(TouchPhase::moved, {150, 0});
    EXPECT_LT(input.selectionEnd(), 30);
    for (int i = 0; i < 50; ++i) runFrame();
    EXPECT_EQ(input.selectionEnd(), static_cast<int>(line.size()))
        << "the text should scroll until the selection reaches its end";
    EXPECT_TRUE(line.ends_with(label.text()));
    touch(TouchPhase::ended, {150, 0});

    input.inputType = InputField::InputType::password;
    input.value("中😀b");
    runFrame();
    tap(positionAfterText("●●"));
    EXPECT_EQ(input.selectionEnd(), 3);

    // If the player moves the caret while the input method is still composing, the composed text stays where
    // it is.
    Input::getInstance().composition = "zhong";
    runFrame();
    tap({-90, 0});
    EXPECT_EQ(input.value(), "中😀zhongb");
}

}  // namespace
}  // namespace engine
