#include "client/lua/LuaCommand.h"
#include "client/update/CWebUpdateBackMgr.h"

namespace client {
namespace {

CWebUpdateBackMgr& backgroundDownload() {
    return CWebUpdateBackMgr::getInstance();
}

}  // namespace

LuaCommands downloadCommands() {
    static constexpr LuaCommand commands[]{
        {52, "returns how much of the background download is done, from 0 to 1",
         [] { return backgroundDownload().currentProgress(); }},
        {53, "returns whether the background download is complete",
         [] { return backgroundDownload().isUpdatingBgOver; }},
        {54, "returns whether the background download is running",
         [] { return backgroundDownload().isLoading(); }},
        {55, "returns how many bytes the background download has finished, without the current file",
         [] { return backgroundDownload().m_hasSize; }},
        {56, "returns how many bytes of the current file are downloaded; 0 unless the speed is measured",
         [] { return backgroundDownload().m_currFileDownSize(); }},
        {57, "returns how many bytes the background download has in all",
         [] { return backgroundDownload().m_totalSize; }},
        {58, "starts the background download", [] { backgroundDownload().startLoad(); }},
        {59, "stops the background download after the current file", [] { backgroundDownload().stopLoad(); }},
        {60, "returns the speed of the background download in KB/s",
         [] { return backgroundDownload().getSpeed(); }},
        {61, "limits the background download to so many KB/s; 0 means no limit",
         [](std::int32_t speed) { backgroundDownload().setLimitSpeed(speed); }},
        {62, "starts (true) or stops (false) measuring the speed of the background download",
         [](const std::string& isShow) {
             backgroundDownload().ShowCalcDownSchedule(engine::readNumber<bool>(isShow));
         }},
        {63, "sets after how many failures the background download gives up a file until the next pass",
         [](std::int32_t failures) { backgroundDownload().maxErrorDownNum = failures; }},
        {64, "sets how many passes the background download makes; later ones retry failed files",
         [](std::int32_t passes) { backgroundDownload().finishCheckMaxNum = passes; }},
        {65, "sets the seconds between two measurements of the background download's speed",
         [](float seconds) { backgroundDownload().calcDownIntervalTime = seconds; }},
        {66, "starts the background download, but asks the player first if he uses mobile data",
         [] { backgroundDownload().checkWebBackState(); }},
    };
    return commands;
}

}  // namespace client
