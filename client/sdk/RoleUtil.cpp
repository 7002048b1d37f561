#include "client/sdk/RoleUtil.h"

#include "client/core/LogManager.h"
#include "client/core/ServerConfig.h"
#include "client/core/TimeTransform.h"
#include "client/core/crypto/AESClass.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/resource/UploadManager.h"
#include "client/resource/UrlManager.h"
#include "client/sdk/JsonObject.h"
#include "client/sdk/SDKInterface.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"

namespace client {
namespace {

/// False if the player has left the game before the centre server's answer arrived.
bool isPlaying(const engine::Value& roleId) {
    return roleId.asInt64() == PlayerData::getInstance().data().roleId;
}

}  // namespace

void RoleUtil::GetRoleCTime(std::int64_t roleId) {
    if (roleIdWithKnownCreateTime != 0 && roleIdWithKnownCreateTime != roleId) {
        roleIdWithKnownCreateTime = 0;
        // The current time is used until the answer arrives.
        SDKInterface::CreateRoleTime = TimeTransform::GetUnix();
    }
    UploadManager::getInstance().uploadPhpPost(
        UrlManager::prefixRequestReportUrl(),
        engine::Json::Members{
            {"func", "roleCreateTime"}, {"server", ServerConfig::sign}, {"role_id", roleId}},
        &RoleUtil::GetTimeComplete, &RoleUtil::GetTimeError, roleId);
}

void RoleUtil::GetTimeComplete(const std::string& text, const engine::Value& roleId) {
    engine::log::info("GetTimeComplete：{}", text);
    const std::string decryptedText = AESClass::getDecryptPhpContent(text);
    if (decryptedText.empty() || !isPlaying(roleId)) return;
    if (const auto time =
            engine::tryReadNumber<std::int64_t>(readJsonObject(decryptedText)["create_time"].toText())) {
        SDKInterface::CreateRoleTime = std::to_string(*time);
        roleIdWithKnownCreateTime = *roleId.asInt64();
    }
    SDKInterface::UpdatePlayerInfo();
}

void RoleUtil::GetTimeError(const std::string& text, const engine::Value& roleId) {
    LogManager::getInstance().showLog("GetRoleCTime:" + text);
    if (isPlaying(roleId)) SDKInterface::UpdatePlayerInfo();
}

}  // namespace client
