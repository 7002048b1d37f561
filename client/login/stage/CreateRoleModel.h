#pragma once

#include "client/login/stage/StageBundle.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>

namespace engine {
class Animator;
class Transform;
}  // namespace engine

namespace client {

class AnimationListener;

/// The heroes among whom a new player chooses. The one of the chosen career shows what he can do, with a
/// camera that moves along; then he can be turned. Main thread only.
class CreateRoleModel : public engine::Shared {
public:
    using CallBack = engine::VoidCallback;

    /// Made when it is first asked for, and again after DestoryCreateRoleModel().
    static CreateRoleModel& getInstance();
    static void DestoryCreateRoleModel();

    /// Calls back once the heroes are loaded, not for a failure. During a load, only the latest call counts.
    void loadModel(std::int32_t career, const CallBack& callBack);
    bool isLoadComplete() const { return isComplete; }
    /// Starts the show of this career's hero. Careers count from 1.
    void setModel(std::int32_t career);
    void setVisible(bool visible);

    /// The hero's rotation around the vertical axis, in degrees. 0 before he is loaded.
    float modellocalEulerAngles() const;
    /// Sets that rotation. Does nothing during the show.
    void rotationModel(float angle);
    /// What a finger may turn now; none during the show.
    engine::Handle<engine::Transform> turned() const;

    /// Frees the heroes, or cancels their load.
    void dispose();

private:
    using Object = StageBundle::Object;

    /// What belongs to one career.
    struct Hero {
        Object action;  ///< plays the show
        Object show;    ///< moves its camera
        Object effect;
        engine::Handle<engine::Animator> animator;
        engine::Handle<AnimationListener> listener;
    };
    static constexpr std::size_t careerCount = 3;

    void loadBodyComplete(LoadRequest& request, const engine::Value& param);
    void findHeroes();
    void show();
    void hide();
    void OnProcessLoad(LoadRequest& request, float portion);
    void OnLoadCreateRoleError(LoadRequest& request);
    void createRoleResetQueue(float elapsed);
    void onExitAnimation() { bShowAction = false; }
    void StopAudio() const;
    const Hero* current() const;

    static inline std::shared_ptr<CreateRoleModel> instance;

    CallBack callBack;
    StageBundle models;
    std::array<Hero, careerCount> heroes;
    std::int32_t curType = 0;  ///< the career that is shown; 0 before any
    bool bShowAction = false;  ///< the show is running
    bool isComplete = false;
    bool isLoadingModel = false;
    bool isVisable = true;
    double lastSetTime = 0;
    std::optional<engine::Vector3>
        uiRootPosition;  ///< the UI root's own position; set while it is moved aside
};

}  // namespace client
