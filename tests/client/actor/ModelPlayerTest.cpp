#include "client/actor/ModelPlayer.h"
#include "client/data/AnConst.h"
#include "client/data/PlayerData.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "engine/input/Input.h"
#include "engine/render/DrawCall.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/RenderAssets.h"
#include "engine/ui/EventListener.h"
#include "engine/ui/Panel.h"
#include "tests/client/actor/ActorsTest.h"

#include <vector>

namespace client {
namespace {

using engine::SceneObject;
using engine::Vector3;
using testing::ElementsAre;

struct WindowHeroRecord : AnData {
    float size = 1;
    const std::string& modelSrc() const override { return srcCid(); }
    Vector3 scale() const override { return Vector3(size); }
};

/// An empty window, and the models of two heroes: "star" has the actions 0 and 11 to 14, "wolf" has none.
class ModelPlayerTest : public ActorsTest {
protected:
    ModelPlayerTest() {
        engine::registerRenderAssetKinds();
        std::string states = R"("0": {"clip": "clip", "loops": true})";
        std::string ways = R"({"to": "0", "if": {"action": 0}})";
        for (const std::string action : {"11", "12", "13", "14"}) {
            states += ", \"" + action + R"(": {"clip": "clip"})";
            ways += R"(, {"to": ")" + action + R"(", "if": {"action": )" + action + "}}";
        }
        store("/model/star.ab",
              makeTestBundle(
                  {{"star", "template",
                    R"({"name": "star", "components": [{"class": "Animator", "controller": "control"}],
                         "children": [{"name": "hand"}, {"name": "body", "components": [{"class": "SkinnedMeshRenderer", "materials": ["late", "early", "early"]}]}]})"},
                   {"late", "material", R"({"shader": "Model/Unlit", "queue": 2450})"},
                   {"early", "material", R"({"shader": "Model/Unlit", "queue": 2000})"},
                   {"control", "controller",
                    R"({"parameters": ["action"], "layers": [{"name": "Base", "default": "0", "states": {)" +
                        states + R"(}, "ways": [)" + ways + "]}]}"},
                   {"clip", "animation", R"({"length": 0.4, "events": [[0.4, "OnExitAnimation"]]})"}}));
        store("/model/wolf.ab", makeTestBundle({{"wolf", "template", R"({"name": "wolf"})"}}));
        for (const std::string effect : {"spark", "blade"})
            store("/effects/scsEffects/" + effect + ".ab",
                  makeTestBundle({{effect, "template", R"({"name": ")" + effect + "\"}"}}));
    }
    std::shared_ptr<ActorRecord<WindowHeroRecord>> star(const std::string& model = "star") {
        const auto data = record<WindowHeroRecord>(1);
        data->objId = 5;
        data->model = model;
        return data;
    }
    /// The hero's model. Null until it is loaded.
    static engine::Handle<SceneObject> modelOf(const ModelPlayer& hero, const std::string& name = "star") {
        return hero.avatar() ? hero.avatar()->find(name) : nullptr;
    }
    static int animatorActionOf(const ModelPlayer& hero) {
        return modelOf(hero)->get<engine::Animator>()->integer("action");
    }
    std::shared_ptr<ModelPlayer> showHero() {
        const auto hero = engine::make<ModelPlayer>(window);
        hero->init(star(), {0, 30, 0});
        waitFor([&] { return modelOf(*hero); });
        return hero;
    }

    SceneObject& window = SceneObject::make("window");
};

TEST_F(ModelPlayerTest, heroesInWindowsAreShownEvenWhenOtherPlayersAreHidden) {
    start("function c_isTargetSuit() return false end");
    PlayerData::getInstance().setSettingValue(SettingDefine::SHIELD_FRIEND, 1);
    const auto hero = showHero();
    play(0.1);
    EXPECT_TRUE(modelOf(*hero));
}

TEST_F(ModelPlayerTest, aWindowCanShowSeveralHeroesOneAfterAnother) {
    start(R"(
        function show(window, data)
            local model, heard = ModelPlayer(window), {count = 0}
            model:addLuaLoadedCallBack(heard, function(self) self.count = self.count + 1 end)
            model:setActive(false)
            model:enableCastShadow(false)
            model:visible(false)
            model:init(data, {x = 0, y = 30, z = 0}, 2)
            function heardOf() return heard.count end
            return model
        end
    )");
    const std::shared_ptr<AnData> data = star();
    const auto hero = call<std::shared_ptr<ModelPlayer>>("show", engine::Handle(window), data);
    ASSERT_TRUE(hero);
    waitFor([&] { return modelOf(*hero); });
    EXPECT_EQ(call<int>("heardOf"), 1);
    EXPECT_EQ(hero->avatar()->parent(), hero->root());
    EXPECT_EQ(hero->avatar()->transform().localScale(), Vector3(2));
    EXPECT_NEAR(hero->avatar()->transform().localEuler().y, 30, 0.01f);
    const auto body = modelOf(*hero)->find("body");
    EXPECT_EQ(body->layer(), engine::layer::uiModel) << "also while it is hidden";
    EXPECT_FALSE(body->get<engine::Renderer>()->castsShadows);
    hero->visible(true);
    EXPECT_FALSE(body->isLive());
    hero->setActive(true);
    EXPECT_TRUE(body->isLive());

    const auto model = modelOf(*hero);
    const auto giantRecord = star();
    giantRecord->size = 3;
    hero->init(giantRecord, {0, 60, 0}, 1);
    EXPECT_EQ(modelOf(*hero), model) << "it serves the next record at once";
    EXPECT_EQ(model->transform().localScale(), Vector3(3));
    EXPECT_EQ(call<int>("heardOf"), 2);
    EXPECT_NEAR(hero->avatar()->transform().localEuler().y, 60, 0.01f);

    hero->init(star("wolf"), {0, 0, 0});
    EXPECT_FALSE(model);
    waitFor([&] { return modelOf(*hero, "wolf"); });

    hero->init(star(), {0, 0, 0});
    hero->dispose();
    hero->dispose();
    play(1);  // the model of the disposed hero is still loading
    EXPECT_EQ(window.childCount(), 0u);
    EXPECT_EQ(call<int>("heardOf"), 3);
    loader.disposeAsset(true);
    for (const char* bundle : {"/model/star.ab", "/model/wolf.ab"})
        EXPECT_FALSE(loader.hasResource(bundle)) << bundle;
}

TEST_F(ModelPlayerTest, aHeroIsDestroyedTogetherWithHisWindow) {
    start();
    std::weak_ptr<ModelPlayer> hero;
    {
        const auto shown = showHero();
        const auto button = UICreate::createUIAtlasImage(window, "none", "none", 0, 0, 100, 100);
        shown->SetRenderQueue(button);
        shown->setAction(AnConst::INTERACT2);
        shown->setRotEnable(true, 0, 0, 100, 100, 1);
        hero = shown;
    }
    play(0.1);
    EXPECT_FALSE(hero.expired());
    window.destroy();
    play(0.2);
    EXPECT_TRUE(hero.expired()) << "a timer or a load still holds him";
}

TEST_F(ModelPlayerTest, anActionRequestedBeforeTheModelIsLoadedIsPlayedOnce) {
    start();
    const auto hero = engine::make<ModelPlayer>(window);
    // The layer -1 must not be stored, or the model would never appear.
    EXPECT_THROW(hero->setLayer(-1), engine::ArgumentError);
    hero->init(star(), {0, 0, 0});
    hero->setAction(AnConst::INTERACT3);
    waitFor([&] { return modelOf(*hero); });
    play(0.1);
    EXPECT_EQ(animatorActionOf(*hero), AnConst::INTERACT3);
    play(1);
    EXPECT_EQ(animatorActionOf(*hero), AnConst::STAND);
    hero->dispose();
}

TEST_F(ModelPlayerTest, theEffectsOfAHerosEntranceDisappearWhenItEnds) {
    start(R"(
        function prepare(model)
            model:setPlayAppearanceAnimationArgs {
                isPlay = true, effectStr = "spark", appeaeffectScale = {1.5}, enterEffectRotInSummon = {0, "20.7", 0},
                wEffectCfg = {blade = {"hand", "no such bone"}, alway_show = 1}}
        end
    )");
    const auto hero = engine::make<ModelPlayer>(window);
    // The first time the hero waits for his model, the second time it is already there.
    for (const char* time : {"first", "second"}) {
        SCOPED_TRACE(time);
        call("prepare", hero);
        hero->init(star(), {0, 30, 0});
        waitFor([&] { return modelOf(*hero); });
        play(0.1);
        EXPECT_EQ(animatorActionOf(*hero), AnConst::INTERACT1);
        EXPECT_FALSE(hero->canRot());
        const auto hand = modelOf(*hero)->find("hand");
        EXPECT_EQ(hand->childCount(), 1u);
        EXPECT_EQ(hero->root()->childCount(), 3u) << "the actor, the sparks, and a blade without a hand";
        EXPECT_EQ(hero->root()->child(1)->transform().localScale(), Vector3(1.5f));

        play(1);
        EXPECT_EQ(animatorActionOf(*hero), AnConst::STAND);
        EXPECT_TRUE(hero->canRot());
        EXPECT_EQ(hand->childCount(), 1u) << "what always shows stays";
        EXPECT_EQ(hero->root()->childCount(), 2u);
    }
    hero->dispose();
    play(0.1);
    EXPECT_EQ(window.childCount(), 0u);
}

TEST_F(ModelPlayerTest, aStandingHeroPlaysHisIdleAnimationsInTurn) {
    start(R"(tables.tb_hero_clothes = {[5] = {
        littletrick_action_interval = 1900, littletrick_action_list = {"interact2", "somersault", "interact4"}}})");
    const auto hero = showHero();
    hero->showLoopingTrickAction = true;
    hero->setAction(AnConst::STAND);
    std::vector<int> done{animatorActionOf(*hero)};
    std::vector<double> pauses{0};
    for (double time = 0; time < 5.5; time += step) {
        runFrame(step);
        if (animatorActionOf(*hero) != done.back()) {
            done.push_back(animatorActionOf(*hero));
            if (done.back() != 0) pauses.push_back(0);
        } else if (done.back() == 0) {
            pauses.back() += step;
        }
    }
    EXPECT_THAT(done, ElementsAre(0, 12, 0, 14, 0, 12, 0, 14));
    EXPECT_NEAR(pauses[1], 1, 0.15) << "whole seconds";

    hero->showLoopingTrickAction = false;
    play(3);
    EXPECT_EQ(animatorActionOf(*hero), AnConst::STAND);
    hero->dispose();
}

TEST_F(ModelPlayerTest, scriptsCantTurnAHeroWhileThePlayerDragsHim) {
    start();
    const auto hero = showHero();
    const auto angle = [&] { return hero->avatar()->transform().localEuler().y; };
    engine::Input& input = engine::Input::getInstance();
    const auto move = [&](float x) {
        input.report(engine::Input::mouse, engine::TouchPhase::moved, {x, 100});
        input.beginFrame();
        FrameTimerManager::getInstance().frameHandle(true);
        play(step);
    };
    hero->setRotEnable(true, 0, 0, 200, 300, 5);
    const auto area = window.find("rotBg");
    ASSERT_TRUE(area);
    move(100);
    area->get<engine::EventListener>()->press(*area, true);
    move(110);
    EXPECT_NEAR(angle(), 20, 0.01f);
    hero->init(star(), {0, 77, 0});
    EXPECT_NEAR(angle(), 30, 0.01f);
    hero->setRotEnable(false, 0, 0, 0, 0, 0);
    hero->init(star(), {0, 77, 0});
    move(200);
    EXPECT_NEAR(angle(), 77, 0.01f);
    hero->dispose();
}

TEST_F(ModelPlayerTest, aHeroStaysInFrontOfAControlWhenItsRenderQueueChanges) {
    start();
    window.add<engine::Panel>();
    const auto button = UICreate::createUIAtlasImage(window, "none", "none", 0, 0, 100, 100);
    play(0.1);
    const auto queues = [](const ModelPlayer& hero) {
        std::vector<int> found;
        for (const auto& material : modelOf(hero)->find("body")->get<engine::Renderer>()->materials())
            found.push_back(material->queue());
        return found;
    };
    const auto hero = showHero();
    EXPECT_THAT(queues(*hero), ElementsAre(2450, 2000, 2000));
    hero->SetRenderQueue(button);
    const auto call = button->widget->drawCall();
    ASSERT_TRUE(call);
    const int first = call->queue + 1;
    EXPECT_THAT(queues(*hero), ElementsAre(first + 1, first, first));
    call->queue = 3500;
    FrameTimerManager::getInstance().frameHandle(true);
    // The model updates its render queue at least once a second.
    tick(1.1);
    FrameTimerManager::getInstance().frameHandle(true);
    EXPECT_THAT(queues(*hero), ElementsAre(3502, 3501, 3501));
    hero->dispose();

    const auto later = showHero();
    later->setActive(false);
    later->SetRenderQueue(button);
    runFrame(9);
    later->setActive(true);
    runFrame(step);
    const int above = button->widget->drawCall()->queue + 1;
    EXPECT_THAT(queues(*later), ElementsAre(above + 1, above, above)) << "as soon as he is seen";
    const auto runNextTick = [&] {
        tick(step);
        FrameTimerManager::getInstance().frameHandle(true);
    };
    later->setActive(false);
    runNextTick();
    button->widget->drawCall()->queue = 3500;
    later->setActive(true);
    runNextTick();
    EXPECT_THAT(queues(*later), ElementsAre(3502, 3501, 3501)) << "also after a moment";
    later->dispose();

    const auto fixed = engine::make<ModelPlayer>(window);
    fixed->setRenderQueue(3100);
    fixed->init(star(), {0, 0, 0});
    waitFor([&] { return modelOf(*fixed); });
    EXPECT_THAT(queues(*fixed), ElementsAre(3100, 3100, 3100)) << "told before his model came";
    fixed->dispose();
}

TEST_F(ModelPlayerTest, resetMainModelRestoresTheHerosPositionAndAngle) {
    start(R"(tables.tb_hero_clothes = {[5] = {mainui_model_rotY = 195}, [6] = {mainui_model_rotY = 0}})");
    GlobalVar::resetMainModel();  // does nothing while there is no hero
    const auto hero = showHero();
    GlobalVar::mainUIModel = hero;
    hero->modelData()->px = 3;
    for (const auto& [clothes, angle] : {std::pair(5, 195.0f), {6, 220}, {7, 220}}) {
        hero->setPosition(9, 9, 9);
        hero->modelData()->objId = clothes;
        GlobalVar::resetMainModel();
        EXPECT_EQ(hero->root()->transform().localPosition(), Vector3(3, 0, 0));
        EXPECT_NEAR(hero->avatar()->transform().localEuler().y, angle, 0.01f) << clothes;
    }
    GlobalVar::mainUIModel = nullptr;
    hero->dispose();
}

}  // namespace
}  // namespace client
