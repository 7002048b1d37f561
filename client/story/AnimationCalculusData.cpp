#include "client/story/AnimationCalculusData.h"

#include "client/camera/CameraControl.h"
#include "client/config/views/ConfigRow.h"
#include "client/media/AudioDefine.h"
#include "client/media/AudioManager.h"
#include "client/story/AnimationCalculusManager.h"
#include "client/story/AnimationCalculusSectionData.h"

#include <fmt/format.h>

namespace client {

void AnimationCalculusBaseData::startAnimation(const engine::VoidCallback& callback) {
    log("_startAnimation ");
    _voidCallback = callback;
}

void AnimationCalculusBaseData::doNextAnimation() {
    log("_doNextAnimation");
}

void AnimationCalculusBaseData::log(const std::string& text) const {
    AnimationCalculusManager::debugLog(name + text);
}

AnimationCalculusData::AnimationCalculusData(std::int32_t id)
    : AnimationCalculusBaseData("AnimationCalculusData", id),
      bgmStr(TableCell({"tb_animation_set", id, "bgm"}).as<std::string>()) {
    for (const std::int32_t sectionId :
         TableCell({"tb_animation_set", id, "animations"}).as<std::vector<std::int32_t>>())
        _list.push_back(engine::make<AnimationCalculusSectionData>(sectionId));
}

IAnimationCalculusBaseData::PreLoadFiles AnimationCalculusData::getPreLoadRes() const {
    PreLoadFiles files;
    for (const Section& section : _list)
        for (auto& file : section->getPreLoadRes()) files.push_back(std::move(file));
    if (const auto music = AnimationCalculusManager::getPreLoadPath(bgmStr, LoadFileType::AUDIO))
        files.emplace_back(*music, LoadFileType::AUDIO);
    return files;
}

AnimationCalculusData::Section AnimationCalculusData::curData() const {
    // Before the first section, curIdx is -1, which becomes a huge number here.
    const auto index = static_cast<std::size_t>(curIdx);
    return index < _list.size() ? _list[index] : nullptr;
}

void AnimationCalculusData::startAnimation(const engine::VoidCallback& callback) {
    AnimationCalculusBaseData::startAnimation(callback);
    AudioManager::updateAudioPause(AudioDefine::BG_PLAYER, true);
    AudioManager::play(bgmStr);
    doNextAnimation();
}

void AnimationCalculusData::doNextAnimation() {
    runState = RunState::Run;
    ++curIdx;
    log(fmt::format("_doNextAnimation {} ", curIdx));
    if (const Section next = curData())
        return next->startAnimation({this, &AnimationCalculusData::doNextAnimation},
                                    {this, &AnimationCalculusData::onLoadPrefabCompleteCallBack});
    if (const auto rig = CameraControl::Instance()) rig->setMainCamCullingMask();
    _voidCallback();
}

/// Called right before the next section is shown. Removes all earlier sections, not only the previous one: if
/// that one couldn't be loaded, an older section is still visible.
void AnimationCalculusData::onLoadPrefabCompleteCallBack() {
    for (std::int32_t i = 0; i < curIdx; ++i) _list[static_cast<std::size_t>(i)]->removeCameraStack();
}

void AnimationCalculusData::onEnterFrame() {
    if (runState != RunState::Run) return;
    if (const Section section = curData()) section->onEnterFrame();
}

void AnimationCalculusData::dispose() {
    runState = RunState::End;
    if (const auto rig = CameraControl::Instance()) rig->setMainCamCullingMask();
    for (const Section& section : std::exchange(_list, {})) section->dispose();
    AudioManager::stop(bgmStr);
    AudioManager::updateAudioPause(AudioDefine::BG_PLAYER, false);
    _voidCallback = nullptr;
}

}  // namespace client
