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

/// Plays animation sequences: short shows with cameras of their own, seen in place of the world.
///
///     AnimationCalculusManager.instance:startAnimation(1)
///
/// tb_animation_set     a sequence: "animations" are its sections, one after the other; "bgm" its music, in
///                      place of that of the scene
/// tb_animation         a section: "prefabName" is a bundle in "/calculusTimeline/". See
///                      AnimationCalculusSectionData.
/// tb_animation_ui      when the scripts are told to show something: "show_frame"
///
/// Times are frames, 30 in a second. Sounds and events come when the second of their frame begins.
///
/// At the end the event "AnimationCalculusManager_onAnimationEnd" comes with the sequence's id, also when
/// none of its files could be loaded. It doesn't come when the sequence is skipped or replaced by another
/// one, or when the player leaves the game. In any case the world is seen again. Main thread only.
class AnimationCalculusManager : public engine::Component {
public:
    static constexpr std::int32_t FPS = 30;

    /// None while there is no "camRoot".
    static engine::Handle<AnimationCalculusManager> instance();

    void startAnimation(std::int32_t id);
    void skipAnimation();
    /// Ends the sequence as if it had been played.
    void onAnimationEnd();

    /// All that a sequence will need.
    static IAnimationCalculusBaseData::PreLoadRes getPreLoadRes(std::int32_t id);
    /// The path of a sound or a section; none for an empty name and for an unknown sound.
    static std::optional<std::string> getPreLoadPath(const std::string& name, std::int32_t fileType);

    // For controls that the scripts show during a sequence.

    /// Moves a control to the local position "px", "py", "pz" and fades it to the opacity "alpha", in
    /// "durationTime" seconds, after "delayTime" seconds, with the engine::Ease "easeType". What the table
    /// doesn't have is 0.
    static void doTween(const std::shared_ptr<UIComponent>& control, const engine::script::Table& table);
    /// Brings all tweens of this control to their end at once.
    static void killDoTween(const std::shared_ptr<UIComponent>& control);

    static void debugLog(const std::string& text);

protected:
    void onCreated() override;
    void onFixedStep() override;
    void onQuit() override { skipAnimation(); }

private:
    void onReturnLogin(const engine::Value& none);

    std::shared_ptr<AnimationCalculusData> data;  ///< null while none plays
};

}  // namespace client
