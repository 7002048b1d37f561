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

/// A hero, a pet or whoever else as he stands in a window or in the main hall. An actor of his own plays him,
/// whom ThingUtil doesn't know. Without health in his record he lies there dead.
///
///     const auto hero = engine::make<ModelPlayer>(window);
///     hero->setLayer(engine::layer::ui);  // the camera of the flat windows shows nothing else
///     hero->init(record, {0, 180, 0}, 220);
///     hero->SetRenderQueue(background);
///
/// What he is told before his model has come counts once it is there. He lives and ticks until dispose() or
/// the end of his window. Main thread only.
class ModelPlayer : public engine::Shared {
public:
    using Object = engine::Handle<engine::SceneObject>;

    explicit ModelPlayer(const Object& parent);
    ~ModelPlayer() override;
    /// Harmless a second time.
    void dispose();

    /// While a finger turns him he keeps his angle.
    void init(const std::shared_ptr<AnData>& data, const engine::Vector3& angle, float scale = 1.5f);
    /// The same at the old angle. The model of before stays if it serves him, too.
    void updatData(const std::shared_ptr<AnData>& data);
    const std::shared_ptr<AnData>& modelData() const { return _modelData; }
    void modelData(const std::shared_ptr<AnData>& data) { _modelData = data; }

    // These are called each time that a model has taken its place.
    void addLoadedCallBack(const engine::VoidCallback& callBack) { _loadCallback = callBack; }
    void addLuaLoadedCallBack(const engine::script::Table& table, const engine::script::Function& function);

    const Object& root() const { return _root; }
    Object avatar() const;  ///< the actor's root, which carries the model

    // How he stands and shows.
    void setPosition(float x, float y, float z);
    const engine::Vector3& getPosition() const { return _position; }
    /// Only a model that is there turns.
    void setDir(std::int32_t dir);
    void setActive(bool show);
    /// Hides all that belongs to him, whatever setActive() says.
    void visible(bool show) const;
    /// For the next model, or from resetLayer() on.
    void setLayer(std::int32_t layer);
    void resetLayer() const;
    void enableCastShadow(bool enable);
    void enableReflectionProbes(bool enable);
    /// Whether the sharp shadow of ModelLightManager is his. The latest model has it by itself.
    void SetupHighQualityShadow(bool setup) const;

    // What he does, see ModelPlayerActions.cpp.
    /// An AnConst, once; then he stands again.
    void setAction(std::int32_t act);
    /// How he appears with his next action: effects, a sound and his action 11.
    void setPlayAppearanceAnimationArgs(const engine::script::Table& table);
    /// Now and then he does one of his little tricks, from the next time on that he stands.
    bool showLoopingTrickAction = false;
    void OnEnterFrame(float dt);
    void actionEndCallBack(std::int32_t curAction);

    // A finger turns him, on an area in the middle of (px, py). Not while he appears: the scripts ask first.
    bool canRot() const;
    void setRotEnable(bool val, float px, float py, std::int32_t width, std::int32_t height,
                      std::int32_t depth);

    /// From now on he is drawn so much later than this control. The types are those of UIEffect.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& sc, std::int32_t offset = 1,
                        std::int32_t sortType = 2);
    /// Always at this place.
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
    std::int32_t _curTrickActionIdx = 0;  ///< in the list of his tricks, from 1 on

    /// As the scripts describe it.
    struct Appearance {
        using Bones = std::vector<std::string>;  ///< paths below his model

        bool isPlay = false;
        std::string soundStr;
        std::string effectStr;
        std::string wEffectStr;
        Bones wEffectHangPaths;
        engine::Vector3 effectRot{};
        engine::Vector3 effectScale{1, 1, 1};
        std::map<std::string, Bones> wEffectCfg;  ///< by the names of the effects
        bool alwaysShow = false;                  ///< what hangs on his weapons stays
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
