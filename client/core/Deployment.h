#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <span>
#include <string>

namespace engine {
struct Setting;
}

namespace client {

/// Hosts, keys and accounts, which depend on who runs the servers. The settings file fills them in before the
/// first scene. Never write any of them to a log. Any thread may read them.
class Deployment : public engine::Permanent {
public:
    static Deployment& getInstance();

    /// One line for each setting: its key in the file, where it goes and what it means.
    std::span<const engine::Setting> table();

    // Hosts may name a port, "host:8080", and may hold "{1}" for the channel id.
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
