#pragma once

#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/core/Callback.h"
#include "engine/scene/Transform.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

class ExternalEffect;

/// A model that hangs on a thing: the mark of a buff, a ring at its feet, a sign above its head. Others may
/// hang on it in turn. It belongs to whoever made it, until dispose(). Main thread only.
class OtherBase : public engine::Shared {
public:
    using Transform = engine::Handle<engine::Transform>;
    using Object = engine::Handle<engine::SceneObject>;

    /// The thing's root, and its model if it has one.
    explicit OtherBase(Transform owner, Transform avatar = {});
    ~OtherBase() override;

    /// Loads the model, or loads it anew.
    void init();
    virtual void dispose();

    const Object& holon() const { return _go; }  ///< the model; none until it has loaded
    bool isLoaded() const { return _isLoaded; }
    using InitCallback = engine::Callback<void(std::int32_t ptype)>;
    InitCallback initCallback;  ///< called once, when the model hangs on the thing
    std::int32_t ptype = 0;

    /// Further models that are to hang on this one, by their ids in "tb_playerHanger".
    void setAddEffects(std::vector<std::string> ids) { effectNameList = std::move(ids); }

    /// Reasons to hide the model. It only shows while there is none.
    enum HiddenBy : std::uint8_t { byItself = 1, byType = 2, byFading = 4 };
    void hide(HiddenBy whom, bool isHidden);
    void setEnable(bool value) { hide(byItself, !value); }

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
    Held<M3dLoadParam> bodyRes;
    bool _isLoaded = false;
    std::uint8_t hiddenBy = 0;
    std::vector<std::string> effectNameList;
    std::vector<std::shared_ptr<ExternalEffect>> effectList;
};

}  // namespace client
