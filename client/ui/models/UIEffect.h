#pragma once

#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/LoadManager.h"
#include "client/ui/controls/QueueFollower.h"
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

/// Shows a model between the widgets of a window: sparks, a hero, a flat figure. Most settings may be made
/// before the model is loaded, and apply to each later model, too.
class UIEffect : public UIComponent {
public:
    using UIComponent::UIComponent;
    using StopAction = engine::ParticleSystem::StopAction;

    /// In which render queues the parts of the model are drawn, see SetRenderQueue().
    static constexpr std::int32_t JustOne = 1;     ///< all parts in one queue
    static constexpr std::int32_t NormalSort = 2;  ///< in consecutive queues, in their former order

    /// If one of them is empty, nothing is shown.
    void setUrl(const std::string& url, const std::string& modelName);
    /// The same for a whole path. The bundle is freed as soon as nobody uses it.
    void setFullUrl(const std::string& url, const std::string& modelName);
    void clearRes();
    /// Called once, after the next model has been loaded. `callBack` is called for each model.
    void addLuaLoadedCallBack(const engine::script::Table& tb, const engine::script::Function& lf);
    UIEffectCallback callBack;

    /// Keeps the effect in the render queue of the control plus `offset`. Without a control nothing happens.
    /// Widgets with neighbouring depths and the same material are drawn together, so the effect covers all of
    /// them. To lie between two of them, it needs a widget with another material there, like a label.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& sc, std::int32_t offset,
                        std::int32_t sortType);
    /// With `resizePariticl`, as by default, the particles follow the scale of the objects above them.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& sc, std::int32_t offset,
                        std::int32_t sortType, bool resizePariticl);
    std::int32_t FinalRenderQueue() { return place.queue(); }
    void ResetQueue(float deltaTime);
    void sortingOrder(std::int32_t order);
    std::int32_t showLayer() const { return _showLayer; }
    void showLayer(std::int32_t layer);

    /// The number "action" of its animators; 1 also plays the particles.
    void setAction(std::int32_t val);
    /// While `skip` is true, setAction() jumps to this state instead.
    void skipAnimation(bool skip, const std::string& stateName, std::int32_t layer, float normalizedTime);
    void setTrigger(const std::string& val);
    void setSinewAnimationName(const std::string& val);
    void setLoop(bool val);
    void setParticlePlayAwake(bool val);
    void setParticleStopActionType(std::int32_t val);
    /// Shows or hides what lies directly below the model's own object.
    void setParticleEnadBle(bool val);
    void setIgnoreTimeScale(bool val);
    void setParticleState(bool val);
    /// A model that was hidden, for example by a question over its window, stands idle when it is shown
    /// again. With true it plays its action again, but only after SetRenderQueue().
    void setOnActiveStateChangeAutoPlay(bool b) { _onActiveStateChangeAutoPlay = b; }
    void updateGamePause(bool isPause);
    void setDefaultSpeed(float speed) { _defaultSpeed = speed; }
    engine::Handle<engine::Transform> getChildTransByName(const std::string& childName) const;

    using UIComponent::setRot;
    void setRot(std::int32_t rx, std::int32_t ry, std::int32_t rz);
    /// Whether a finger can turn the model, on an area in the effect's parent. (px, py) is added to the
    /// effect's place in the world, where windows lie at x = 1000: (-1000, 0) is the parent's middle.
    void setRotEnable(bool val, float px, float py, std::int32_t width, std::int32_t height,
                      std::int32_t depth);
    bool hasSetRot = false;

    /// Disposes the effect so many seconds after its model was shown, but only after SetRenderQueue().
    void setAutoDisposeTime(float lifeTime) { _leftTime = lifeTime; }
    void dispose() override;
    void setGray(bool /*show*/) override {}

    std::int32_t checkAddEffect = 1;  ///< only scripts use this
    bool circulate = false;           ///< its model goes back to the bundle and serves the next one

    const SceneObject& model() const { return effectObj; }

    const engine::Class* getPoolType() const override { return &engine::Class::of<UIEffect>(); }
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;

private:
    void load(const std::string& url, const std::string& modelName, const LoadOptions& options);
    void onEffectLoaded(LoadRequest& lr, const engine::Value& obj);
    void showModel();
    void placeModel() const;
    void applySettings();
    engine::Handle<engine::Transform> turned() const;
    template <class Function>
    void eachParticles(const Function& function) const;

    std::shared_ptr<M3dLoadParam> res;
    std::string _url;
    std::string _modelName;
    SceneObject effectObj;
    double startTime = -1;  ///< real time; -1 before a model is shown
    float _leftTime = -1;   ///< -1 is for ever
    engine::Callback<void()> luaCallBack;

    QueueFollower place;
    std::int32_t sortType = 0;
    double lastSetTime = 0;
    bool resizePariticl = true;
    std::int32_t _showLayer = engine::layer::ui;
    std::int32_t _sortingInLayer = -1;  ///< -1 was never given

    std::int32_t _act = -1;            ///< -1 is none
    std::string _trigger;              ///< set before the model was loaded
    std::optional<bool> _loop;         ///< none: as the model has it
    std::optional<bool> _playOnAwake;  ///< likewise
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

    SceneObject rotObj;  ///< between the content and the model; a finger turns it
    engine::Vector3 baseTurn;
    std::shared_ptr<DragTurn> drag;
    struct DragArea {
        bool isOn = false;
        float x = 0, y = 0;
        std::int32_t width = 400, height = 400, depth = 10;
    } dragArea;
};

}  // namespace client
