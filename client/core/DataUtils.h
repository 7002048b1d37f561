#pragma once

#include <cstdint>
#include <string>

namespace client {

class DataUtils {
public:
    static float absFloat(float value) { return value > 0 ? value : -value; }
    static std::int32_t absInt(std::int32_t value);

    /// Writes a number like "1,234,567", with at least two digits: 5 gives "05".
    static std::string ToMoneyForm(std::int64_t money);

    /// Writes each byte as "%" and its hexadecimal value without a leading zero. This isn't the usual URL
    /// encoding, but the servers that get these texts expect it.
    static std::string UrlEncode(const std::string& str);
};

}  // namespace client
