#include "client/core/FrameTimerManager.h"
#include "client/core/TweenUtil.h"
#include "client/lua/LuaBinder.h"
#include "client/ui/controls/Button.h"
#include "client/ui/controls/CheckBox.h"
#include "client/ui/controls/MaskObj.h"
#include "client/ui/controls/NumberImage.h"
#include "client/ui/controls/PoolConnect.h"
#include "client/ui/controls/PoolManager.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/TextInput.h"
#include "client/ui/controls/UICreate.h"
#include "engine/core/Error.h"
#include "engine/physics/BoxCollider.h"
#include "engine/script/State.h"
#include "engine/tween/Tween.h"
#include "engine/ui/WidgetTween.h"
#include "tests/engine/ui/UiTest.h"

#include <gmock/gmock.h>

#include <memory>
#include <string>
#include <vector>

namespace client {
namespace {

using engine::SceneObject;

class ControlsTest : public engine::UiTest {
protected:
    ControlsTest() {
        window.layer(engine::layer::ui);
        window.add<engine::Panel>();
        SceneObject::make("pool");
        PoolManager::registPoolableType<TextField>(2);
    }

    /// Makes a label in the middle of the screen.
    std::shared_ptr<TextField> makeLabel(const std::string& text) const {
        return UICreate::createLabel(window, text, 0, 0, 200, 40, 20);
    }
    void tap() {
        press({400, 300});
        release({400, 300});
    }

    SceneObject& window = SceneObject::make("window", root);
};

TEST_F(ControlsTest, aPressCallsItsListenersInOrderAndEnlargesTheLabel) {
    const auto label = makeLabel("press");
    label->pivot(engine::Pivot::centre);
    label->setScale(-1, 0.5f, 1);
    label->clickScale = true;
    std::string calledListeners;
    label->addMouseUpFuntion([&](const auto&) { calledListeners += "up "; });
    label->addClickFuntion([&](const auto&) { calledListeners += "first "; });
    label->addClickFuntion([&](const auto&) { calledListeners += "second "; });
    runFrame();

    press({400, 300});
    EXPECT_EQ(calledListeners, "first second ");
    EXPECT_EQ(label->mainContent()->transform().localScale(), engine::Vector3(-1.1f, 0.55f, 1.1f));
    release({400, 300});
    EXPECT_EQ(calledListeners, "first second up ");
    EXPECT_EQ(label->mainContent()->transform().localScale(), engine::Vector3(-1, 0.5f, 1));

    label->mouseEnable(false);
    tap();
    EXPECT_EQ(calledListeners, "first second up ");
}

TEST_F(ControlsTest, aListenerMayDisposeThePressedControl) {
    auto label = makeLabel("close");
    label->pivot(engine::Pivot::centre);
    int calls = 0;
    const auto dispose = [&](const auto&) {
        ++calls;
        PoolManager::returnPoolObject(label);
        label->dispose();
        label = nullptr;
    };
    label->addClickFuntion(dispose);
    label->addClickFuntion([&](const auto&) { ++calls; });
    runFrame();
    tap();
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(window.childCount(), 0);
}

TEST_F(ControlsTest, aPressByAScriptDoesntEndThePlayersTouch) {
    const auto label = makeLabel("press");
    label->pivot(engine::Pivot::centre);
    std::string calledListeners;
    label->addClickFuntion([&](const auto&) { calledListeners += "down "; });
    label->addMouseUpFuntion([&](const auto&) { calledListeners += "up "; });
    runFrame();
    press({400, 300});
    label->callUIItemClick();
    release({400, 300});
    EXPECT_EQ(calledListeners, "down down up up ");
}

TEST_F(ControlsTest, removingAListenerDuringAPressDoesntAffectOthers) {
    const auto label = makeLabel("press");
    label->pivot(engine::Pivot::centre);
    std::string calledListeners;
    SimpleComponent::ClickFunction oneTimeListener;
    oneTimeListener = [&](const auto&) {
        calledListeners += "once ";
        label->removeClickFuntion(oneTimeListener);
    };
    label->addClickFuntion(oneTimeListener);
    label->addClickFuntion([&](const auto&) { calledListeners += "always "; });
    runFrame();
    tap();
    tap();
    EXPECT_EQ(calledListeners, "once always always ");
}

TEST_F(ControlsTest, aControlFromThePoolKeepsNoOldProperties) {
    SceneObject& closedWindow = SceneObject::make("closed", root);
    const auto usedLabel = UICreate::createLabel(closedWindow, "[url=x]old[/url]", 0, 0, 200, 40, 20);
    usedLabel->colorStr("4294901760");
    usedLabel->setGray(true);
    usedLabel->alpha(0.5f);
    usedLabel->effectStyle(2);
    usedLabel->gradientTop("4278190335");
    usedLabel->addClickFuntion(
        [](const auto&) { FAIL() << "a listener from the label's previous use was called"; });
    ASSERT_TRUE(PoolManager::returnPoolObject(usedLabel));
    EXPECT_FALSE(usedLabel->mainContent()->isLive());

    const auto reusedLabel = makeLabel("new");
    ASSERT_EQ(reusedLabel, usedLabel);
    const auto& newWidget = dynamic_cast<const engine::Label&>(*makeLabel("fresh")->widget);
    const auto& reusedWidget = dynamic_cast<const engine::Label&>(*reusedLabel->widget);
    EXPECT_TRUE(reusedLabel->mainContent()->isLive());
    EXPECT_EQ(reusedLabel->mainContent()->parent(), &window);
    EXPECT_EQ(reusedLabel->parent(), &window) << "parent() of the reused label isn't its new window";
    EXPECT_EQ(reusedWidget.text(), "new");
    EXPECT_EQ(reusedWidget.colour(), newWidget.colour());
    EXPECT_EQ(reusedWidget.alpha(), 1);
    EXPECT_EQ(reusedWidget.effect(), newWidget.effect());
    EXPECT_EQ(reusedWidget.gradientTop(), newWidget.gradientTop());
    reusedLabel->pivot(engine::Pivot::centre);
    runFrame();
    tap();
}

TEST_F(ControlsTest, buttonsAndCheckBoxesFromThePoolAreReset) {
    UICreate::registerPoolableTypes();
    const auto styleOf = [](const TextField& caption) {
        const auto& label = dynamic_cast<const engine::Label&>(*caption.widget);
        return std::tuple(label.effect(), label.fontStyle(), label.colour(), label.alpha(), label.alignment(),
                          label.depth(), label.pivot(), label.transform().localPosition(),
                          label.transform().localScale());
    };
    const auto changeStyle = [](TextField& caption) {
        caption.effectStyle(2);
        caption.fontStyle(engine::Label::FontStyle::bold);
        caption.colorStr("4294901760");
        caption.alpha(0.5f);
        caption.alignment(3);
        caption.setLocation(30, 30);
        caption.setScale(2, 2);
    };
    const auto button = UICreate::createButton(window, "old", 0, 0, 120, 40);
    const auto originalButtonStyle = styleOf(*button->txt());
    changeStyle(*button->txt());
    button->color({1, 0, 0, 1});
    EXPECT_THROW(button->setStyle(99), engine::ArgumentError);
    button->setDepth(50);
    button->mainContent()->add<engine::BoxCollider>();
    ASSERT_TRUE(PoolManager::returnPoolObject(button));
    ASSERT_EQ(UICreate::createButton(window, "new", 0, 0, 120, 40), button);
    EXPECT_FALSE(button->mainContent()->get<engine::BoxCollider>())
        << "the reused button still has the collider that a script had added";
    EXPECT_EQ(styleOf(*button->txt()), originalButtonStyle);
    button->setGray(true);
    button->setGray(false);
    EXPECT_EQ(button->color(), engine::Colour()) << "the reused button still has its old colour";

    const auto box = UICreate::createCheckBox(window, "old", 0, 100, 120, 40);
    box->boxSprite()->pivot(engine::Pivot::left);
    const auto originalCheckBoxStyle = styleOf(*box->txt());
    changeStyle(*box->txt());
    EXPECT_THROW(box->txt()->colorStr("abc"), engine::FormatError);
    box->setGray(true);
    box->setBoxEnable(false);
    ASSERT_TRUE(PoolManager::returnPoolObject(box));
    ASSERT_EQ(UICreate::createCheckBox(window, "new", 0, 0, 120, 40), box);
    EXPECT_EQ(styleOf(*box->txt()), originalCheckBoxStyle);
    bool isTicked = false;
    box->addBoxChange([&](bool ticked) { isTicked = ticked; });
    runFrame();
    press({420, 300});
    EXPECT_TRUE(isTicked) << "the reused check box is still disabled";
}

TEST_F(ControlsTest, aControlReturnedToThePoolLosesAddedObjectsAndTweens) {
    const auto label = makeLabel("old");
    SceneObject& addedObject = SceneObject::make("mark", label->mainContent());
    const auto moveTween = engine::Tween::move(*label->mainContent(), {500, 0, 0}, 1);
    TweenUtil::addTweenTargetScale(label->mainContent(), 1, 0, 3, 3, 3);
    label->mainContent()->add<engine::ScaleTween>().to = {3, 3, 3};
    label->mainContent()->add<engine::Panel>();
    const auto addListener = [&] { label->addClickFuntion([](const engine::Handle<SceneObject>&) {}); };
    addListener();
    label->mainContent()->add<engine::BoxCollider>();
    ASSERT_TRUE(PoolManager::returnPoolObject(label));
    EXPECT_TRUE(PoolManager::returnPoolObject(label)) << "a label that was already in the pool was refused";

    ASSERT_EQ(makeLabel("new"), label);
    EXPECT_NE(makeLabel("another"), label);
    EXPECT_TRUE(addedObject.isDestroyed());
    EXPECT_EQ(&label->widget->panel()->object(), &window);
    EXPECT_FALSE(label->mainContent()->get<engine::BoxCollider>())
        << "the reused label still has its touch area";
    label->setBoxClliderSize(5, 5, 0);
    addListener();
    EXPECT_GT(label->mainContent()->get<engine::BoxCollider>()->size().x, 5)
        << "setBoxClliderSize() had an effect before the label had a listener";
    for (int i = 0; i < 5; ++i) {
        runFrame(0.1f);
        FrameTimerManager::getInstance().frameHandle(true);
    }
    EXPECT_EQ(label->mainContent()->transform().localPosition(), engine::Vector3(0, 0, 0));
    EXPECT_EQ(label->mainContent()->transform().localScale(), engine::Vector3(1, 1, 1));
}

TEST_F(ControlsTest, addingAListenerDoesntMoveTheTouchArea) {
    const auto label = UICreate::createUIAtlasImage(window, "", "", 0, 0, 100, 40);
    int presses = 0;
    label->addClickFuntion([&](const auto&) { ++presses; });
    label->setBoxClliderCenterOffset(200, 0);
    label->addMouseUpFuntion([](const auto&) {});
    runFrame();
    press({600, 300});
    EXPECT_EQ(presses, 1);
}

TEST_F(ControlsTest, aPoolHasALimitAndReturnsNoDisposedControls) {
    std::vector<std::shared_ptr<TextField>> labels{makeLabel("a"), makeLabel("b"), makeLabel("c")};
    EXPECT_TRUE(PoolManager::returnPoolObject(labels[0]));
    EXPECT_TRUE(PoolManager::returnPoolObject(labels[1]));
    EXPECT_FALSE(PoolManager::returnPoolObject(labels[2]));
    EXPECT_TRUE(labels[2]->isPoolDispose());
    EXPECT_FALSE(PoolManager::returnPoolObject(nullptr));

    labels[1]->dispose();  // while it is in the pool
    runFrame(1);
    EXPECT_EQ(makeLabel("d"), labels[0]);
    labels[0]->mainContent()->destroy();  // destroyed without a call of dispose()
    EXPECT_NE(makeLabel("e"), labels[0]);
}

TEST_F(ControlsTest, anInputFieldLimitsTheLengthOfItsText) {
    const auto input = UICreate::createInput(window, "", 0, 0, 200, 40, 20);
    input->pivot(engine::Pivot::centre);
    runFrame();
    press({320, 300});
    const auto enterText = [&](const std::string& characters) {
        engine::Input::getInstance().reportTextInput(characters);
        runFrame();
        return input->text();
    };
    // A Chinese character counts twice, and an emoji, which has two UTF-16 units, four times.
    input->setByteLenLimit(6);
    EXPECT_EQ(enterText("abcde中"), "abcde");
    EXPECT_EQ(enterText("\u00FE\u00FF"), "abcde\u00FE");
    input->text("中文😀a1");
    EXPECT_EQ(input->text(), "中文a1");
    EXPECT_EQ(input->getInputLenth(true), 6);
    EXPECT_EQ(input->getInputLenth(false), 4);

    input->setOnlyInputUint(true);
    input->text("12a3456789");
    EXPECT_EQ(input->text(), "123456789");
    input->setOnlyInputUint(false);
    input->characterLimit(3);
    input->text("ab😀");
    EXPECT_EQ(input->text(), "ab");
}

TEST_F(ControlsTest, anInputFieldKeepsItsTextWhenItsStyleChanges) {
    const auto input = UICreate::createInput(window, "Name", 0, 0, 200, 40, 20);
    const auto& label = dynamic_cast<const engine::Label&>(*window.collect<engine::Label>()[0]);
    input->text("Alma");
    input->colorStr("4294901760");
    input->fontSize(30);
    EXPECT_EQ(label.text(), "Alma");
    EXPECT_EQ(label.colour(), engine::Colour(1, 0, 0, 1));
    input->setGray(true);
    EXPECT_EQ(label.colour(), engine::Colour(0.5f, 0.5f, 0.5f, 1));
    input->setGray(false);
    EXPECT_EQ(label.colour(), engine::Colour(1, 0, 0, 1));
    input->text("");
    EXPECT_EQ(label.text(), "Name");
}

TEST_F(ControlsTest, aNumberIsShownAsARowOfSprites) {
    PoolManager::registPoolableType<AtlasImage>(10);
    const auto number = UICreate::createNumberImage(window, "number", "gold_0", 0, 0, 18, 24);
    const auto spritePositions = [&] {
        std::string positions;
        for (const auto& sprite : number->mainContent()->collect<engine::Sprite>())
            if (sprite.isLive())
                positions += std::to_string(static_cast<int>(sprite.transform().localPosition().x)) + " ";
        return positions;
    };
    const struct {
        std::int32_t align, spaceX;
        std::string num, expectedPositions;
    } cases[]{{1, 20, "123", "0 20 40 "},  {2, 20, "123", "-20 0 20 "},    {3, 20, "7", "-40 -20 0 "},
              {2, 15, "123", "-15 0 15 "}, {1, 20, "1234", "0 20 40 60 "}, {1, 20, "123", "0 20 40 "}};
    number->minFix(3);
    for (const auto& [align, spaceX, num, expectedPositions] : cases) {
        number->align(align);
        number->spaceX(spaceX);
        number->num(num);
        EXPECT_EQ(spritePositions(), expectedPositions) << align << " " << num;
    }
    EXPECT_EQ(number->getWidth(), 54);

    number->dispose();
    EXPECT_TRUE(PoolManager::hasPoolObject(engine::Class::of<AtlasImage>()));
}

TEST_F(ControlsTest, aMaskFollowsTheRenderQueueOfItsControl) {
    const auto label = makeLabel("[b]x[/b]");
    auto mask = UICreate::createMask(window, 0, 0, 400, 300, 0);
    const auto& panel = *mask->mainContent()->child(0);
    EXPECT_EQ(panel.transform().localScale(), engine::Vector3(40, 0, 30));
    EXPECT_EQ(mask->FinalRenderQueue(), 0);
    runFrame();
    mask->SetRenderQueue(label, 1);
    const auto material = panel.get<engine::MeshRenderer>()->material();
    EXPECT_EQ(material->queue(), label->widget->drawCall()->queue + 1);

    // The timer of the mask runs until the scene object of the mask is destroyed.
    const auto tick = [] {
        engine::Clock::getInstance().advance(0.1);
        FrameTimerManager::getInstance().frameHandle(true);
    };
    label->widget->drawCall()->queue = 3100;
    tick();
    EXPECT_EQ(material->queue(), 3101);
    const std::weak_ptr<MaskObj> weakMask = mask;
    mask->mainContent()->destroyNow();
    mask = nullptr;
    LoadManager::getInstance().clearAllLoading();
    EXPECT_FALSE(weakMask.expired());
    tick();
    EXPECT_TRUE(weakMask.expired());
}

TEST_F(ControlsTest, scriptsCanCreateControlsAndListenToThem) {
    engine::script::State state([](const std::string&) { return std::nullopt; });
    LuaBinder::Bind();
    while (!LuaBinder::firstBind(state.lua())) continue;
    state.runCode(R"(
        local window = engine.SceneObject.find("window")
        button = UICreate.createLabel(window, "press me", 0, 0, 200, 40, 20)
        button.pivot = 4
        button.colorStr = "4294901760"
        heard = {}
        function heard:press(target) self[#self + 1] = target.name end
        button:addClickFuntion(heard, heard.press)
        button:addClickFuntion(heard, heard.press)
        assert(UICreate.createLabelnumBig("25") == "二十五")
        assert(UICreate.getPath(button.mainContent) == "UI Root/window/TextField")
        assert(not pcall(function() return button.effectStyle end))

        input = UICreate.createInput(window, "", 0, 200, 200, 40, 20)
        function heard:write(text)
            self.text = text
            if text == "9" then input:dispose() end
        end
        function heard:select(selected) self.selected = selected end
        input:setLuaCallBackFuc(heard, heard.write)
        input:setSelectLuaCallBackFuc(heard, heard.select)
        assert(not pcall(function() input:addClickFuntion(heard, heard.press) end), "nobody would hear it")
        input.mouseEnable = false
        input.mouseEnable = true
        local place = input.mainContent.transform.position
        place.x = place.x + 0.1
        assert(input:checkBounds(place))
        input:setOnlyInputUint(true)
        input.text = "12a3"
        assert(heard.text == "123" and input.text == "123")
        input:onUpdateLabel()
        assert(heard.selected)
        input.text = "9"
        assert(heard.text == "9" and input.text == "" and not input.mainContent)
        input.text = "10"
        input:setGray(true)

        closer = UICreate.createButton(window, "close", 0, -200, 200, 40)
        function close(target) heard[#heard + 1] = target.name end
        closer:addClickFuntion(close)
    )",
                  "controls");
    runFrame();
    tap();
    state.runCode(R"(
        assert(#heard == 1 and heard[1] == "TextField")
        button:removeClickFuntion(heard, heard.press)
    )",
                  "controls");
    tap();
    state.runCode("assert(#heard == 1)", "controls");

    // Scripts can also register a plain function, without a table for its `self`.
    const auto closer = state.table("_G").get<std::shared_ptr<Button>>("closer");
    closer->callUIItemClick();
    state.runCode("assert(#heard == 2) closer:removeClickFuntion(close)", "controls");
    closer->callUIItemClick();
    state.runCode("assert(#heard == 2)", "controls");

    state.runCode(R"(
        closer.name = "buy 3"
        closer:addClickFuntion(function(target) pressed = target.name end)
    )",
                  "controls");
    closer->callUIItemClick();
    state.runCode("assert(pressed == 'buy 3')", "controls");
}

}  // namespace
}  // namespace client
