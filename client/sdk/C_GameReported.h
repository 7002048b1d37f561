#pragma once

#include "engine/core/Json.h"
#include "engine/core/Log.h"

#include <cstdint>

namespace client {

/// Tells the operators how far the player has come. So far only the log hears it.
class C_GameReported {
public:
    enum ReportedTypeV2 : std::int32_t {
        update_done = 6,
        update_download = 7,
        update_download_complete = 8,
        start_loading = 20,
        finish_loading = 21
    };

    static void reportedDataV2(ReportedTypeV2 type, const engine::Json::Members& params = {}) {
        engine::log::plain("reportedDataV2 {} , json:{}", static_cast<std::int32_t>(type),
                           engine::Json(params).write());
    }
};

}  // namespace client
