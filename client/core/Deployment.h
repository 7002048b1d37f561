#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <span>
#include <string>

namespace engine {
struct Setting;
}

namespace client {

/// The hosts, keys and accounts of the game's servers, which the client reads from the settings file before
/// the first scene. Never write any of them to a log. Any thread may read them.
class Deployment : public engine::Permanent {
public:
    static Deployment& getInstance();

    /// All settings: for each its name in the settings file, the member that stores it, and its meaning.
    std::span<const engine::Setting> allSettings();

    // A host may include a port, "host:8080". SDKPlatform::ChannelID replaces "{1}" in a host.
    std::string centerServer;
    std::string contentServer;
    std::string contentFolder;
    std::string testAddress;
    std::string loginKey;

    std::string developerCenterServer;
    std::string developerContentServer;
    std::string intranetContentServer;
    std::string developerKey;
    std::string developmentScriptDigest;

    std::string uploadSalt;
    std::string checksumPrefix;
    std::string tokenKey;
    std::int64_t tokenStartVector = 0;
    std::string codePatchKey;

    std::string crashReportId;
    std::string moderationAddress;
    std::string moderationAccount;
    std::string moderationBusiness;
    std::string moderationKey;

private:
    Deployment() = default;
};

}  // namespace client
