#include "client/config/tables/LangConfigData.h"
#include "client/core/TimeTransform.h"
#include "engine/app/Clock.h"
#include "engine/core/Error.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <ctime>

namespace client {
namespace {

constexpr int hour = 3600;
constexpr int day = 24 * hour;

/// These tests use the time zone of London, where it is 15 June 2100, 12:00.
class TimeTransformTest : public testing::Test {
protected:
    TimeTransformTest() {
        setenv("TZ", "GMT0BST,M3.5.0/1,M10.5.0", 1);
        tzset();

        engine::Clock& clock = engine::Clock::getInstance();
        clock.freeze();
        const auto startTime = std::chrono::system_clock::time_point(std::chrono::seconds(now));
        clock.advance(std::chrono::duration<double>(startTime - clock.now()).count() + 0.1);

        const auto language = engine::make<LangConfigData>();
        language->lanDic = {{23, "d"},
                            {24, "h"},
                            {25, "m"},
                            {26, "s"},
                            {27, " days"},
                            {28, " hours"},
                            {29, "just now"},
                            {30, "long ago"},
                            {31, "yyyy/M/d HH:mm"},
                            {41, "M/d"},
                            {44, "H"},
                            {45, "M"},
                            {46, "{1} days ago"},
                            {100747, "now"},
                            {100751, " days"},
                            {100752, "a month"}};
        ConfigManager::getInstance().configs["lang"] = language;
    }

    static constexpr std::int64_t now = 4116740400;  // 11:00 UTC, which is 12:00 in London in summer
    TimeTransform& timeFormatter = TimeTransform::getInstance();
};

TEST_F(TimeTransformTest, durationsCanHaveTheFormatOfADigitalClock) {
    EXPECT_EQ(timeFormatter.transSeconds6(hour + 125, false, true), "01:02:05");
    EXPECT_EQ(timeFormatter.transSeconds6(125, false, true), "02:05");
    EXPECT_EQ(timeFormatter.transSeconds6(125, true, false), "00:02");
    EXPECT_EQ(timeFormatter.transSeconds6(100 * hour, false, false), "100:00");
    EXPECT_EQ(timeFormatter.transSeconds6(-5, false, true), "00:00");
    EXPECT_EQ(timeFormatter.transSeconds9(hour + 125), "01H02m05s");
    EXPECT_EQ(timeFormatter.transSeconds4(day - 1), "23:59:59");
    EXPECT_EQ(timeFormatter.transSeconds4(3 * day), "3 days");
    EXPECT_EQ(timeFormatter.secondFill(7, 3, "0"), "007");
    EXPECT_EQ(timeFormatter.secondFill("四", 2, "十"), "十四");
    EXPECT_EQ(timeFormatter.secondFill("7", 3, ""), "7");
}

TEST_F(TimeTransformTest, durationsAreShownInDaysHoursMinutesAndSeconds) {
    constexpr int oneDayHourMinuteAndSecond = day + hour + 61;
    EXPECT_EQ(timeFormatter.transSeconds1(oneDayHourMinuteAndSecond, true), "1d1h1m1s");
    EXPECT_EQ(timeFormatter.transSeconds1(oneDayHourMinuteAndSecond, false), "1d1h1m");
    EXPECT_EQ(timeFormatter.transSeconds1(hour, true), "1h");
    EXPECT_EQ(timeFormatter.transSeconds1(0, true), "0");
    EXPECT_EQ(timeFormatter.transSeconds1(-7, true), "");
    EXPECT_EQ(timeFormatter.transSeconds17(3725, false, true), "1h125s");
    EXPECT_EQ(timeFormatter.transSeconds3(oneDayHourMinuteAndSecond, true), "25H1M1s");
    EXPECT_EQ(timeFormatter.transSeconds3(0, false), "0m");
    EXPECT_EQ(timeFormatter.transSeconds11(oneDayHourMinuteAndSecond), "1天1时1分1秒");

    EXPECT_EQ(timeFormatter.transSeconds12(0), "0h0m");
    EXPECT_EQ(timeFormatter.transSeconds12(90), "0h1m");
    EXPECT_EQ(timeFormatter.transSeconds12(2 * hour), "2h0m");
    EXPECT_EQ(timeFormatter.transSeconds12(hour + 61), "1h1m");
    EXPECT_EQ(timeFormatter.transSeconds12(-1), "0h");
}

TEST_F(TimeTransformTest, durationsCanBeShownInTheirLargestUnitOnly) {
    EXPECT_EQ(timeFormatter.transTimeLeft(59), "0m");
    EXPECT_EQ(timeFormatter.transTimeLeft(day - 1), "23h");
    EXPECT_EQ(timeFormatter.transSeconds2(8 * day - 1), "7 days");
    EXPECT_EQ(timeFormatter.transSeconds2(8 * day), "long ago");
    EXPECT_EQ(timeFormatter.transSeconds14(30 * day - 1), "29 days");
    EXPECT_EQ(timeFormatter.transSeconds14(30 * day), "a month");

    EXPECT_EQ(timeFormatter.transSeconds16("0"), "[00922D]now[-]");
    EXPECT_EQ(timeFormatter.transSeconds16(std::to_string(now - 2 * hour)), "2 hours");
    EXPECT_EQ(timeFormatter.transSeconds16(std::to_string(now - 3 * day)), "3 days ago");
    EXPECT_THROW(timeFormatter.transSeconds16("soon"), engine::Error);
}

TEST_F(TimeTransformTest, datesUseTheTimeZoneOffsetOfTheirDay) {
    constexpr std::int64_t noonInJanuary = 1735732800;  // 2025-01-01 12:00, both in UTC and in London
    EXPECT_EQ(timeFormatter.transSeconds8(noonInJanuary, "yyyy-MM-dd HH:mm"), "2025-01-01 12:00");
    EXPECT_EQ(timeFormatter.transSeconds8(noonInJanuary + 181 * day, "yyyy-MM-dd HH:mm"), "2025-07-01 13:00");
    EXPECT_EQ(timeFormatter.transSeconds13(noonInJanuary), "2025/1/1 12:00");
    EXPECT_EQ(timeFormatter.transSeconds13(9'999'999'999, "yyyy"), "2286");  // how some servers write "never"
    EXPECT_THROW(timeFormatter.transSeconds8(~0ull, "yyyy"), engine::Error);

    EXPECT_EQ(TimeTransform::getFormatNormalTime(std::to_string(noonInJanuary + 65)), "2025-1-1 12:01:05");
    EXPECT_EQ(TimeTransform::getFormatNormalTime(std::to_string(now + 65)), "6-15    12:01");
    EXPECT_EQ(TimeTransform::getFormatNormalTime(std::to_string(now - day)), "6-14 12:00:00");
    EXPECT_EQ(TimeTransform::getFormatNormalTime2(std::to_string(now - day)), "06/14 12:00:00");
    EXPECT_EQ(TimeTransform::GetUnix(), std::to_string(now));
}

TEST_F(TimeTransformTest, aDeadlineIsShownAsTheEndOfItsDay) {
    EXPECT_EQ(timeFormatter.abortSeconds(0), "6/15 23h59m");
    EXPECT_EQ(timeFormatter.abortSeconds(12 * hour - 1), "6/15 23h59m");
    EXPECT_EQ(timeFormatter.abortSeconds(12 * hour), "6/16 23h59m");
}

}  // namespace
}  // namespace client
