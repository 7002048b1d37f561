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

/// Shows a model between the widgets of a window: sparks, a hero, a flat figure. What it is told before the
/// model has arrived counts for that, too, and for each one after it.
class UIEffect : public UIComponent {
public:
    using UIComponent::UIComponent;
    using StopAction = engine::ParticleSystem::StopAction;

    /// How its parts follow a widget in the order of drawing.
    static constexpr std::int32_t JustOne = 1;     ///< all at once
    static constexpr std::int32_t NormalSort = 2;  ///< one after the other, as they were

    /// Without one of them it shows nothing.
    void setUrl(const std::string& url, const std::string& modelName);
    /// The same for a whole path, whose bundle goes as soon as nobody uses it.
    void setFullUrl(const std::string& url, const std::string& modelName);
    void clearRes();
    /// Called after the next model has come. callBack hears of each one.
    void addLuaLoadedCallBack(const engine::script::Table& tb, const engine::script::Function& lf);
    UIEffectCallback callBack;

    /// It is drawn so much later than this control from now on. Nothing happens without one. Neighbours in
    /// depth with the same material are drawn together with the control, so the effect covers them, too: to
    /// lie between two of them, it needs something else there, like a label.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& sc, std::int32_t offset,
                        std::int32_t sortType);
    /// With resizePariticl its particles follow the scale of what lies above them, as they do anyway.
    void SetRenderQueue(const std::shared_ptr<SimpleComponent>& sc, std::int32_t offset,
                        std::int32_t sortType, bool resizePariticl);
    std::int32_t FinalRenderQueue() { return place.queue(); }
    void ResetQueue(float deltaTime);
    void sortingOrder(std::int32_t order);
    std::int32_t showLayer() const { return _showLayer; }
    void showLayer(std::int32_t layer);

    /// The number "action" of its animators; 1 also plays the particles.
    void setAction(std::int32_t val);
    /// From now on setAction() jumps to this state instead.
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
    /// A model that has been hidden, as by a question over its window, stands idle afterwards. With this it
    /// begins its action anew, if it follows a control.
    void setOnActiveStateChangeAutoPlay(bool b) { _onActiveStateChangeAutoPlay = b; }
    void updateGamePause(bool isPause);
    void setDefaultSpeed(float speed) { _defaultSpeed = speed; }
    engine::Handle<engine::Transform> getChildTransByName(const std::string& childName) const;

    using UIComponent::setRot;
    void setRot(std::int32_t rx, std::int32_t ry, std::int32_t rz);
    /// Whether a finger can turn it, on an area in what it hangs on. (px, py) is added to the effect's place
    /// in the world, where the windows are at x = 1000: (-1000, 0) is the middle.
    void setRotEnable(bool val, float px, float py, std::int32_t width, std::int32_t height,
                      std::int32_t depth);
    bool hasSetRot = false;

    /// Seconds after it was shown, if it follows a control.
    void setAutoDisposeTime(float lifeTime) { _leftTime = lifeTime; }
    void dispose() override;
    void setGray(bool /*show*/) override {}

    std::int32_t checkAddEffect = 1;  ///< the scripts' own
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
    std::string _trigger;              ///< that waits for the model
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

    SceneObject rotObj;  ///< turns between the content and the model
    engine::Vector3 baseTurn;
    std::shared_ptr<DragTurn> drag;
    struct DragArea {
        bool isOn = false;
        float x = 0, y = 0;
        std::int32_t width = 400, height = 400, depth = 10;
    } dragArea;
};

}  // namespace client
