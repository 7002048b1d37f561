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

/// The heroes from whom a new player chooses. The hero of the chosen career plays an intro animation, during
/// which the camera moves, too. After that, the player can turn him. Main thread only.
class CreateRoleModel : public engine::Shared {
public:
    using CallBack = engine::VoidCallback;

    /// Creates the object when it is first called, and again after DestoryCreateRoleModel().
    static CreateRoleModel& getInstance();
    static void DestoryCreateRoleModel();

    /// Loads the heroes, and shows the one of this career. Heroes that setVisible(false) hides before they
    /// are loaded stay hidden. `callBack` is called once they are loaded, but not if the load fails. If this
    /// is called again during the load, only the latest call counts.
    void loadModel(std::int32_t career, const CallBack& callBack);
    bool isLoadComplete() const { return areHeroesLoaded; }
    /// Starts the intro animation of this career's hero. Careers count from 1.
    void setModel(std::int32_t career);
    void setVisible(bool visible);

    /// The hero's rotation around the vertical axis, in degrees. 0 before he is loaded.
    float modellocalEulerAngles() const;
    /// Sets the same rotation. Ignored during the intro animation.
    void rotationModel(float angle);
    /// The transform of the shown hero if the player may turn him now, or else null.
    engine::Handle<engine::Transform> turnableHero() const;

    /// Frees the heroes, or cancels their load.
    void dispose();

private:
    using Object = StageBundle::Object;

    /// The scene objects of one career's hero.
    struct Hero {
        Object animatedModel;
        Object cameraRig;  ///< moves the camera during the intro animation
        Object effect;
        engine::Handle<engine::Animator> animator;
        engine::Handle<AnimationListener> listener;
    };
    static constexpr std::size_t heroCount = 3;

    void loadBodyComplete(LoadRequest& request, const engine::Value& param);
    void findHeroes();
    void show();
    void hide();
    void OnProcessLoad(LoadRequest& request, float loadedFraction);
    void OnLoadCreateRoleError(LoadRequest& request);
    void createRoleResetQueue(float elapsed);
    void onExitAnimation() { bShowAction = false; }
    void StopAudio() const;
    const Hero* currentHero() const;

    static inline std::shared_ptr<CreateRoleModel> instance;

    CallBack callBack;
    StageBundle heroBundle;
    std::array<Hero, heroCount> heroes;
    std::int32_t curType = 0;  ///< the career whose hero is shown; 0 if there was none yet
    bool bShowAction = false;  ///< true during the hero's intro animation
    bool areHeroesLoaded = false;
    bool isLoadingModel = false;
    bool isVisable = true;
    double lastSetTime = 0;
    /// Position of the UI root before it was moved aside. Empty while it is in its usual place.
    std::optional<engine::Vector3> originalUiRootPosition;
};

}  // namespace client
