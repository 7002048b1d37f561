#include "client/sdk/RoleReport.h"

#include "client/config/LanUtil.h"
#include "client/core/ServerConfig.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/data/VipData.h"
#include "client/sdk/SDKInterface.h"
#include "engine/core/Text.h"

#include <fmt/format.h>

#include <string_view>
#include <vector>

namespace client {
namespace {

constexpr std::int32_t noNameTextId = 19;
constexpr std::int32_t missingValueTextId = 105310;  // id of the language text that replaces a missing name

/// Adds empty words until there are at least two.
std::vector<std::string_view> splitIntoAtLeastTwoWords(std::string_view text) {
    std::vector<std::string_view> words = engine::text::split(text, " ");
    std::erase(words, "");
    if (words.size() < 2) words.resize(2);
    return words;
}

/// The name without the server in front of it: "Aria" for "S3 Aria".
std::string roleName(const RoleData& role) {
    const std::vector<std::string_view> words = splitIntoAtLeastTwoWords(role.nickname());
    const std::string name(words[1].empty() ? words[0] : words[1]);
    return name == LanUtil::getValue(noNameTextId) ? LanUtil::getValue(missingValueTextId) : name;
}

std::string leagueName(const RoleData& role) {
    const std::string name =
        role.league_name.empty() ? LanUtil::getValue(missingValueTextId) : role.league_name;
    return engine::text::replaceAll(name, " ", "-");
}

template <class... Values>
std::string joinWithBlanks(const Values&... values) {
    std::string text;
    ((text += fmt::format("{}{}", text.empty() ? "" : " ", values)), ...);
    return text;
}

}  // namespace

std::string roleReport::serverName() {
    const std::vector<std::string_view> words = splitIntoAtLeastTwoWords(ServerConfig::serverName);
    return fmt::format("{}{}{}", words[0], words[1].empty() ? "" : "-", words[1]);
}

std::string roleReport::playerText() {
    PlayerData& player = PlayerData::getInstance();
    const RoleData& role = player.data();
    const VipData& vip = player.vipData();
    const std::string league = leagueName(role);
    const std::string& roleCreateTime = SDKInterface::CreateRoleTime;
    const std::string commonValues = joinWithBlanks(
        role.roleId, roleName(role), role.lvl, ServerConfig::serverId, serverName(), role.moneyData->gold());
    switch (SDKPlatform::CUR_PLATFORM) {
        case channel21:
        case channel23:
        case channel25:
        case channel26:
        case channel27:
        case channel28:
        case channel29:
            return joinWithBlanks(commonValues, vip.viplv, league, role.league_id, roleCreateTime,
                                  role.fighting);
        case channel05:
        case channel20:
            return joinWithBlanks(commonValues, vip.viplv, league, roleCreateTime,
                                  ServerConfig::center_server, role.firstRechargeAmount,
                                  role.totalRechargeAmount, role.fighting);
        case channel01:
            return joinWithBlanks(commonValues, vip.vipType, league, roleCreateTime, role.fighting);
        default:
            return joinWithBlanks(commonValues, vip.viplv, league, roleCreateTime,
                                  ServerConfig::center_server, role.fighting);
    }
}

std::string roleReport::levelText() {
    const RoleData& role = PlayerData::getInstance().data();
    switch (SDKPlatform::CUR_PLATFORM) {
        case channel05:
        case channel20:
            return joinWithBlanks(role.lvl, role.firstRechargeAmount, role.totalRechargeAmount,
                                  role.fighting);
        default: return joinWithBlanks(role.lvl, role.fighting);
    }
}

std::string roleReport::serverText() {
    return joinWithBlanks(ServerConfig::serverId, serverName());
}

}  // namespace client
