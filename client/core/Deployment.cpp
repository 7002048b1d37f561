#include "client/core/Deployment.h"

#include "engine/app/Settings.h"

namespace client {

Deployment& Deployment::getInstance() {
    static Deployment& instance = *new Deployment;
    return instance;
}

std::span<const engine::Setting> Deployment::allSettings() {
    // docs/release.md shows this table, and a test compares the two.
    static const engine::Setting settings[] = {
        {"centerServer", &centerServer, "Host of the centre server: accounts, server list, notices"},
        {"contentServer", &contentServer, "Host of the content server: resources and updates"},
        {"contentFolder", &contentFolder, "Folder on the content server, with a \"/\" in front"},
        {"testAddress", &testAddress, "Game server for tests without an account, \"host:port\""},
        {"loginKey", &loginKey, "Login key that the scripts use, 32 hexadecimal digits", 32},
        {"developerCenterServer", &developerCenterServer, "Centre server of a developer's client"},
        {"developerContentServer", &developerContentServer, "Content server of a developer's client"},
        {"intranetContentServer", &intranetContentServer,
         "Content server of in-house builds, which only the scripts use"},
        {"developerKey", &developerKey, "Login key of a developer's client, 32 hexadecimal digits", 32},
        {"developmentScriptDigest", &developmentScriptDigest,
         "SHA-256 of the one test script that developers may run; empty in a release"},
        {"uploadSalt", &uploadSalt,
         "Secret for the signatures of the pictures that players upload, 22 characters", 22},
        {"checksumPrefix", &checksumPrefix,
         "Secret for the checksum of each frame to a game server, 7 characters", 7},
        {"tokenKey", &tokenKey, "Key that encrypts the token of each frame to a game server, 8 characters",
         8},
        {"tokenStartVector", &tokenStartVector,
         "Initialization vector for encrypting the token with tokenKey, a 64-bit whole number"},
        {"codePatchKey", &codePatchKey,
         "Public key for checking the signatures of scripts, code patches and application packages"},
        {"crashReportId", &crashReportId, "The client's id at the crash-report service, 10 characters", 10},
        {"moderationAddress", &moderationAddress,
         "Web address of the text moderation, which checks what players write"},
        {"moderationAccount", &moderationAccount, "Account at the text moderation, 32 hexadecimal digits",
         32},
        {"moderationBusiness", &moderationBusiness,
         "Business id at the text moderation, 32 hexadecimal digits", 32},
        {"moderationKey", &moderationKey,
         "Secret for the signatures of requests to the text moderation, 32 hexadecimal digits", 32},
    };
    return settings;
}

}  // namespace client
