#pragma once

#include "client/data/ActionState.h"
#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/core/Callback.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"
#include "engine/script/Reference.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class BoxCollider;
class SceneObject;
class Transform;
class Tween;
class Value;
}  // namespace engine

namespace client {

class AboutVFXGhostTrail;
class AnimationListener;
class AnimatorControl;
class AtlasImage;
class PlayerEffect;
class ThingData;

/// Anything that stands in a scene: a hero, a monster, a building, an effect, the marker of a click. The
/// record of a thing, a ThingData, says what it is. The scripts keep a Lua table for each thing, and draw its
/// name and its health bar.
///
/// Points are in units of the map: 100 are one unit of the scene. Angles are in degrees. ThingUtil keeps the
/// things of all scenes. A thing exists, and is updated by a timer, until dispose(). Main thread only.
class ThingPlayer : public engine::Shared {
public:
    using Object = engine::Handle<engine::SceneObject>;
    using MapPoint = engine::Vector3;

    /// Without a parent, root() becomes a child of the object "Thing".
    explicit ThingPlayer(Object parent = {});
    ~ThingPlayer() override;
    /// Destroys root(), with the model and everything that is attached to it. Can be called more than once.
    virtual void dispose();
    /// Also true when root() was destroyed, for example together with its parent.
    bool isDisposed() const { return disposeWasCalled || !_root; }

    /// The thing's record. Null until it has been set.
    const std::shared_ptr<ThingData>& data() const { return _data; }
    void data(const std::shared_ptr<ThingData>& record) { initData(record); }

    const Object& root() const { return _root; }
    const Object& avatar() const { return _avatar; }  ///< the model; null while none is loaded
    const Object& parent() const { return _parent; }
    void parent(const Object& object) { _parent = object; }

    // Position and direction.
    const MapPoint& currentPoint() const { return _currentPoint; }
    const MapPoint& currentShowPoint() const { return _currentShowPoint; }  ///< in units of the scene
    virtual void setPosPoint(float px, float py, float pz, bool toLand = true);
    /// Height of the ground below this position, in units of the scene.
    float getGroundY() const;
    /// Makes root() a child of `parentTransform`, with these offsets. If isRoot is true, root() becomes a
    /// child of parent() again, at the position that is stored in data().
    void resetRoot(const engine::Handle<engine::Transform>& parentTransform, const MapPoint& offsetPos,
                   const engine::Rotation& offsetRot, const MapPoint& offsetSca, bool isRoot);
    bool resetPointToZero = false;  ///< root() stays at its parent's position; set for models in windows

    /// The direction of the model, from -180 to 180 degrees.
    float direction() const { return _currDir; }
    void direction(float degrees);
    /// Turns the model towards a point: at once, or with `isGradual` gradually in the next ticks. Without
    /// `force`, the model doesn't turn to points that are nearer than 5 units of the map.
    void faceTarget(const MapPoint& point, bool isGradual = false, bool force = false);
    void faceTarget(const ThingPlayer& target, bool isGradual = false) {
        faceTarget(target.currentPoint(), isGradual);
    }

    const engine::script::Table& playerLuaTable() const { return _playerLuaTable; }
    void playerLuaTable(const engine::script::Table& table) { _playerLuaTable = table; }
    /// Calls a function of playerLuaTable(), if the table has it. An error is only logged.
    void callLuaFun(std::string_view funName, const std::string& paramStr = "") const;

    /// play() starts the timer that calls frameScript(), except during a pause. stop() ends it.
    void play();
    void stop();
    virtual void frameScript(float deltaTime = 0);

    // The model, see ThingBody.cpp. It is loaded while its place is on the screen, unless the player's
    // settings hide the model. If `mustShow` is set in data(), the model is always loaded.
    virtual std::string getBodyUrl() const;
    virtual void loadBody();
    /// Shows the model that has just been loaded.
    virtual void loadBodyComplete();
    virtual void clearRes();
    /// Makes the next loadBody() load the model again, even if its URL is still the same.
    void resetBodyUrl() { mustReloadBody = true; }
    void checkLoadRes();
    bool viewState() const { return _viewState; }
    virtual bool isInView();
    /// Whether the player's settings hide the model.
    virtual bool checkIsShield() const;
    void hideShield();
    // The blob shadow: a round picture on the ground, for a model without a real shadow. setShowHideShadow()
    // shows it if the model needs one. setShadowState() can hide it until the next setShowHideShadow().
    void setShowHideShadow();
    void setShadowState(bool isShown) const;
    /// Does nothing, because textures always have all their mipmaps.
    void setAvatarMipMaps() const {}
    enum LoadState { none = 0, requested = 1, ready = 2 };
    std::int32_t loadState = none;
    engine::VoidCallback loadBodyCompleteCallBack;  ///< called for each new model

    // The name, the health bar and the texts above the thing, see ThingHead.cpp.
    virtual void faceToCam();
    void showHideHeadContainer(bool isShown) const;
    /// With true, shows the name and the health bar above the thing for a second. With false, hides them.
    void delayHideHeadRoot(bool isShown);
    /// True if the model is loaded, or if the player's settings hide only the model.
    bool canShowName() const { return _avatar || justShowName; }
    void hideName() const { callLuaFun("hideName"); }
    void doLoadComplete() const { callLuaFun("loadBodyComplete"); }
    void refreshName() const { callLuaFun("showName"); }
    /// Shows a number above the thing, like the damage of a hit, after the returned delay in seconds.
    float addFightText(double num, std::int32_t buffId, const std::string& altas,
                       const std::string& spriteName, std::int32_t type, std::int32_t attSource);
    void addBuffText(std::int32_t buffId);
    void addSkillText(const std::string& altas, const std::string& spriteName, const std::string& name);
    void addActionText(std::int32_t actionType, std::int64_t value = -1);
    MapPoint getSkillTextShowPoint();

    /// Throws the model into the air. type1 is the engine::Ease of the way up, type2 that of the way down.
    void doDiaup(float upTime = 0.5f, float downTime = 0.5f, std::int32_t type1 = 9, std::int32_t type2 = 9,
                 float height = 2, bool doAction = false);
    enum KnockUpState { standing = 0, rising = 1, falling = 2 };
    std::int32_t diaupState() const { return _knockUpState; }

    // Actions of the model, see ThingActions.cpp. An action is a constant of AnConst. It is played `playTime`
    // times, or endlessly with -1. After that, endAction is played.
    void setAction(std::int32_t action, const std::string& actName, std::int32_t playTime = -1,
                   std::int32_t endAction = 0, const std::string& endActName = "");
    /// If ignoreDead is false, a dead thing only plays HIT and DEATH.
    virtual void forceUpdate(std::int32_t action, bool isForce = false, std::int32_t playTime = -1,
                             std::int32_t endAction = 0, bool ignoreDead = false);
    std::int32_t curAction() const { return _curAction; }
    void endAction(std::int32_t action) { _endAction = action; }
    AnimatorControl* animationControl() const { return _animationControl.get(); }
    virtual void setAniSpeed(float speed);
    using ActionEndCallback = engine::Callback<void(std::int32_t action)>;
    ActionEndCallback actionEndCBFun;
    /// Calls `function` once, when the action DEBUT has ended or was interrupted. An actor plays it when he
    /// enters a fight.
    void enterActionCallBack(const engine::script::Table& table, const engine::script::Function& function);
    // Called by events in the clips of the model, see AnimationListener.
    virtual void OnAttack() {}
    void OnfukongAnimation() {}
    void OnIntoAnimation() {}
    void OnExitAnimation();
    virtual void actionEnd();

    // Visibility and transparency.
    /// Reasons to hide root(). It is visible only while none of them applies.
    enum HideReason : std::uint8_t { inHiddenScene = 1, inHideList = 2, afterDeath = 4, duringSkill = 8 };
    void hide(HideReason reason, bool isHidden);
    /// True while the model is nearly transparent, because it hides the target of a skill from the camera.
    bool isFightCastRayStealth() const { return _isFightCastRayStealth; }
    void isFightCastRayStealth(bool isSeeThrough);
    bool isBuffStealth = false;
    /// Sets the opacity of the model until the next tick, which calculates it again.
    void setMaterialAlpha(float alpha);
    /// Whether the model leaves a trail of fading copies behind it, see AboutVFXGhostTrail.
    bool showGhost() const { return _showGhost; }
    void showGhost(bool isShown);
    void clearGhost();

    // Models that are attached to the thing, like signs and effects, see ThingHangers.cpp. The type is a
    // constant of PlayerEffect. An empty id means all models of that type.
    void addHangerEffect(std::int32_t type, const std::string& id);
    void removeEffect(std::int32_t type, const std::string& hangerId);
    bool hasHangerEffect(std::int32_t type, const std::string& srcId) const;
    void showHideEffect(std::int32_t type, const std::string& hangerId, bool isShown);

    virtual bool selected() const { return _selected; }
    virtual void selected(bool isSelected);
    virtual bool canBeSelected() const { return true; }

    // Only some kinds of things need these functions. Their classes override them.
    virtual void revive() { refreshName(); }
    virtual void PlayDeadEffect(bool /*showRelive*/) {}
    virtual void showHideBuffEffects(bool /*isShown*/) {}
    virtual void PlayInjurySound() {}
    virtual void showInjuryAction(bool /*isAtt*/ = false) {}
    virtual float onlyShowHurtFlyNum(std::int64_t /*changeValue*/, std::int32_t /*flyType*/,
                                     bool /*ignoreShield*/ = false, std::int64_t /*changeHp*/ = -1) {
        return -1;
    }
    virtual void relive() {}
    virtual void refreshHpBar(bool /*onlyRefresh*/ = true) {}
    virtual void checkDead(bool /*showRelive*/) {}
    std::int32_t getRideState() const { return 0; }  ///< mounts don't exist yet
    bool isMountLoaded() const { return false; }

    // Only scripts use these fields.
    bool IsUI = false;
    float interval = 0.1f;
    float lifeCycle = 2;

protected:
    void onConstructed() override;
    /// The kind of Lua table that the scripts create for this thing.
    virtual std::string getLuaTableStr() const { return "ThingPlayer"; }
    virtual void initData(const std::shared_ptr<ThingData>& record);
    /// Called when a new model has been placed, before it plays its first action.
    virtual void initBody() {}
    virtual bool needsBlobShadow() const;
    /// The URL of the model that was requested last; empty while none is needed.
    const std::string& requestedBodyUrl() const { return _bodyUrl; }
    void initBoxCollider();
    void clearEffectList();
    void updateEffectPos() const;
    /// Attaches to the new model everything that was attached to the previous one.
    void restoreAttachments();
    /// Sets the position. Unlike setPosPoint(), it is also used for each step of a walk.
    void setCurrentPoint(const MapPoint& point);

    Object _root;
    Object _avatar;
    std::shared_ptr<ThingData> _data;
    MapPoint _currentPoint{};
    MapPoint _currentShowPoint{};
    engine::Handle<engine::BoxCollider> boxCollider;
    std::shared_ptr<AtlasImage> shadowSp;
    bool hasBlobShadow = false;
    Object headContainer;
    std::vector<std::shared_ptr<PlayerEffect>> effectList;  ///< the models that are attached to the thing
    std::shared_ptr<ActionState> modelState = engine::make<ActionState>();
    std::int32_t _curAction = 0;
    std::uint32_t startedActionCount = 0;
    std::int32_t _playTime = 0;
    bool isActing = false;      ///< an action that isn't endless has begun and hasn't ended yet
    bool hasHitTarget = false;  ///< OnAttack() has been called since that action began

private:
    void tick(float elapsedRealSeconds);
    void preLoadBodyComplete(LoadRequest& request, const engine::Value& param);
    void attachAvatar(const Object& model);
    void applyRecordToAvatar();
    void cancelBodyLoad();
    void removeAvatar();
    bool findHeadRoot();
    void turnTowardsTarget();
    void checkSelected();
    void updateTransparency(float deltaTime);
    void checkGhost();
    void fall();
    void land();
    void doDiaupAction(std::int32_t action);
    void stopKnockUp();
    void begin(std::int32_t action, std::int32_t playTime, std::int32_t endAction,
               const std::string& endActName);

    Object _parent;
    engine::script::Table _playerLuaTable;

    bool disposeWasCalled = false;
    double lastTickTime = 0;  ///< game time of the latest tick

    // The model.
    std::string _bodyUrl;
    bool mustReloadBody = false;
    HeldFile<M3dLoadParam> _res;
    std::string shownModelName;            ///< name of the shown model in the bundle `_res`
    HeldFile<M3dLoadParam> pendingBundle;  ///< a loaded bundle that waits for its turn to be shown
    engine::Handle<AnimationListener> animationListener;
    std::unique_ptr<AnimatorControl> _animationControl;
    bool justShowName = false;
    bool _viewState = false;
    std::optional<std::int32_t> defaultActionWhenLoaded;

    Object headRoot;
    double _delayHideHeadRootTime = -1;  ///< real time at which headContainer is hidden; -1 is never

    float _currDir = 0;
    bool _doFacing = false;
    std::int32_t _targetDir = 0;
    std::int32_t _turnDir = 0;

    struct KnockUp {
        float baseHeight, height;
        float downTime;
        std::int32_t type1, type2;
        bool doAction;
    };
    KnockUp knockUp{};
    std::int32_t _knockUpState = standing;
    std::shared_ptr<engine::Tween> tw;

    std::int32_t _endAction = 0;
    std::string _endActName;
    engine::script::Table enterFunTable;
    engine::script::Function enterFun;  ///< called with enterFunTable after the action DEBUT

    std::uint8_t hideReasons = 0;
    bool _selected = false;
    bool _isFightCastRayStealth = false;
    float _fightCastRayStealthUseTime = 0;
    float _curShowAlpha = 1;
    bool _showGhost = false;
    engine::Handle<AboutVFXGhostTrail> _ghostCom;
};

}  // namespace client
