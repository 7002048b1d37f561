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
        container.add<engine::Panel>();
        UICreate::registerPoolableTypes();
        const std::string atlas = "/uiatlas/fightNumAtlas.ab";
        store(atlas, engine::files::read(SAMPLE_CONTENT + atlas));
    }
    void TearDown() override {
        texts.dispose();
        names.clear();
        EXPECT_EQ(GlobalVar::NumberSpriteCreateTimes, 0);
    }

    float hit(double number, std::int32_t type = Define::FLY_TYPE_HURT, std::int64_t roleId = 1) {
        return texts.addTextTween({.roleId = roleId,
                                   .parent = container,
                                   .type = type,
                                   .attSource = Define::HURT_SOURCE,
                                   .num = number,
                                   .showPos = place});
    }
    std::vector<SceneObject*> flying(const std::string& name) const {
        std::vector<SceneObject*> found;
        for (SceneObject& object : container.children())
            if (object.name() == name) found.push_back(&object);
        return found;
    }
    static std::vector<std::string> spriteNamesOf(const SceneObject& row) {
        std::vector<std::string> found;
        for (const engine::Sprite& sprite : row.collect<engine::Sprite>())
            found.push_back(sprite.spriteName());
        return found;
    }
    /// Shows a flying number, and waits until its sprites are loaded. The number flies very slowly, so that
    /// it doesn't disappear while they load.
    SceneObject& showNumberAndLoadSprites(double number) {
        texts.addTextTween(
            {.parent = container, .attSource = Define::HURT_SOURCE, .num = number, .aniSpeed = 1e-6f});
        play(0.1);
        SceneObject& row = *flying("NumberSprite").at(0);
        waitFor([&] { return !spriteNamesOf(row).at(0).empty(); });
        return row;
    }
    void loadAtlas() {
        showNumberAndLoadSprites(0);
        texts.dispose();
    }

    const Vector3 place{2, 0, 3};
    TextTweenDelay& texts = TextTweenDelay::getInstance();
    TextShowEffect& names = TextShowEffect::instance();
};

TEST_F(FlyingTextsTest, eachKindOfFlyingNumberHasItsOwnSprites) {
    loadAtlas();
    struct Case {
        std::int32_t type;
        double number;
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
        hit(number.number, number.type);
        play(0.1);
        ASSERT_EQ(flying("NumberSprite").size(), 1u);
        EXPECT_EQ(spriteNamesOf(*flying("NumberSprite")[0]), number.sprites) << number.type;
        play(1.1);
    }
    hit(std::numeric_limits<double>::quiet_NaN());
    hit(-std::numeric_limits<double>::infinity());
    play(1.5);
}

TEST_F(FlyingTextsTest, digitsArePlacedWhenTheirSpritesAreLoaded) {
    std::vector<float> places;
    for (const SceneObject& sprite : showNumberAndLoadSprites(111).children())
        places.push_back(sprite.transform().localPosition().x);
    // The minus sign is 34 units wide, and each digit 27. Each sprite overlaps the next one by 5 units.
    EXPECT_THAT(places, ElementsAre(-47, -18, 4, 26));
}

TEST_F(FlyingTextsTest, flyingNumbersOfOneActorAppearOneAfterTheOther) {
    const auto icon = [this] {
        return texts.addTextTween({.roleId = 1,
                                   .parent = container,
                                   .attSource = Define::SKILL_SOURCE,
                                   .altas = Define::altas_name,
                                   .spriteName = Define::img_doge});
    };
    EXPECT_THAT((std::vector{hit(1), hit(2), hit(3)}), ElementsAre(0, 0.2f, 0.4f));
    EXPECT_EQ(icon(), 0) << "icons have a row of their own";
    EXPECT_EQ(hit(1, 0, 2), 0) << "and so has everybody";
    play(0.1);
    EXPECT_EQ(flying("NumberSprite").size(), 3u);
    EXPECT_EQ(hit(4), 0.4f) << "two still wait";
    play(0.5);
    EXPECT_EQ(texts.getEffCountByIdAndType(1, Define::HURT_SOURCE), 0);
    EXPECT_EQ(hit(5), 0);

    FightPlayManager::instance().setIsCartoon(true);
    EXPECT_EQ(hit(6), 0);
    EXPECT_THAT(texts.waiting(), IsEmpty()) << "a story shows no numbers";
    FightPlayManager::instance().setIsCartoon(false);
    hit(7);
    hit(8);
    GlobalVar::isFullWindow = true;
    play(0.1);
    EXPECT_THAT(texts.waiting(), IsEmpty()) << "behind a window nobody sees them";
    GlobalVar::isFullWindow = false;
}

TEST_F(FlyingTextsTest, risingNumbersFaceTheCameraAndStopDuringAPause) {
    loadAtlas();
    const auto fly = [this](float speed) {
        texts.addTextTween({.parent = container,
                            .attSource = Define::HURT_SOURCE,
                            .num = 5,
                            .aniSpeed = speed,
                            .showPos = place});
        play(0.05);
        while (flying("NumberSprite").empty()) runFrame(0.01);
    };
    for (const float speed : {1.0f, 2.0f, 0.0f}) {
        fly(speed);
        const engine::Transform& number = flying("NumberSprite").at(0)->transform();
        EXPECT_GE(number.localPosition().y, 1.6f);
        EXPECT_LT(number.localPosition().y, 2.0f);
        const double life = speed == 2 ? 0.5 : 1;
        play(life / 2);
        EXPECT_NEAR(number.localScale().x, 0.01f, 1e-6f);
        clock.timeScale(0);
        play(3);
        camera.transform().euler({20, 90, 0});
        runFrame(0.05);
        ASSERT_EQ(flying("NumberSprite").size(), 1u);
        EXPECT_LT(glm::distance(number.forward(), camera.transform().forward()), 0.001f);
        clock.timeScale(1);
        play(life / 2 - 0.15);
        EXPECT_NEAR(number.localPosition().y, 2.4f, 0.1f);
        play(0.25);
        EXPECT_THAT(flying("NumberSprite"), IsEmpty()) << speed;
    }
}

TEST_F(FlyingTextsTest, aThousandFlyingNumbersAllReturnToTheirPool) {
    loadAtlas();
    std::size_t most = 0;
    for (int round = 0; round < 2; ++round) {
        for (int i = 0; i < 1000; ++i) {
            hit(i, i % 9, i);
            if (i % 50 == 49) runFrame(0.05);
            most = std::max(most, flying("NumberSprite").size());
        }
        play(1.2);
        EXPECT_GT(most, 800u);
        EXPECT_THAT(flying("NumberSprite"), IsEmpty());
        EXPECT_EQ(GlobalVar::NumberSpriteCreateTimes, 0);
    }

    // While a hundred numbers fly, their parent is destroyed.
    for (int i = 0; i < 100; ++i) hit(i, 0, i);
    play(0.1);
    SceneObject& next = SceneObject::make("Thing");
    container.destroy();
    hit(1, 0, 1000);  // the parent of new numbers is destroyed, so "Thing" becomes their parent
    play(0.1);
    EXPECT_TRUE(next.find("NumberSprite"));
    play(1.2);
    EXPECT_EQ(GlobalVar::NumberSpriteCreateTimes, 0);
}

TEST_F(FlyingTextsTest, aNumberSpriteFromThePoolIsEmptyAgain) {
    const auto first = UICreate::createNumberSprite(container);
    first->addSkillContent("Dodged");
    first->addNum(Define::FLY_TYPE_HURT, 12);
    first->buildNums();
    EXPECT_EQ(first->mainContent()->childCount(), 4u) << "letters, two digits, and a plate";
    first->returnToPool();
    camera.transform().euler({0, 50, 0});
    const auto again = UICreate::createNumberSprite(container);
    ASSERT_EQ(again, first);
    EXPECT_EQ(again->mainContent()->childCount(), 0u);
    EXPECT_LT(glm::distance(again->mainContent()->transform().forward(), camera.transform().forward()),
              0.001f);
    again->returnToPool();
}

TEST_F(FlyingTextsTest, theLatestSkillNameAppearsBelowTheOthers) {
    const auto show = [&](const std::string& name, const Vector3& where) {
        names.addShowText(1, where, container, Define::altas_name, "plaque", name);
    };
    const auto shown = [&] {
        std::vector<std::string> found;
        for (const SceneObject* words : flying("holon"))
            for (const engine::Label& label : words->collect<engine::Label>())
                found.push_back(label.text() + fmt::format(" {:.1f} {:.1f}",
                                                           words->transform().localPosition().y,
                                                           label.transform().localScale().y));
        return found;
    };
    camera.transform().euler({-10, 0, 0});
    show("Storm", {-1, 3, 0});
    runFrame(0.05);
    EXPECT_THAT(shown(), ElementsAre("Storm 3.0 0.3"));
    const SceneObject& words = *flying("holon").at(0);
    EXPECT_LT(glm::distance(words.transform().forward(), camera.transform().forward()), 0.001f);
    EXPECT_NEAR(words.child(0)->transform().localPosition().x, -10, 0.1f)
        << "near its place, wherever one looks";
    play(0.15);
    show("Calm", {7, 8, 9});
    play(0.2);
    EXPECT_THAT(shown(), ElementsAre("Storm 3.3 1.0", "Calm 3.0 1.0"));
    play(0.6);
    EXPECT_THAT(shown(), ElementsAre("Calm 3.0 1.0"));
    play(0.3);
    EXPECT_THAT(shown(), IsEmpty());

    names.addShowText(1, {}, nullptr, "", "", "nowhere");
    show("Storm", {});
    GlobalVar::isFullWindow = true;
    show("Calm", {});
    EXPECT_THAT(shown(), IsEmpty());
    GlobalVar::isFullWindow = false;
}

TEST_F(FlyingTextsTest, scriptsCanReadTheSpriteNamesOfFlyingTexts) {
    start("function spriteOf(name) return TextTweenDefine[name] end");
    EXPECT_EQ(call<std::string>("spriteOf", "num_magic_hurt_subStr"), "ui_common_mf0-");
    EXPECT_EQ(call<std::string>("spriteOf", "img_doge"), "Battle_fonts_dofge");
}

}  // namespace
}  // namespace client
