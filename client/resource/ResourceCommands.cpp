#include "client/core/RecordeBundles.h"
#include "client/lua/LuaCommand.h"
#include "client/lua/LuaUtilParts.h"
#include "client/resource/FileLists.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/resource/loader/LoadRequest.h"
#include "client/update/CWebUpdateBackMgr.h"
#include "engine/core/Log.h"

namespace client {
namespace {

CWebUpdateBackMgr& download() {
    return CWebUpdateBackMgr::getInstance();
}

void addFile(const engine::script::Table& file) {
    const auto type = file.parse<std::int32_t>("type");
    const auto path = file.parse<std::string>("path");
    const auto md5 = file.parse<std::string>("md5");
    const auto size = file.parse<std::int32_t>("size");
    const auto isModel = file.parse<std::int16_t>("isModel");
    const auto loadLv = file.parse<std::int16_t>("loadLv");
    const auto state = file.parse<std::int32_t>("state");
    // What is listed is read, replaced and deleted below the resource root.
    if (UrlManager::leadsUpwards(path))
        return engine::log::warn("{} isn't listed: it would lie outside the local folder", path);
    FileLists::getInstance().addFileToDic(type, path, md5, size, isModel, loadLv, state);
}

}  // namespace

LuaCommands resourceCommands() {
    static constexpr LuaCommand commands[]{
        {20, "seconds after which a load counts as failed",
         [](std::int32_t seconds) {
             if (seconds <= 0) throw engine::ArgumentError("{} s leave no load any time", seconds);
             LoadRequest::TIME_OUT = static_cast<float>(seconds);
         }},

        // The download in the background.
        {50, "stores the list of local files after so many downloads",
         [](const engine::Value& files) { FileLists::getInstance().SAVE_INTERVAL = roundedNumber(files); }},
        {51, "notes a file that a script has stored or removed",
         [](const engine::script::Table& file) { addFile(file); }},
        {52, "how much is there, from 0 to 1", [] { return download().currentProgress(); }},
        {53, "whether all is there", [] { return download().isUpdatingBgOver; }},
        {54, "whether it runs", [] { return download().isLoading(); }},
        {55, "bytes of the finished files", [] { return download().m_hasSize; }},
        {56, "bytes of the current file so far", [] { return download().m_currFileDownSize(); }},
        {57, "bytes of all files", [] { return download().m_totalSize; }},
        {58, "starts it", [] { download().startLoad(); }},
        {59, "stops it after the current file", [] { download().stopLoad(); }},
        {60, "its speed in KB/s", [] { return download().getSpeed(); }},
        {61, "limits it to so many KB/s; 0 doesn't",
         [](std::int32_t speed) { download().setLimitSpeed(speed); }},
        {62, "measures the speed, or no longer",
         [](const std::string& isShow) {
             download().ShowCalcDownSchedule(engine::readNumber<bool>(isShow));
         }},
        {63, "failures after which a file is given up for now",
         [](std::int32_t failures) { download().maxErrorDownNum = failures; }},
        {64, "passes over the files that were given up",
         [](std::int32_t passes) { download().finishCheckMaxNum = passes; }},
        {65, "seconds between two measurements of the speed",
         [](float seconds) { download().calcDownIntervalTime = seconds; }},
        {66, "lets it begin; over a carrier's network the player is asked first",
         [] { download().checkWebBackState(); }},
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
