#pragma once

#include "client/core/MsgUtil.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <optional>
#include <string>

namespace client {

/// A question or notice for the player, shown by the window "TipsWindow" or "LoadTipsWindow".
class TipsData : public engine::Shared {
public:
    std::int32_t type = 1;  ///< buttons: 1 confirm and cancel, 2 only confirm, others none
    std::string des;
    // Called for "confirm" and "cancel" after the box has closed. The argument is this object.
    MsgUtil::funcDelegate onSubClick;
    MsgUtil::funcDelegate onCancelClick;
    engine::Callback<void(const std::string&)> onTxtUrlClick;
    bool hideClose = false;

    /// The buttons' texts, from the language table unless they are set.
    std::string subName() const;
    void subName(std::string text) { _subName = std::move(text); }
    std::string cancelName() const;
    void cancelName(std::string text) { _cancelName = std::move(text); }

    // The box ignores these fields. Callers may keep values in them for their callbacks.
    bool showCheckBox = false;
    std::string _checkBoxStr;
    std::string prefsName;
    engine::Value data;
    std::int32_t countDown = -1;

private:
    std::optional<std::string> _subName;
    std::optional<std::string> _cancelName;
};

}  // namespace client
