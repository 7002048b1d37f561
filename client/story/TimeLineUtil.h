#pragma once

#include "client/resource/holders/PlayableLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/core/Callback.h"
#include "engine/core/Handle.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Shared.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/TimelinePlayer.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace client {

class AtlasImage;
class Image;
class UIComponent;
class UIEffect;

/// Plays the cut-scenes of the story in the plot window of the scripts. The window lends its objects by name,
/// and the clips of the timeline write and paint on them:
///
///     local story = TimeLineUtil.getInstance()
///     story:Init()
///     story:SetComponents("contentLbl", label)
///     story:ChangePlayable("opening")  -- "Polt_Playable_LoadComplete" comes when it is loaded
///     story:Play()                     -- "Polt_Playable_PlayEnd" comes at the end, or if it can't be loaded
///     story:dispose()
///
/// Each line of talk pauses the story until somebody calls Resume(). Main thread only.
class TimeLineUtil : public engine::Permanent {
public:
    using Object = engine::Handle<engine::SceneObject>;

    static TimeLineUtil& getInstance();

    void Init();
    /// A name that already has an object keeps it.
    void SetComponents(const std::string& name, const Object& obj);
    void SetComponents(const std::string& name, const std::shared_ptr<UIComponent>& obj);

    /// Loads a story. The previous one plays on until then.
    void ChangePlayable(const std::string& id);
    /// Sets the object that a track plays on, from the next Play() on.
    void SetBinding(const std::string& trackName, const engine::Handle<engine::Tracked>& object);
    void SetReferenceValue(const std::string& propertyName, const engine::Handle<engine::Tracked>& object);

    void Play();
    void PauseTimeLine();
    void Resume();
    /// Jumps to the end of the line that is being told, and waits there. Between two lines the story goes on.
    void SkipTimeLine();
    void StopTimeLine();
    void dispose();

    enum PlayState : std::int32_t { stopped = 0, playing = 1, paused = 2 };

    std::int32_t gameMode = 1;  ///< 2 while a line of talk is told
    std::int32_t playState = stopped;
    bool autoNext = false;  ///< the story goes on after each line without a tap
    float speed = 1;        ///< of typing and reading while autoNext is on
    engine::OrderedMap<std::string, Object> bindCompDic;
    engine::OrderedMap<std::string, std::shared_ptr<UIComponent>> bindUICompDic;

    // For the clips.

    /// The object that the window has lent under this name, or its component of type T. May be none.
    Object object(std::string_view name) const;
    template <class T>
    engine::Handle<T> component(std::string_view name) const {
        const Object found = object(name);
        return found ? found->get<T>() : nullptr;
    }

    /// Set while a clip types its text: shows the whole text at once. SkipTimeLine() calls it after the jump.
    engine::VoidCallback dialogueCallBackFunc;

    /// Of the story, in seconds.
    double time() const { return director ? director->time() : 0; }
    /// The track with this name, or the asset of one of its clips; null when it isn't of type T. Clips
    /// without a "_" in their names are renamed after their track: "dialogue_0", "dialogue_1".
    template <class T>
    T* GetTrack(std::string_view trackName) const {
        const auto* const found = bindings.find(trackName);
        return found ? dynamic_cast<T*>(found->get()) : nullptr;
    }
    template <class T>
    T* GetClip(const std::string& trackName, const std::string& displayName) const {
        return dynamic_cast<T*>(clip(trackName, displayName).get());
    }

    /// Shows the portrait of a hero, the same one each time. None when "heroImgObj" isn't lent.
    std::shared_ptr<Image> getHeroImg(std::int32_t heroId);
    void removeHeroImg(const std::vector<std::int32_t>& heroIds) const;
    /// To be called by a clip that disposes the portrait.
    void forgetHeroImg(const std::shared_ptr<Image>& image);
    /// The effect of a hit, still hidden, the same one each time. None when "effectObj" isn't lent.
    std::shared_ptr<UIEffect> getHitEffect(const std::string& name);

    static std::string getHeroNameByID(std::int32_t heroId);
    static std::string getHeroIconByID(std::int32_t heroId);
    static std::string getHeroIllusPathByID(std::int32_t heroId);
    /// Splits a text into the pieces that are typed one by one: single characters and whole tags.
    static std::vector<std::string> genRichTxtStr(const std::string& str);

private:
    TimeLineUtil() = default;

    void cancelLoad();
    void onLoadPlayableComplete(LoadRequest& lr, const engine::Value& param);
    void onErrorLoaded(LoadRequest& request);
    void giveUp(std::string_view reason);
    /// Fills the maps below. False when two tracks have the same name.
    bool index(const engine::Timeline& timeline);
    engine::Handle<engine::ClipAsset> clip(const std::string& trackName,
                                           const std::string& displayName) const;
    struct Span {
        double start, end;
    };
    std::optional<Span> spanAt(double time) const;
    bool isTelling() const;
    void stop();
    void Remove();

    std::string playableUrl;  ///< of the story that is loading or playing
    bool isLoading = false;
    Held<PlayableLoadParam> playableRes;
    Object timeLineObj;
    engine::Handle<engine::TimelinePlayer> director;

    // What its timeline has, by the names of tracks and clips.
    engine::OrderedMap<std::string, engine::Handle<engine::Tracked>> bindings;
    engine::OrderedMap<std::string, engine::OrderedMap<std::string, engine::Handle<engine::ClipAsset>>> clips;
    engine::OrderedMap<std::string, Span> diaTimingDic;  ///< the times of all texts, by clip

    engine::OrderedMap<std::int32_t, std::shared_ptr<Image>> heroDic;
    engine::OrderedMap<std::string, std::shared_ptr<UIEffect>> effectDic;
    std::shared_ptr<AtlasImage> eftRenderSp;  ///< invisible; the effects are drawn right above it
};

}  // namespace client
