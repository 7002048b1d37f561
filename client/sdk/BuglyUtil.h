#pragma once

#include "engine/core/Log.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Sends errors to the crash-report service, which runs on the phone's Java side. EnableBugly, a setting from
/// "sdkConfig.txt", switches the service on. Before that, and without a platform SDK, nothing is sent. Main
/// thread only.
class BuglyUtil : public engine::Permanent {
public:
    static inline bool EnableBugly = false;

    static void Init(const std::string& channel, bool catchAnrTrace, bool recordAnrMainStack,
                     const std::string& appId, bool isDebug, std::int32_t reportDelay);
    static void SetAllThreadStackEnable(bool crashEnable, bool anrEnable);
    /// Only the first call in a process has an effect.
    static void SetUserId(const std::string& uid);

    /// Called for each line of the log. Sends errors and exceptions to the service.
    static void GameLogCallback(const engine::LogLine& line);
    static void PostException(const std::string& errorType, const std::string& errorMsg,
                              const std::string& errorStack);

private:
    static void CallBuglyAPI(const std::string& methodName, const std::string& argument);

    static inline bool alreadySetupUserId = false;
};

}  // namespace client
