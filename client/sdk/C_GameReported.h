#pragma once

#include "engine/core/Json.h"
#include "engine/core/Shared.h"

#include <cstdint>

namespace engine::script {
class Table;
}

namespace client {

// The names of the analytics events. clang-format is off because it would align the backslashes.
// clang-format off
#define CLIENT_REPORTED_EVENTS(EVENT) \
    EVENT(open_game) \
    EVENT(start_launch) \
    EVENT(finish_launch) \
    EVENT(start_animation) \
    EVENT(finish_animation) \
    EVENT(forced_update) \
    EVENT(update_done) \
    EVENT(update_download) \
    EVENT(update_download_complete) \
    EVENT(start_update) \
    EVENT(finish_update) \
    EVENT(sdk_login_notification) \
    EVENT(notice_loading) \
    EVENT(notice_show) \
    EVENT(notice_close) \
    EVENT(start_game_page) \
    EVENT(start_get_server_list) \
    EVENT(get_server_list) \
    EVENT(select_server) \
    EVENT(click_enter) \
    EVENT(start_loading) \
    EVENT(finish_loading) \
    EVENT(create_new_role) \
    EVENT(enter_game) \
    EVENT(enter_fail) \
    EVENT(tutorial_begin) \
    EVENT(tutorial_completion) \
    EVENT(pre_initiated_checkout) \
    EVENT(client_delivery) \
    EVENT(enter_dungeon) \
    EVENT(pass_dungeon) \
    EVENT(switch_roles) \
    EVENT(trigger_levelup) \
    EVENT(join_union) \
    EVENT(pass_key_gamecard)
// clang-format on

#define CLIENT_REPORTED_EVENT(name) name,
/// The analytics events.
enum class ReportedTypeV2 : std::int32_t { CLIENT_REPORTED_EVENTS(CLIENT_REPORTED_EVENT) };
#undef CLIENT_REPORTED_EVENT

/// The kinds of reports to the centre server. Most stand for a step between the start of the client and the
/// first game scene.
enum class ReportType : std::int32_t {
    OPEN_GAME = 0,
    SDK_INIT_BEGIN = 100,
    SDK_INIT_END = 101,
    SDK_LOGIN_COMPLETE = 102,
    OPEN_LOGIN = 103,
    ENTER_SERVER_WIN = 104,
    GET_SERVER_SUCCESS = 105,
    SELECT_SERVER = 106,
    ON_VALI_CONNECT = 107,
    CREATE_ROLE = 108,
    ENTER_SCENE = 109,
    PHONE_INFO = 200,
};

/// Reports how far players get in the game, for analytics. The platform's SDK sends named events, and the
/// client itself sends a record of the device to the centre server. A lost report isn't sent again. Main
/// thread only.
class C_GameReported : public engine::Permanent {
public:
    static C_GameReported& Instance();

    /// `paramDic` is a JSON object, or null if the event has no data.
    void reportedDataV2(ReportedTypeV2 eventType, const engine::Json& paramDic = {}) const;
    void reportedDataV2FromLua(ReportedTypeV2 eventType, const engine::script::Table& paramTable) const;

    /// Sends a record of the device if `reportType` is SDK_INIT_BEGIN. Other values are ignored, because the
    /// centre server doesn't need these reports yet.
    void reportedData(ReportType reportType) const;

private:
    C_GameReported() = default;
};

}  // namespace client
