#include "client/core/RecordeBundles.h"
#include "client/lua/LuaCommand.h"
#include "client/lua/LuaUtilParts.h"
#include "client/resource/FileLists.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/resource/loader/LoadRequest.h"
#include "engine/core/Log.h"

namespace client {
namespace {

void addFileToList(const engine::script::Table& file) {
    const auto type = file.parse<std::int32_t>("type");
    const auto path = file.parse<std::string>("path");
    const auto md5 = file.parse<std::string>("md5");
    const auto size = file.parse<std::int32_t>("size");
    const auto isModel = file.parse<std::int16_t>("isModel");
    const auto loadLv = file.parse<std::int16_t>("loadLv");
    const auto state = file.parse<std::int32_t>("state");
    // Listed files are read, replaced and deleted, so they must lie below the resource root.
    if (UrlManager::isPathTraversal(path))
        return engine::log::warn("{} isn't listed: it would lie outside the local folder", path);
    FileLists::getInstance().addFileToDic(type, path, md5, size, isModel, loadLv, state);
}

}  // namespace

LuaCommands resourceCommands() {
    static constexpr LuaCommand commands[]{
        {20, "sets after how many seconds a load counts as failed",
         [](std::int32_t seconds) {
             if (seconds <= 0)
                 throw engine::ArgumentError("the time must be longer than 0 s, not {} s", seconds);
             LoadRequest::TIME_OUT = static_cast<float>(seconds);
         }},
        {50, "sets after how many downloads the list of local files is stored",
         [](const engine::Value& downloadCount) {
             FileLists::getInstance().SAVE_INTERVAL = roundToInteger(downloadCount);
         }},
        {51, "updates the file lists; needs a table with type, path, md5, size, isModel, loadLv and state",
         [](const engine::script::Table& file) { addFileToList(file); }},
    };
    return commands;
}

void bindResources(LuaUtilBinding& luaUtil) {
    luaUtil
        .function<[](const std::string& name) { LoadManager::getInstance().addNeverDisposeRes(name); }>(
            "addNeverDisposeRes")
        .function<[](const std::string& name) { LoadManager::getInstance().removeNeverDisposeRes(name); }>(
            "removeNeverDisposeRes")
        .function<[](bool on) { RecordeBundles::getInstance().setRecordeBundle(on); }>("setRecordeBundleVal")
        .function<[] { RecordeBundles::getInstance().WriteToFile(true); }>("saveRecordewriteToFile")
        .function<[] { RecordeBundles::getInstance().CleanSubBundles(); }>("cleanRecordeSubBundles");
}

}  // namespace client
