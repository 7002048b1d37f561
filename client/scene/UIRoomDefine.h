#pragma once

#include <cstdint>

namespace client {

/// The numbers of the rooms in the main hall. Scripts and tables use the same numbers.
struct UIRoomDefine {
    static constexpr std::int32_t UIROOM_MAIN_HALL = 0;
    static constexpr std::int32_t UIROOM_MAIN_TONGDAO = 1;    ///< the corridor
    static constexpr std::int32_t UIROOM_MAIN_CHANGKU = 2;    ///< the store
    static constexpr std::int32_t UIROOM_MAIN_ZHAOHUAN = 3;   ///< where heroes are summoned
    static constexpr std::int32_t UIROOM_MAIN_JUESE = 4;      ///< where heroes get other clothes
    static constexpr std::int32_t UIROOM_MAIN_LIANMENG = 5;   ///< the room of the alliance
    static constexpr std::int32_t UIROOM_MAIN_RENWU = 6;      ///< the room of the quests
    static constexpr std::int32_t UIROOM_MAIN_SHANGDIAN = 7;  ///< the shop
};

}  // namespace client
