#include "client/lua/LuaCommand.h"
#include "client/ui/windows/LoadingScreenData.h"

namespace client {

LuaCommands windowCommands() {
    static constexpr LuaCommand commands[]{
        {104, "opens the loading screen; needs a table with maxValue, curValue and tips",
         [](const engine::script::Table& progress) {
             LoadingScreenData::show(
                 progress.parse<std::int64_t>("maxValue"), progress.parse<std::int64_t>("curValue"),
                 progress.parse<std::string>("tips"),
                 parseOptionalField<std::int32_t>(progress, "type").value_or(LoadingScreenData::LOADING_NOR));
             LoadingScreenData::isShownByScripts = true;
         }},
    };
    return commands;
}

}  // namespace client
