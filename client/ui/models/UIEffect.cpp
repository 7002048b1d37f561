#include "client/ui/models/UIEffect.h"

#include "client/core/FrameTimerManager.h"
#include "client/effect/EffectUitl.h"
#include "client/resource/UrlManager.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/app/Clock.h"
#include "engine/script/CallbackConvert.h"

#include <utility>

namespace client {
namespace {

constexpr const char* ownerTag = "UIEffect";
constexpr double secondsBetweenRenderQueueUpdates = 0.5;

}  // namespace

void UIEffect::buildShowItem() {
    UIComponent::buildShowItem();
    if (content) name("UIEffect");
}

void UIEffect::setUrl(const std::string& url, const std::string& modelName) {
    load(url.empty() ? "" : UrlManager::fixFileSuffix(url), modelName, {.priority = 50, .keepTime = 60});
}

void UIEffect::setFullUrl(const std::string& url, const std::string& modelName) {
    load(url, modelName, {.priority = 50, .keepTime = 0});
}

void UIEffect::load(const std::string& url, const std::string& modelName, const LoadOptions& options) {
    clearRes();
    _url = url;
    _modelName = modelName;
    if (!url.empty() && !modelName.empty())
        LoadManager::getInstance().LoadMotorAB(url, {this, &UIEffect::onEffectLoaded}, options);
}

void UIEffect::addLuaLoadedCallBack(const engine::script::Table& table,
                                    const engine::script::Function& function) {
    modelLoadedCallback = engine::script::makeMethodCallback<>(table, function);
}

void UIEffect::onEffectLoaded(LoadRequest& request, const engine::Value& /*param*/) {
    if (!content) return clearRes();
    const auto loadedFile = LoadManager::getInstance().getResource(request, ownerTag);
    const auto loadedModel = std::dynamic_pointer_cast<M3dLoadParam>(loadedFile);
    if (_url != request.url() || effectObj || !loadedModel)
        return LoadManager::getInstance().returnResource(loadedFile, ownerTag);
    res = loadedModel;
    effectObj = res->getHolon(_modelName);
    if (!effectObj) return clearRes();
    showModel();

    const auto self = shared_from_this();
    if (callBack) callBack(std::static_pointer_cast<UIEffect>(self));
    if (const auto loadedCallback = std::exchange(modelLoadedCallback, {})) loadedCallback();
}

void UIEffect::showModel() {
    placeModel();
    if (_sortingInLayer != -1) sortingOrder(_sortingInLayer);
    EffectUitl::transLayer(effectObj, _showLayer);
    applySettings();
    ResetQueue(0);
    if (hasSetRot) {
        const DragArea area = dragArea;
        setRotEnable(area.isOn, area.x, area.y, area.width, area.height, area.depth);
    }
    startTime = engine::Clock::getInstance().realSeconds();
}

void UIEffect::placeModel() const {
    engine::Transform& modelTransform = effectObj->transform();
    effectObj->parent(rotObj ? rotObj : content, engine::Keep::localTransform);
    modelTransform.localEuler(rotObj ? baseRotation : engine::Vector3());
    modelTransform.localScale({1, 1, 1});
    modelTransform.localPosition({0, 0, 0});
}

void UIEffect::applySettings() {
    EffectUitl::updateAvatarPause(effectObj, _isPause, 1);
    setAction(_act);
    if (!_trigger.empty()) setTrigger(std::exchange(_trigger, ""));
    if (_loop) setLoop(*_loop);
    if (_playOnAwake) setParticlePlayAwake(*_playOnAwake);
    if (_isIgnoreTimeScale) setIgnoreTimeScale(true);
    if (stopActionType != StopAction::none)
        setParticleStopActionType(static_cast<std::int32_t>(stopActionType));
    if (!isShowObj) setParticleEnadBle(false);
}

void UIEffect::clearRes() {
    if (const auto loadedModel = std::exchange(res, nullptr)) {
        const auto object = std::exchange(effectObj, nullptr);
        if (circulate && object) {
            EffectUitl::transLayer(object, engine::layer::pooledModels);
            LoadManager::getInstance().returnResource(loadedModel, ownerTag, _modelName, object);
        } else {
            engine::destroy(object);
            LoadManager::getInstance().returnResource(loadedModel, ownerTag, _modelName, nullptr);
        }
    }
    _modelName.clear();
    if (!_url.empty())
        LoadManager::getInstance().removeLoad(std::exchange(_url, ""), {this, &UIEffect::onEffectLoaded});
    if (dragTurn) std::exchange(dragTurn, nullptr)->dispose();
}

void UIEffect::SetRenderQueue(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset,
                              std::int32_t sortType) {
    if (!queueFollower.follow(control, offset)) return;
    this->sortType = sortType;
    ResetQueue(0);
    FrameTimerManager::getInstance().add("UIEffect_SetRenderQueue", 0.05f, {this, &UIEffect::ResetQueue},
                                         {.runsWhilePaused = true});
}

void UIEffect::SetRenderQueue(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset,
                              std::int32_t sortType, bool resizePariticl) {
    this->resizePariticl = resizePariticl;
    SetRenderQueue(control, offset, sortType);
}

void UIEffect::ResetQueue(float deltaTime) {
    if (!content) return FrameTimerManager::getInstance().removeCallback({this, &UIEffect::ResetQueue});
    const bool wasActive = std::exchange(_activeInHierarchy, effectObj && effectObj->isLive());
    if (!_activeInHierarchy) return;
    if (_onActiveStateChangeAutoPlay && !wasActive) setAction(_act);
    const double now = engine::Clock::getInstance().realSeconds();
    if (deltaTime > 0 && now - lastSetTime < secondsBetweenRenderQueueUpdates) return;
    if (!queueFollower.applyQueueTo(*content, sortType != JustOne)) return;
    lastSetTime = now;
    if (resizePariticl) EffectUitl::setParticleScaleMode(effectObj, true);
    if (_leftTime != -1 && startTime != -1 && now - startTime > _leftTime) dispose();
}

void UIEffect::sortingOrder(std::int32_t order) {
    _sortingInLayer = order;
    if (!content) return;
    for (engine::Renderer& renderer : content->collect<engine::Renderer>(engine::SearchScope::liveAndHidden))
        renderer.sortingOrder = order;
}

void UIEffect::showLayer(std::int32_t layer) {
    _showLayer = layer;
    EffectUitl::transLayer(effectObj, layer);
}

/// Calls the function for all particle systems of the model, also for hidden ones.
template <class Function>
void UIEffect::forEachParticleSystem(const Function& function) const {
    if (!effectObj) return;
    for (engine::ParticleSystem& particles :
         effectObj->collect<engine::ParticleSystem>(engine::SearchScope::liveAndHidden))
        function(particles);
}

void UIEffect::setAction(std::int32_t action) {
    _act = action;
    if (!effectObj || action == -1) return;
    for (engine::Animator& animator :
         effectObj->collect<engine::Animator>(engine::SearchScope::liveAndHidden)) {
        if (animator.integerParameter("action") == action) continue;
        if (bSkipAnimation)
            animator.play(skipAnimationStateName, skipAnimationLayer, skipAnimationNormalizedTime);
        else
            animator.integerParameter("action", action);
    }
    if (action != 1) return;
    for (engine::ParticleSystem& particles : effectObj->collect<engine::ParticleSystem>())
        bSkipAnimation ? particles.stop() : particles.play();
}

void UIEffect::skipAnimation(bool isSkipping, const std::string& stateName, std::int32_t layer,
                             float normalizedTime) {
    bSkipAnimation = isSkipping;
    skipAnimationStateName = stateName;
    skipAnimationLayer = layer;
    skipAnimationNormalizedTime = normalizedTime;
    setAction(_act);
}

void UIEffect::setTrigger(const std::string& triggerName) {
    if (!effectObj) {
        _trigger = triggerName;
        return;
    }
    // Leaves out hidden animators: they would react to the trigger only when they are shown again.
    for (engine::Animator& animator : effectObj->collect<engine::Animator>()) animator.trigger(triggerName);
}

void UIEffect::setSinewAnimationName(const std::string& animationName) {
    if (!effectObj) return;
    for (engine::FlatFigure& figure : effectObj->collect<engine::FlatFigure>()) figure.play(animationName);
}

void UIEffect::setLoop(bool isLooping) {
    _loop = isLooping;
    forEachParticleSystem(
        [isLooping](engine::ParticleSystem& particles) { particles.isLooping = isLooping; });
}

void UIEffect::setParticlePlayAwake(bool playsOnAwake) {
    _playOnAwake = playsOnAwake;
    forEachParticleSystem(
        [playsOnAwake](engine::ParticleSystem& particles) { particles.playsOnAwake = playsOnAwake; });
}

void UIEffect::setParticleStopActionType(std::int32_t actionType) {
    if (actionType >= 0 && actionType <= 3) stopActionType = static_cast<StopAction>(actionType);
    forEachParticleSystem(
        [this](engine::ParticleSystem& particles) { particles.stopAction = stopActionType; });
}

void UIEffect::setParticleEnadBle(bool isShown) {
    isShowObj = isShown;
    if (!effectObj) return;
    for (engine::SceneObject& child : effectObj->children()) child.shown(isShown);
}

void UIEffect::setIgnoreTimeScale(bool ignoresTimeScale) {
    _isIgnoreTimeScale = ignoresTimeScale;
    if (!content) return;
    for (engine::ParticleSystem& particles :
         content->collect<engine::ParticleSystem>(engine::SearchScope::liveAndHidden))
        particles.ignoresTimeScale = ignoresTimeScale;
}

void UIEffect::setParticleState(bool isShown) {
    EffectUitl::setParticleState(effectObj, isShown);
}

void UIEffect::updateGamePause(bool isPause) {
    if (std::exchange(_isPause, isPause) != isPause)
        EffectUitl::updateAvatarPause(effectObj, isPause, _defaultSpeed);
}

engine::Handle<engine::Transform> UIEffect::getChildTransByName(const std::string& childName) const {
    const auto child = effectObj ? effectObj->find(childName) : nullptr;
    return child ? engine::Handle(child->transform()) : nullptr;
}

void UIEffect::setRot(std::int32_t rx, std::int32_t ry, std::int32_t rz) {
    baseRotation = {rx, ry, rz};
    if (!content) return;
    if (!rotObj) rotObj = UICreate::createHolon(content);
    if (effectObj) placeModel();
}

engine::Handle<engine::Transform> UIEffect::turnedTransform() const {
    if (!effectObj) return nullptr;
    return rotObj ? rotObj->transform() : effectObj->transform();
}

void UIEffect::setRotEnable(bool isEnabled, float offsetX, float offsetY, std::int32_t width,
                            std::int32_t height, std::int32_t depth) {
    dragArea = {isEnabled, offsetX, offsetY, width, height, depth};
    hasSetRot = true;
    if (!isEnabled) {
        if (dragTurn) dragTurn->disable();
        return;
    }
    if (!content || !content->parent()) return;
    if (!dragTurn) dragTurn = engine::make<DragTurn>(DragTurn::makeTarget(*this, &UIEffect::turnedTransform));
    // The scripts expect that offsetX and offsetY are added to the world position, not to the position in the
    // parent.
    const engine::Vector3 worldPosition = content->transform().position();
    dragTurn->enable(content->parent(), worldPosition.x + offsetX, worldPosition.y + offsetY, width, height,
                     depth);
}

void UIEffect::dispose() {
    modelLoadedCallback = {};
    UIComponent::dispose();
}

void UIEffect::doWhenReturnPool() {
    clearRes();  // called first, because the base class would destroy a model that can still be reused
    UIComponent::doWhenReturnPool();
    setRotEnable(false, 0, 0, 0, 0, 0);
    hasSetRot = false;
    resizePariticl = true;
    circulate = false;
    checkAddEffect = 1;
    _leftTime = -1;
    _act = -1;
    _loop.reset();
    FrameTimerManager::getInstance().removeCallback({this, &UIEffect::ResetQueue});
}

}  // namespace client
