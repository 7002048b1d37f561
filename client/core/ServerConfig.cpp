#include "client/core/ServerConfig.h"

#include "client/config/LanUtil.h"
#include "client/core/Deployment.h"
#include "client/sdk/SDKPlatform.h"
#include "engine/app/Files.h"
#include "engine/app/StoredSettings.h"

namespace client {

std::string ServerConfig::luaPath = engine::files::fullPath("../lua");
std::string ServerConfig::configPath = engine::files::fullPath("../config");

void ServerConfig::initLocalTest() {
    const Deployment& deployment = Deployment::getInstance();
    userID = engine::StoredSettings::getInstance().getString("userId", "fff");
    market = 5000001;
    if (SDKPlatform::CUR_PLATFORM == nosdk) {
        center_server = deployment.developerCenterServer;
        cdn_server = deployment.developerContentServer;
    }
    single_port = 8080;
    time = "1234214";
    flag = "hi";
    ip = deployment.testAddress;
    isp = 0;
    sign = "test";
    paltform = "test";
    channel = "nosdk";
    key = deployment.developerKey;
    sId.clear();
    _neiwang_cdn = deployment.intranetContentServer;
}

void ServerConfig::resetServer() {
    cdn_server = LanUtil::formateStr({cdn_server, SDKPlatform::ChannelID.value_or("")});
    center_server = LanUtil::formateStr({center_server, SDKPlatform::ChannelID.value_or("")});
}

}  // namespace client
