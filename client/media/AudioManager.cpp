#include "client/media/AudioManager.h"

#include "client/core/ContainerUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/media/AudioDefine.h"
#include "client/media/AudioItem.h"
#include "engine/app/Clock.h"
#include "engine/render/Camera.h"

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace client {
namespace {

using engine::Handle;
using engine::SceneObject;
using AudioItems = std::vector<Handle<AudioItem>>;

constexpr std::size_t maxLoginSounds = 3;

/// The AudioItems of each group of sounds. The index is the group's "player_id". Empty before init().
std::vector<AudioItems> players;
Handle<AudioItem> loginBgItem;
AudioItems loginList;

Handle<AudioItem> chatAS;  ///< the item that plays the current voice message
Handle<engine::AudioClip> voiceMessageClip;
bool isPlayingVioce = false;
bool isAllMute = false;

/// Returns the items of the sound group `soundGroup`, without destroyed ones. Null if there is no such group.
AudioItems* audioItemsOfGroup(std::int32_t soundGroup) {
    if (soundGroup < 0 || static_cast<std::size_t>(soundGroup) >= players.size()) return nullptr;
    AudioItems& items = players[static_cast<std::size_t>(soundGroup)];
    std::erase(items, nullptr);
    return &items;
}

template <class Function>
void forEachAudioItem(std::int32_t soundGroup, const Function& function, const std::string& id = "") {
    const AudioItems* items = audioItemsOfGroup(soundGroup);
    for (const Handle<AudioItem>& item : items ? *items : AudioItems())
        if (item && (id.empty() || item->id() == id)) function(*item);
}
template <class Function>
void forEachAudioItemExceptVoices(const Function& function) {
    for (std::int32_t soundGroup = AudioDefine::CHAT_PLAYER + 1; soundGroup < AudioDefine::soundGroupCount;
         ++soundGroup)
        forEachAudioItem(soundGroup, function);
}

/// Creates an item whose sounds come from the camera. Null if there is no camera.
Handle<AudioItem> makeAudioItem() {
    if (const auto mainCameraObject = ContainerUtil::getConainer("Main Camera"))
        return mainCameraObject->add<AudioItem>();
    const auto camera = engine::Camera::main();
    return camera ? Handle<AudioItem>(camera->object().add<AudioItem>()) : nullptr;
}
Handle<AudioItem> addAudioItem(AudioItems& items) {
    const Handle<AudioItem> item = makeAudioItem();
    if (item) items.push_back(item);
    return item;
}

Handle<AudioItem> firstOrNewAudioItem(AudioItems& items) {
    return items.empty() ? addAudioItem(items) : items.front();
}

Handle<AudioItem> GetAudioItem(AudioItems& items, const AudioVo& sound) {
    const bool mayInterruptSound =
        sound.player_id != AudioDefine::EFFECT_PLAYER && sound.player_id != AudioDefine::OTHER_PLAYER;
    Handle<AudioItem> usableItem;
    for (const Handle<AudioItem>& item : items) {
        const bool isBusy = item->isBusy();
        if (isBusy && sound.unique == 1 && item->id() == sound.id && !item->isSilentOrFadingOut())
            return nullptr;
        if (!isBusy || mayInterruptSound) usableItem = item;
    }
    const auto maxItems = static_cast<std::size_t>(AudioDefine::getSoundLength(sound.player_id));
    return usableItem || items.size() >= maxItems ? usableItem : addAudioItem(items);
}

Handle<AudioItem> GetSceneAudioItem(AudioItems& items, const AudioVo& sound) {
    SceneObject& soundObject = SceneObject::make(sound.id);
    soundObject.transform().localPosition({sound.px, sound.py, sound.pz});
    AudioItem& item = soundObject.add<AudioItem>();
    item.makeSoundPositional(sound.minDistance, sound.maxDistance);
    return items.emplace_back(item);
}

Handle<AudioItem> GetSkillAudioItem(AudioItems& items) {
    const auto idleItem = std::ranges::find_if(items, [](const auto& item) { return !item->isBusy(); });
    const Handle<AudioItem> item = idleItem == items.end() ? addAudioItem(items) : *idleItem;
    if (item) item->updateAudioPause(engine::Clock::getInstance().timeScale() == 0, false);
    return item;
}

Handle<AudioItem> GetLoginAudioItem(std::int32_t soundGroup) {
    if (soundGroup == AudioDefine::BG_PLAYER) {
        if (!loginBgItem) loginBgItem = makeAudioItem();
        return loginBgItem;
    }
    std::erase(loginList, nullptr);
    const auto idleItem =
        std::ranges::find_if(loginList, [](const auto& item) { return !item->isPlaying(); });
    if (idleItem != loginList.end()) return *idleItem;
    return loginList.size() < maxLoginSounds ? addAudioItem(loginList) : nullptr;
}

/// Null if too many sounds are playing already.
Handle<AudioItem> findAudioItemFor(const AudioVo& sound) {
    if (sound.kind == AudioDefine::LOGIN) return GetLoginAudioItem(sound.player_id);
    AudioItems* items = audioItemsOfGroup(sound.player_id);
    if (!items) return nullptr;
    switch (sound.player_id) {
        case AudioDefine::SCENE_PLAYER: return GetSceneAudioItem(*items, sound);
        case AudioDefine::SKILL_PLAYER: return GetSkillAudioItem(*items);
        case AudioDefine::APPEARANCE_PLAYER: return firstOrNewAudioItem(*items);
        default: return GetAudioItem(*items, sound);
    }
}

}  // namespace

void AudioManager::init() {
    removeAllSound();
    loginList.push_back(std::exchange(loginBgItem, nullptr));
    for (const Handle<AudioItem>& item : std::exchange(loginList, {}))
        if (item) item->dispose();
    players.resize(AudioDefine::soundGroupCount);
}

void AudioManager::removeAllSound() {
    msgHandler();
    forEachAudioItem(AudioDefine::CHAT_PLAYER, [](AudioItem& item) { item.dispose(); });
    forEachAudioItemExceptVoices([](AudioItem& item) { item.dispose(); });
}

void AudioManager::play(const std::string& id) {
    if (id.empty()) return;
    const std::optional<AudioVo> sound = AudioVo::of(id);
    if (!sound || !sound->canPlay()) return;
    const Handle<AudioItem> item = findAudioItemFor(*sound);
    if (!item) return;
    // If this item plays a voice message, ends the message now. Otherwise its timer would stop the new sound.
    if (item == chatAS) msgHandler();
    const bool isNeverMuted =
        sound->kind == AudioDefine::LOGIN || sound->player_id == AudioDefine::CHAT_PLAYER;
    item->mute(isAllMute && !isNeverMuted);
    item->playData(*sound);
}

void AudioManager::stop(const std::string& id, bool isDispose) {
    if (id.empty()) return;
    if (const auto sound = AudioVo::of(id)) stop(sound->player_id, id, isDispose);
}

void AudioManager::stop(std::int32_t soundGroup, const std::string& id, bool isDispose) {
    const auto stopAudioItem = [isDispose](AudioItem& item) {
        // Ends the voice message properly, or all other sounds would stay mute.
        if (chatAS == &item) msgHandler();
        isDispose ? item.dispose() : item.end();
    };
    forEachAudioItem(soundGroup, stopAudioItem, id);
}

void AudioManager::stopLogin(const std::string& id) {
    if (loginBgItem && loginBgItem->id() == id) return loginBgItem->end();
    const auto found =
        std::ranges::find_if(loginList, [&id](const auto& item) { return item && item->id() == id; });
    if (found != loginList.end()) (*found)->end();
}

bool AudioManager::isPlaying(std::int32_t soundGroup, const std::string& id) {
    const AudioItems* items = audioItemsOfGroup(soundGroup);
    if (!items) return false;
    const auto found = std::ranges::find(*items, id, [](const auto& item) { return item->id(); });
    return found != items->end() && (*found)->isPlaying();
}

void AudioManager::play(const Handle<engine::AudioClip>& clip, std::int32_t voiceSeconds) {
    if (!clip) return;
    AudioItems* items = audioItemsOfGroup(AudioDefine::CHAT_PLAYER);
    const Handle<AudioItem> item = items ? firstOrNewAudioItem(*items) : nullptr;
    if (!item) return clip->destroy();
    msgHandler();
    voiceMessageClip = clip;
    chatAS = item;
    item->playClip(clip);
    isPlayingVioce = true;
    muteAllMusic();
    const float playSeconds = std::min(static_cast<float>(std::max(voiceSeconds, 0)) + 1, clip->length());
    // Sounds continue while the game is paused, so this timer must also run then.
    FrameTimerManager::getInstance().add("msgHandler", playSeconds, &AudioManager::msgHandler,
                                         {.repeat = 1, .runsWhilePaused = true});
}

void AudioManager::msgHandler(float) {
    FrameTimerManager::getInstance().removeCallback(&AudioManager::msgHandler);
    if (const auto item = std::exchange(chatAS, nullptr)) item->end();
    if (const auto clip = std::exchange(voiceMessageClip, nullptr)) clip->destroy();
    isPlayingVioce = false;
    playAllMusic();
}

void AudioManager::muteAllMusic() {
    isAllMute = true;
    forEachAudioItemExceptVoices([](AudioItem& item) { item.mute(true); });
}
void AudioManager::playAllMusic() {
    isAllMute = false;
    forEachAudioItemExceptVoices([](AudioItem& item) { item.mute(false); });
}
void AudioManager::muteAllMusicByFadeOut() {
    forEachAudioItemExceptVoices([](AudioItem& item) { item.fadeOut(); });
}
void AudioManager::muteAllMusicByFadeIn() {
    forEachAudioItemExceptVoices([](AudioItem& item) { item.fadeIn(); });
}

void AudioManager::allMusicDownTo(float volume, std::int32_t soundGroup, bool stopWhenZero, bool isFade) {
    if (isPlayingVioce) return;
    const auto lowerVolume = [=](AudioItem& item) {
        isFade ? item.fade(volume, stopWhenZero) : item.volume(volume);
    };
    soundGroup == allExceptVoices ? forEachAudioItemExceptVoices(lowerVolume)
                                  : forEachAudioItem(soundGroup, lowerVolume);
}

void AudioManager::resetMosicVolumn(std::int32_t soundGroup) {
    forEachAudioItem(soundGroup, [](AudioItem& item) { item.volume(item.volume()); });
}

void AudioManager::updateSpeed() {
    forEachAudioItem(AudioDefine::SKILL_PLAYER, [](AudioItem& item) { item.updateSpeed(); });
}

void AudioManager::updateAudioPause(std::int32_t soundGroup, bool isPause, bool isForce,
                                    const std::string& id) {
    forEachAudioItem(
        soundGroup, [=](AudioItem& item) { item.updateAudioPause(isPause, isForce); }, id);
}

void AudioManager::resetBeforeLoadMap() {
    stop(AudioDefine::OTHER_PLAYER);
    stop(AudioDefine::SCENE_PLAYER, "", true);
}

}  // namespace client
