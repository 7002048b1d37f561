#pragma once

#include "client/resource/holders/AnimationCalculusLoadParam.h"
#include "client/resource/loader/Held.h"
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

/// The sound of a section. Times are seconds since the section began.
class AnimationCalculusSound {
public:
    AnimationCalculusSound(std::string soundStr, std::int32_t playFrame)
        : soundStr(std::move(soundStr)), playFrame(playFrame) {}

    /// Once its time has come it plays.
    void checkPlay(double runTime);
    void dispose();

    const std::string soundStr;

private:
    const std::int32_t playFrame;
    AnimationCalculusRunState runState = AnimationCalculusRunState::Ready;
};

/// Tells the scripts when to show something: "AnimationCalculusManager_AnimationCalculusUIEvent" with the id
/// of this row of "tb_animation_ui".
class AnimationCalculusUIEvent {
public:
    explicit AnimationCalculusUIEvent(std::int32_t id);

    void checkPlay(double runTime);

private:
    const std::int32_t id;
    const std::int32_t showFrame;
    AnimationCalculusRunState runState = AnimationCalculusRunState::Run;
};

/// A section of an animation sequence, a row of "tb_animation". Its bundle is built around a template with
///
/// - a TimelinePlayer: the section lasts as long as its timeline. Without one, the column "time" tells how
///   long, cut to whole seconds;
/// - a camera, which replaces that of the world. It sees the template and the layer "Default";
/// - a child "CameraShake" as the camera's parent, if the camera is to shake.
///
/// The column "soundEffect" has a sound and its frame, "cam_shakes" shakes like those of skills, and
/// "ui_event" rows of "tb_animation_ui". The last picture stays until the next section is loaded.
class AnimationCalculusSectionData final : public AnimationCalculusBaseData {
public:
    explicit AnimationCalculusSectionData(std::int32_t id);

    PreLoadRes getPreLoadRes() const override;
    /// Calls `onLoaded` right before the section is shown, and not at all when it can't be loaded.
    void startAnimation(const engine::VoidCallback& callback, const engine::VoidCallback& onLoaded);
    void onEnterFrame() override;
    /// Removes the section from the scene, and switches on the camera from before.
    void removeCameraStack();
    void dispose() override;

private:
    void startAnimation(const engine::VoidCallback& callback) override;
    void onLoadAnimationCalculusPrefabComplete(LoadRequest& request, const engine::Value& param);
    void onLoadAnimationCalculusPrefabError(LoadRequest& request);
    void loadAnimationCalculusPrefab();
    void skipSection(const std::string& url);
    void takeMainCamera(const engine::Handle<engine::Camera>& before);
    void doNextAnimation() override;

    double runTime() const;
    double duration() const;
    void checkCamShake(double runTime);

    const std::string _prefabName;
    const std::int32_t _totalFrames;
    std::vector<AnimationCalculusUIEvent> _uiEventList;
    std::vector<std::shared_ptr<SkillCamShakeData>> _camShakesList;
    std::optional<AnimationCalculusSound> _soundData;

    std::string url;
    bool isLoading = false;
    Held<AnimationCalculusLoadParam> res;
    engine::VoidCallback _onLoadPrefabCompleteCallBack;

    engine::Handle<engine::SceneObject> _prefab;  ///< the copy of its template that is shown
    engine::Handle<engine::TimelinePlayer> _pd;
    engine::Handle<CameraShake> _cameraShake;
    std::int32_t _camShakeStep = -1;
    double startTime = -1;  ///< game time

    bool hasTakenOver = false;                  ///< its own camera has replaced the one from before
    engine::Handle<engine::Camera> mainCamera;  ///< the one from before, if there was any
};

}  // namespace client
