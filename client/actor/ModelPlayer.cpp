#include "client/actor/ModelPlayer.h"

#include "client/actor/UserPlayer.h"
#include "client/core/FrameTimerManager.h"
#include "client/data/AnConst.h"
#include "client/data/AnKind.h"
#include "client/data/StarData.h"
#include "client/data/UsData.h"
#include "client/effect/EffectUitl.h"
#include "client/scene/light/ModelLightManager.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/models/DragTurn.h"
#include "client/ui/models/UIEffect.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/MeshRenderer.h"
#include "engine/script/CallbackConvert.h"

#include <utility>

namespace client {
namespace {

/// Whether the record belongs to a player. A UsData of the kind STAR belongs to a hero.
bool isPlayerCharacter(const std::shared_ptr<AnData>& data) {
    if (data->kind == AnKind::STAR || std::dynamic_pointer_cast<StarData>(data)) return false;
    return data->kind == AnKind::USER || data->kind == AnKind::PLAYER ||
           std::dynamic_pointer_cast<UsData>(data);
}

void logTime(const AnData& data, const char* eventName) {
    engine::log::info("modelid:{} {} :{}", data.objId, eventName, engine::Clock::getInstance().realSeconds());
}

}  // namespace

ModelPlayer::ModelPlayer(const Object& parent)
    : _parent(parent), _root(UICreate::createHolon(parent)), _layer(engine::layer::uiModel) {
    _root->name("ModelPlayer");
    _root->layer(_layer);
}

ModelPlayer::~ModelPlayer() = default;

void ModelPlayer::dispose() {
    const auto self = shared_from_this();
    disposeActor();
    if (const auto previousDragTurn = std::exchange(dragTurn, nullptr)) previousDragTurn->dispose();
    engine::destroy(std::exchange(_root, nullptr));
    _loadCallback = nullptr;
    luaLoadCallback = nullptr;
    FrameTimerManager::getInstance().removeCallback({this, &ModelPlayer::ResetQueue});
}

void ModelPlayer::disposeActor() {
    isFinishLoad = false;
    disposeAppearEffects();
    removeEnterFrame();
    removeHandlTrickActionFrametime();
    if (const auto actor = std::exchange(playerModel, nullptr)) actor->dispose();
}

void ModelPlayer::init(const std::shared_ptr<AnData>& data, const engine::Vector3& angle, float scale) {
    if (!data) return;
    if (!dragTurn || !dragTurn->isPlayerTurningModel()) _angle = angle;
    _scale = scale;
    isFinishLoad = false;
    _modelData = data;
    setAction(appearance.isPlay ? AnConst::INTERACT1 : AnConst::STAND);
    intervalSetTime = engine::Clock::getInstance().realSeconds();
    updatData(data);
}

void ModelPlayer::updatData(const std::shared_ptr<AnData>& data) {
    if (!data || !_root) return;
    _modelData = data;
    data->IsUI = true;  // set first, because modelSrc() depends on it
    data->showShadow(false);
    if (playerModel && (playerModel->isDisposed() || curModelPath != data->modelSrc())) disposeActor();
    curModelPath = data->modelSrc();
    if (!playerModel) {
        playerModel =
            isPlayerCharacter(data) ? engine::make<UserPlayer>(_root) : engine::make<AnimalPlayer>(_root);
        playerModel->loadBodyCompleteCallBack = {this, &ModelPlayer::updateModel};
        playerModel->resetPointToZero = true;
    }
    logTime(*data, "starttime");

    const auto actor = playerModel;  // a copy, because scripts may call dispose() during these calls
    actor->parent(_root);
    isFinishLoad = false;
    actor->data(data);
    if (actor->loadState == ThingPlayer::ready && !isFinishLoad) updateModel();
    if (actor == playerModel) actor->loadBody();
}

/// Called when a model has been loaded, and when a new record uses the model that is loaded already.
void ModelPlayer::updateModel() {
    if (!_root) return dispose();
    const Object actorRoot = avatar();
    if (!actorRoot || !_modelData) return;
    logTime(*_modelData, "endTime");
    isFinishLoad = true;
    actorRoot->parent(_root, engine::Keep::localTransform);
    actorRoot->transform().localPosition({0, 0, 0});
    actorRoot->transform().localScale(engine::Vector3(_scale));
    actorRoot->transform().localEuler(_angle);
    if (_modelData->IsUI)
        resetLayer();
    else
        actorRoot->layer(_root->layer());
    enableCastShadow(_enableCastShadow);
    enableReflectionProbes(_enableReflectionProbes);
    if (_modelData->IsUI) SetupHighQualityShadow(true);
    applyRenderQueue();
    lastSetTime = -1;
    ResetQueue(0);
    setActive(_avatarActive);

    // Copies, because a callback may call dispose().
    const engine::VoidCallback loadedCallbacks[]{_loadCallback, luaLoadCallback};
    for (const engine::VoidCallback& callBack : loadedCallbacks)
        engine::runGuarded("a model in a window", callBack);
    if (!isFinishLoad) return;
    removeHandlTrickActionFrametime();
    setAction(_act);
}

void ModelPlayer::addLuaLoadedCallBack(const engine::script::Table& table,
                                       const engine::script::Function& function) {
    luaLoadCallback = engine::script::makeMethodCallback<>(table, function);
}

ModelPlayer::Object ModelPlayer::avatar() const {
    return playerModel ? playerModel->root() : nullptr;
}

ModelPlayer::Object ModelPlayer::model() const {
    return playerModel ? playerModel->avatar() : nullptr;
}

void ModelPlayer::setPosition(float x, float y, float z) {
    _position = {x, y, z};
    if (_root) _root->transform().localPosition(_position);
}

void ModelPlayer::setDir(std::int32_t dir) {
    if (!model()) return;
    _angle = {0, dir, 0};
    model()->transform().localEuler({0, 0, 0});
    avatar()->transform().localEuler(_angle);
}

void ModelPlayer::setActive(bool isShown) {
    _avatarActive = isShown;
    if (!model()) return;
    model()->shown(isShown);
    playerModel->setShowHideShadow();
}

void ModelPlayer::visible(bool isShown) const {
    if (_root) _root->shown(isShown);
}

void ModelPlayer::setLayer(std::int32_t layer) {
    if (_root) _root->layer(layer);  // called first, because it throws if there is no such layer
    _layer = layer;
}

void ModelPlayer::resetLayer() const {
    const Object actorRoot = avatar();
    if (!actorRoot) return;
    actorRoot->layer(_layer);
    // Hidden parts are included, because they may be shown later.
    for (engine::Renderer& part : actorRoot->collect<engine::Renderer>(engine::SearchScope::liveAndHidden))
        part.object().layer(_layer);
}

void ModelPlayer::enableCastShadow(bool isEnabled) {
    _enableCastShadow = isEnabled;
    if (!model()) return;
    for (auto& part : model()->collect<engine::SkinnedMeshRenderer>(engine::SearchScope::liveAndHidden))
        part.castsShadows = isEnabled;
}

void ModelPlayer::enableReflectionProbes(bool isEnabled) {
    _enableReflectionProbes = isEnabled;
    if (!model()) return;
    using engine::ReflectionProbes;
    for (auto& part : model()->collect<engine::SkinnedMeshRenderer>(engine::SearchScope::liveAndHidden))
        part.reflectionProbes = isEnabled ? ReflectionProbes::blended : ReflectionProbes::off;
}

void ModelPlayer::SetupHighQualityShadow(bool isEnabled) const {
    if (!isFinishLoad || !avatar()) return;
    ModelLightManager::instance().SetModelPlayerHighQualityShadow(
        isEnabled ? engine::Handle(avatar()->transform()) : nullptr);
}

// Turning the model by touch.

bool ModelPlayer::canRot() const {
    return model() && playerModel->curAction() != AnConst::INTERACT1;
}

engine::Handle<engine::Transform> ModelPlayer::turnedTransform() const {
    return avatar() ? engine::Handle(avatar()->transform()) : nullptr;
}

void ModelPlayer::setRotEnable(bool isEnabled, float px, float py, std::int32_t width, std::int32_t height,
                               std::int32_t depth) {
    if (isEnabled == _rotEnable || !_root) return;
    _rotEnable = isEnabled;
    if (!dragTurn)
        dragTurn = engine::make<DragTurn>(DragTurn::makeTarget(*this, &ModelPlayer::turnedTransform));
    if (isEnabled)
        dragTurn->enable(_parent, px, py, width, height, depth);
    else
        dragTurn->disable();
}

// The model's render queue, which decides what is drawn in front of it.

void ModelPlayer::SetRenderQueue(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset,
                                 std::int32_t sortType) {
    if (!_root || !queueFollower.follow(control, offset)) return;
    this->sortType = sortType;
    lastSetTime = -1;
    ResetQueue(0);
    FrameTimerManager::getInstance().add("UIEffect_SetRenderQueue", 0.01f, {this, &ModelPlayer::ResetQueue},
                                         {.runsWhilePaused = true});
}

void ModelPlayer::ResetQueue(float /*deltaTime*/) {
    if (!_root) return dispose();  // the window with this model has been destroyed
    // The model only gets its render queue while it is visible.
    if (!isFinishLoad || !model() || !model()->isLive()) {
        lastSetTime = -1;
        return;
    }
    // While a window opens, its controls still change their render queues. So the model's queue is updated in
    // each tick for 8 seconds, and later only once a second.
    constexpr double windowOpeningSeconds = 8;
    const double now = engine::Clock::getInstance().realSeconds();
    const bool isWindowOpening = now - intervalSetTime <= windowOpeningSeconds;
    if (!isWindowOpening && lastSetTime >= 0 && now - lastSetTime < 1) return;
    if (!queueFollower.applyQueueTo(*avatar(), sortType != UIEffect::JustOne)) return;
    lastSetTime = now;
    EffectUitl::setParticleScaleMode(avatar(), true);
    if (now - resetLayerTime <= 1) return;
    resetLayerTime = now;
    resetLayer();  // for effects that have been attached to the model since the last call
}

void ModelPlayer::setRenderQueue(std::int32_t renderQueue) {
    if (renderQueue < 0 || renderQueue == _renderQueue) return;
    _renderQueue = renderQueue;
    if (isFinishLoad) applyRenderQueue();
}

void ModelPlayer::applyRenderQueue() const {
    if (_renderQueue < 0 || !_root) return;
    for (engine::Renderer& part : _root->collect<engine::Renderer>(engine::SearchScope::liveAndHidden))
        for (const auto& material : part.materials())
            if (material) material->queue(_renderQueue);
}

}  // namespace client
