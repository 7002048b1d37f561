#pragma once

#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/core/Callback.h"
#include "engine/scene/Transform.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

class ExternalEffect;

/// A model that is attached to a ThingPlayer, for example the mark of a buff, a ring at the feet or a sign
/// above the head. The code that creates an OtherBase also has to dispose() it. Main thread only.
class OtherBase : public engine::Shared {
public:
    using Transform = engine::Handle<engine::Transform>;
    using Object = engine::Handle<engine::SceneObject>;

    /// `owner` is the root of the ThingPlayer that gets the model. `avatar` is the ThingPlayer's own model,
    /// if it has one.
    explicit OtherBase(Transform owner, Transform avatar = {});
    ~OtherBase() override;

    /// Loads the model. A second call loads it again.
    void init();
    virtual void dispose();

    const Object& holon() const { return _go; }  ///< the model; null until it has been loaded
    bool isLoaded() const { return _isLoaded; }
    using InitCallback = engine::Callback<void(std::int32_t ptype)>;
    InitCallback initCallback;  ///< called once, when the model has been attached
    std::int32_t ptype = 0;

    /// Sets which further models are attached to this one. The ids are those of rows in "tb_playerHanger".
    void setAddEffects(std::vector<std::string> ids) { effectNameList = std::move(ids); }

    /// Reasons to hide the model. It is visible only while none of them applies.
    enum HideReason : std::uint8_t { disabled = 1, hiddenOnRequest = 2, ownerIsTransparent = 4 };
    void hide(HideReason reason, bool isHidden);
    void setEnable(bool isEnabled) { hide(disabled, !isEnabled); }

    std::int32_t playerType = 0;  ///< only scripts use this

protected:
    virtual std::string getModelName() const { return ""; }
    virtual std::string getFilePath() const { return ""; }
    virtual void loadModelComplete();

    const Transform _owner;
    const Transform _avatar;
    Object _go;

private:
    void preLoadBodyComplete(LoadRequest& request, const engine::Value& param);

    std::string bodyPath;
    HeldFile<M3dLoadParam> bodyRes;
    bool _isLoaded = false;
    std::uint8_t hideReasons = 0;
    std::vector<std::string> effectNameList;
    std::vector<std::shared_ptr<ExternalEffect>> effectList;
};

}  // namespace client
