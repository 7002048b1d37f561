#pragma once

#include "client/resource/holders/AnimationCalculusLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/story/AnimationCalculusBaseData.h"
#include "engine/core/Handle.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {
class Camera;
class SceneObject;
class TimelinePlayer;
}  // namespace engine

namespace client {

class CameraShake;
class SkillCamShakeData;

/// The sound that a section of an animation sequence plays.
class AnimationCalculusSound {
public:
    AnimationCalculusSound(std::string soundStr, std::int32_t playFrame)
        : soundStr(std::move(soundStr)), playFrame(playFrame) {}

    /// Starts the sound at the last whole second before its frame. `runTime` is in seconds since the section
    /// began.
    void checkPlay(double runTime);
    void dispose();

    const std::string soundStr;

private:
    const std::int32_t playFrame;
    AnimationCalculusRunState runState = AnimationCalculusRunState::Ready;
};

/// Notifies the scripts when a section of an animation sequence reaches the frame `showFrame`, for example to
/// show a title. They get `id`, the id of a row of "tb_animation_ui".
class AnimationCalculusUIEvent {
public:
    explicit AnimationCalculusUIEvent(std::int32_t id);

    void checkPlay(double runTime);

private:
    const std::int32_t id;
    const std::int32_t showFrame;
    AnimationCalculusRunState runState = AnimationCalculusRunState::Run;
};

/// A section of an animation sequence, defined by a row of "tb_animation". The section's bundle contains a
/// template, which has
///
/// - a TimelinePlayer. The section lasts as long as its timeline. Without a TimelinePlayer, the column "time"
///   has the duration in frames, which is rounded down to whole seconds;
/// - a camera, which replaces the camera of the game world. It draws the template and the layer "Default";
/// - a child "CameraShake" as the parent of the camera, if the camera must be able to shake.
///
/// The column "soundEffect" has a sound and its frame, "cam_shakes" has camera shakes like those of skills,
/// and "ui_event" has rows of "tb_animation_ui". At the end of a section, its last frame stays visible until
/// the next section is loaded.
class AnimationCalculusSectionData final : public AnimationCalculusBaseData {
public:
    explicit AnimationCalculusSectionData(std::int32_t id);

    PreLoadFiles getPreLoadRes() const override;
    /// Calls `onLoaded` right before the section is shown, and not at all when it can't be loaded.
    void startAnimation(const engine::VoidCallback& callback, const engine::VoidCallback& onLoaded);
    void onEnterFrame() override;
    /// Removes the section from the scene, and enables the previous camera again.
    void removeCameraStack();
    void dispose() override;

private:
    void startAnimation(const engine::VoidCallback& callback) override;
    void onLoadAnimationCalculusPrefabComplete(LoadRequest& request, const engine::Value& param);
    void onLoadAnimationCalculusPrefabError(LoadRequest& request);
    void loadAnimationCalculusPrefab();
    void skipSection(const std::string& failedUrl);
    void replaceMainCamera(const engine::Handle<engine::Camera>& previousCamera);
    void doNextAnimation() override;

    double runTime() const;
    double duration() const;
    void checkCamShake(double time);

    const std::string _prefabName;
    const std::int32_t _totalFrames;
    std::vector<AnimationCalculusUIEvent> _uiEventList;
    std::vector<std::shared_ptr<SkillCamShakeData>> _camShakesList;
    std::optional<AnimationCalculusSound> _soundData;

    std::string url;
    bool isLoading = false;
    HeldFile<AnimationCalculusLoadParam> res;
    engine::VoidCallback _onLoadPrefabCompleteCallBack;

    engine::Handle<engine::SceneObject> _prefab;  ///< a copy of the bundle's template, shown in the scene
    engine::Handle<engine::TimelinePlayer> _pd;
    engine::Handle<CameraShake> _cameraShake;
    std::int32_t _camShakeStep = -1;
    double startTime = -1;  ///< game time at the start of the section

    bool hasReplacedCamera = false;
    engine::Handle<engine::Camera> mainCamera;  ///< the main camera before this section; may be null
};

}  // namespace client
