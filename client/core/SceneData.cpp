#include "client/core/SceneData.h"

#include "client/core/Deployment.h"

namespace client {

void SceneData::init() {
    const Deployment& deployment = Deployment::getInstance();
    center_server = deployment.centerServer;
    cdn_server = deployment.contentServer;
    ip = deployment.testAddress;
    key = deployment.loginKey;
}

}  // namespace client
