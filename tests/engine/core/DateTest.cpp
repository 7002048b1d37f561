#include "engine/core/Date.h"
#include "engine/core/Error.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>
#include <limits>

namespace engine {
namespace {

using namespace std::chrono_literals;

Date::Instant instant(std::int64_t unixSeconds) {
    return Date::Instant(std::chrono::seconds(unixSeconds));
}

TEST(Date, localTimeRespectsSummerTime) {
    ::setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    ::tzset();
    EXPECT_EQ(Date::local(instant(1738325109)).text(), "2025-01-31 13:05:09");
    EXPECT_EQ(Date::local(instant(1753963509)).text(), "2025-07-31 14:05:09") << "summer time";
    EXPECT_EQ(Date::localUtcOffset(instant(0)), 1h);
    EXPECT_EQ(Date::utc(instant(1738325109)).text("T"), "12:05:09");
    EXPECT_EQ(Date::utc(instant(-1)).text(), "1969-12-31 23:59:59");
}

TEST(Date, datesCountTicksSinceTheYearOne) {
    EXPECT_EQ(Date::unixEpoch().ticksSinceYearOne().count(), 621355968000000000);
    EXPECT_EQ(Date(Date::Ticks(621355968001234567)).text("ss.fffffff"), "00.1234567");
    const Date date = Date::unixEpoch() + 1738325109123ms;
    EXPECT_EQ(date.weekday(), 5);
    EXPECT_EQ(std::chrono::floor<std::chrono::seconds>(date - Date::unixEpoch()), 1738325109s);
}

TEST(Date, invalidDatesAndDatesOutOfRangeAreRefused) {
    EXPECT_THROW(Date::unixEpoch() + std::chrono::seconds(std::numeric_limits<std::int64_t>::max()),
                 ArgumentError);
    EXPECT_THROW(Date::unixEpoch() + std::chrono::seconds(std::numeric_limits<std::int64_t>::min()),
                 ArgumentError);
    EXPECT_THROW(Date::unixEpoch() + Date::Ticks::max(), ArgumentError);
    EXPECT_THROW(Date() + -1ms, ArgumentError);
    EXPECT_THROW(Date(2025, 2, 29), ArgumentError);
    EXPECT_THROW(Date(2025, 1, 1, 24), ArgumentError);
    EXPECT_EQ((Date(9999, 12, 31) + 86399s).text(), "9999-12-31 23:59:59");
}

TEST(Date, datesAreFormattedByAPattern) {
    const Date date(2025, 3, 7, 15, 4, 5);
    const struct {
        const char* pattern;
        const char* text;
    } cases[] = {
        {"yyyy-MM-dd HH:mm:ss", "2025-03-07 15:04:05"},
        {"yyyyMMddHHmmss", "20250307150405"},
        {"yyyy年M月d日", "2025年3月7日"},
        {"yy/MM/dd h:mm tt", "25/03/07 3:04 PM"},
        {"dddd, d MMMM yyyy", "Friday, 7 March 2025"},
        {"ddd d MMM H'h'm\\m", "Fri 7 Mar 15h4m"},
        {"%d", "7"},
        {"T", "15:04:05"},
        {"d", "2025-03-07"},
        {"", "2025-03-07 15:04:05"},
    };
    for (const auto& [pattern, text] : cases) EXPECT_EQ(date.text(pattern), text);
    EXPECT_EQ(Date(2025, 1, 1, 0, 5).text("hh:mm t"), "12:05 A");
}

TEST(Date, invalidDatePatternsAreRefused) {
    for (const char* pattern : {"x", "yyyy 'open", "HH\\", "dddddd", "zzz"})
        EXPECT_THROW(Date().text(pattern), ArgumentError) << pattern;
}

}  // namespace
}  // namespace engine
