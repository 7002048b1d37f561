#pragma once

#include "client/resource/holders/PlayableLoadParam.h"
#include "client/resource/loader/HeldFile.h"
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

/// Plays the cut-scenes of the story in the story window, which the scripts create. The window passes its
/// scene objects with their names, and the clips of the timeline show texts and pictures in them:
///
///     local story = TimeLineUtil.getInstance()
///     story:Init()
///     story:SetComponents("contentLbl", label.mainContent)
///     story:ChangePlayable("opening")  -- raises "Polt_Playable_LoadComplete" when loaded
///     story:Play()                     -- after that event; raises "Polt_Playable_PlayEnd" at the end
///     story:dispose()                  -- after that event
///
/// After each line of dialogue, the story pauses until Resume() is called. Main thread only.
class TimeLineUtil : public engine::Permanent {
public:
    using ObjectHandle = engine::Handle<engine::SceneObject>;

    static TimeLineUtil& getInstance();

    void Init();
    /// Gives the clips access to an object of the story window. Does nothing if there already is an object
    /// with this name.
    void SetComponents(const std::string& name, const ObjectHandle& obj);
    /// Stores a control in `bindUICompDic`, which only scripts read. Clips need its scene object.
    void SetComponents(const std::string& name, const std::shared_ptr<UIComponent>& obj);

    /// Loads a story. The previous story continues until the new one is loaded.
    void ChangePlayable(const std::string& id);
    /// Sets the object that a track controls. This takes effect at the next Play().
    void SetBinding(const std::string& trackName, const engine::Handle<engine::Tracked>& object);
    void SetReferenceValue(const std::string& propertyName, const engine::Handle<engine::Tracked>& object);

    void Play();
    void PauseTimeLine();
    void Resume();
    /// Jumps to the end of the current line of dialogue and waits there. Between two lines, just resumes.
    void SkipTimeLine();
    void StopTimeLine();
    void dispose();

    enum PlayState : std::int32_t { stopped = 0, playing = 1, paused = 2 };

    std::int32_t gameMode = 1;  ///< 2 while a line of dialogue plays, 1 when the story pauses
    std::int32_t playState = stopped;
    bool autoNext = false;  ///< the story continues after each line, even if the player doesn't tap
    float speed = 1;        ///< how fast texts are typed and follow one another while autoNext is on
    engine::OrderedMap<std::string, ObjectHandle> bindCompDic;
    engine::OrderedMap<std::string, std::shared_ptr<UIComponent>> bindUICompDic;

    // Functions for the clips of the timeline.

    /// The object that the story window has passed with this name, or its component of type T. May be null.
    ObjectHandle object(std::string_view name) const;
    template <class T>
    engine::Handle<T> component(std::string_view name) const {
        const ObjectHandle found = object(name);
        return found ? found->get<T>() : nullptr;
    }

    /// Set while a clip types its text. The callback shows the whole text at once. SkipTimeLine() calls it.
    engine::VoidCallback dialogueCallBackFunc;

    /// The current time of the story in seconds.
    double time() const { return director ? director->time() : 0; }
    /// GetTrack() returns the track with this name, and GetClip() the asset of one of its clips. Both return
    /// null if the object isn't of type T. When a story is loaded, clips without a "_" in their names get new
    /// names, except sounds: those of the track "dialogue" are called "dialogue_0", "dialogue_1".
    template <class T>
    T* GetTrack(std::string_view trackName) const {
        const auto* const found = bindings.find(trackName);
        return found ? dynamic_cast<T*>(found->get()) : nullptr;
    }
    template <class T>
    T* GetClip(const std::string& trackName, const std::string& displayName) const {
        return dynamic_cast<T*>(findClipAsset(trackName, displayName).get());
    }

    /// Shows the portrait of a hero. Each hero has only one portrait. Null if the story window hasn't passed
    /// the object "heroImgObj".
    std::shared_ptr<Image> getHeroImg(std::int32_t heroId);
    void removeHeroImg(const std::vector<std::int32_t>& heroIds) const;
    /// Called by a clip that disposes a portrait. The next getHeroImg() creates a new one.
    void forgetHeroImg(const std::shared_ptr<Image>& image);
    /// Returns the effect of a hit, and hides it until the caller shows it. Calls with the same name return
    /// the same effect. Null if the story window hasn't passed the object "effectObj".
    std::shared_ptr<UIEffect> getHitEffect(const std::string& name);

    static std::string getHeroNameByID(std::int32_t heroId);
    static std::string getHeroIconByID(std::int32_t heroId);
    static std::string getHeroIllusPathByID(std::int32_t heroId);
    /// Splits a text into the pieces that are typed one by one: single characters and whole marks like
    /// "[ff8800]". A "[" that no mark follows is left out.
    static std::vector<std::string> genRichTxtStr(const std::string& str);

private:
    TimeLineUtil() = default;

    void cancelLoad();
    void onLoadPlayableComplete(LoadRequest& lr, const engine::Value& param);
    void onErrorLoaded(LoadRequest& request);
    void reportUnplayable(std::string_view reason);
    /// Fills the maps `bindings`, `clips` and `diaTimingDic`. False if two tracks have the same name.
    bool indexTimeline(const engine::Timeline& timeline);
    engine::Handle<engine::ClipAsset> findClipAsset(const std::string& trackName,
                                                    const std::string& displayName) const;
    struct TimeRange {
        double start, end;
    };
    std::optional<TimeRange> textTimeRangeAt(double time) const;
    bool isStoryActive() const;
    void stopPlayback();
    void Remove();

    std::string playableUrl;  ///< path of the story that is loading or playing
    bool isLoading = false;
    HeldFile<PlayableLoadParam> playableRes;
    ObjectHandle timeLineObj;
    engine::Handle<engine::TimelinePlayer> director;

    // The contents of the timeline, by the names of its tracks and clips.
    engine::OrderedMap<std::string, engine::Handle<engine::Tracked>> bindings;
    engine::OrderedMap<std::string, engine::OrderedMap<std::string, engine::Handle<engine::ClipAsset>>> clips;
    /// Start and end of each text, by the name of its clip.
    engine::OrderedMap<std::string, TimeRange> diaTimingDic;

    engine::OrderedMap<std::int32_t, std::shared_ptr<Image>> heroDic;
    engine::OrderedMap<std::string, std::shared_ptr<UIEffect>> effectDic;
    std::shared_ptr<AtlasImage> eftRenderSp;  ///< an invisible image; hit effects are drawn right above it
};

}  // namespace client
