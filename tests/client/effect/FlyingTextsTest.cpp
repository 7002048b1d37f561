#include "client/effect/NumberSprite.h"
#include "client/effect/TextShowEffect.h"
#include "client/effect/TextTweenDefine.h"
#include "client/effect/TextTweenDelay.h"
#include "client/fight/FightPlayManager.h"
#include "client/ui/controls/UICreate.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Sprite.h"
#include "tests/client/actor/ActorsTest.h"

#include <glm/geometric.hpp>

#include <limits>
#include <vector>

namespace client {
namespace {

using engine::Handle;
using engine::SceneObject;
using engine::Vector3;
using testing::ElementsAre;
using testing::IsEmpty;
using Define = TextTweenDefine;

/// Numbers and texts that fly up from actors, for example when they are hit.
class FlyingTextsTest : public ActorsTest {
protected:
    FlyingTextsTest() {
        thingContainer.add<engine::Panel>();
        UICreate::registerPoolableTypes();
        const std::string atlas = "/uiatlas/fightNumAtlas.ab";
        storeResource(atlas, engine::files::read(SAMPLE_CONTENT + atlas));
    }
    void TearDown() override {
        flyingTexts.dispose();
        skillNames.clear();
        EXPECT_EQ(GlobalVar::NumberSpriteCreateTimes, 0);
    }

    float addFlyingNumber(double number, std::int32_t type = Define::FLY_TYPE_HURT, std::int64_t roleId = 1) {
        return flyingTexts.addTextTween({.roleId = roleId,
                                         .parent = thingContainer,
                                         .type = type,
                                         .attSource = Define::HURT_SOURCE,
                                         .num = number,
                                         .showPos = textPosition});
    }
    std::vector<SceneObject*> flyingObjects(const std::string& name) const {
        std::vector<SceneObject*> objects;
        for (SceneObject& object : thingContainer.children())
            if (object.name() == name) objects.push_back(&object);
        return objects;
    }
    static std::vector<std::string> spriteNamesOf(const SceneObject& numberObject) {
        std::vector<std::string> spriteNames;
        for (const engine::Sprite& sprite : numberObject.collect<engine::Sprite>())
            spriteNames.push_back(sprite.spriteName());
        return spriteNames;
    }
    /// Shows a flying number, and waits until its sprites are loaded. The number flies very slowly, so that
    /// it doesn't disappear while they load.
    SceneObject& showNumberAndLoadSprites(double number) {
        flyingTexts.addTextTween(
            {.parent = thingContainer, .attSource = Define::HURT_SOURCE, .num = number, .aniSpeed = 1e-6f});
        runFramesFor(0.1);
        SceneObject& numberObject = *flyingObjects("NumberSprite").at(0);
        waitFor([&] { return !spriteNamesOf(numberObject).at(0).empty(); });
        return numberObject;
    }
    void loadAtlas() {
        showNumberAndLoadSprites(0);
        flyingTexts.dispose();
    }

    const Vector3 textPosition{2, 0, 3};
    TextTweenDelay& flyingTexts = TextTweenDelay::getInstance();
    TextShowEffect& skillNames = TextShowEffect::instance();
};

TEST_F(FlyingTextsTest, eachKindOfFlyingNumberHasItsOwnSprites) {
    loadAtlas();
    struct Case {
        std::int32_t type;
        double value;
        std::vector<std::string> sprites;
    };
    for (const Case& number : std::initializer_list<Case>{
             {0,
              1005,
              {"ui_common_wl-", "ui_common_wl01", "ui_common_wl00", "ui_common_wl00", "ui_common_wl05"}},
             {0, -6.5, {"ui_common_wl-", "ui_common_wl07"}},
             {1, 50, {"ui_fightmain_zi-baoji", "ui_common_bj05", "ui_common_bj00"}},
             {2, 2, {"Battle_fonts_purple_minus", "Battle_fonts_purple_2"}},
             {3, 0, {"ui_common_zl+", "ui_common_zl00"}},
             {4, 3, {"Battle_fonts_orange_minus", "Battle_fonts_orange_3"}},
             {5, 4, {"Battle_fonts_blue_absorb", "Battle_fonts_blue_", "Battle_fonts_blue_4"}},
             {6, 6, {"ui_fightmain_zi-hudun", "ui_common_hd+", "ui_common_hd06"}},
             {7, 8, {"ui_fightmain_zi-hudun", "ui_common_hd-", "ui_common_hd08"}},
             {8, 9, {"ui_common_mf0-", "ui_common_mf09"}},
             {9, 9, {}},
             {-1, 9, {}},
         }) {
        addFlyingNumber(number.value, number.type);
        runFramesFor(0.1);
        ASSERT_EQ(flyingObjects("NumberSprite").size(), 1u);
        EXPECT_EQ(spriteNamesOf(*flyingObjects("NumberSprite")[0]), number.sprites) << number.type;
        runFramesFor(1.1);
    }
    addFlyingNumber(std::numeric_limits<double>::quiet_NaN());
    addFlyingNumber(-std::numeric_limits<double>::infinity());
    runFramesFor(1.5);
}

TEST_F(FlyingTextsTest, digitsArePlacedWhenTheirSpritesAreLoaded) {
    std::vector<float> spritePositions;
    for (const SceneObject& sprite : showNumberAndLoadSprites(111).children())
        spritePositions.push_back(sprite.transform().localPosition().x);
    // The minus sign is 34 units wide, and each digit 27. Each sprite overlaps the next one by 5 units.
    EXPECT_THAT(spritePositions, ElementsAre(-47, -18, 4, 26));
}

TEST_F(FlyingTextsTest, flyingNumbersOfOneActorAppearOneAfterTheOther) {
    const auto addIcon = [this] {
        return flyingTexts.addTextTween({.roleId = 1,
                                         .parent = thingContainer,
                                         .attSource = Define::SKILL_SOURCE,
                                         .altas = Define::altas_name,
                                         .spriteName = Define::img_doge});
    };
    EXPECT_THAT((std::vector{addFlyingNumber(1), addFlyingNumber(2), addFlyingNumber(3)}),
                ElementsAre(0, 0.2f, 0.4f));
    EXPECT_EQ(addIcon(), 0) << "an icon must not wait for the actor's numbers";
    EXPECT_EQ(addFlyingNumber(1, 0, 2), 0) << "a number must not wait for those of another actor";
    runFramesFor(0.1);
    EXPECT_EQ(flyingObjects("NumberSprite").size(), 3u);
    EXPECT_EQ(addFlyingNumber(4), 0.4f) << "a new number must wait for the two that haven't appeared yet";
    runFramesFor(0.5);
    EXPECT_EQ(flyingTexts.getEffCountByIdAndType(1, Define::HURT_SOURCE), 0);
    EXPECT_EQ(addFlyingNumber(5), 0);

    FightPlayManager::instance().setIsCartoon(true);
    EXPECT_EQ(addFlyingNumber(6), 0);
    EXPECT_THAT(flyingTexts.waitingTexts(), IsEmpty()) << "no numbers must be queued during a story";
    FightPlayManager::instance().setIsCartoon(false);
    addFlyingNumber(7);
    addFlyingNumber(8);
    GlobalVar::isFullWindow = true;
    runFramesFor(0.1);
    EXPECT_THAT(flyingTexts.waitingTexts(), IsEmpty())
        << "no numbers must be queued behind a full-screen window";
    GlobalVar::isFullWindow = false;
}

TEST_F(FlyingTextsTest, risingNumbersFaceTheCameraAndStopDuringAPause) {
    loadAtlas();
    const auto showNumberAtSpeed = [this](float speed) {
        flyingTexts.addTextTween({.parent = thingContainer,
                                  .attSource = Define::HURT_SOURCE,
                                  .num = 5,
                                  .aniSpeed = speed,
                                  .showPos = textPosition});
        runFramesFor(0.05);
        while (flyingObjects("NumberSprite").empty()) runFrame(0.01);
    };
    for (const float speed : {1.0f, 2.0f, 0.0f}) {
        showNumberAtSpeed(speed);
        const engine::Transform& number = flyingObjects("NumberSprite").at(0)->transform();
        EXPECT_GE(number.localPosition().y, 1.6f);
        EXPECT_LT(number.localPosition().y, 2.0f);
        const double lifetime = speed == 2 ? 0.5 : 1;
        runFramesFor(lifetime / 2);
        EXPECT_NEAR(number.localScale().x, 0.01f, 1e-6f);
        clock.timeScale(0);
        runFramesFor(3);
        camera.transform().euler({20, 90, 0});
        runFrame(0.05);
        ASSERT_EQ(flyingObjects("NumberSprite").size(), 1u);
        EXPECT_LT(glm::distance(number.forward(), camera.transform().forward()), 0.001f);
        clock.timeScale(1);
        runFramesFor(lifetime / 2 - 0.15);
        EXPECT_NEAR(number.localPosition().y, 2.4f, 0.1f);
        runFramesFor(0.25);
        EXPECT_THAT(flyingObjects("NumberSprite"), IsEmpty()) << speed;
    }
}

TEST_F(FlyingTextsTest, aThousandFlyingNumbersAllReturnToTheirPool) {
    loadAtlas();
    std::size_t largestNumberCount = 0;
    for (int round = 0; round < 2; ++round) {
        for (int i = 0; i < 1000; ++i) {
            addFlyingNumber(i, i % 9, i);
            if (i % 50 == 49) runFrame(0.05);
            largestNumberCount = std::max(largestNumberCount, flyingObjects("NumberSprite").size());
        }
        runFramesFor(1.2);
        EXPECT_GT(largestNumberCount, 800u);
        EXPECT_THAT(flyingObjects("NumberSprite"), IsEmpty());
        EXPECT_EQ(GlobalVar::NumberSpriteCreateTimes, 0);
    }

    // While a hundred numbers fly, their parent is destroyed.
    for (int i = 0; i < 100; ++i) addFlyingNumber(i, 0, i);
    runFramesFor(0.1);
    SceneObject& newContainer = SceneObject::make("Thing");
    thingContainer.destroy();
    addFlyingNumber(1, 0, 1000);  // the parent of new numbers is destroyed, so "Thing" becomes their parent
    runFramesFor(0.1);
    EXPECT_TRUE(newContainer.find("NumberSprite"));
    runFramesFor(1.2);
    EXPECT_EQ(GlobalVar::NumberSpriteCreateTimes, 0);
}

TEST_F(FlyingTextsTest, aNumberSpriteFromThePoolIsEmptyAgain) {
    const auto firstSprite = UICreate::createNumberSprite(thingContainer);
    firstSprite->addSkillContent("Dodged");
    firstSprite->addNum(Define::FLY_TYPE_HURT, 12);
    firstSprite->buildNums();
    EXPECT_EQ(firstSprite->mainContent()->childCount(), 4u)
        << "the sprite must have a text, two digits and a background";
    firstSprite->returnToPool();
    camera.transform().euler({0, 50, 0});
    const auto reusedSprite = UICreate::createNumberSprite(thingContainer);
    ASSERT_EQ(reusedSprite, firstSprite);
    EXPECT_EQ(reusedSprite->mainContent()->childCount(), 0u);
    EXPECT_LT(glm::distance(reusedSprite->mainContent()->transform().forward(), camera.transform().forward()),
              0.001f);
    reusedSprite->returnToPool();
}

TEST_F(FlyingTextsTest, theLatestSkillNameAppearsBelowTheOthers) {
    const auto showSkillName = [&](const std::string& name, const Vector3& position) {
        skillNames.addShowText(1, position, thingContainer, Define::altas_name, "plaque", name);
    };
    const auto shownNames = [&] {
        std::vector<std::string> descriptions;
        for (const SceneObject* nameObject : flyingObjects("holon"))
            for (const engine::Label& label : nameObject->collect<engine::Label>())
                descriptions.push_back(label.text() + fmt::format(" {:.1f} {:.1f}",
                                                                  nameObject->transform().localPosition().y,
                                                                  label.transform().localScale().y));
        return descriptions;
    };
    camera.transform().euler({-10, 0, 0});
    showSkillName("Storm", {-1, 3, 0});
    runFrame(0.05);
    EXPECT_THAT(shownNames(), ElementsAre("Storm 3.0 0.3"));
    const SceneObject& nameObject = *flyingObjects("holon").at(0);
    EXPECT_LT(glm::distance(nameObject.transform().forward(), camera.transform().forward()), 0.001f);
    EXPECT_NEAR(nameObject.child(0)->transform().localPosition().x, -10, 0.1f)
        << "the text must stay near its position when the camera is tilted";
    runFramesFor(0.15);
    showSkillName("Calm", {7, 8, 9});
    runFramesFor(0.2);
    EXPECT_THAT(shownNames(), ElementsAre("Storm 3.3 1.0", "Calm 3.0 1.0"));
    runFramesFor(0.6);
    EXPECT_THAT(shownNames(), ElementsAre("Calm 3.0 1.0"));
    runFramesFor(0.3);
    EXPECT_THAT(shownNames(), IsEmpty());

    skillNames.addShowText(1, {}, nullptr, "", "", "nowhere");
    showSkillName("Storm", {});
    GlobalVar::isFullWindow = true;
    showSkillName("Calm", {});
    EXPECT_THAT(shownNames(), IsEmpty());
    GlobalVar::isFullWindow = false;
}

TEST_F(FlyingTextsTest, scriptsCanReadTheSpriteNamesOfFlyingTexts) {
    startActorScripts("function spriteOf(name) return TextTweenDefine[name] end");
    EXPECT_EQ(call<std::string>("spriteOf", "num_magic_hurt_subStr"), "ui_common_mf0-");
    EXPECT_EQ(call<std::string>("spriteOf", "img_doge"), "Battle_fonts_dofge");
}

}  // namespace
}  // namespace client
