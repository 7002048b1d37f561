#pragma once

#include "client/data/ActionState.h"
#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/Held.h"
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

/// Whatever stands in a scene: heroes, monsters, buildings, an effect, the marker of a click. Its record
/// tells who it is, and the scripts draw its name and its bars, in a table that they make for it. Its model
/// is there only while it can be seen.
///
/// A point is in units of the map, of which 100 are one of the scene; angles are degrees. ThingUtil keeps the
/// things of all scenes. Each one lives and ticks until dispose(). Main thread only.
class ThingPlayer : public engine::Shared {
public:
    using Object = engine::Handle<engine::SceneObject>;
    using Point = engine::Vector3;

    /// Without a parent it stands below the object "Thing".
    explicit ThingPlayer(Object parent = {});
    ~ThingPlayer() override;
    /// For good, with its model and all that hangs on it. Harmless a second time.
    virtual void dispose();
    /// Also once somebody has destroyed what it stands on.
    bool isDisposed() const { return hasGone || !_root; }

    /// Null until it is told.
    const std::shared_ptr<ThingData>& data() const { return _data; }
    void data(const std::shared_ptr<ThingData>& record) { initData(record); }

    const Object& root() const { return _root; }
    const Object& avatar() const { return _avatar; }  ///< its model; none while it isn't seen
    const Object& parent() const { return _parent; }
    void parent(const Object& object) { _parent = object; }

    // Its place.
    const Point& currentPoint() const { return _currentPoint; }
    const Point& currentShowPoint() const { return _currentShowPoint; }  ///< in units of the scene
    virtual void setPosPoint(float px, float py, float pz, bool toLand = true);
    /// Of the scene, below its point.
    float getGroundY() const;
    /// Puts it below another object, where it no longer follows its own point; with isRoot back again.
    void resetRoot(const engine::Handle<engine::Transform>& tf, const Point& offsetPos,
                   const engine::Rotation& offsetRot, const Point& offsetSca, bool isRoot);
    bool resetPointToZero = false;  ///< it stays where its parent is, as in a window

    /// From -180 to 180.
    float direction() const { return _currDir; }
    void direction(float degrees);
    /// With `frame` it turns in the following ticks. What is nearer than 5 is passed over, unless forced.
    void faceTarget(const Point& point, bool frame = false, bool force = false);
    void faceTarget(const ThingPlayer& tp, bool frame = false) { faceTarget(tp.currentPoint(), frame); }

    // What the scripts keep about it.
    const engine::script::Table& playerLuaTable() const { return _playerLuaTable; }
    void playerLuaTable(const engine::script::Table& table) { _playerLuaTable = table; }
    /// Nothing happens without a function of that name. One that fails is logged.
    void callLuaFun(std::string_view funName, const std::string& paramStr = "") const;

    /// Ticks, or stands still.
    void play();
    void stop();
    virtual void frameScript(float deltaTime = 0);

    // Its model, see ThingBody.cpp. It comes when the thing is on the screen and the player's settings don't
    // hide it, and goes when that ends.
    virtual std::string getBodyUrl() const;
    virtual void loadBody();
    /// The model has come. Scripts may call it, too.
    virtual void loadBodyComplete();
    virtual void clearRes();
    /// The next loadBody() asks anew, also after a failure.
    void resetBodyUrl() { asksAnew = true; }
    void checkLoadRes();
    bool viewState() const { return _viewState; }
    virtual bool isInView();
    /// The player doesn't want to see it.
    virtual bool checkIsShield() const;
    void hideShield();
    // The flat shadow on the ground; hidden, it stays so until it is wanted anew.
    void setShowHideShadow();
    void setShadowState(bool show) const;
    /// Textures are always there in all their sizes.
    void setAvatarMipMaps() const {}
    enum LoadState { none = 0, requested = 1, ready = 2 };
    std::int32_t loadState = none;
    engine::VoidCallback loadBodyCompleteCallBack;  ///< each time

    // What shows above it, see ThingHead.cpp.
    virtual void faceToCam();
    void showHideHeadContainer(bool val) const;
    /// Shows it now and hides it in a second; or hides it now.
    void delayHideHeadRoot(bool val);
    /// It is there, or at least its name.
    bool canShowName() const { return _avatar || justShowName; }
    void hideName() const { callLuaFun("hideName"); }
    void doLoadComplete() const { callLuaFun("loadBodyComplete"); }
    void refreshName() const { callLuaFun("showName"); }
    /// Tells after how many seconds the number shows.
    float addFightText(double num, std::int32_t buffId, const std::string& altas,
                       const std::string& spriteName, std::int32_t type, std::int32_t attSource);
    void addBuffText(std::int32_t buffId);
    void addSkillText(const std::string& altas, const std::string& spriteName, const std::string& name);
    void addActionText(std::int32_t actionType, std::int64_t value = -1);
    Point getSkillTextShowPoint();

    /// Throws the model up, see FightConst::getDiaupParams(). The types are those of engine::Ease.
    void doDiaup(float upTime = 0.5f, float downTime = 0.5f, std::int32_t type1 = 9, std::int32_t type2 = 9,
                 float height = 2, bool doAction = false);
    enum DiaupState { standing = 0, rising = 1, falling = 2 };
    std::int32_t diaupState() const { return _diaupState; }

    // What it does, an AnConst, see ThingActions.cpp.
    void setAction(std::int32_t action, const std::string& actName, std::int32_t playTime = -1,
                   std::int32_t endAction = 0, const std::string& endActName = "");
    /// `playTime` is how often, -1 for ever; then comes endAction. The dead only fall or are hit.
    virtual void forceUpdate(std::int32_t action, bool isForce = false, std::int32_t playTime = -1,
                             std::int32_t endAction = 0, bool ignoreDead = false);
    std::int32_t curAction() const { return _curAction; }
    void endAction(std::int32_t action) { _endAction = action; }
    AnimatorControl* animationControl() const { return _animationControl.get(); }
    virtual void setAniSpeed(float speed);
    using ActionEndCallback = engine::Callback<void(std::int32_t action)>;
    ActionEndCallback actionEndCBFun;
    /// Once, at the end of its entrance.
    void enterActionCallBack(const engine::script::Table& table, const engine::script::Function& fun);
    // The clips of its model tell these.
    virtual void OnAttack() {}
    void OnfukongAnimation() {}
    void OnIntoAnimation() {}
    void OnExitAnimation();
    virtual void actionEnd();

    // How it shows.
    /// It is there only while nobody hides it.
    enum HiddenBy : std::uint8_t { byScene = 1, byPlayer = 2, byDeath = 4, bySkill = 8 };
    void hide(HiddenBy whom, bool isHidden);
    /// It stands between the camera and a fight.
    bool isFightCastRayStealth() const { return _isFightCastRayStealth; }
    void isFightCastRayStealth(bool isSeeThrough);
    bool isBuffStealth = false;
    /// Until the next tick, which knows better.
    void setMaterialAlpha(float alpha);
    /// It draws a trail of itself.
    bool showGhost() const { return _showGhost; }
    void showGhost(bool on);
    void clearGhost();

    // What hangs on it, see ThingHangers.cpp: known by its type, a PlayerEffect's, and its id. Without an id
    // it means all of that type.
    void addHangerEffect(std::int32_t type, const std::string& id);
    void removeEffect(std::int32_t type, const std::string& hangerId);
    bool hasHangerEffect(std::int32_t type, const std::string& srcId) const;
    void showHideEffect(std::int32_t type, const std::string& hangerId, bool show);

    virtual bool selected() const { return _selected; }
    virtual void selected(bool val);
    virtual bool canBeSelected() const { return true; }

    // What only some can do.
    virtual void revive() { refreshName(); }
    virtual void PlayDeadEffect(bool /*showRelive*/) {}
    virtual void showHideBuffEffects(bool /*isShow*/) {}
    virtual void PlayInjurySound() {}
    virtual void showInjuryAction(bool /*isAtt*/ = false) {}
    virtual float onlyShowHurtFlyNum(std::int64_t /*changeValue*/, std::int32_t /*flyType*/,
                                     bool /*ignoreShield*/ = false, std::int64_t /*changeHp*/ = -1) {
        return -1;
    }
    virtual void relive() {}
    virtual void refreshHpBar(bool /*onlyRefresh*/ = true) {}
    virtual void checkDead(bool /*showRelive*/) {}
    std::int32_t getRideState() const { return 0; }  ///< nobody rides yet
    bool isMountLoaded() const { return false; }

    // The scripts' own.
    bool IsUI = false;
    float interval = 0.1f;
    float lifeCycle = 2;

protected:
    void onMade() override;
    /// What its Lua table is called.
    virtual std::string getLuaTableStr() const { return "ThingPlayer"; }
    virtual void initData(const std::shared_ptr<ThingData>& record);
    /// The model is in its place, and nothing plays yet.
    virtual void initBody() {}
    /// It shows, and nothing draws a better shadow of it.
    virtual bool wantsFlatShadow() const;
    /// Of the latest request; empty while it needs none.
    const std::string& bodyUrl() const { return _bodyUrl; }
    void initBoxCollider();
    void clearEffectList();
    void updateEffectPos() const;
    /// What hung on an earlier model has gone with it.
    void hangOnNewModel();
    /// Also in the middle of a way.
    void place(const Point& point);

    Object _root;
    Object _avatar;
    std::shared_ptr<ThingData> _data;
    Point _currentPoint{};
    Point _currentShowPoint{};
    engine::Handle<engine::BoxCollider> boxCollider;
    std::shared_ptr<AtlasImage> shadowSp;
    bool isShadowFlat = false;
    Object headContainer;
    std::vector<std::shared_ptr<PlayerEffect>> effectList;  ///< what hangs on it
    std::shared_ptr<ActionState> modelState = engine::make<ActionState>();
    std::int32_t _curAction = 0;
    std::uint32_t begunActions = 0;
    std::int32_t _playTime = 0;
    bool isActing = false;   ///< what it does has an end, which nobody has told yet
    bool hasStruck = false;  ///< in that

private:
    void tick(float realSeconds);
    void preLoadBodyComplete(LoadRequest& lr, const engine::Value& param);
    void placeAvatar(const Object& model);
    void fitAvatar();
    void withdrawBody();
    void releaseAvatar();
    bool findHead();
    void turnOn();
    void checkSelected();
    void fade(float deltaTime);
    void checkGhost();
    void fall();
    void land();
    void doDiaupAction(std::int32_t action);
    void stopDiaup();
    void begin(std::int32_t action, std::int32_t playTime, std::int32_t endAction,
               const std::string& endActName);

    Object _parent;
    engine::script::Table _playerLuaTable;

    bool hasGone = false;
    double lastTick = 0;  ///< game time

    // Its model.
    std::string _bodyUrl;
    bool asksAnew = false;
    Held<M3dLoadParam> _res;
    std::string shownModel;      ///< its name in there
    Held<M3dLoadParam> arrived;  ///< waits for its turn
    engine::Handle<AnimationListener> animationListener;
    std::unique_ptr<AnimatorControl> _animationControl;
    bool justShowName = false;
    bool _viewState = false;
    std::optional<std::int32_t> firstAction;  ///< what its record wanted of its latest model

    Object headRoot;
    double _delayHideHeadRootTime = -1;  ///< real time; below 0 for none

    float _currDir = 0;
    bool _doFacing = false;
    std::int32_t _targetDir = 0;
    std::int32_t _turnDir = 0;

    struct Diaup {
        float base, height;
        float downTime;
        std::int32_t type1, type2;
        bool doAction;
    };
    Diaup diaup{};
    std::int32_t _diaupState = standing;
    std::shared_ptr<engine::Tween> tw;

    std::int32_t _endAction = 0;
    std::string _endActName;
    engine::script::Table enterTable;
    engine::script::Function enterFun;

    std::uint8_t hiddenBy = 0;
    bool _selected = false;
    bool _isFightCastRayStealth = false;
    float _fightCastRayStealthUseTime = 0;
    float _curShowAlpha = 1;
    bool _showGhost = false;
    engine::Handle<AboutVFXGhostTrail> _ghostCom;
};

}  // namespace client
