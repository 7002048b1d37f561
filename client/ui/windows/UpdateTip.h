#pragma once

#include "client/core/MsgUtil.h"

#include <cstdint>
#include <string>

namespace client {

/// What the content update asks the player or tells him.
struct UpdateTip {
    static constexpr std::int32_t question = 1;  ///< confirm and cancel
    static constexpr std::int32_t notice = 2;    ///< confirm only

    std::string des;
    std::int32_t type = notice;
    MsgUtil::funcDelegate onSubClick = {};
    MsgUtil::funcDelegate onCancelClick = {};  ///< also when the box is closed
    // Captions, by their numbers in LangDefine.
    std::int32_t subName = 1;
    std::int32_t cancelName = 2;
    bool hideClose = true;

    void open() const;
};

}  // namespace client
