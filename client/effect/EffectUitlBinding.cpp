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
struct Below;
template <auto function, class... Args>
struct Below<function, void (*)(const Object&, Args...)> {
    static void call(const Transform& t, Args... args) {
        function(t ? Object(t->object()) : nullptr, args...);
    }
};

void nothing(const Object&) {}

/// Stores the original shaders in the script's own table, so that a later call can restore them.
void setShader(const Object& t, const engine::script::Table& shaderDic, const Shader& shader,
               std::optional<std::int32_t> /*start*/, const EffectUitl::MaterialCallback& callBack,
               std::optional<bool> showPar, const Shader& parShader) {
    auto own = shaderDic.get<std::shared_ptr<ReplacedShaders>>("shaders");
    if (!own) shaderDic.set("shaders", own = engine::make<ReplacedShaders>());
    EffectUitl::setShader(t, own, shader, callBack, showPar.value_or(false), parShader);
}

}  // namespace

void bindEffectUitl(const engine::script::Module& module) {
    module.bindClass<EffectUitl>("EffectUitl")
        .constant("GUI_TICK", EffectUitl::GUI_TICK)
        .constant("FIGHT_TICK", EffectUitl::FIGHT_TICK)
        // These two functions do nothing: shaders need no reset, and materials are destroyed together with
        // their models.
        .function<&nothing, &Below<&nothing>::call>("resetShader")
        .function<&nothing, &Below<&nothing>::call>("disposeMaterial")
        .function<&EffectUitl::transLayer>("transLayer")
        .function<&EffectUitl::resetPanelDepth, &Below<&EffectUitl::resetPanelDepth>::call>("resetPanelDepth")
        .function<&setShader, &Below<&setShader>::call>("setShader")
        .function<&EffectUitl::setShaderParam, &Below<&EffectUitl::setShaderParam>::call>("setShaderParam")
        .function<&EffectUitl::setColor, &Below<&EffectUitl::setColor>::call>("setColor")
        .function<&EffectUitl::resetAddDepth, &Below<&EffectUitl::resetAddDepth>::call>("resetAddDepth")
        .function<&EffectUitl::setParticleState>("setParticleState")
        .function<&EffectUitl::setParticleScaleMode>("setParticleScaleMode")
        .function<&EffectUitl::updateAvatarPause>("updateAvatarPause");
}

}  // namespace client
