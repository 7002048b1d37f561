#include "client/effect/EffectUitl.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

#include <optional>

namespace client {
namespace {

using Object = EffectUitl::Object;
using Shader = engine::Handle<engine::Shader>;
using Transform = engine::Handle<engine::Transform>;

/// Lets scripts pass an object's transform instead of the object.
template <auto function, class Type = decltype(function)>
struct WithTransform;
template <auto function, class... Args>
struct WithTransform<function, void (*)(const Object&, Args...)> {
    static void call(const Transform& transform, Args... args) {
        function(transform ? Object(transform->object()) : nullptr, args...);
    }
};

void doNothing(const Object&) {}

/// Stores the original shaders in the script's own table, so that a later call can restore them.
void setShader(const Object& root, const engine::script::Table& scriptTable, const Shader& shader,
               std::optional<std::int32_t> /*start*/, const EffectUitl::MaterialCallback& callBack,
               std::optional<bool> showsParticles, const Shader& particleShader) {
    auto replacedShaders = scriptTable.get<std::shared_ptr<ReplacedShaders>>("shaders");
    if (!replacedShaders) scriptTable.set("shaders", replacedShaders = engine::make<ReplacedShaders>());
    EffectUitl::setShader(root, replacedShaders, shader, callBack, showsParticles.value_or(false),
                          particleShader);
}

}  // namespace

void bindEffectUitl(const engine::script::Module& module) {
    module.bindClass<EffectUitl>("EffectUitl")
        .constant("GUI_TICK", EffectUitl::GUI_TICK)
        .constant("FIGHT_TICK", EffectUitl::FIGHT_TICK)
        // These two functions do nothing: shaders need no reset, and materials are destroyed together with
        // their models.
        .function<&doNothing, &WithTransform<&doNothing>::call>("resetShader")
        .function<&doNothing, &WithTransform<&doNothing>::call>("disposeMaterial")
        .function<&EffectUitl::transLayer>("transLayer")
        .function<&EffectUitl::resetPanelDepth, &WithTransform<&EffectUitl::resetPanelDepth>::call>(
            "resetPanelDepth")
        .function<&setShader, &WithTransform<&setShader>::call>("setShader")
        .function<&EffectUitl::setShaderParam, &WithTransform<&EffectUitl::setShaderParam>::call>(
            "setShaderParam")
        .function<&EffectUitl::setColor, &WithTransform<&EffectUitl::setColor>::call>("setColor")
        .function<&EffectUitl::resetAddDepth, &WithTransform<&EffectUitl::resetAddDepth>::call>(
            "resetAddDepth")
        .function<&EffectUitl::setParticleState>("setParticleState")
        .function<&EffectUitl::setParticleScaleMode>("setParticleScaleMode")
        .function<&EffectUitl::updateAvatarPause>("updateAvatarPause");
}

}  // namespace client
