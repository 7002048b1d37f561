#include "client/core/CommonUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/TextureInfo.h"
#include "client/lua/LuaCommand.h"
#include "client/lua/LuaManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/ShowWindow.h"
#include "engine/core/Log.h"

namespace client {
namespace {

void showTextureMemory() {
    const engine::TextureReport report = engine::textureReport();
    for (const auto& texture : report.textures)
        if (texture.isStreamed && !texture.name.empty())
            engine::log::info("{} , format{}", describeTexture(texture), texture.format);
    const std::string totalsText = describeTextureTotals(report);
    OperateAlert::show(totalsText);
    engine::log::info("{}", totalsText);
}

// Each command needs its own function, because FrameTimerManager allows only one timer per function.
void showTextureMemoryForCommand120(float /*elapsed*/) {
    showTextureMemory();
}
void showTextureMemoryForCommand123(float /*elapsed*/) {
    showTextureMemory();
}

/// Calls `showMemory`, which shows a message, after one second. Closes the developers' window first, because
/// it would cover the message.
void showTextureMemorySoon(const FrameTimerManager::OnTick0& showMemory) {
    closeWindow("Lua_DebugWindow");
    FrameTimerManager::getInstance().addDelay("delayprint_tex_memory", 1, showMemory, {.repeat = 1});
}

}  // namespace

LuaCommands memoryCommands() {
    static constexpr LuaCommand commands[]{
        {120,
         "shows how much memory the textures take, and writes details to \"textureInfo.txt\" and the log",
         [] {
             showTextureMemorySoon(&showTextureMemoryForCommand120);
             CommonUtil::showTextureInfo();
             LoadManager::getInstance().showResList();
         }},
        {123, "shows how much memory the textures take",
         [] { showTextureMemorySoon(&showTextureMemoryForCommand123); }},
        {124, "frees the memory of resources and script values that aren't used any more",
         [] {
             LuaManager::getInstance().luaGC();
             CommonUtil::clearMemory(true, true, {}, false);
         }},
    };
    return commands;
}

}  // namespace client
