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
    float ownScale = 1;
    const std::string& modelSrc() const override { return srcCid(); }
    Vector3 scale() const override { return Vector3(ownScale); }
};

/// An empty window, and the models of two heroes: "star" has the actions 0 and 11 to 14, "wolf" has none.
class ModelPlayerTest : public ActorsTest {
protected:
    ModelPlayerTest() {
        engine::registerRenderAssetKinds();
        std::string statesJson = R"("0": {"clip": "clip", "loops": true})";
        std::string transitionsJson = R"({"to": "0", "if": {"action": 0}})";
        for (const std::string action : {"11", "12", "13", "14"}) {
            statesJson += ", \"" + action + R"(": {"clip": "clip"})";
            transitionsJson += R"(, {"to": ")" + action + R"(", "if": {"action": )" + action + "}}";
        }
        storeResource(
            "/model/star.ab",
            makeTestBundle(
                {{"star", "template",
                  R"({"name": "star", "components": [{"class": "Animator", "controller": "control"}],
                         "children": [{"name": "hand"}, {"name": "body", "components": [{"class": "SkinnedMeshRenderer", "materials": ["late", "early", "early"]}]}]})"},
                 {"late", "material", R"({"shader": "Model/Unlit", "queue": 2450})"},
                 {"early", "material", R"({"shader": "Model/Unlit", "queue": 2000})"},
                 {"control", "controller",
                  R"({"parameters": ["action"], "layers": [{"name": "Base", "default": "0", "states": {)" +
                      statesJson + R"(}, "ways": [)" + transitionsJson + "]}]}"},
                 {"clip", "animation", R"({"length": 0.4, "events": [[0.4, "OnExitAnimation"]]})"}}));
        storeResource("/model/wolf.ab", makeTestBundle({{"wolf", "template", R"({"name": "wolf"})"}}));
        for (const std::string effect : {"spark", "blade"})
            storeResource("/effects/scsEffects/" + effect + ".ab",
                          makeTestBundle({{effect, "template", R"({"name": ")" + effect + "\"}"}}));
    }
    std::shared_ptr<ActorRecord<WindowHeroRecord>> heroRecord(const std::string& modelName = "star") {
        const auto data = makeRecord<WindowHeroRecord>(1);
        data->objId = 5;
        data->model = modelName;
        return data;
    }
    /// The hero's model. Null until it is loaded.
    static engine::Handle<SceneObject> modelOf(const ModelPlayer& hero, const std::string& name = "star") {
        return hero.avatar() ? hero.avatar()->find(name) : nullptr;
    }
    static int animatorActionOf(const ModelPlayer& hero) {
        return modelOf(hero)->get<engine::Animator>()->integerParameter("action");
    }
    std::shared_ptr<ModelPlayer> showHero() {
        const auto hero = engine::make<ModelPlayer>(window);
        hero->init(heroRecord(), {0, 30, 0});
        waitFor([&] { return modelOf(*hero); });
        return hero;
    }

    SceneObject& window = SceneObject::make("window");
};

TEST_F(ModelPlayerTest, heroesInWindowsAreShownEvenWhenOtherPlayersAreHidden) {
    startActorScripts("function c_isTargetSuit() return false end");
    PlayerData::getInstance().setSettingValue(SettingDefine::SHIELD_FRIEND, 1);
    const auto hero = showHero();
    runFramesFor(0.1);
    EXPECT_TRUE(modelOf(*hero));
}

TEST_F(ModelPlayerTest, aWindowCanShowSeveralHeroesOneAfterAnother) {
    startActorScripts(R"(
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
    const std::shared_ptr<AnData> data = heroRecord();
    const auto hero = call<std::shared_ptr<ModelPlayer>>("show", engine::Handle(window), data);
    ASSERT_TRUE(hero);
    waitFor([&] { return modelOf(*hero); });
    EXPECT_EQ(call<int>("heardOf"), 1);
    EXPECT_EQ(hero->avatar()->parent(), hero->root());
    EXPECT_EQ(hero->avatar()->transform().localScale(), Vector3(2));
    EXPECT_NEAR(hero->avatar()->transform().localEuler().y, 30, 0.01f);
    const auto body = modelOf(*hero)->find("body");
    EXPECT_EQ(body->layer(), engine::layer::uiModel) << "a hidden model should be on the UI layer, too";
    EXPECT_FALSE(body->get<engine::Renderer>()->castsShadows);
    hero->visible(true);
    EXPECT_FALSE(body->isLive());
    hero->setActive(true);
    EXPECT_TRUE(body->isLive());

    const auto model = modelOf(*hero);
    const auto giantRecord = heroRecord();
    giantRecord->ownScale = 3;
    hero->init(giantRecord, {0, 60, 0}, 1);
    EXPECT_EQ(modelOf(*hero), model) << "a new record with the same model should keep the loaded model";
    EXPECT_EQ(model->transform().localScale(), Vector3(3));
    EXPECT_EQ(call<int>("heardOf"), 2);
    EXPECT_NEAR(hero->avatar()->transform().localEuler().y, 60, 0.01f);

    hero->init(heroRecord("wolf"), {0, 0, 0});
    EXPECT_FALSE(model);
    waitFor([&] { return modelOf(*hero, "wolf"); });

    hero->init(heroRecord(), {0, 0, 0});
    hero->dispose();
    hero->dispose();
    runFramesFor(1);  // the model of the disposed hero is still loading
    EXPECT_EQ(window.childCount(), 0u);
    EXPECT_EQ(call<int>("heardOf"), 3);
    loader.disposeAsset(true);
    for (const char* bundle : {"/model/star.ab", "/model/wolf.ab"})
        EXPECT_FALSE(loader.hasResource(bundle)) << bundle;
}

TEST_F(ModelPlayerTest, aHeroIsDestroyedTogetherWithHisWindow) {
    startActorScripts();
    std::weak_ptr<ModelPlayer> hero;
    {
        const auto shownHero = showHero();
        const auto button = UICreate::createUIAtlasImage(window, "none", "none", 0, 0, 100, 100);
        shownHero->SetRenderQueue(button);
        shownHero->setAction(AnConst::INTERACT2);
        shownHero->setRotEnable(true, 0, 0, 100, 100, 1);
        hero = shownHero;
    }
    runFramesFor(0.1);
    EXPECT_FALSE(hero.expired());
    window.destroy();
    runFramesFor(0.2);
    EXPECT_TRUE(hero.expired()) << "a timer or a load still holds the hero";
}

TEST_F(ModelPlayerTest, anActionRequestedBeforeTheModelIsLoadedIsPlayedOnce) {
    startActorScripts();
    const auto hero = engine::make<ModelPlayer>(window);
    // The layer -1 must not be stored, or the model would never appear.
    EXPECT_THROW(hero->setLayer(-1), engine::ArgumentError);
    hero->init(heroRecord(), {0, 0, 0});
    hero->setAction(AnConst::INTERACT3);
    waitFor([&] { return modelOf(*hero); });
    runFramesFor(0.1);
    EXPECT_EQ(animatorActionOf(*hero), AnConst::INTERACT3);
    runFramesFor(1);
    EXPECT_EQ(animatorActionOf(*hero), AnConst::STAND);
    hero->dispose();
}

TEST_F(ModelPlayerTest, theEffectsOfAHerosEntranceDisappearWhenItEnds) {
    startActorScripts(R"(
        function prepare(model)
            model:setPlayAppearanceAnimationArgs {
                isPlay = true, effectStr = "spark", appeaeffectScale = {1.5}, enterEffectRotInSummon = {0, "20.7", 0},
                wEffectCfg = {blade = {"hand", "no such bone"}, alway_show = 1}}
        end
    )");
    const auto hero = engine::make<ModelPlayer>(window);
    // The first time the hero waits for his model, the second time it is already there.
    for (const char* entrance : {"the first entrance", "the second entrance"}) {
        SCOPED_TRACE(entrance);
        call("prepare", hero);
        hero->init(heroRecord(), {0, 30, 0});
        waitFor([&] { return modelOf(*hero); });
        runFramesFor(0.1);
        EXPECT_EQ(animatorActionOf(*hero), AnConst::INTERACT1);
        EXPECT_FALSE(hero->canRot());
        const auto hand = modelOf(*hero)->find("hand");
        EXPECT_EQ(hand->childCount(), 1u);
        EXPECT_EQ(hero->root()->childCount(), 3u)
            << "there should be the model, the sparks, and the blade whose bone is missing";
        EXPECT_EQ(hero->root()->child(1)->transform().localScale(), Vector3(1.5f));

        runFramesFor(1);
        EXPECT_EQ(animatorActionOf(*hero), AnConst::STAND);
        EXPECT_TRUE(hero->canRot());
        EXPECT_EQ(hand->childCount(), 1u) << "an effect with alway_show should stay after the entrance";
        EXPECT_EQ(hero->root()->childCount(), 2u);
    }
    hero->dispose();
    runFramesFor(0.1);
    EXPECT_EQ(window.childCount(), 0u);
}

TEST_F(ModelPlayerTest, aStandingHeroPlaysHisIdleAnimationsInTurn) {
    startActorScripts(R"(tables.tb_hero_clothes = {[5] = {
        littletrick_action_interval = 1900, littletrick_action_list = {"interact2", "somersault", "interact4"}}})");
    const auto hero = showHero();
    hero->showLoopingTrickAction = true;
    hero->setAction(AnConst::STAND);
    std::vector<int> playedActions{animatorActionOf(*hero)};
    std::vector<double> pauses{0};
    for (double time = 0; time < 5.5; time += secondsPerFrame) {
        runFrame(secondsPerFrame);
        if (animatorActionOf(*hero) != playedActions.back()) {
            playedActions.push_back(animatorActionOf(*hero));
            if (playedActions.back() != 0) pauses.push_back(0);
        } else if (playedActions.back() == 0) {
            pauses.back() += secondsPerFrame;
        }
    }
    EXPECT_THAT(playedActions, ElementsAre(0, 12, 0, 14, 0, 12, 0, 14));
    EXPECT_NEAR(pauses[1], 1, 0.15) << "the pause should be rounded down to whole seconds";

    hero->showLoopingTrickAction = false;
    runFramesFor(3);
    EXPECT_EQ(animatorActionOf(*hero), AnConst::STAND);
    hero->dispose();
}

TEST_F(ModelPlayerTest, scriptsCantTurnAHeroWhileThePlayerDragsHim) {
    startActorScripts();
    const auto hero = showHero();
    const auto angle = [&] { return hero->avatar()->transform().localEuler().y; };
    engine::Input& input = engine::Input::getInstance();
    const auto moveMouse = [&](float x) {
        input.reportTouch(engine::Input::mouseFinger, engine::TouchPhase::moved, {x, 100});
        input.beginFrame();
        FrameTimerManager::getInstance().frameHandle(true);
        runFramesFor(secondsPerFrame);
    };
    hero->setRotEnable(true, 0, 0, 200, 300, 5);
    const auto dragArea = window.find("rotBg");
    ASSERT_TRUE(dragArea);
    moveMouse(100);
    dragArea->get<engine::EventListener>()->press(*dragArea, true);
    moveMouse(110);
    EXPECT_NEAR(angle(), 20, 0.01f);
    hero->init(heroRecord(), {0, 77, 0});
    EXPECT_NEAR(angle(), 30, 0.01f);
    hero->setRotEnable(false, 0, 0, 0, 0, 0);
    hero->init(heroRecord(), {0, 77, 0});
    moveMouse(200);
    EXPECT_NEAR(angle(), 77, 0.01f);
    hero->dispose();
}

TEST_F(ModelPlayerTest, aHeroStaysInFrontOfAControlWhenItsRenderQueueChanges) {
    startActorScripts();
    window.add<engine::Panel>();
    const auto button = UICreate::createUIAtlasImage(window, "none", "none", 0, 0, 100, 100);
    runFramesFor(0.1);
    const auto renderQueuesOf = [](const ModelPlayer& hero) {
        std::vector<int> renderQueues;
        for (const auto& material : modelOf(hero)->find("body")->get<engine::Renderer>()->materials())
            renderQueues.push_back(material->queue());
        return renderQueues;
    };
    const auto hero = showHero();
    EXPECT_THAT(renderQueuesOf(*hero), ElementsAre(2450, 2000, 2000));
    hero->SetRenderQueue(button);
    const auto drawCall = button->widget->drawCall();
    ASSERT_TRUE(drawCall);
    const int heroQueue = drawCall->queue + 1;
    EXPECT_THAT(renderQueuesOf(*hero), ElementsAre(heroQueue + 1, heroQueue, heroQueue));
    drawCall->queue = 3500;
    FrameTimerManager::getInstance().frameHandle(true);
    // The model updates its render queue at least once a second.
    tick(1.1);
    FrameTimerManager::getInstance().frameHandle(true);
    EXPECT_THAT(renderQueuesOf(*hero), ElementsAre(3502, 3501, 3501));
    hero->dispose();

    const auto hiddenHero = showHero();
    hiddenHero->setActive(false);
    hiddenHero->SetRenderQueue(button);
    runFrame(9);
    hiddenHero->setActive(true);
    runFrame(secondsPerFrame);
    const int hiddenHeroQueue = button->widget->drawCall()->queue + 1;
    EXPECT_THAT(renderQueuesOf(*hiddenHero),
                ElementsAre(hiddenHeroQueue + 1, hiddenHeroQueue, hiddenHeroQueue))
        << "a hero who is shown again should get his render queue at once";
    const auto runNextTick = [&] {
        tick(secondsPerFrame);
        FrameTimerManager::getInstance().frameHandle(true);
    };
    hiddenHero->setActive(false);
    runNextTick();
    button->widget->drawCall()->queue = 3500;
    hiddenHero->setActive(true);
    runNextTick();
    EXPECT_THAT(renderQueuesOf(*hiddenHero), ElementsAre(3502, 3501, 3501))
        << "a hero who was hidden for one tick should get the new render queue, too";
    hiddenHero->dispose();

    const auto heroWithFixedQueue = engine::make<ModelPlayer>(window);
    heroWithFixedQueue->setRenderQueue(3100);
    heroWithFixedQueue->init(heroRecord(), {0, 0, 0});
    waitFor([&] { return modelOf(*heroWithFixedQueue); });
    EXPECT_THAT(renderQueuesOf(*heroWithFixedQueue), ElementsAre(3100, 3100, 3100))
        << "a render queue that is set before the model is loaded should be kept";
    heroWithFixedQueue->dispose();
}

TEST_F(ModelPlayerTest, resetMainModelRestoresTheHerosPositionAndAngle) {
    startActorScripts(
        R"(tables.tb_hero_clothes = {[5] = {mainui_model_rotY = 195}, [6] = {mainui_model_rotY = 0}})");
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
