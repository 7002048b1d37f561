#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <string>

namespace client {

/// Asks the centre server for the notice of the day and hands it to the scripts, which show it. Main thread
/// only.
class BulletinManager : public engine::Permanent {
public:
    static BulletinManager& Instance();

    /// Requests the notice, up to three times if that fails. An empty notice isn't shown. If an earlier
    /// request waits for its next attempt, the new request replaces it.
    void bulietinRequest();
    /// Cancels the request: an answer that still arrives isn't shown.
    void cancelRequest();

private:
    void doBulietinRequest();
    void onPhpDataBulietin(const std::string& text, const engine::Value& parameter);
    void onPhpDataBulietinErrs(const std::string& text, const engine::Value& parameter);
    void RequestBulietErrorCD(float elapsed);
    void showBulletin();
    void onMainLuaLoaded(const engine::Value& argument);

    std::string bulletinStr;
    int requestNoticeErrorTimes = 0;
    // Number of calls of cancelRequest(). After a call, answers to earlier requests are ignored.
    std::int32_t cancelCount = 0;
};

}  // namespace client
