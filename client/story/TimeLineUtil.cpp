#include "client/story/TimeLineUtil.h"

#include "client/config/views/LuaConfigUtil.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/resource/UrlManager.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/models/UIEffect.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/core/Regex.h"
#include "engine/core/Text.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace client {
namespace {

constexpr const char* playableOwnerTag = "PlayableAsset";
constexpr const char* heroCfgStr = "tb_hero_clothes";

// Depths in the story window. Hit effects are drawn above the portraits.
constexpr std::int32_t portraitDepth = 5;
constexpr std::int32_t effectDepth = 13;

bool isTextTrack(const std::string& trackName) {
    return trackName.find("sceneDes") != trackName.npos || trackName.find("dialogue") != trackName.npos;
}

/// The control that `storedControl` points to; null if there is none, or if its window has destroyed it.
template <class Control>
std::shared_ptr<Control> existingControl(const std::shared_ptr<Control>* storedControl) {
    return storedControl && (*storedControl)->mainContent() ? *storedControl : nullptr;
}

}  // namespace

TimeLineUtil& TimeLineUtil::getInstance() {
    static TimeLineUtil& instance = *new TimeLineUtil;
    return instance;
}

void TimeLineUtil::Init() {
    dispose();  // in case the previous story wasn't disposed
    timeLineObj = UICreate::createHolon(ContainerUtil::getConainer("Thing"));
    timeLineObj->name("TimeLineObj");
    director = timeLineObj->add<engine::TimelinePlayer>();
    director->playsOnAwake = false;
    director->holdsEnd = true;
}

void TimeLineUtil::SetComponents(const std::string& name, const ObjectHandle& obj) {
    if (ObjectHandle& storedObject = bindCompDic[name]; !storedObject) storedObject = obj;
}

void TimeLineUtil::SetComponents(const std::string& name, const std::shared_ptr<UIComponent>& obj) {
    if (std::shared_ptr<UIComponent>& storedControl = bindUICompDic[name]; !storedControl)
        storedControl = obj;
}

TimeLineUtil::ObjectHandle TimeLineUtil::object(std::string_view name) const {
    const ObjectHandle* const found = bindCompDic.find(name);
    return found ? *found : nullptr;
}

void TimeLineUtil::ChangePlayable(const std::string& id) {
    cancelLoad();
    playableUrl = UrlManager::fixFileSuffix("/timeline/" + id);
    isLoading = true;
    LoadManager& loader = LoadManager::getInstance();
    if (!loader.comparedErrorMap(playableUrl))
        return loader.LoadPlayable(playableUrl, {this, &TimeLineUtil::onLoadPlayableComplete},
                                   {.errorFun = {this, &TimeLineUtil::onErrorLoaded}, .priority = 90});
    // LoadManager doesn't call back for a path that has failed too often, so the story is ended here. That
    // happens after this function has returned, because no caller expects the end earlier.
    engine::mainThread::post([this, url = playableUrl] {
        if (isLoading && url == playableUrl) reportUnplayable("it has failed too often");
    });
}

void TimeLineUtil::cancelLoad() {
    if (std::exchange(isLoading, false))
        LoadManager::getInstance().removeLoad(playableUrl, {this, &TimeLineUtil::onLoadPlayableComplete});
}

void TimeLineUtil::onLoadPlayableComplete(LoadRequest& lr, const engine::Value& /*param*/) {
    if (!isLoading || lr.url() != playableUrl) return;
    isLoading = false;
    HeldFile<PlayableLoadParam> loadedPlayable(lr, playableOwnerTag);
    const engine::Handle<engine::Timeline> timeline =
        loadedPlayable ? loadedPlayable->playableFile() : nullptr;
    if (!timeline) return reportUnplayable("there is no timeline in it");
    if (!director) return reportUnplayable("nobody called Init()");
    stopPlayback();
    director->timeline(timeline);
    playableRes = std::move(loadedPlayable);
    if (!indexTimeline(*timeline)) return reportUnplayable("two tracks have the same name");
    MsgUtil::callFunc(EventNames::Polt_Playable_LoadComplete);
}

void TimeLineUtil::onErrorLoaded(LoadRequest& request) {
    if (!isLoading || request.url() != playableUrl) return;
    cancelLoad();  // otherwise LoadManager would try again and call back later
    reportUnplayable("it can't be loaded");
}

/// Logs the reason, and reports the end of the story to the story window.
void TimeLineUtil::reportUnplayable(std::string_view reason) {
    isLoading = false;
    engine::log::error("cut-scene '{}': {}", playableUrl, reason);
    if (director)
        StopTimeLine();
    else
        MsgUtil::callFunc(EventNames::Polt_Playable_PlayEnd);
}

bool TimeLineUtil::indexTimeline(const engine::Timeline& timeline) {
    bindings.clear();
    clips.clear();
    diaTimingDic.clear();
    for (const auto& [name, source] : timeline.outputs) {
        if (bindings.contains(name)) return false;
        bindings.set(name, source);
        auto* const track = dynamic_cast<engine::TimelineTrack*>(source.get());
        if (!track) continue;
        auto& clipsOfTrack = clips[name];
        int unnamedClipCount = 0;
        for (engine::TimelineTrack::Clip& clip : track->clips) {
            if (track->kind != engine::TimelineTrack::Kind::audio && clip.name.find('_') == clip.name.npos)
                clip.name = fmt::format("{}_{}", name, unnamedClipCount++);
            if (clipsOfTrack.contains(clip.name)) continue;
            clipsOfTrack.set(clip.name, clip.asset.get());
            if (isTextTrack(name)) diaTimingDic.set(clip.name, {clip.start(), clip.end()});
        }
    }
    return true;
}

engine::Handle<engine::ClipAsset> TimeLineUtil::findClipAsset(const std::string& trackName,
                                                              const std::string& displayName) const {
    const auto* const track = clips.find(trackName);
    if (const auto* const found = track ? track->find(displayName) : nullptr) return *found;
    engine::log::error("GetClip Error，Track Dont contain clip，trackName：{}，clipName：{}", trackName,
                       displayName);
    return nullptr;
}

void TimeLineUtil::SetBinding(const std::string& trackName, const engine::Handle<engine::Tracked>& object) {
    const auto* const source = bindings.find(trackName);
    if (!source) return engine::log::error("cut-scene '{}' has no track '{}'", playableUrl, trackName);
    if (director) director->bind(*source, object);
}

void TimeLineUtil::SetReferenceValue(const std::string& propertyName,
                                     const engine::Handle<engine::Tracked>& object) {
    if (director) director->namedObject(propertyName, object);
}

void TimeLineUtil::Play() {
    if (!director) return;
    director->play();
    playState = playing;
}

// The next three functions do nothing after the end of the story, because the player may still tap then.
//
// The text of a dialogue is typed letter by letter. Meanwhile, PauseTimeLine() stops only the timeline and
// not the typing, and Resume() doesn't start the timeline again. After the last letter, TypedTextBehaviour
// calls SkipTimeLine(), which jumps to the end of this line of dialogue.

void TimeLineUtil::PauseTimeLine() {
    if (!isStoryActive()) return;
    director->pause();
    if (dialogueCallBackFunc)
        engine::log::info("PauseTimeLine while a text is typed, playState {}", playState);
    else
        playState = paused;
}

void TimeLineUtil::Resume() {
    if (!isStoryActive()) return;
    if (dialogueCallBackFunc)
        engine::log::info("Resume while a text is typed, playState {}", playState);
    else
        director->resume();
    playState = playing;
}

void TimeLineUtil::SkipTimeLine() {
    if (!isStoryActive()) return;
    if (!director->hasBegun()) return Resume();  // the first line hasn't been shown yet, so it isn't skipped
    const std::optional<TimeRange> textRange = textTimeRangeAt(director->time());
    engine::log::info("SkipTimeLine at {:.2f} s to {:.2f} s", director->time(),
                      textRange ? textRange->end : -1);
    const auto showWholeText = std::exchange(dialogueCallBackFunc, nullptr);
    if (textRange) {
        director->time(textRange->end);
        PauseTimeLine();
    } else if (!showWholeText) {
        Resume();
    }
    showWholeText();
}

bool TimeLineUtil::isStoryActive() const {
    return director && playState != stopped;
}

/// If one text ends at this time and another begins, returns the range of the one that ends.
std::optional<TimeLineUtil::TimeRange> TimeLineUtil::textTimeRangeAt(double time) const {
    std::optional<TimeRange> startingRange;
    for (const auto& [name, range] : diaTimingDic) {
        if (range.start < time && time <= range.end) return range;
        if (range.start == time && !startingRange) startingRange = range;
    }
    return startingRange;
}

void TimeLineUtil::StopTimeLine() {
    const auto previousDirector = director;
    if (!previousDirector) return;
    engine::runGuarded("the end of a cut-scene",
                       [] { MsgUtil::callFunc(EventNames::Polt_Playable_PlayEnd); });
    if (director == previousDirector) stopPlayback();  // the story window may have started another story
}

/// Resets playState last, because the clips that the director stops may call PauseTimeLine(), which changes
/// it.
void TimeLineUtil::stopPlayback() {
    if (director) director->stop();
    dialogueCallBackFunc = nullptr;
    playState = stopped;
}

void TimeLineUtil::Remove() {
    bindings.clear();
    clips.clear();
    diaTimingDic.clear();
    bindCompDic.clear();
    bindUICompDic.clear();
    for (const auto& [id, image] : std::exchange(heroDic, {})) image->dispose();
    for (const auto& [name, effect] : std::exchange(effectDic, {})) effect->dispose();
    if (const auto sprite = std::exchange(eftRenderSp, nullptr)) sprite->dispose();
}

void TimeLineUtil::dispose() {
    engine::log::info("TimelineUtil.dispose");
    cancelLoad();
    stopPlayback();
    Remove();
    playableRes.giveBack(true);
    engine::destroy(std::exchange(timeLineObj, nullptr));
    director = nullptr;
}

std::shared_ptr<Image> TimeLineUtil::getHeroImg(std::int32_t heroId) {
    auto image = existingControl(heroDic.find(heroId));
    if (!image) {
        const ObjectHandle parent = object("heroImgObj");
        if (!parent) return nullptr;
        image = UICreate::createImage(parent, "", 0, 0, 0, 0);
        image->setIsPool(false);
        image->name(fmt::format("heroImg_{}", heroId));
        heroDic.set(heroId, image);
    }
    image->setDepth(portraitDepth);
    image->setEnable(true);
    return image;
}

void TimeLineUtil::removeHeroImg(const std::vector<std::int32_t>& heroIds) const {
    for (const std::int32_t id : heroIds)
        if (const auto image = existingControl(heroDic.find(id)); image && image->isActive()) {
            engine::log::info("removeHeroImg {}", image->name());
            image->setEnable(false);
        }
}

void TimeLineUtil::forgetHeroImg(const std::shared_ptr<Image>& image) {
    const auto found = std::ranges::find(heroDic, image, [](const auto& entry) { return entry.second; });
    if (found != heroDic.end()) heroDic.remove(found->first);
}

std::shared_ptr<UIEffect> TimeLineUtil::getHitEffect(const std::string& name) {
    auto effect = existingControl(effectDic.find(name));
    if (!effect) {
        const ObjectHandle parent = object("effectObj");
        if (!parent) return nullptr;
        if (!eftRenderSp || !eftRenderSp->mainContent()) {
            eftRenderSp =
                UICreate::createUIAtlasImage(parent, "commonAtlas3", "ui_common_black40", 0, 0, 0, 0);
            eftRenderSp->setIsPool(false);
            // This makes the image invisible. With a size of 0, it would get the size of its sprite instead.
            eftRenderSp->setScale(0, 0);
            eftRenderSp->setDepth(effectDepth);
            eftRenderSp->name("eftRenderSp");
        }
        effect = UICreate::createUIEffect(parent, "/effects/scsEffects/" + name, name, 0, 0);
        effect->setIsPool(false);
        effect->setAction(1);
        effect->setLoop(false);
        effect->SetRenderQueue(eftRenderSp, 1, UIEffect::JustOne);
        effectDic.set(name, effect);
    }
    effect->setEnable(false);
    return effect;
}

std::string TimeLineUtil::getHeroNameByID(std::int32_t heroId) {
    return LuaConfigUtil::getConfigString({heroCfgStr, heroId, "name"});
}

std::string TimeLineUtil::getHeroIconByID(std::int32_t heroId) {
    return LuaConfigUtil::getConfigString({heroCfgStr, heroId, "hero_icon"});
}

std::string TimeLineUtil::getHeroIllusPathByID(std::int32_t heroId) {
    return fmt::format("/images/plot/lihui_{}.png", heroId);
}

std::vector<std::string> TimeLineUtil::genRichTxtStr(const std::string& str) {
    static const engine::Regex markPattern(R"(\[\w*=*\w*-*\])");
    std::vector<std::size_t> markEnds;
    for (const auto& match : markPattern.findAll(str))
        markEnds.push_back(engine::text::byteOffset(str, match.start + match.length));

    std::vector<std::string> pieces;
    auto markEnd = markEnds.begin();
    for (std::size_t begin = 0, end = 0; begin < str.size(); begin = end) {
        constexpr auto isContinuationByte = [](char byte) {
            return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
        };
        end = begin + 1;
        while (end < str.size() && isContinuationByte(str[end])) ++end;
        if (str[begin] == '[') {
            while (markEnd != markEnds.end() && *markEnd <= begin) ++markEnd;
            if (markEnd == markEnds.end()) continue;
            end = *markEnd;
        }
        pieces.push_back(str.substr(begin, end - begin));
    }
    return pieces;
}

}  // namespace client
