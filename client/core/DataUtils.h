#pragma once

#include <cstdint>
#include <string>

namespace client {

class DataUtils {
public:
    static float absFloat(float value) { return value > 0 ? value : -value; }
    static std::int32_t absInt(std::int32_t value);

    /// "1,234,567", at least two digits: 5 gives "05".
    static std::string ToMoneyForm(std::int64_t money);

    /// Each byte as "%" and its hexadecimal value, without a leading zero. The servers that get it expect
    /// just that.
    static std::string UrlEncode(const std::string& str);
};

}  // namespace client
