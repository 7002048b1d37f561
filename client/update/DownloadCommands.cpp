#include "client/lua/LuaCommand.h"
#include "client/update/CWebUpdateBackMgr.h"

namespace client {
namespace {

CWebUpdateBackMgr& download() {
    return CWebUpdateBackMgr::getInstance();
}

}  // namespace

LuaCommands downloadCommands() {
    static constexpr LuaCommand commands[]{
        {52, "returns how much of the background download is done, from 0 to 1",
         [] { return download().currentProgress(); }},
        {53, "returns whether the background download is complete",
         [] { return download().isUpdatingBgOver; }},
        {54, "returns whether the background download is running", [] { return download().isLoading(); }},
        {55, "returns how many bytes the background download has finished, without the current file",
         [] { return download().m_hasSize; }},
        {56, "returns how many bytes of the current file are downloaded; 0 unless the speed is measured",
         [] { return download().m_currFileDownSize(); }},
        {57, "returns how many bytes the background download has in all",
         [] { return download().m_totalSize; }},
        {58, "starts the background download", [] { download().startLoad(); }},
        {59, "stops the background download after the current file", [] { download().stopLoad(); }},
        {60, "returns the speed of the background download in KB/s", [] { return download().getSpeed(); }},
        {61, "limits the background download to so many KB/s; 0 means no limit",
         [](std::int32_t speed) { download().setLimitSpeed(speed); }},
        {62, "starts (true) or stops (false) measuring the speed of the background download",
         [](const std::string& isShow) {
             download().ShowCalcDownSchedule(engine::readNumber<bool>(isShow));
         }},
        {63, "sets after how many failures the background download gives up a file until the next pass",
         [](std::int32_t failures) { download().maxErrorDownNum = failures; }},
        {64, "sets how many passes the background download makes; later ones retry failed files",
         [](std::int32_t passes) { download().finishCheckMaxNum = passes; }},
        {65, "sets the seconds between two measurements of the background download's speed",
         [](float seconds) { download().calcDownIntervalTime = seconds; }},
        {66, "starts the background download, but asks the player first if he uses mobile data",
         [] { download().checkWebBackState(); }},
    };
    return commands;
}

}  // namespace client
