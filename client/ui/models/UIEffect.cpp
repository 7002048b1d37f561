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

constexpr const char* charge = "UIEffect";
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

void UIEffect::addLuaLoadedCallBack(const engine::script::Table& tb, const engine::script::Function& lf) {
    modelLoadedCallback = engine::script::makeMethodCallback<>(tb, lf);
}

void UIEffect::onEffectLoaded(LoadRequest& lr, const engine::Value& /*obj*/) {
    if (!content) return clearRes();
    const auto loaded = LoadManager::getInstance().getResource(lr, charge);
    const auto holder = std::dynamic_pointer_cast<M3dLoadParam>(loaded);
    if (_url != lr.url() || effectObj || !holder)
        return LoadManager::getInstance().returnResource(loaded, charge);
    res = holder;
    effectObj = res->getHolon(_modelName);
    if (!effectObj) return clearRes();
    showModel();

    const auto self = shared_from_this();
    if (callBack) callBack(std::static_pointer_cast<UIEffect>(self));
    if (const auto hears = std::exchange(modelLoadedCallback, {})) hears();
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
    engine::Transform& place = effectObj->transform();
    effectObj->parent(rotObj ? rotObj : content, engine::Keep::localTransform);
    place.localEuler(rotObj ? baseRotation : engine::Vector3());
    place.localScale({1, 1, 1});
    place.localPosition({0, 0, 0});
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
    if (const auto holder = std::exchange(res, nullptr)) {
        const auto object = std::exchange(effectObj, nullptr);
        if (circulate && object) {
            EffectUitl::transLayer(object, engine::layer::pooledModels);
            LoadManager::getInstance().returnResource(holder, charge, _modelName, object);
        } else {
            engine::destroy(object);
            LoadManager::getInstance().returnResource(holder, charge, _modelName, nullptr);
        }
    }
    _modelName.clear();
    if (!_url.empty())
        LoadManager::getInstance().removeLoad(std::exchange(_url, ""), {this, &UIEffect::onEffectLoaded});
    if (drag) std::exchange(drag, nullptr)->dispose();
}

void UIEffect::SetRenderQueue(const std::shared_ptr<SimpleComponent>& sc, std::int32_t offset,
                              std::int32_t sortType) {
    if (!place.follow(sc, offset)) return;
    this->sortType = sortType;
    ResetQueue(0);
    FrameTimerManager::getInstance().add("UIEffect_SetRenderQueue", 0.05f, {this, &UIEffect::ResetQueue},
                                         {.runsWhilePaused = true});
}

void UIEffect::SetRenderQueue(const std::shared_ptr<SimpleComponent>& sc, std::int32_t offset,
                              std::int32_t sortType, bool resizePariticl) {
    this->resizePariticl = resizePariticl;
    SetRenderQueue(sc, offset, sortType);
}

void UIEffect::ResetQueue(float deltaTime) {
    if (!content) return FrameTimerManager::getInstance().removeCallback({this, &UIEffect::ResetQueue});
    const bool wasActive = std::exchange(_activeInHierarchy, effectObj && effectObj->isLive());
    if (!_activeInHierarchy) return;
    if (_onActiveStateChangeAutoPlay && !wasActive) setAction(_act);
    const double now = engine::Clock::getInstance().realSeconds();
    if (deltaTime > 0 && now - lastSetTime < secondsBetweenRenderQueueUpdates) return;
    if (!place.put(*content, sortType != JustOne)) return;
    lastSetTime = now;
    if (resizePariticl) EffectUitl::setParticleScaleMode(effectObj, true);
    if (_leftTime != -1 && startTime != -1 && now - startTime > _leftTime) dispose();
}

void UIEffect::sortingOrder(std::int32_t order) {
    _sortingInLayer = order;
    if (!content) return;
    for (engine::Renderer& renderer : content->collect<engine::Renderer>(engine::Take::liveAndHidden))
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
         effectObj->collect<engine::ParticleSystem>(engine::Take::liveAndHidden))
        function(particles);
}

void UIEffect::setAction(std::int32_t val) {
    _act = val;
    if (!effectObj || val == -1) return;
    for (engine::Animator& animator : effectObj->collect<engine::Animator>(engine::Take::liveAndHidden)) {
        if (animator.integer("action") == val) continue;
        if (bSkipAnimation)
            animator.play(skipAnimationStateName, skipAnimationLayer, skipAnimationNormalizedTime);
        else
            animator.integer("action", val);
    }
    if (val != 1) return;
    for (engine::ParticleSystem& particles : effectObj->collect<engine::ParticleSystem>())
        bSkipAnimation ? particles.stop() : particles.play();
}

void UIEffect::skipAnimation(bool skip, const std::string& stateName, std::int32_t layer,
                             float normalizedTime) {
    bSkipAnimation = skip;
    skipAnimationStateName = stateName;
    skipAnimationLayer = layer;
    skipAnimationNormalizedTime = normalizedTime;
    setAction(_act);
}

void UIEffect::setTrigger(const std::string& val) {
    if (!effectObj) {
        _trigger = val;
        return;
    }
    // Leaves out hidden animators: they would react to the trigger only when they are shown again.
    for (engine::Animator& animator : effectObj->collect<engine::Animator>()) animator.trigger(val);
}

void UIEffect::setSinewAnimationName(const std::string& val) {
    if (!effectObj) return;
    for (engine::FlatFigure& figure : effectObj->collect<engine::FlatFigure>()) figure.play(val);
}

void UIEffect::setLoop(bool val) {
    _loop = val;
    forEachParticleSystem([val](engine::ParticleSystem& particles) { particles.isLooping = val; });
}

void UIEffect::setParticlePlayAwake(bool val) {
    _playOnAwake = val;
    forEachParticleSystem([val](engine::ParticleSystem& particles) { particles.playsOnAwake = val; });
}

void UIEffect::setParticleStopActionType(std::int32_t val) {
    if (val >= 0 && val <= 3) stopActionType = static_cast<StopAction>(val);
    forEachParticleSystem(
        [this](engine::ParticleSystem& particles) { particles.stopAction = stopActionType; });
}

void UIEffect::setParticleEnadBle(bool val) {
    isShowObj = val;
    if (!effectObj) return;
    for (engine::SceneObject& child : effectObj->children()) child.shown(val);
}

void UIEffect::setIgnoreTimeScale(bool val) {
    _isIgnoreTimeScale = val;
    if (!content) return;
    for (engine::ParticleSystem& particles :
         content->collect<engine::ParticleSystem>(engine::Take::liveAndHidden))
        particles.ignoresTimeScale = val;
}

void UIEffect::setParticleState(bool val) {
    EffectUitl::setParticleState(effectObj, val);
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

engine::Handle<engine::Transform> UIEffect::turned() const {
    if (!effectObj) return nullptr;
    return rotObj ? rotObj->transform() : effectObj->transform();
}

void UIEffect::setRotEnable(bool val, float px, float py, std::int32_t width, std::int32_t height,
                            std::int32_t depth) {
    dragArea = {val, px, py, width, height, depth};
    hasSetRot = true;
    if (!val) {
        if (drag) drag->disable();
        return;
    }
    if (!content || !content->parent()) return;
    if (!drag) drag = engine::make<DragTurn>(DragTurn::makeTarget(*this, &UIEffect::turned));
    // The scripts expect that px and py are added to the world position, not to the position in the parent.
    const engine::Vector3 place = content->transform().position();
    drag->enable(content->parent(), place.x + px, place.y + py, width, height, depth);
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
