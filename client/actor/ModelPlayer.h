#pragma once

#include "client/ui/controls/QueueFollower.h"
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

/// Shows a hero, a pet or another character in a window or in the main hall. He is played by an AnimalPlayer
/// that isn't registered in ThingUtil. If his record has no health, he lies there dead.
///
///     const auto hero = engine::make<ModelPlayer>(window);
///     hero->setLayer(engine::layer::ui);  // the camera of the flat windows shows only this
///     hero->init(record, {0, 180, 0}, 220);
///     hero->SetRenderQueue(background);
///
/// What is set before the model has loaded takes effect then. A ModelPlayer lives and ticks until dispose()
/// or the end of its window. Main thread only.
class ModelPlayer : public engine::Shared {
public:
    using Object = engine::Handle<engine::SceneObject>;

    explicit ModelPlayer(const Object& parent);
    ~ModelPlayer() override;
    /// Harmless a second time.
    void dispose();

    /// The angle is ignored while a finger turns the model.
    void init(const std::shared_ptr<AnData>& data, const engine::Vector3& angle, float scale = 1.5f);
    /// Shows another record at the same angle. The loaded model stays if it serves that, too.
    void updatData(const std::shared_ptr<AnData>& data);
    const std::shared_ptr<AnData>& modelData() const { return _modelData; }
    void modelData(const std::shared_ptr<AnData>& data) { _modelData = data; }

    // Called each time that a model has been put in its place.
    void addLoadedCallBack(const engine::VoidCallback& callBack) { _loadCallback = callBack; }
    void addLuaLoadedCallBack(const engine::script::Table& table, const engine::script::Function& function);

    const Object& root() const { return _root; }
    Object avatar() const;  ///< the actor's root, which carries the model

    // Place and looks.
    void setPosition(float x, float y, float z);
    const engine::Vector3& getPosition() const { return _position; }
    /// Does nothing until the model has loaded.
    void setDir(std::int32_t dir);
    void setActive(bool show);
    /// Shows or hides the model with its effects, independently of setActive().
    void visible(bool show) const;
    /// Takes effect with the next model, or with resetLayer().
    void setLayer(std::int32_t layer);
    void resetLayer() const;
    void enableCastShadow(bool enable);
    void enableReflectionProbes(bool enable);
    /// Whether the model has the sharp shadow of ModelLightManager. Each new model gets it by itself.
    void SetupHighQualityShadow(bool setup) const;

    // What the model does, see ModelPlayerActions.cpp.
    /// Plays an action of AnConst once. Then the model stands again.
    void setAction(std::int32_t act);
    /// Lets the model appear with its next action: INTERACT1, with the effects and the sound from the table.
    void setPlayAppearanceAnimationArgs(const engine::script::Table& table);
    /// While the model stands, it plays a trick now and then. Counts from the next setAction(STAND) on.
    bool showLoopingTrickAction = false;
    void OnEnterFrame(float dt);
    void actionEndCallBack(std::int32_t curAction);

    /// False while the model appears. The scripts ask this before they let a finger turn it.
    bool canRot() const;
    /// Whether a finger can turn the model, on an area around (px, py).
    void setRotEnable(bool val, float px, float py, std::int32_t width, std::int32_t height,
                      std::int32_t depth);

    /// Keeps the model in the render queue of the control plus `offset`. For sortType see UIEffect.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& sc, std::int32_t offset = 1,
                        std::int32_t sortType = 2);
    /// Keeps the model in this render queue.
    void setRenderQueue(std::int32_t index);

private:
    void updateModel();
    void dropActor();
    Object model() const;
    engine::Handle<engine::Transform> turned() const;
    void ResetQueue(float deltaTime);
    void applyRenderQueue() const;

    void appear();
    void hangWeaponEffects();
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
    bool isFinishLoad = false;  ///< the model is in its place
    engine::VoidCallback _loadCallback;
    engine::VoidCallback luaCallBack;

    engine::Vector3 _position{};
    engine::Vector3 _angle{};
    float _scale = 1;
    std::int32_t _layer;
    bool _avatarActive = true;
    bool _enableCastShadow = true;
    bool _enableReflectionProbes = true;

    std::int32_t _act = 0;
    std::int32_t _curTrickActionIdx = 0;  ///< in the list of tricks, from 1 on

    /// See setPlayAppearanceAnimationArgs().
    struct Appearance {
        using Bones = std::vector<std::string>;  ///< paths below the model

        bool isPlay = false;
        std::string soundStr;
        std::string effectStr;
        std::string wEffectStr;
        Bones wEffectHangPaths;
        engine::Vector3 effectRot{};
        engine::Vector3 effectScale{1, 1, 1};
        std::map<std::string, Bones> wEffectCfg;  ///< by the names of the effects
        bool alwaysShow = false;                  ///< the effects on the weapons stay
    } appearance;
    std::shared_ptr<UIEffect> appearEffect;
    std::vector<std::shared_ptr<UIEffect>> appearWeaponEffects;

    bool _rotEnable = false;
    std::shared_ptr<DragTurn> drag;

    QueueFollower place;
    std::int32_t sortType = 0;
    std::int32_t _renderQueue = -1;  ///< -1 is none
    // Real times.
    double intervalSetTime = 0;  ///< of the latest init()
    double lastSetTime = -1;     ///< when the queue was set; -1 is never
    double resetLayerTime = 0;
};

}  // namespace client
