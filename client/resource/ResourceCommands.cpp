#include "client/lua/LuaCommand.h"
#include "client/resource/loader/LoadRequest.h"
#include "client/resource/update/CWebUpdateBackMgr.h"
#include "client/resource/update/CWebUpdateResMgr.h"
#include "engine/math/Rounding.h"

namespace client {
namespace {

CWebUpdateBackMgr& download() {
    return CWebUpdateBackMgr::getInstance();
}

void addFile(const engine::script::Table& file) {
    CWebUpdateResMgr::getInstance().addFileToDic(
        file.parse<std::int32_t>("type"), file.get<std::string>("path"), file.get<std::string>("md5"),
        file.parse<std::int32_t>("size"), static_cast<std::int16_t>(file.parse<std::int32_t>("isModel")),
        static_cast<std::int16_t>(file.parse<std::int32_t>("loadLv")), file.parse<std::int32_t>("state"));
}

void saveInterval(const engine::Value& files) {
    const auto number = files.asDecimal();
    CWebUpdateResMgr::getInstance().SAVE_INTERVAL =
        number ? engine::rounded(*number) : engine::readNumber<std::int32_t>(files.text());
}

}  // namespace

LuaCommands resourceCommands() {
    static constexpr LuaCommand commands[]{
        {20, "seconds after which a load counts as failed",
         [](std::int32_t seconds) { LoadRequest::TIME_OUT = static_cast<float>(seconds); }},

        // The download in the background.
        {50, "stores the list of local files after so many downloads",
         [](const engine::Value& files) { saveInterval(files); }},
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
         [](bool isShow) { download().ShowCalcDownSchedule(isShow); }},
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
