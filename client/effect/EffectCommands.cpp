#include "client/effect/BaseEffect.h"
#include "client/effect/ParticleLOD.h"
#include "client/lua/LuaCommand.h"
#include "engine/core/Log.h"
#include "engine/scene/Scenes.h"

namespace client {

LuaCommands effectCommands() {
    static constexpr LuaCommand commands[]{
        {29, "shows all effects reduced (1) or in full (2)",
         [](std::int32_t level) {
             BaseEffect::curLodLevel = level;
             engine::log::info("BaseEffect.curLodLevel {}", level);
             // Includes the effects in windows that are hidden behind the settings window.
             for (ParticleLOD& effect :
                  engine::Scenes::getInstance().collect<ParticleLOD>(engine::SearchScope::liveAndHidden))
                 effect.SetLevel(level);
         }},
        {126, "toggles whether effects log how many particle systems they have",
         [] { BaseEffect::needCheckSkillParticleNum = !BaseEffect::needCheckSkillParticleNum; }},
    };
    return commands;
}

}  // namespace client
