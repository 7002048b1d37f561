#pragma once

#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/LoadManager.h"
#include "client/ui/controls/RenderQueueFollower.h"
#include "client/ui/controls/UIComponent.h"
#include "client/ui/models/DragTurn.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Layers.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace engine::script {
class Function;
class Table;
}  // namespace engine::script

namespace client {

class UIEffect;
using UIEffectCallback = engine::Callback<void(const std::shared_ptr<UIEffect>&)>;

/// Shows a model among the widgets of a window, for example sparks, a hero or a 2D figure. Most settings can
/// be made before the model is loaded, and also apply to each later model.
class UIEffect : public UIComponent {
public:
    using UIComponent::UIComponent;
    using StopAction = engine::ParticleSystem::StopAction;

    /// Values for the `sortType` of SetRenderQueue(). They decide in which render queues the model is drawn.
    static constexpr std::int32_t JustOne = 1;     ///< all parts of the model in one queue
    static constexpr std::int32_t NormalSort = 2;  ///< in consecutive queues, in their original order

    /// Loads the bundle `url` and shows its model `modelName`. If one of them is empty, nothing is shown.
    void setUrl(const std::string& url, const std::string& modelName);
    /// Like setUrl(), but `url` must include the file ending, and the bundle doesn't stay in memory when it
    /// is no longer used.
    void setFullUrl(const std::string& url, const std::string& modelName);
    void clearRes();
    /// Sets a script function that is called once, after the next model is loaded.
    void addLuaLoadedCallBack(const engine::script::Table& table, const engine::script::Function& function);
    UIEffectCallback callBack;  ///< called after each model is loaded

    /// Draws the effect in the render queue of `control` plus `offset`, also when that queue
    /// changes. If `control` is null, nothing happens.
    ///
    /// Widgets with neighbouring depths and the same material are drawn together, so the effect covers all of
    /// them. To appear between two of these widgets, the effect needs a widget with another material there,
    /// for example a label.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset,
                        std::int32_t sortType);
    /// If `resizePariticl` is true, as by default, the particles are scaled with their parent objects.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset,
                        std::int32_t sortType, bool resizePariticl);
    std::int32_t FinalRenderQueue() { return queueFollower.queue(); }
    void ResetQueue(float deltaTime);
    void sortingOrder(std::int32_t order);
    std::int32_t showLayer() const { return _showLayer; }
    void showLayer(std::int32_t layer);

    /// Sets the parameter "action" of the model's animators. The value 1 also starts the particle systems.
    void setAction(std::int32_t action);
    /// While `isSkipping` is true, setAction() plays no animation, but jumps to the animator state
    /// `stateName`.
    void skipAnimation(bool isSkipping, const std::string& stateName, std::int32_t layer,
                       float normalizedTime);
    void setTrigger(const std::string& triggerName);
    void setSinewAnimationName(const std::string& animationName);
    void setLoop(bool isLooping);
    void setParticlePlayAwake(bool playsOnAwake);
    void setParticleStopActionType(std::int32_t actionType);
    /// Shows or hides the direct children of the model's top object.
    void setParticleEnadBle(bool isShown);
    void setIgnoreTimeScale(bool ignoresTimeScale);
    void setParticleState(bool isShown);
    /// If `isEnabled` is true, a model that was hidden plays its action when it is shown again. This only
    /// works if SetRenderQueue() has been called.
    void setOnActiveStateChangeAutoPlay(bool isEnabled) { _onActiveStateChangeAutoPlay = isEnabled; }
    void updateGamePause(bool isPause);
    void setDefaultSpeed(float speed) { _defaultSpeed = speed; }
    engine::Handle<engine::Transform> getChildTransByName(const std::string& childName) const;

    using UIComponent::setRot;
    void setRot(std::int32_t rx, std::int32_t ry, std::int32_t rz);
    /// If `isEnabled` is true, the player can turn the model by dragging in an invisible area. The local
    /// position of the area is (offsetX, offsetY) plus the world position of the effect. Windows lie at x =
    /// 1000 in the world, so (-1000, 0) puts the area in the middle of the window.
    void setRotEnable(bool isEnabled, float offsetX, float offsetY, std::int32_t width, std::int32_t height,
                      std::int32_t depth);
    bool hasSetRot = false;

    /// Disposes the effect `lifeTime` seconds after its model was shown, but only if SetRenderQueue() has
    /// been called.
    void setAutoDisposeTime(float lifeTime) { _leftTime = lifeTime; }
    void dispose() override;
    void setGray(bool /*becomesGray*/) override {}

    std::int32_t checkAddEffect = 1;  ///< only scripts use this
    bool circulate = false;           ///< unused models are kept in a pool and not destroyed

    const SceneObject& model() const { return effectObj; }

    const engine::Class* getPoolType() const override { return &engine::Class::of<UIEffect>(); }
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;

private:
    void load(const std::string& url, const std::string& modelName, const LoadOptions& options);
    void onEffectLoaded(LoadRequest& request, const engine::Value& param);
    void showModel();
    void placeModel() const;
    void applySettings();
    engine::Handle<engine::Transform> turnedTransform() const;
    template <class Function>
    void forEachParticleSystem(const Function& function) const;

    std::shared_ptr<M3dLoadParam> res;
    std::string _url;
    std::string _modelName;
    SceneObject effectObj;
    double startTime = -1;  ///< real time at which the model was shown; -1 before that
    float _leftTime = -1;   ///< the lifetime in seconds; -1 for no limit
    engine::Callback<void()> modelLoadedCallback;

    RenderQueueFollower queueFollower;
    std::int32_t sortType = 0;
    double lastSetTime = 0;
    bool resizePariticl = true;
    std::int32_t _showLayer = engine::layer::ui;
    std::int32_t _sortingInLayer = -1;  ///< -1 if it was never set

    std::int32_t _act = -1;            ///< the latest action; -1 for none
    std::string _trigger;              ///< a trigger for the model that is loading; empty for none
    std::optional<bool> _loop;         ///< empty: the particles keep their own setting
    std::optional<bool> _playOnAwake;  ///< empty: the particles keep their own setting
    bool _isIgnoreTimeScale = false;
    StopAction stopActionType = StopAction::none;
    bool isShowObj = true;
    bool _onActiveStateChangeAutoPlay = false;
    bool _activeInHierarchy = true;
    bool _isPause = false;
    float _defaultSpeed = 1;
    bool bSkipAnimation = false;
    std::string skipAnimationStateName;
    std::int32_t skipAnimationLayer = -1;
    float skipAnimationNormalizedTime = 1;

    SceneObject rotObj;  ///< the parent of the model, below `content`; dragging turns it
    engine::Vector3 baseRotation;
    std::shared_ptr<DragTurn> dragTurn;
    struct DragArea {
        bool isOn = false;
        float x = 0, y = 0;
        std::int32_t width = 400, height = 400, depth = 10;
    } dragArea;
};

}  // namespace client
