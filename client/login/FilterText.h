#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace client {

/// Finds and masks forbidden words in what players write. So far it has no word lists, so nothing is
/// forbidden.
class FilterText : public engine::Permanent {
public:
    static FilterText& GetInstance() {
        static FilterText& instance = *new FilterText;
        return instance;
    }

    std::string GetFilterStr(const std::string& text, std::int32_t /*type*/) const { return text; }
    bool IsInvalid(const std::string& /*text*/, bool /*isShieldSpace*/, std::int32_t /*type*/) const {
        return false;
    }
};

}  // namespace client
