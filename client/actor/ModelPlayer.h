#pragma once

#include "client/ui/controls/RenderQueueFollower.h"
#include "engine/core/Callback.h"
#include "engine/math/Vector.h"
#include "engine/script/Reference.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace engine {
class SceneObject;
class Transform;
}  // namespace engine

namespace client {

class AnData;
class AnimalPlayer;
class DragTurn;
class UIEffect;

/// Shows a hero, a pet or another character in a window or in the main hall. The character is an AnimalPlayer
/// that isn't registered in ThingUtil. If its record has no health left, the character lies dead.
///
///     const auto hero = engine::make<ModelPlayer>(window);
///     hero->setLayer(engine::layer::ui);  // the camera for windows draws only this layer
///     hero->init(record, {0, 180, 0}, 220);
///     hero->SetRenderQueue(background);
///
/// Settings can be made before the model has been loaded. They are applied afterwards. A ModelPlayer exists
/// until dispose(), or until its window is destroyed. Main thread only.
class ModelPlayer : public engine::Shared {
public:
    using Object = engine::Handle<engine::SceneObject>;

    explicit ModelPlayer(const Object& parent);
    ~ModelPlayer() override;
    /// Can be called more than once.
    void dispose();

    /// Shows the character of this record. `angle` is ignored while the player is turning the model by touch.
    void init(const std::shared_ptr<AnData>& data, const engine::Vector3& angle, float scale = 1.5f);
    /// Shows the character of another record at the angle from init() or setDir(), even if the player has
    /// turned the model since. If both records use the same model, it isn't loaded again.
    void updatData(const std::shared_ptr<AnData>& data);
    const std::shared_ptr<AnData>& modelData() const { return _modelData; }
    void modelData(const std::shared_ptr<AnData>& data) { _modelData = data; }

    // These set callbacks, which are called each time that a model has been placed. If it is loaded already,
    // that is during init() or updatData().
    void addLoadedCallBack(const engine::VoidCallback& callBack) { _loadCallback = callBack; }
    void addLuaLoadedCallBack(const engine::script::Table& table, const engine::script::Function& function);

    const Object& root() const { return _root; }
    Object avatar() const;  ///< the root object of the actor; the model is its child

    // Position and appearance.
    void setPosition(float x, float y, float z);
    const engine::Vector3& getPosition() const { return _position; }
    /// Turns the model to this angle in degrees. Does nothing until the model has been loaded.
    void setDir(std::int32_t dir);
    void setActive(bool isShown);
    /// Shows or hides the model with its effects, independently of setActive().
    void visible(bool isShown) const;
    /// Sets the layer of the model. If the model has been loaded already, it gets the layer at the next
    /// resetLayer().
    void setLayer(std::int32_t layer);
    void resetLayer() const;
    void enableCastShadow(bool isEnabled);
    void enableReflectionProbes(bool isEnabled);
    /// With true, this model gets the sharp shadow of ModelLightManager, which only one model can have. With
    /// false, no model has it. Each new model gets it by itself.
    void SetupHighQualityShadow(bool isEnabled) const;

    // Actions of the model, see ModelPlayerActions.cpp.
    /// Plays an action of AnConst once. After that, the model stands still.
    void setAction(std::int32_t action);
    /// Prepares the animation with which the model appears: the next setAction() plays INTERACT1, with the
    /// effects and the sound from this table.
    void setPlayAppearanceAnimationArgs(const engine::script::Table& table);
    /// If true, the model plays a short trick from time to time while it stands still. After setting this to
    /// true, call setAction(AnConst::STAND) to start the tricks.
    bool showLoopingTrickAction = false;
    void OnEnterFrame(float dt);
    void actionEndCallBack(std::int32_t curAction);

    /// False until the model has been loaded, and while it plays the animation with which it appears. Scripts
    /// check this before they let the player turn the model.
    bool canRot() const;
    /// Sets whether the player can turn the model by touch. The touch area has its centre at (px, py).
    void setRotEnable(bool isEnabled, float px, float py, std::int32_t width, std::int32_t height,
                      std::int32_t depth);

    /// Keeps the model's render queue at that of the control `control` plus `offset`. sortType is JustOne or
    /// NormalSort, see UIEffect.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset = 1,
                        std::int32_t sortType = 2);
    /// Sets the render queue of this model and of all models that are loaded later.
    void setRenderQueue(std::int32_t renderQueue);

private:
    void updateModel();
    void disposeActor();
    Object model() const;
    /// The object that the player turns by touch.
    engine::Handle<engine::Transform> turnedTransform() const;
    void ResetQueue(float deltaTime);
    void applyRenderQueue() const;

    void playAppearanceEffects();
    void attachWeaponEffects();
    std::shared_ptr<UIEffect> makeEffect(const Object& parent, const std::string& name) const;
    void disposeAppearEffects(bool isForce = true);
    void addEnterFrame();
    void removeEnterFrame();
    void checkLoopingTrick();
    void handleLoopingTrick(float deltatime);
    void removeHandlTrickActionFrametime();

    Object _parent;
    Object _root;
    std::shared_ptr<AnimalPlayer> playerModel;
    std::shared_ptr<AnData> _modelData;
    std::string curModelPath;
    bool isFinishLoad = false;  ///< the model has been loaded and placed
    engine::VoidCallback _loadCallback;
    engine::VoidCallback luaLoadCallback;

    engine::Vector3 _position{};
    engine::Vector3 _angle{};
    float _scale = 1;
    std::int32_t _layer;
    bool _avatarActive = true;
    bool _enableCastShadow = true;
    bool _enableReflectionProbes = true;

    std::int32_t _act = 0;
    /// Which animation of the list "littletrick_action_list" the model played last; 1 is the first.
    std::int32_t _curTrickActionIdx = 0;

    /// The settings from setPlayAppearanceAnimationArgs().
    struct Appearance {
        using BonePaths = std::vector<std::string>;  ///< paths of bones, relative to the model

        bool isPlay = false;
        std::string soundStr;
        std::string effectStr;
        std::string wEffectStr;
        BonePaths wEffectHangPaths;
        engine::Vector3 effectRotation{};
        engine::Vector3 effectScale{1, 1, 1};
        std::map<std::string, BonePaths> wEffectCfg;  ///< name of an effect -> bones that get it
        bool keepsWeaponEffects = false;              ///< the effects on the weapons stay after the animation
    } appearance;
    std::shared_ptr<UIEffect> appearEffect;
    std::vector<std::shared_ptr<UIEffect>> appearWeaponEffects;

    bool _rotEnable = false;
    std::shared_ptr<DragTurn> dragTurn;

    RenderQueueFollower queueFollower;
    std::int32_t sortType = 0;
    std::int32_t _renderQueue = -1;  ///< -1 until setRenderQueue() is called
    // Times in seconds of real time.
    double intervalSetTime = 0;  ///< when init() was called last
    double lastSetTime = -1;     ///< when the model last got its render queue; -1 if it needs a new one now
    double resetLayerTime = 0;
};

}  // namespace client
