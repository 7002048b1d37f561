#include "client/core/DataUtils.h"

#include "engine/core/Number.h"

#include <fmt/format.h>

namespace client {

std::int32_t DataUtils::absInt(std::int32_t value) {
    // Calculates with unsigned numbers, because the smallest integer has no positive counterpart.
    return value < 0 ? static_cast<std::int32_t>(0u - static_cast<std::uint32_t>(value)) : value;
}

std::string DataUtils::ToMoneyForm(std::int64_t money) {
    return engine::toTextWithCommas(money, 2);
}

std::string DataUtils::UrlEncode(const std::string& str) {
    std::string encoded;
    for (const char byte : str) encoded += fmt::format("%{:x}", static_cast<unsigned char>(byte));
    return encoded;
}

}  // namespace client
