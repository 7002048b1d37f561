#include "client/actor/ThingPlayer.h"
#include "client/effect/EffectManager.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"

#include <optional>

namespace client {

void bindEffectManager(const engine::script::Module& module) {
    using Manager = EffectManager;
    module.bindClass<Manager>("EffectManager")
        .constant("DISPOSE_TYPE_AUTO", Manager::DISPOSE_TYPE_AUTO)
        .constant("DISPOSE_TYPE_GUARD", Manager::DISPOSE_TYPE_GUARD)
        .function<&Manager::getInstance>("getInstance")
        .method<[](Manager& manager, const Manager::Thing& self, const std::string& eid, float posX,
                   float posY, float posZ, const Manager::Thing& target,
                   std::optional<std::int32_t> skillStep, std::optional<std::int32_t> disposeType,
                   const LoadCallback& loadedCB) {
            manager.playActionEffect(self, eid, {posX, posY, posZ}, target, skillStep.value_or(0),
                                     disposeType.value_or(Manager::DISPOSE_TYPE_AUTO), loadedCB);
        }>("playActionEffect")
        .method<&Manager::disposeEffectByDisposeType>("disposeEffectByDisposeType")
        .method<&Manager::updateAllEffectSpeed>("updateAllEffectSpeed")
        .method<&Manager::updateGamePause>("updateGamePause")
        .method<&Manager::disposeAllEffect>("disposeAllEffect");
}

}  // namespace client
