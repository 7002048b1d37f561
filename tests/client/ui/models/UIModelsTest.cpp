#include "client/GameClasses.h"
#include "client/core/FrameTimerManager.h"
#include "client/effect/EffectUitl.h"
#include "client/effect/ParticleLOD.h"
#include "client/effect/RenderQueueModifier.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/models/UIDrawGraph.h"
#include "client/ui/models/UIModelTexture.h"
#include "engine/animation/AnimationClasses.h"
#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiClasses.h"
#include "tests/client/resource/MakeTestBundle.h"
#include "tests/client/ui/windows/WindowsTest.h"

#include <optional>

namespace client {
namespace {

using engine::SceneObject;
using testing::ElementsAre;

class UIModelsTest : public WindowsTest {
protected:
    UIModelsTest() {
        static const bool areClassesRegistered = [] {
            engine::registerRenderClasses();
            engine::registerAnimationClasses();
            registerGameClasses();
            return true;
        }();
        (void)areClassesRegistered;
        engine::Camera& camera =
            SceneObject::make("UIModule Camera", SceneObject::make("UIModule Root")).add<engine::Camera>();
        camera.layers = engine::layer::mask(engine::layer::uiModel);

        const std::string clip = R"({"length": 1, "objects": {"arm": {"position": [[0, [0, 3, 0]]]}}})";
        const std::string controller =
            R"({"parameters": ["action"], "triggers": ["leap"], "layers": [{"name": "Base",
            "states": {"stand": {}, "dance": {"clip": "dance", "loops": true}},
            "ways": [{"to": "dance", "if": {"action": 7}}, {"to": "dance", "trigger": "leap"}]}]})";
        storeResource(
            "/models/hero.ab",
            makeTestBundle(
                {{"hero", "template",
                  R"({"name": "hero", "components": [{"class": "Animator", "controller": "control"}],
                  "children": [{"name": "arm", "components": [{"class": "MeshRenderer", "materials": ["late", "early", "early"]}]},
                               {"name": "sparks", "components": [{"class": "ParticleSystem", "materials": ["early"]}]}]})"},
                 {"late", "material", R"({"shader": "Model/Unlit", "queue": 3100})"},
                 {"early", "material", R"({"shader": "Model/Unlit", "queue": 3000})"},
                 {"dance", "animation", clip},
                 {"control", "controller", controller}}));
        button->SetDimensions(100, 100);
        runFrames(2);
    }
    void runFrames(int count) {
        for (int i = 0; i < count; ++i) {
            engine::Clock::getInstance().advance(0.05);
            engine::Frame::getInstance().run();
            FrameTimerManager::getInstance().frameHandle(true);
        }
    }
    void waitForModel(const std::shared_ptr<UIEffect>& effect) {
        waitUntil([&] { return effect->model() != nullptr; });
    }
    static std::vector<int> renderQueuesOf(const UIEffect& effect) {
        std::vector<int> result;
        for (const auto& material : effect.model()->find("arm")->get<engine::Renderer>()->materials())
            result.push_back(material->queue());
        return result;
    }

    SceneObject& window = UICreate::createHolon(ContainerUtil::getConainer("uiContainer"));
    engine::Panel& panel = window.add<engine::Panel>();
    const std::shared_ptr<AtlasImage> button =
        UICreate::createUIAtlasImage(window, "none", "none", 0, 0, 100, 100);
};

TEST_F(UIModelsTest, anEffectIsDrawnBetweenTheWidgetsOfItsWindow) {
    const auto effect = UICreate::createUIEffect(window, "/models/hero", "hero", 5, 6);
    effect->setAction(7);
    effect->setLoop(false);
    waitForModel(effect);
    EXPECT_FALSE(effect->model()->find("sparks")->get<engine::ParticleSystem>()->isLooping)
        << "the setting made while the model was loading was lost";
    EXPECT_THAT(renderQueuesOf(*effect), ElementsAre(3100, 3000, 3000))
        << "the render queues have changed before the model was bound to a widget";

    engine::DrawCall windowDrawCall(window);
    windowDrawCall.queue = 3500;
    const auto bindToButton = [&](std::int32_t sortType) {
        effect->SetRenderQueue(button, 2, sortType);
        return button->widget->drawCall() ? button->widget->drawCall()->queue + 2 : 0;
    };
    const int firstQueue = bindToButton(UIEffect::NormalSort);
    ASSERT_GT(firstQueue, 3000);
    EXPECT_THAT(renderQueuesOf(*effect), ElementsAre(firstQueue + 1, firstQueue, firstQueue));
    bindToButton(UIEffect::JustOne);
    EXPECT_THAT(renderQueuesOf(*effect), ElementsAre(firstQueue, firstQueue, firstQueue));

    runFrames(2);
    EXPECT_EQ(effect->model()->find("arm")->transform().localPosition().y, 3)
        << "the model doesn't play the action that was set while it was loading";
    effect->updateGamePause(true);
    EXPECT_EQ(effect->model()->get<engine::Animator>()->speed, 0);

    effect->setAutoDisposeTime(1);
    runFrames(60);
    EXPECT_FALSE(effect->mainContent());
}

TEST_F(UIModelsTest, aModelBehindAWidgetKeepsTheOrderOfItsParts) {
    SceneObject& model = SceneObject::make("model");
    for (const int queue : {3000, 3002, 3005}) {
        auto& renderer = SceneObject::make("part", model).add<engine::MeshRenderer>();
        renderer.material(engine::Material::make("Model/Unlit"));
        renderer.material()->queue(queue);
    }
    auto& modifier = model.add<RenderQueueModifier>();
    modifier.m_target = button->widget;
    modifier.offset = -1;
    for (int step = 1; step <= 2; ++step) {
        button->widget->drawCall()->queue = 3000;
        engine::Clock::getInstance().advance(0.02);  // one fixed step
        engine::Frame::getInstance().run();
        std::vector<int> renderQueues;
        for (engine::Renderer& renderer : model.collect<engine::Renderer>())
            renderQueues.push_back(renderer.material()->queue());
        EXPECT_THAT(renderQueues, ElementsAre(2994, 2996, 2999)) << "step " << step;
    }
}

TEST_F(UIModelsTest, aModelLoadedInAHiddenWindowAppearsWithTheWindow) {
    window.shown(false);
    const auto effect = UICreate::createUIEffect(window, "/models/hero", "hero", 0, 0);
    effect->setLoop(false);
    effect->setAction(7);
    waitForModel(effect);
    const auto sparks = effect->model()->find("sparks");
    EXPECT_EQ(sparks->layer(), engine::layer::ui);
    EXPECT_FALSE(sparks->get<engine::ParticleSystem>()->isLooping);
    window.shown(true);
    runFrames(2);
    EXPECT_EQ(effect->model()->find("arm")->transform().localPosition().y, 3)
        << "the model doesn't play the action that was set while it was loading";
}

TEST_F(UIModelsTest, aModelCanRestartItsActionWhenItsWindowIsShownAgain) {
    const auto effect = UICreate::createUIEffect(window, "/models/hero", "hero", 0, 0);
    effect->SetRenderQueue(button, 1, UIEffect::NormalSort);
    effect->setOnActiveStateChangeAutoPlay(true);
    effect->setAction(7);
    waitForModel(effect);
    for (int i = 0; i < 2; ++i) {
        window.shown(false);
        runFrames(2);
        window.shown(true);
        runFrames(3);
        EXPECT_EQ(effect->model()->find("arm")->transform().localPosition().y, 3);
    }
}

TEST_F(UIModelsTest, aModelIgnoresTriggersWhileItsWindowIsHidden) {
    const auto effect = UICreate::createUIEffect(window, "/models/hero", "hero", 0, 0);
    waitForModel(effect);
    window.shown(false);
    effect->setTrigger("leap");
    window.shown(true);
    runFrames(2);
    EXPECT_EQ(effect->model()->find("arm")->transform().localPosition().y, 0);
    effect->setTrigger("leap");
    runFrames(2);
    EXPECT_EQ(effect->model()->find("arm")->transform().localPosition().y, 3);
}

TEST_F(UIModelsTest, missingAndLateModelsLeaveNoObjectsBehind) {
    const auto effect = UICreate::createUIEffect(window, "/models/hero", "hero", 0, 0);
    effect->setUrl("/models/none", "hero");
    const auto effectWithoutModel = UICreate::createUIEffect(window, "/models/hero", "nobody", 0, 0);
    const auto destroyedEffect = UICreate::createUIEffect(window, "/models/hero", "hero", 0, 0);
    destroyedEffect->mainContent()->destroy();
    loader.LoadMotorAB("/models/hero.ab", successCallback("there"));
    waitUntil([this] { return !notifications.empty(); });
    runFrames(3);
    EXPECT_FALSE(effect->model());
    EXPECT_FALSE(effectWithoutModel->model());
    EXPECT_EQ(engine::Scenes::getInstance().find("hero"), nullptr);

    // With `circulate`, the next model reuses the object of the previous one.
    effect->setUrl("/models/hero", "hero");
    waitForModel(effect);
    const auto model = effect->model();
    effect->circulate = true;
    effect->setAction(7);
    effect->setUrl("/models/hero", "hero");
    waitForModel(effect);
    EXPECT_EQ(effect->model(), model);
    EXPECT_EQ(model->layer(), engine::layer::ui);
    effect->dispose();
}

TEST_F(UIModelsTest, a2DFigurePlaysTheRequestedAnimation) {
    const auto makeWingClip = [](const char* height) {
        return fmt::format(R"({{"length": 1, "objects": {{"wing": {{"position": [[0, [0, {}, 0]]]}}}}}})",
                           height);
    };
    storeResource("/models/owl.ab",
                  makeTestBundle({{"owl", "template",
                                   R"({"name": "owl", "components": [{"class": "FlatFigure", "states": [
                        {"clip": "owl_sit"}, {"clip": "owl_wave", "loops": false}]}], "children": [{"name": "wing"}]})"},
                                  {"owl_sit.animation.json", "animation", makeWingClip("1")},
                                  {"owl_wave.animation.json", "animation", makeWingClip("5")}}));
    const auto effect = UICreate::createUIEffect(window, "/models/owl", "owl", 0, 0);
    waitForModel(effect);
    const auto wingHeight = [&] {
        runFrames(2);
        return effect->model()->find("wing")->transform().localPosition().y;
    };
    EXPECT_EQ(wingHeight(), 1);
    effect->setSinewAnimationName("dance");
    effect->updateGamePause(true);
    EXPECT_EQ(wingHeight(), 1);
    effect->setSinewAnimationName("owl_wave");
    EXPECT_EQ(wingHeight(), 5) << "a pause of the effect has stopped the 2D figure";
}

TEST_F(UIModelsTest, aHeroTurnsWhileThePlayerDragsHim) {
    const auto texture = engine::make<UIModelTexture>(window);
    texture->setModelAngle(0, 30, 0);
    texture->init({100, 50}, {200, 300}, 3, {0, 180, 0}, {0, 0}, 1);
    texture->setUrl("/models/hero", "hero");
    waitForModel(texture->uiEffect());
    EXPECT_EQ(texture->uiEffect()->model()->layer(), engine::layer::uiModel);

    texture->setRotEnable(true, 0, 0, 200, 300, 5);
    const auto touchArea = window.find("rotBg");
    ASSERT_TRUE(touchArea);
    engine::Input& input = engine::Input::getInstance();
    const auto moveFinger = [&](float x) {
        input.reportTouch(engine::Input::mouseFinger, engine::TouchPhase::moved, {x, 100});
        input.beginFrame();
        FrameTimerManager::getInstance().frameHandle(true);
        runFrames(1);
    };
    moveFinger(500);
    const auto listener = touchArea->get<engine::EventListener>();
    ASSERT_TRUE(listener);
    listener->press(*touchArea, true);
    moveFinger(590);
    EXPECT_NEAR(texture->root()->transform().localEuler().y, 270, 0.01f)
        << "the model must turn by one degree for each pixel";
    texture->setRotEnable(false, 0, 0, 0, 0, 0);
    moveFinger(700);
    EXPECT_NEAR(texture->root()->transform().localEuler().y, 270, 0.01f)
        << "the model still turned after setRotEnable(false)";

    const std::size_t previousChildCount = window.childCount();
    texture->dispose();
    runFrames(2);
    EXPECT_LT(window.childCount(), previousChildCount);
    EXPECT_FALSE(window.find("uiEffectCam"));
    EXPECT_FALSE(window.find("modelRoot"));
}

TEST_F(UIModelsTest, theTouchAreaOfAnEffectIsRelativeToItsWorldPosition) {
    UICreate::createUIEffect(window, "/models/hero", "hero", 0, 0)
        ->setRotEnable(true, -1000, 50, 200, 300, 5);
    const auto touchArea = window.find("rotBg");
    ASSERT_TRUE(touchArea);
    EXPECT_NEAR(touchArea->transform().localPosition().x, 0, 3);
    EXPECT_NEAR(touchArea->transform().localPosition().y, 50, 3);
}

TEST_F(UIModelsTest, eachModelCameraShowsOnlyItsOwnModel) {
    std::vector<std::shared_ptr<UIModelTexture>> textures;
    for (int i = 0; i < 3; ++i) {
        textures.push_back(engine::make<UIModelTexture>(window));
        // Scripts may pass such an enormous width by mistake.
        textures[i]->init({250.0f * static_cast<float>(i), 0}, {1e9f, 300}, 3, {0, 180, 0}, {0, 0}, 0);
    }
    EXPECT_EQ(textures[0]->root()->transform().position(), window.transform().pointToWorld({0, 0, 5000}))
        << "the first model isn't at its place in the window";
    const auto cameras = window.collect<engine::Camera>();
    int cameraIndex = 0;
    for (engine::Camera& camera : cameras) {
        EXPECT_LE(camera.target->width(), 4096);
        for (int i = 0; i < 3; ++i) {
            const engine::Vector3 screenPosition =
                camera.worldToScreen(textures[i]->root()->transform().position());
            const float distanceFromCentre = std::abs(screenPosition.y / camera.pictureSize().y - 0.5f);
            EXPECT_TRUE(i == cameraIndex ? distanceFromCentre < 0.01f : distanceFromCentre > 2)
                << "camera " << cameraIndex << ", model " << i;
        }
        ++cameraIndex;
    }
    EXPECT_EQ(cameraIndex, 3);
    for (const auto& texture : textures) texture->dispose();
    runFrames(1);
    EXPECT_FALSE(window.find("modelRoom"));
}

TEST_F(UIModelsTest, aNewModelDoesntContinueTheActionsOfThePreviousOne) {
    storeResource(
        "/models/hit.ab",
        makeTestBundle(
            {{"hit", "template",
              R"({"name": "hit", "components": [{"class": "Animator", "controller": "hitting"}], "children": [{"name": "arm"}]})"},
             {"hitting", "controller",
              R"({"parameters": ["action"], "triggers": ["hit"], "layers": [{"name": "Base",
            "states": {"stand": {}, "hurt": {"clip": "hurt"}}, "ways": [{"to": "hurt", "trigger": "hit"},
            {"to": "hurt", "if": {"action": 7}}]}]})"},
             {"hurt", "animation", R"({"length": 5, "objects": {"arm": {"position": [[0, [0, 3, 0]]]}}})"}}));
    const auto effect = UICreate::createUIEffect(window, "/models/hit", "hit", 0, 0);
    const auto armHeightAfterLoading = [&] {
        waitForModel(effect);
        runFrames(3);
        return effect->model()->find("arm")->transform().localPosition().y;
    };
    effect->setTrigger("hit");
    EXPECT_EQ(armHeightAfterLoading(), 3) << "the trigger set while the model was loading was lost";
    effect->setTrigger("hit");
    effect->setUrl("/models/hit", "hit");
    EXPECT_EQ(armHeightAfterLoading(), 0)
        << "the trigger for the previous model also started an action of the next one";

    // A script has disabled the animator of a model that is kept for reuse.
    effect->setAction(7);
    EXPECT_EQ(armHeightAfterLoading(), 3);
    const auto model = effect->model();
    model->get<engine::Animator>()->enabled(false);
    effect->circulate = true;
    effect->clearRes();
    effect->setAction(-1);
    effect->setUrl("/models/hit", "hit");
    EXPECT_EQ(armHeightAfterLoading(), 0);
    EXPECT_EQ(effect->model(), model);
}

TEST_F(UIModelsTest, eachModelCameraHasItsOwnIndex) {
    const auto firstModel = engine::make<UIModelDraw>(window),
               secondModel = engine::make<UIModelDraw>(window);
    EXPECT_EQ(firstModel->camIndex(), 1);
    EXPECT_EQ(secondModel->camIndex(), 2);
    firstModel->dispose();
    firstModel->dispose();
    const auto thirdModel = engine::make<UIModelDraw>(window);
    EXPECT_EQ(thirdModel->camIndex(), 1) << "the new camera must get the lowest free index";
    EXPECT_EQ(UIModelDrawCamUtil::instance().curShowCamCount(), 2);
    secondModel->dispose();
    thirdModel->dispose();
    EXPECT_EQ(UIModelDrawCamUtil::instance().curShowCamCount(), 0);
}

TEST_F(UIModelsTest, aChartIsClippedByItsPanel) {
    panel.clipping = engine::Panel::Clipping::soft;
    panel.clipRegion = {0, 0, 720, 360};
    window.transform().localPosition({36, 0, 0});
    const auto graph = engine::make<UIDrawGraph>(window);
    const auto renderer = graph->mainContent()->get<engine::Renderer>();
    renderer->material(engine::Material::make("UI/Free mesh"));
    graph->addVector3(0, 0, 0);
    graph->addVector3(0, 10, 0);
    graph->addVector3(10, 0, 0);
    graph->addTriangles(0, 1, 2);
    graph->refreshDraw();
    EXPECT_EQ(graph->vertices.size(), 3);
    graph->setRenderQueue(button, 1);
    const engine::Vector4 rect = renderer->material()->vector("_showRect");
    EXPECT_NEAR(rect.x, -0.9f, 0.001f);
    EXPECT_NEAR(rect.y, -0.5f, 0.001f);
    EXPECT_NEAR(rect.z, 1.1f, 0.001f);
    EXPECT_NEAR(rect.w, 0.5f, 0.001f);
    EXPECT_EQ(renderer->material()->queue(), button->widget->drawCall()->queue + 1);
    panel.clipping = engine::Panel::Clipping::none;
    runFrames(1);
    EXPECT_EQ(renderer->material()->vector("_showRect"),
              engine::Material::make("UI/Free mesh").vector("_showRect"))
        << "the chart is still clipped although its panel no longer clips";
    graph->refreshDraw();
    EXPECT_TRUE(graph->vertices.empty());
    graph->dispose();
}

TEST_F(UIModelsTest, theOriginalShadersReturnAfterSeveralChanges) {
    SceneObject& body = SceneObject::make("body");
    std::vector<engine::MeshRenderer*> renderers;
    SceneObject* parentBone = &body;
    for (int i = 0; i < 12; ++i) {
        parentBone = &SceneObject::make("bone", *parentBone);
        renderers.push_back(&parentBone->add<engine::MeshRenderer>());
        renderers[i]->material(engine::Material::make(i % 2 ? "Model/Unlit" : "Model/Transparent"));
    }
    renderers[11]->object().add<NeverChangeShader>();
    const auto replacedShaders = std::make_shared<ReplacedShaders>();
    int changedMaterialCount = 0;
    const EffectUitl::MaterialCallback countMaterial(
        [&changedMaterialCount](const engine::Handle<engine::Material>&) { ++changedMaterialCount; });
    for (const char* shader : {"Model/Glow", "UI/Mask"})
        EffectUitl::setShader(body, replacedShaders, engine::Shader::named(shader), countMaterial);
    EXPECT_EQ(renderers[0]->material()->shader()->name(), "UI/Mask");
    EXPECT_EQ(renderers[11]->material()->shader()->name(), "Model/Unlit")
        << "a renderer with NeverChangeShader has got another shader";
    EXPECT_EQ(changedMaterialCount, 22);
    EffectUitl::setShader(body, replacedShaders, nullptr);
    for (int i = 0; i < 12; ++i)
        EXPECT_EQ(renderers[i]->material()->shader()->name(), i % 2 ? "Model/Unlit" : "Model/Transparent")
            << i;
}

TEST_F(UIModelsTest, effectsHaveFewerParticlesOnWeakDevices) {
    SceneObject& effect = SceneObject::make("effect");
    SceneObject& highDetailObject = SceneObject::make("extra", effect);
    auto& sparks = effect.add<engine::ParticleSystem>();
    sparks.maxParticleCount = 50;
    auto& particleLod = effect.add<ParticleLOD>();
    particleLod.m_High = {highDetailObject.transform()};
    particleLod.particleActive = {{sparks, 5, 0}};
    for (int i = 0; i < 2; ++i) {
        for (const int level : {1, 1, 3}) particleLod.SetLevel(level);
        EXPECT_EQ(sparks.maxParticleCount, 5);
        EXPECT_FALSE(highDetailObject.shown());
        effect.shown(i == 0);  // the effect is hidden in the second pass, as in a window that isn't visible
        particleLod.SetLevel(2);
        effect.shown(true);
        EXPECT_EQ(sparks.maxParticleCount, 50) << "the effect didn't get all its particles back";
        EXPECT_TRUE(highDetailObject.shown());
    }
}

}  // namespace
}  // namespace client
