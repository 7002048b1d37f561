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
/// Times are frames, 30 in a second. Sounds and events come at the full second in which their frame lies.
///
/// At the end comes "AnimationCalculusManager_onAnimationEnd" with the sequence's id, also when nothing of it
/// could be had. Who skips it or starts another one gets none, nor who leaves the game. In any case the world
/// is seen again. Main thread only.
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
    /// Where a sound or a section lies; none for an empty name, and for a sound that isn't known.
    static std::optional<std::string> getPreLoadPath(const std::string& name, std::int32_t fileType);

    // For what the scripts show meanwhile.

    /// To the local position "px", "py", "pz" and the opacity "alpha", in "durationTime" seconds, after
    /// "delayTime" seconds, with the engine::Ease "easeType". What isn't given is 0.
    static void doTween(const std::shared_ptr<UIComponent>& control, const engine::script::Table& table);
    /// All that moves this control is at its end at once.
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
