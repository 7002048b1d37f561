#include "client/sdk/BuglyUtil.h"

#include "client/sdk/SDKPlatform.h"
#include "engine/app/Platform.h"
#include "engine/core/Json.h"
#include "engine/java/Java.h"

#include <utility>

namespace client {

using engine::Json;

void BuglyUtil::Init(const std::string& channel, bool catchAnrTrace, bool recordAnrMainStack,
                     const std::string& appId, bool isDebug, std::int32_t reportDelay) {
    if (!EnableBugly) return;
    const auto settings = [&](const std::string& id) {
        return Json(Json::Members{{"AppChannel", channel},
                                  {"EnableCatchAnrTrace", int{catchAnrTrace}},
                                  {"EnableRecordAnrMainStack", int{recordAnrMainStack}},
                                  {"AppId", id},
                                  {"isDebug", int{isDebug}},
                                  {"AppReportDelay", reportDelay}})
            .write();
    };
    engine::log::info("Bugly.Init:{}", settings(""));
    CallBuglyAPI("Init", settings(appId));
}

void BuglyUtil::SetAllThreadStackEnable(bool crashEnable, bool anrEnable) {
    if (!EnableBugly) return;
    CallBuglyAPI(
        "setAllThreadStackEnable",
        Json(Json::Members{{"crashEnable", int{crashEnable}}, {"anrEnable", int{anrEnable}}}).write());
}

void BuglyUtil::SetUserId(const std::string& uid) {
    if (!EnableBugly || std::exchange(alreadySetupUserId, true)) return;
    CallBuglyAPI("setUserId", uid);
}

void BuglyUtil::GameLogCallback(const engine::LogLine& line) {
    if (line.kind != engine::LogKind::error && line.kind != engine::LogKind::exception) return;
    const std::size_t colon = line.text.find(':');
    if (colon != line.text.npos)
        return PostException(line.text.substr(0, colon), line.text.substr(colon + 1), line.callStack);
    PostException(line.kind == engine::LogKind::error ? "Error" : "Exception", line.text, line.callStack);
}

void BuglyUtil::PostException(const std::string& errorType, const std::string& errorMsg,
                              const std::string& errorStack) {
    if (!EnableBugly) return;
    CallBuglyAPI(
        "postException",
        Json(Json::Members{{"errorType", errorType}, {"errorMsg", errorMsg}, {"errorStack", errorStack}})
            .write());
}

void BuglyUtil::CallBuglyAPI(const std::string& methodName, const std::string& argument) {
    if (SDKPlatform::CUR_PLATFORM == nosdk || engine::platform() != engine::Platform::android) return;
    engine::java::classNamed("com.plon.common.BuglyUtils")->call(methodName, {argument});
    engine::log::info("CallSDKInterface Bugly:{}", methodName);
}

}  // namespace client
