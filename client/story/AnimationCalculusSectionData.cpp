#include "client/story/AnimationCalculusSectionData.h"

#include "client/camera/CameraControl.h"
#include "client/camera/CameraShake.h"
#include "client/config/views/ConfigRow.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/LogManager.h"
#include "client/core/MsgUtil.h"
#include "client/data/SkillCamShakeData.h"
#include "client/media/AudioManager.h"
#include "client/resource/UrlManager.h"
#include "client/story/AnimationCalculusManager.h"
#include "engine/app/Clock.h"
#include "engine/render/Camera.h"
#include "engine/timeline/TimelinePlayer.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

namespace client {
namespace {

using engine::Camera;
using engine::Handle;

constexpr const char* sectionTableName = "tb_animation";
constexpr std::int32_t framesPerSecond = AnimationCalculusManager::FPS;

template <class T>
T readTableCell(const char* table, std::int32_t id, const char* column) {
    return TableCell({table, id, column}).as<T>();
}

Handle<Camera> uiCamera() {
    const auto object = ContainerUtil::getConainer("Camera");
    return object ? object->get<Camera>() : nullptr;
}

}  // namespace

void AnimationCalculusSound::checkPlay(double runTime) {
    if (runState != AnimationCalculusRunState::Ready || runTime < playFrame / framesPerSecond) return;
    runState = AnimationCalculusRunState::Run;
    AudioManager::play(soundStr);
}

void AnimationCalculusSound::dispose() {
    if (runState == AnimationCalculusRunState::Run) AudioManager::stop(soundStr);
}

AnimationCalculusUIEvent::AnimationCalculusUIEvent(std::int32_t id)
    : id(id), showFrame(readTableCell<std::int32_t>("tb_animation_ui", id, "show_frame")) {}

void AnimationCalculusUIEvent::checkPlay(double runTime) {
    if (runState != AnimationCalculusRunState::Run || runTime < showFrame / framesPerSecond) return;
    runState = AnimationCalculusRunState::End;
    MsgUtil::callFunc(EventNames::AnimationCalculusManager_AnimationCalculusUIEvent, id);
}

AnimationCalculusSectionData::AnimationCalculusSectionData(std::int32_t id)
    : AnimationCalculusBaseData("AnimationCalculusSectionData", id),
      _prefabName(readTableCell<std::string>(sectionTableName, id, "prefabName")),
      _totalFrames(readTableCell<std::int32_t>(sectionTableName, id, "time")) {
    for (const std::int32_t eventId :
         readTableCell<std::vector<std::int32_t>>(sectionTableName, id, "ui_event"))
        _uiEventList.emplace_back(eventId);
    const TableCell shakes({sectionTableName, id, "cam_shakes"});
    for (std::int32_t i = 1; i <= shakes.length(); ++i)
        _camShakesList.push_back(engine::make<SkillCamShakeData>(i, shakes[i]));
    const TableCell sound({sectionTableName, id, "soundEffect"});
    if (sound.length() == 2) _soundData.emplace(sound[1].as<std::string>(), sound[2].as<std::int32_t>());
}

IAnimationCalculusBaseData::PreLoadFiles AnimationCalculusSectionData::getPreLoadRes() const {
    PreLoadFiles files;
    const auto add = [&files](const std::string& name, std::int32_t fileType) {
        if (const auto path = AnimationCalculusManager::getPreLoadPath(name, fileType))
            files.emplace_back(*path, fileType);
    };
    if (_soundData) add(_soundData->soundStr, LoadFileType::AUDIO);
    add(_prefabName, LoadFileType::ANIMATION_CALCULUS);
    return files;
}

// Loading the section.

void AnimationCalculusSectionData::startAnimation(const engine::VoidCallback& callback,
                                                  const engine::VoidCallback& onLoaded) {
    _onLoadPrefabCompleteCallBack = onLoaded;
    startAnimation(callback);
}

void AnimationCalculusSectionData::startAnimation(const engine::VoidCallback& callback) {
    AnimationCalculusBaseData::startAnimation(callback);
    LoadManager& loader = LoadManager::getInstance();
    url = "/calculusTimeline/" + UrlManager::fixFileSuffix(_prefabName);
    const bool isLoaded = loader.hasResource(url);
    log(fmt::format("_startAnimation {} ", isLoaded ? "True" : "False"));
    if (isLoaded) return loadAnimationCalculusPrefab();
    // LoadManager doesn't call back for a file that has failed too often.
    if (loader.comparedErrorMap(url)) return skipSection(url);
    isLoading = true;
    loader.Load(LoadFileType::ANIMATION_CALCULUS, url,
                {this, &AnimationCalculusSectionData::onLoadAnimationCalculusPrefabComplete},
                {.errorFun = {this, &AnimationCalculusSectionData::onLoadAnimationCalculusPrefabError},
                 .priority = 90,
                 .keepTime = 60});
}

void AnimationCalculusSectionData::onLoadAnimationCalculusPrefabComplete(LoadRequest& request,
                                                                         const engine::Value& /*param*/) {
    if (!std::exchange(isLoading, false)) return;
    log(fmt::format("_onLoadAnimationCalculusPrefabComplete {} lr.url {} ", id, request.url()));
    loadAnimationCalculusPrefab();
}

void AnimationCalculusSectionData::onLoadAnimationCalculusPrefabError(LoadRequest& request) {
    // removeLoad() isn't called here, because LoadManager would forget the failure, and the next sequence
    // would wait for this file again.
    if (std::exchange(isLoading, false)) skipSection(request.requestURl());
}

void AnimationCalculusSectionData::skipSection(const std::string& failedUrl) {
    LogManager::getInstance().addFightLog(
        fmt::format("AnimationCalculusSectionData_onLoadAnimationCalculusPrefabError {} {}", _prefabName,
                    failedUrl),
        true);
    runState = RunState::End;
    _voidCallback();
}

void AnimationCalculusSectionData::loadAnimationCalculusPrefab() {
    res = HeldFile<AnimationCalculusLoadParam>(url, "AnimationCalculusLoadParam");
    const auto model = res ? res->prefab() : nullptr;
    if (!model) return skipSection(url);
    log(fmt::format("_loadAnimationCalculusPrefab {} {} ", id, url));
    _onLoadPrefabCompleteCallBack();
    const Handle<Camera> previousCamera = Camera::main();
    _prefab = model->object().copy();
    for (const engine::Transform& part :
         _prefab->collect<engine::Transform>(engine::SearchScope::liveAndHidden))
        part.object().layer(engine::layer::animationSequence);
    if (const auto pivot = _prefab->find("CameraShake")) _cameraShake = pivot->add<CameraShake>();
    replaceMainCamera(previousCamera);
    log(fmt::format("_loadAnimationCalculusPrefab end {} {} ", id, url));
    doNextAnimation();
}

// Replacing the main camera.

void AnimationCalculusSectionData::replaceMainCamera(const Handle<Camera>& previousCamera) {
    for (Camera& camera : _prefab->collect<Camera>()) {
        if (camera.isOverlay) continue;
        mainCamera = previousCamera;
        hasReplacedCamera = true;
        camera.object().tag("MainCamera");
        namespace layer = engine::layer;
        camera.layers = static_cast<std::int32_t>(layer::mask(layer::animationSequence, layer::standard));
        if (const auto overlay = uiCamera()) camera.stack.push_back(overlay);
        if (mainCamera) mainCamera->enabled(false);
        // Keeps the game world hidden even if other code calls setCameraEnable(true) during the sequence.
        if (const auto rig = CameraControl::Instance()) rig->setCameraSuspended(true);
        return;
    }
}

void AnimationCalculusSectionData::removeCameraStack() {
    if (std::exchange(hasReplacedCamera, false)) {
        if (const auto previousCamera = std::exchange(mainCamera, nullptr)) previousCamera->enabled(true);
        if (const auto rig = CameraControl::Instance()) rig->setCameraSuspended(false);
    } else if (const auto camera = Camera::main()) {
        // Removes the section's camera, if scripts have added it as an overlay.
        camera->removeOverlaysExcept(uiCamera());
    }
    engine::destroy(std::exchange(_prefab, nullptr));
}

// Playing the section.

void AnimationCalculusSectionData::doNextAnimation() {
    AnimationCalculusBaseData::doNextAnimation();
    if (runState != RunState::BeforeRunWait) return;
    _pd = _prefab->get<engine::TimelinePlayer>();
    startTime = engine::Clock::getInstance().gameSeconds();
    runState = RunState::Run;
}

double AnimationCalculusSectionData::runTime() const {
    // The time of a TimelinePlayer is 0 if it has ended or was never started.
    const double time = _pd ? _pd->time() : 0;
    return time != 0 ? time : engine::Clock::getInstance().gameSeconds() - startTime;
}

double AnimationCalculusSectionData::duration() const {
    return _pd ? _pd->duration() : _totalFrames / framesPerSecond;
}

void AnimationCalculusSectionData::onEnterFrame() {
    if (runState != RunState::Run) return;
    const double time = runTime();
    const bool isOver = time >= duration();
    // If a long frame jumps past the end, sounds and events shortly before the end must still be played.
    const double playedSeconds = isOver ? std::nextafter(duration(), 0) : time;
    if (!isOver) checkCamShake(time);
    if (_soundData) _soundData->checkPlay(playedSeconds);
    // A listener of an event may end the sequence.
    for (AnimationCalculusUIEvent& event : _uiEventList)
        if (runState == RunState::Run) event.checkPlay(playedSeconds);
    if (!isOver || runState != RunState::Run) return;
    runState = RunState::End;
    _voidCallback();
}

void AnimationCalculusSectionData::checkCamShake(double time) {
    if (!_cameraShake) return;
    const auto shake = std::ranges::find_if(_camShakesList, [time](const auto& shake) {
        return shake->startFrame / framesPerSecond <= time && time <= shake->endFrame / framesPerSecond;
    });
    if (shake == _camShakesList.end()) return _cameraShake->killCamShake();
    const SkillCamShakeData& currentShake = **shake;
    if (std::exchange(_camShakeStep, currentShake.step) == currentShake.step) return;
    _cameraShake->doCamShake((currentShake.endFrame - currentShake.startFrame) / framesPerSecond,
                             currentShake.strengthAndDirection, currentShake.vibrato);
}

void AnimationCalculusSectionData::dispose() {
    runState = RunState::End;
    if (std::exchange(isLoading, false))
        LoadManager::getInstance().removeLoad(
            url, {this, &AnimationCalculusSectionData::onLoadAnimationCalculusPrefabComplete});
    removeCameraStack();
    res.giveBack();
    if (_soundData) _soundData->dispose();
    _soundData.reset();
    _voidCallback = _onLoadPrefabCompleteCallBack = nullptr;
}

}  // namespace client
