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

TEST(Date, showsLocalTimeWithTheOffsetOfThatInstant) {
    ::setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    ::tzset();
    EXPECT_EQ(Date::local(instant(1738325109)).text(), "2025-01-31 13:05:09");
    EXPECT_EQ(Date::local(instant(1753963509)).text(), "2025-07-31 14:05:09") << "summer time";
    EXPECT_EQ(Date::localOffset(instant(0)), 1h);
    EXPECT_EQ(Date::utc(instant(1738325109)).text("T"), "12:05:09");
    EXPECT_EQ(Date::utc(instant(-1)).text(), "1969-12-31 23:59:59");
}

TEST(Date, countsTicksSinceTheYearOne) {
    EXPECT_EQ(Date::unixEpoch().sinceYearOne().count(), 621355968000000000);
    EXPECT_EQ(Date(Date::Ticks(621355968001234567)).text("ss.fffffff"), "00.1234567");
    const Date date = Date::unixEpoch() + 1738325109123ms;
    EXPECT_EQ(date.millisecond(), 123);
    EXPECT_EQ(date.weekday(), 5);
    EXPECT_EQ(std::chrono::floor<std::chrono::seconds>(date - Date::unixEpoch()), 1738325109s);
}

TEST(Date, refusesWhatIsInNoCalendar) {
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

TEST(Date, writesAndReadsThePatternsOfTables) {
    const Date date(2025, 3, 7, 15, 4, 5);
    const struct {
        const char* pattern;
        const char* text;
        Date read;
    } cases[] = {
        {"yyyy-MM-dd HH:mm:ss", "2025-03-07 15:04:05", date},
        {"yyyyMMddHHmmss", "20250307150405", date},
        {"yyyy年M月d日", "2025年3月7日", {2025, 3, 7}},
        {"yy/MM/dd h:mm tt", "25/03/07 3:04 PM", {2025, 3, 7, 15, 4}},
        {"dddd, d MMMM yyyy", "Friday, 7 March 2025", {2025, 3, 7}},
        {"ddd d MMM H'h'm\\m", "Fri 7 Mar 15h4m", {2024, 3, 7, 15, 4}},
        {"%d", "7", {2024, 1, 7}},
        {"T", "15:04:05", {2024, 1, 1, 15, 4, 5}},
        {"d", "2025-03-07", {2025, 3, 7}},
        {"", "2025-03-07 15:04:05", date},
    };
    const Date today(2024, 12, 22);
    for (const auto& [pattern, text, read] : cases) {
        EXPECT_EQ(date.text(pattern), text);
        EXPECT_EQ(Date::read(text, pattern, today).text(), read.text()) << pattern;
    }
    EXPECT_EQ(Date(2025, 1, 1, 0, 5).text("hh:mm t"), "12:05 A");
    EXPECT_EQ(Date::read("12:05 AM", "hh:mm tt").hour(), 0);
    EXPECT_EQ(Date::read("0.5", "s.f").millisecond(), 500);
}

TEST(Date, refusesOtherTextsAndPatterns) {
    for (const char* pattern : {"x", "yyyy 'open", "HH\\", "dddddd", "zzz"})
        EXPECT_THROW(Date().text(pattern), ArgumentError) << pattern;
    for (const char* text :
         {"", "2025-03", "2025-3-07", "2025-13-01", "2025-02-29", "2025-03-07x", "0000-01-01"})
        EXPECT_THROW(Date::read(text, "yyyy-MM-dd"), FormatError) << text;
}

}  // namespace
}  // namespace engine
