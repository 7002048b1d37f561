#include "client/core/ServerConfig.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindServerConfig(const engine::script::Module& module) {
    module.bindClass<ServerConfig>("ServerConfig")
        .function<&ServerConfig::initLocalTest>("initLocalTest")
        .variable<&ServerConfig::userID>("userID")
        .variable<&ServerConfig::sId>("sId")
        .variable<&ServerConfig::market>("market")
        .variable<&ServerConfig::channel>("channel")
        .variable<&ServerConfig::sign>("sign")
        .variable<&ServerConfig::flag>("flag")
        .variable<&ServerConfig::time>("time")
        .variable<&ServerConfig::single_server>("single_server")
        .variable<&ServerConfig::single_port>("single_port")
        .variable<&ServerConfig::single_chatServer>("single_chatServer")
        .variable<&ServerConfig::single_chatPort>("single_chatPort")
        .variable<&ServerConfig::cdn_server>("cdn_server")
        .variable<&ServerConfig::center_server>("center_server")
        .variable<&ServerConfig::ip>("ip")
        .variable<&ServerConfig::isp>("isp")
        .variable<&ServerConfig::paltform>("paltform")
        .variable<&ServerConfig::key>("key")
        .variable<&ServerConfig::serverURL>("serverURL")
        .variable<&ServerConfig::_neiwang_cdn>("_neiwang_cdn")
        .variable<&ServerConfig::luaPath>("luaPath")
        .variable<&ServerConfig::configPath>("configPath")
        .variable<&ServerConfig::isLuaPack>("isLuaPack")
        .variable<&ServerConfig::serverId>("serverId")
        .variable<&ServerConfig::serverName>("serverName")
        .variable<&ServerConfig::IMEI>("IMEI")
        .variable<&ServerConfig::IMSI>("IMSI")
        .variable<&ServerConfig::IDFA>("IDFA")
        .variable<&ServerConfig::IDFV>("IDFV")
        .variable<&ServerConfig::switchingUserInfo>("switchingUserInfo")
        .variable<&ServerConfig::agentCode>("agentCode")
        .variable<&ServerConfig::sdkUserId>("sdkUserId");
}

}  // namespace client
