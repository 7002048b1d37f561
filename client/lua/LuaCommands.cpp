#include "client/core/LogManager.h"
#include "client/lua/LuaUtil.h"
#include "client/net/ConnectionManager.h"
#include "client/resource/loader/LoadRequest.h"
#include "client/resource/update/CWebUpdateBackMgr.h"
#include "client/resource/update/CWebUpdateResMgr.h"
#include "engine/core/Number.h"
#include "engine/math/Rounding.h"
#include "engine/script/Reference.h"

namespace client {
namespace {

using engine::Value;

/// Scripts give numbers as numbers or as texts.
template <class Number>
Number read(const Value& value) {
    return engine::readNumber<Number>(value.text());
}

std::int32_t readRounded(const Value& value) {
    const auto number = value.asDecimal();
    return number ? engine::rounded(*number) : read<std::int32_t>(value);
}

/// A file that a script has stored or removed.
void addFile(const engine::script::Table& file) {
    CWebUpdateResMgr::getInstance().addFileToDic(
        file.parse<std::int32_t>("type"), file.get<std::string>("path"), file.get<std::string>("md5"),
        file.parse<std::int32_t>("size"), static_cast<std::int16_t>(file.parse<std::int32_t>("isModel")),
        static_cast<std::int16_t>(file.parse<std::int32_t>("loadLv")), file.parse<std::int32_t>("state"));
}

}  // namespace

Value LuaUtil::setValue(std::int32_t code, const Value& value) {
    CWebUpdateBackMgr& download = CWebUpdateBackMgr::getInstance();
    switch (code) {
        case 20: LoadRequest::TIME_OUT = static_cast<float>(read<std::int32_t>(value)); return {};

        // The downloads in the background.
        case 50: CWebUpdateResMgr::getInstance().SAVE_INTERVAL = readRounded(value); return {};
        case 51: addFile(engine::script::Table(value.asScript())); return {};
        case 52: return download.currentProgress();
        case 53: return download.isUpdatingBgOver;
        case 54: return download.isLoading();
        case 55: return download.m_hasSize;
        case 56: return download.m_currFileDownSize();
        case 57: return download.m_totalSize;
        case 58: download.startLoad(); return {};
        case 59: download.stopLoad(); return {};
        case 60: return download.getSpeed();
        case 61: download.setLimitSpeed(read<std::int32_t>(value)); return {};
        case 62: download.ShowCalcDownSchedule(read<bool>(value)); return {};
        case 63: download.maxErrorDownNum = read<std::int32_t>(value); return {};
        case 64: download.finishCheckMaxNum = read<std::int32_t>(value); return {};
        case 65: download.calcDownIntervalTime = read<float>(value); return {};
        case 66: download.checkWebBackState(); return {};

        case 107: ConnectionManager::getInstace().errorAlert(value.text(), false); return {};
        case 108: ConnectionManager::getInstace().errorAlert(value.text(), true); return {};

        case 10000: LogManager::getInstance().addFightLog(value.text()); return {};
        case 10001: LogManager::getInstance().clearFightLog(); return {};
        case 10002: LogManager::getInstance().WriteFightLogToTxt(); return {};
        case 10003: LogManager::getInstance().addFightLog(value.text(), true); return {};
        default: return {};
    }
}

}  // namespace client
