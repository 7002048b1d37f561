#include "client/media/AudioItem.h"

#include "client/core/FrameTimerManager.h"
#include "client/core/GlobalVar.h"
#include "client/data/PlayerData.h"
#include "client/fight/FightPlayManager.h"
#include "client/media/AudioDefine.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace client {
namespace {

constexpr float secondsBetweenFadeSteps = 0.1f;
constexpr float volumePerFadeStep = 0.05f;

std::int32_t settingValue(const char* name) {
    return PlayerData::getInstance().getSettingValue(name);
}

}  // namespace

engine::AudioSource& AudioItem::audioSource() {
    if (!source) source = object().add<engine::AudioSource>();
    return *source;
}

void AudioItem::playData(const AudioVo& sound) {
    clear();
    data = sound;
    LoadManager& loader = LoadManager::getInstance();
    const std::string path = sound.path();
    const bool isSoundOff =
        sound.kind == AudioDefine::SOUND && settingValue(SettingDefine::IS_PLAY_SOUND) == 0;
    if (isSoundOff || loader.comparedErrorMap(path)) return end();
    if (sound.noDestroy == 1) loader.addNerverDisposeUrl(path);
    isLoading = true;
    volume(1);  // set before the sound is loaded, because the caller may lower it while the sound loads
    loader.LoadAudio(path, {this, &AudioItem::onLoad}, {.errorFun = {this, &AudioItem::onLoadFailed}});
}

void AudioItem::onLoad(LoadRequest& request, const engine::Value&) {
    if (!isWaitingFor(request)) return;
    isLoading = false;
    res = HeldFile<AudioLoadParam>(request, "Audio");
    if (!res) return end();
    audioSource().clip(res->audioClip());
    audioSource().isLooping(data->loop == 1);
    start(data->delay());
}

void AudioItem::onLoadFailed(LoadRequest& request) {
    // LoadManager tries again by itself. Music that repeats endlessly may start later, so it isn't ended
    // here.
    if (!isWaitingFor(request) || isEndlessMusic()) return;
    // isLoading is reset first, so that clear() doesn't call removeLoad(). Otherwise LoadManager would forget
    // the failure, and request the missing file again whenever this sound is played.
    isLoading = false;
    end();
}

bool AudioItem::isEndlessMusic() const {
    return data->kind == AudioDefine::MUSIC && data->loop == 1;
}

void AudioItem::playClip(const engine::Handle<engine::AudioClip>& clip) {
    clear();
    audioSource().clip(clip);
    audioSource().isLooping(false);
    volume(1);
    mute(false);
    start(0);
}

void AudioItem::start(float delay) {
    updateSpeed();
    audioSource().play(delay);
    if (isPaused) audioSource().pause();
}

void AudioItem::onFixedStep() {
    if (isLoading) isLoading = !isLoadCancelled();
    if (data && !isBusy()) end();
}

bool AudioItem::isLoadCancelled() {
    const LoadManager& loader = LoadManager::getInstance();
    const std::string path = data->path();
    const bool willRetry = isEndlessMusic() && loader.comparedErrorMap(path, 1);
    return !willRetry && !loader.hasResource(path) && !loader.isLoading(path, {this, &AudioItem::onLoad});
}

void AudioItem::end() {
    hasScenePosition ? dispose() : clear();
}

void AudioItem::clear() {
    stopFade();
    audioSource().stop();
    audioSource().clip(nullptr);
    if (isLoading && data->noDestroy != 1)
        LoadManager::getInstance().removeLoad(data->path(), {this, &AudioItem::onLoad});
    isLoading = false;
    data.reset();
    res = {};
    endVolumn = 0;
}

void AudioItem::dispose() {
    clear();
    if (hasScenePosition) return object().destroy();
    if (source) source->destroy();
    destroy();
}

void AudioItem::makeSoundPositional(float minDistance, float maxDistance) {
    hasScenePosition = true;
    audioSource().fadesWithDistance(minDistance, maxDistance);
}

void AudioItem::volume(float volume) {
    currentVolumn = std::clamp(volume, 0.0f, 1.0f);
    audioSource().volume(currentVolumn * volumeSetting());
}

void AudioItem::mute(bool shouldMute) {
    isMute = shouldMute;
    audioSource().isMute(shouldMute);
}

float AudioItem::volumeSetting() const {
    const auto settingAsFraction = [](const char* name) {
        return static_cast<float>(settingValue(name)) / 100;
    };
    if (!data) return settingAsFraction(SettingDefine::VOICE_VOLUME);
    switch (data->kind) {
        case AudioDefine::MUSIC:
            return settingValue(SettingDefine::IS_PLAY_MUSIC) == 0
                       ? 0
                       : settingAsFraction(SettingDefine::MUSIC_VOLUME);
        case AudioDefine::SOUND:
        case AudioDefine::SKILL: return settingAsFraction(SettingDefine::SOUND_VOLUME);
        default: return 1;
    }
}

void AudioItem::updateAudioPause(bool isPause, bool isForce) {
    if (isPause == isPaused && !isForce) return;
    isPaused = isPause;
    isPause ? audioSource().pause() : audioSource().resume();
}

void AudioItem::updateSpeed() {
    const bool followsFightSpeed = data && !data->overlook;
    audioSource().pitch(followsFightSpeed ? FightPlayManager::instance().curShowFightPlaySpeed() : 1);
}

void AudioItem::fade(float volume, bool stopWhenZero) {
    if (!isBusy()) return;
    if (volume == 0 && currentVolumn == 0) {
        stopFade();  // a fade-in may have begun, but not raised the volume yet
        endVolumn = 0;
        return audioSource().isMute(true);
    }
    // `volume` is compared with the target of the previous fade, not with the current volume. That target is
    // 0 at first, so a first fade from 1 to 0.5 counts as a rise, and ends after a single step.
    fadeVolumeTo(volume, volume > endVolumn ? volumePerFadeStep : -volumePerFadeStep);
    this->stopWhenZero = stopWhenZero;
}

void AudioItem::fadeIn() {
    if (isBusy()) fadeVolumeTo(1, volumePerFadeStep);
}

void AudioItem::fadeOut() {
    if (!isBusy()) return;
    fadeVolumeTo(0, -volumePerFadeStep);
    FrameTimerManager::getInstance().add("muteMusic", 1, {this, &AudioItem::muteMusic},
                                         {.repeat = 1, .runsWhilePaused = true});
}

void AudioItem::fadeVolumeTo(float volume, float changePerStep) {
    stopFade();
    audioSource().isMute(isMute);
    endVolumn = volume;
    volumeChangePerStep = changePerStep;
    // Sounds continue while the game is paused, so this timer must also run then.
    FrameTimerManager::getInstance().add("fade", secondsBetweenFadeSteps, {this, &AudioItem::onFadeStep},
                                         {.runsWhilePaused = true});
}

void AudioItem::onFadeStep(float) {
    if (isLoading && volumeChangePerStep > 0) return;  // the fade-in begins when the sound is loaded
    const float nextVolume = currentVolumn + volumeChangePerStep;
    const bool isFadeOver = volumeChangePerStep > 0 ? nextVolume >= endVolumn : nextVolume <= endVolumn;
    if (!isFadeOver) return volume(nextVolume);
    if (stopWhenZero && volumeChangePerStep < 0 && endVolumn == 0) return end();
    stopFade();
    volume(endVolumn);
}

void AudioItem::stopFade() {
    volumeChangePerStep = 0;
    stopWhenZero = false;
    FrameTimerManager::getInstance().removeCallback({this, &AudioItem::onFadeStep});
    FrameTimerManager::getInstance().removeCallback({this, &AudioItem::muteMusic});
}

}  // namespace client
