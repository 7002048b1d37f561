#include "client/sdk/SignatureUtil.h"

#include "client/config/JsonUtil.h"
#include "client/core/CommonUtil.h"
#include "client/core/Deployment.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/resource/UploadManager.h"
#include "client/ui/windows/OperateAlert.h"
#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/net/Network.h"

#include <chrono>
#include <limits>
#include <map>

namespace client {
namespace {

/// True if players' texts may be sent to this address: they are encrypted, or they stay on this machine.
bool isSafeAddress(const std::string& address) {
    return address.starts_with("https://") || address.starts_with("http://127.0.0.1:") ||
           address.starts_with("http://127.0.0.1/");
}

}  // namespace

SignatureUtil& SignatureUtil::Instance() {
    static SignatureUtil& instance = *new SignatureUtil;
    return instance;
}

void SignatureUtil::CheckContent(std::int32_t type, const std::string& content) {
    using namespace std::chrono;
    const Deployment& deployment = Deployment::getInstance();
    if (!isSafeAddress(deployment.moderationAddress))
        return engine::log::error("the address of the text moderation must begin with https://");

    const RoleData& role = PlayerData::getInstance().data();
    const std::string roleId = std::to_string(role.roleId);
    const auto now = engine::Clock::getInstance().now().time_since_epoch();
    const std::string timestamp = std::to_string(duration_cast<milliseconds>(now).count());
    engine::Json::Members form{
        {"secretId", deployment.moderationAccount},
        {"businessId", deployment.moderationBusiness},
        {"timestamp", timestamp},
        {"nonce", std::to_string(engine::random::integer(0, std::numeric_limits<std::int32_t>::max()))},
        {"dataId", CommonUtil::getMD5(roleId + timestamp + content)},
        {"content", content},
        {"version", "v4"},
        {"account", ServerConfig::userID},
        {"nickname", role.nickname()},
        {"extStr1", std::to_string(ServerConfig::serverId)},
        {"extStr2", ServerConfig::serverName},
        {"extLon1", roleId},
        {"extLon2", std::to_string(type)},
        {"ip", GetIP()}};
    form.set("signature", genSignature(deployment.moderationKey, form));
    UploadManager::getInstance().uploadSignaturePost(deployment.moderationAddress, form,
                                                     {this, &SignatureUtil::checkComplete});
}

std::string SignatureUtil::genSignature(const std::string& key, const engine::Json::Members& fields) {
    std::map<std::string, std::string> sortedFields;
    for (const auto& [name, value] : fields) sortedFields[name] = value.toText();
    std::string signedText;
    for (const auto& [name, value] : sortedFields) signedText += name + value;
    return CommonUtil::getMD5(signedText + key);
}

std::string SignatureUtil::GetIP() {
    std::string externalAddress, loopbackAddress;
    for (const engine::network::Interface& interface : engine::network::interfaces())
        for (const engine::IpAddress& address : interface.addresses)
            (address.isLoopback() ? loopbackAddress : externalAddress) = address.text;
    return externalAddress.empty() ? loopbackAddress : externalAddress;
}

void SignatureUtil::checkComplete(const std::string& text, const engine::Value& /*param*/) {
    engine::runGuarded("the text moderation", [&] {
        const engine::Json answer = engine::Json::read(text);
        if (!answer.has("code")) throw engine::FormatError("an answer without a code");
        if (answer["code"].toText() == "200")
            MsgUtil::callFunc(EventNames::Text_Check_Pass,
                              JsonUtil::getInt(answer, "result.antispam.action"));
        else
            OperateAlert::show(answer["code"].toText() + "    " + answer["msg"].toText());
    });
}

}  // namespace client
