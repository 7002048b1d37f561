#pragma once

#include <cstdint>

namespace client {

/// The rooms of the main hall, as scripts and tables number them.
struct UIRoomDefine {
    static constexpr std::int32_t UIROOM_MAIN_HALL = 0;
    static constexpr std::int32_t UIROOM_MAIN_TONGDAO = 1;    ///< the corridor
    static constexpr std::int32_t UIROOM_MAIN_CHANGKU = 2;    ///< the store
    static constexpr std::int32_t UIROOM_MAIN_ZHAOHUAN = 3;   ///< where heroes are summoned
    static constexpr std::int32_t UIROOM_MAIN_JUESE = 4;      ///< where they are dressed
    static constexpr std::int32_t UIROOM_MAIN_LIANMENG = 5;   ///< of the alliance
    static constexpr std::int32_t UIROOM_MAIN_RENWU = 6;      ///< the quests
    static constexpr std::int32_t UIROOM_MAIN_SHANGDIAN = 7;  ///< the shop
};

}  // namespace client
