#include "client/lua/LuaCommand.h"
#include "client/update/CWebUpdateBackMgr.h"

namespace client {
namespace {

CWebUpdateBackMgr& download() {
    return CWebUpdateBackMgr::getInstance();
}

}  // namespace

/// Commands for the download in the background.
LuaCommands downloadCommands() {
    static constexpr LuaCommand commands[]{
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

}  // namespace client
