#pragma once

#include "client/story/AnimationCalculusData.h"
#include "engine/core/Handle.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace engine {
class Value;
namespace script {
class Table;
}
}  // namespace engine

namespace client {

class UIComponent;

/// Plays animation sequences. A sequence is a short film with 3D models and cameras of its own, which is
/// shown instead of the game world. A script starts a sequence, and three tables describe it:
///
///     AnimationCalculusManager.instance:startAnimation(1)
///
/// tb_animation_set     a sequence: "animations" has its sections, which play one after the other, and "bgm"
///                      the music that replaces the music of the scene
/// tb_animation         a section: "prefabName" is a bundle in "/calculusTimeline/". See
///                      AnimationCalculusSectionData.
/// tb_animation_ui      an event for the scripts, which is raised at the frame "show_frame"
///
/// Times are in frames, 30 per second. The times of sounds and events are rounded down to whole seconds: a
/// sound at frame 45 starts after 1 second.
///
/// At the end, the event "AnimationCalculusManager_onAnimationEnd" is raised with the sequence's id, even if
/// none of the files could be loaded. It isn't raised if the sequence is skipped or replaced by another one,
/// or if the player logs out. In all these cases the game world is shown again. Main thread only.
class AnimationCalculusManager : public engine::Component {
public:
    static constexpr std::int32_t FPS = 30;

    /// Null while there is no object "camRoot".
    static engine::Handle<AnimationCalculusManager> instance();

    void startAnimation(std::int32_t id);
    void skipAnimation();
    /// Ends the sequence at once, and raises the event that is raised at its normal end.
    void onAnimationEnd();

    /// The files that must be loaded to play this sequence.
    static IAnimationCalculusBaseData::PreLoadFiles getPreLoadRes(std::int32_t id);
    /// The path of the file `name`: the bundle with a section of a sequence if `fileType` is
    /// LoadFileType::ANIMATION_CALCULUS, otherwise a sound. No value if `name` is empty or an unknown sound.
    static std::optional<std::string> getPreLoadPath(const std::string& name, std::int32_t fileType);

    // Functions for controls that the scripts show during a sequence.

    /// Moves a control to the local position "px", "py", "pz" and fades it to the opacity "alpha", in
    /// "durationTime" seconds, after "delayTime" seconds, with the engine::Ease "easeType". Values that are
    /// missing in the table are 0.
    static void doTween(const std::shared_ptr<UIComponent>& control, const engine::script::Table& table);
    /// Brings all tweens of this control to their end at once.
    static void killDoTween(const std::shared_ptr<UIComponent>& control);

    static void debugLog(const std::string& text);

protected:
    void onCreated() override;
    void onFixedStep() override;
    void onQuit() override { skipAnimation(); }

private:
    void onReturnToLogin(const engine::Value& eventData);

    std::shared_ptr<AnimationCalculusData> currentSequence;  ///< null while no sequence is playing
};

}  // namespace client
