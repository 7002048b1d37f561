#include "client/core/TimeTransform.h"

#include "client/config/LanUtil.h"
#include "engine/app/Clock.h"
#include "engine/core/Date.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <initializer_list>

namespace client {
namespace {

using engine::Date;
using std::chrono::seconds;

constexpr int minute = 60;
constexpr int hour = 60 * minute;
constexpr int day = 24 * hour;

// Numbers of language texts. The words for units follow a number, like "days" in "3 days".
constexpr std::int32_t daysTextId = 23;
constexpr std::int32_t hoursTextId = 24;
constexpr std::int32_t minutesTextId = 25;
constexpr std::int32_t secondsTextId = 26;
// Other words for hours and minutes, for durations that are written without days.
constexpr std::int32_t hoursWithoutDaysTextId = 44;
constexpr std::int32_t minutesWithoutDaysTextId = 45;
// Other words for hours and minutes, for transSeconds15().
constexpr std::int32_t otherHoursTextId = 120809;
constexpr std::int32_t otherMinutesTextId = 120808;

// How long ago something was.
constexpr std::int32_t elapsedDaysTextId = 27;
constexpr std::int32_t elapsedHoursTextId = 28;
constexpr std::int32_t justNowTextId = 29;
constexpr std::int32_t longAgoTextId = 30;
constexpr std::int32_t elapsedDaysPatternTextId = 46;  // "{1}" is the number of days
// The same with more steps, for transSeconds14().
constexpr std::int32_t nowTextId = 100747;
constexpr std::int32_t secondsAgoTextId = 100748;
constexpr std::int32_t minutesAgoTextId = 100749;
constexpr std::int32_t hoursAgoTextId = 100750;
constexpr std::int32_t daysAgoTextId = 100751;
constexpr std::int32_t monthAgoTextId = 100752;
constexpr std::int32_t threeMonthsAgoTextId = 100753;
constexpr std::int32_t halfYearAgoTextId = 100754;
constexpr std::int32_t yearAgoTextId = 100755;

constexpr std::int32_t datePatternTextId = 31;
constexpr std::int32_t deadlinePatternTextId = 41;

std::string localizedWord(std::int32_t textId) {
    return LanUtil::getValue(textId);
}
std::string countWithUnit(std::int64_t count, std::int32_t unitTextId) {
    return std::to_string(count) + localizedWord(unitTextId);
}

struct Unit {
    int lengthInSeconds;
    std::int32_t textId;
};

/// Writes a duration in these units, which begin with the largest. Units that would be 0 are left out.
std::string durationText(int remainingSeconds, std::initializer_list<Unit> units, bool showSecond) {
    std::string text;
    for (const Unit& unit : units) {
        if (remainingSeconds < unit.lengthInSeconds) continue;
        text += countWithUnit(remainingSeconds / unit.lengthInSeconds, unit.textId);
        remainingSeconds %= unit.lengthInSeconds;
    }
    if (remainingSeconds >= 1 && showSecond) text += countWithUnit(remainingSeconds, secondsTextId);
    return text;
}

Date::Instant now() {
    return engine::Clock::getInstance().now();
}

Date localTime(std::int64_t unixTime) {
    // Date::Instant ends in the year 2262. Times after 2255 have the time zone's offset of that year.
    const std::int64_t clampedTime = std::clamp<std::int64_t>(unixTime, -9'000'000'000, 9'000'000'000);
    return Date::unixEpoch() + seconds(unixTime) + Date::localUtcOffset(Date::Instant(seconds(clampedTime)));
}

std::int64_t unixNow() {
    return std::chrono::round<seconds>(now().time_since_epoch()).count();
}

}  // namespace

TimeTransform& TimeTransform::getInstance() {
    static TimeTransform& instance = *new TimeTransform;
    return instance;
}

std::string TimeTransform::secondFill(const std::string& text, std::int32_t minLength,
                                      const std::string& fillStr) const {
    const auto fillLength = static_cast<std::int64_t>(engine::text::length(fillStr));
    std::string filling;
    if (fillLength > 0)
        for (auto missingLength = minLength - static_cast<std::int64_t>(engine::text::length(text));
             missingLength > 0; missingLength -= fillLength)
            filling += fillStr;
    return filling + text;
}

std::string TimeTransform::secondFill(std::int32_t number, std::int32_t minLength,
                                      const std::string& fillStr) const {
    return secondFill(std::to_string(number), minLength, fillStr);
}

std::string TimeTransform::transSeconds6(std::int32_t sec, bool showHour, bool showSecs) const {
    const int totalSeconds = std::max(sec, 0);
    std::string text;
    if (totalSeconds >= hour || showHour) text = fmt::format("{:02}:", totalSeconds / hour);
    text += fmt::format("{:02}", totalSeconds / minute % 60);
    if (showSecs) text += fmt::format(":{:02}", totalSeconds % 60);
    return text;
}

std::string TimeTransform::transSeconds9(std::int32_t sec) const {
    const int totalSeconds = std::max(sec, 0);
    return fmt::format("{:02}{}{:02}{}{:02}{}", totalSeconds / hour, localizedWord(hoursWithoutDaysTextId),
                       totalSeconds / minute % 60, localizedWord(minutesTextId), totalSeconds % 60,
                       localizedWord(secondsTextId));
}

std::string TimeTransform::transSeconds4(std::int64_t totalSeconds) const {
    if (totalSeconds == 0) return "0";
    if (totalSeconds >= day) return countWithUnit(totalSeconds / day, elapsedDaysTextId);
    return transSeconds6(static_cast<std::int32_t>(std::max<std::int64_t>(totalSeconds, 0)), true, true);
}

std::string TimeTransform::transSeconds1(std::int32_t totalSeconds, bool showSecond) const {
    return transSeconds17(totalSeconds, true, showSecond);
}

std::string TimeTransform::transSeconds15(std::int32_t totalSeconds, bool showSecond) const {
    if (totalSeconds == 0) return "0";
    return durationText(totalSeconds,
                        {{day, daysTextId}, {hour, otherHoursTextId}, {minute, otherMinutesTextId}},
                        showSecond);
}

std::string TimeTransform::transSeconds17(std::int32_t totalSeconds, bool showMinute, bool showSecond) const {
    if (totalSeconds == 0) return "0";
    return showMinute
               ? durationText(totalSeconds, {{day, daysTextId}, {hour, hoursTextId}, {minute, minutesTextId}},
                              showSecond)
               : durationText(totalSeconds, {{day, daysTextId}, {hour, hoursTextId}}, showSecond);
}

std::string TimeTransform::transSeconds3(std::int32_t totalSeconds, bool showSecond) const {
    if (totalSeconds == 0) return "0" + localizedWord(showSecond ? secondsTextId : minutesTextId);
    return durationText(totalSeconds, {{hour, hoursWithoutDaysTextId}, {minute, minutesWithoutDaysTextId}},
                        showSecond);
}

std::string TimeTransform::transSeconds12(std::int32_t totalSeconds) const {
    if (totalSeconds < 0) return "0" + localizedWord(hoursTextId);
    return countWithUnit(totalSeconds / hour, hoursTextId) +
           countWithUnit(totalSeconds % hour / minute, minutesTextId);
}

std::string TimeTransform::transSeconds11(std::int32_t sec) const {
    return fmt::format("{}天{}时{}分{}秒", sec / day, sec / hour % 24, sec / minute % 60, sec % 60);
}

std::string TimeTransform::transTimeLeft(std::int32_t totalSeconds) const {
    if (totalSeconds == 0) return "0";
    if (totalSeconds >= day) return countWithUnit(totalSeconds / day, daysTextId);
    if (totalSeconds >= hour) return countWithUnit(totalSeconds / hour, hoursTextId);
    return countWithUnit(std::max(totalSeconds, 0) / minute, minutesTextId);
}

std::string TimeTransform::transSeconds2(std::int64_t totalSeconds) const {
    if (totalSeconds == 0) return "0";
    if (totalSeconds >= 8 * day) return localizedWord(longAgoTextId);
    if (totalSeconds >= day) return countWithUnit(totalSeconds / day, elapsedDaysTextId);
    if (totalSeconds >= hour) return countWithUnit(totalSeconds / hour, elapsedHoursTextId);
    return localizedWord(justNowTextId);
}

std::string TimeTransform::transSeconds14(std::int32_t sec) const {
    if (sec < 1) return localizedWord(nowTextId);
    if (sec < minute) return localizedWord(secondsAgoTextId);
    if (sec < hour) return countWithUnit(sec / minute, minutesAgoTextId);
    if (sec < day) return countWithUnit(sec / hour, hoursAgoTextId);
    if (sec < 30 * day) return countWithUnit(sec / day, daysAgoTextId);
    if (sec < 90 * day) return localizedWord(monthAgoTextId);
    if (sec < 180 * day) return localizedWord(threeMonthsAgoTextId);
    if (sec < 360 * day) return localizedWord(halfYearAgoTextId);
    return localizedWord(yearAgoTextId);
}

std::string TimeTransform::transSeconds16(const std::string& unixTime) const {
    const auto pastTime = engine::readNumber<std::int64_t>(unixTime);
    if (pastTime < 1) return "[00922D]" + localizedWord(nowTextId) + "[-]";
    const std::int64_t elapsed = unixNow() - pastTime;
    if (elapsed < hour) return localizedWord(justNowTextId);
    if (elapsed < day) return countWithUnit(elapsed / hour, elapsedHoursTextId);
    if (elapsed >= 8 * day) return localizedWord(longAgoTextId);
    return LanUtil::formateStr({localizedWord(elapsedDaysPatternTextId), std::to_string(elapsed / day)});
}

std::string TimeTransform::transSeconds8(std::uint64_t unixTime, const std::string& pattern) const {
    return localTime(static_cast<std::int64_t>(std::min<std::uint64_t>(unixTime, INT64_MAX))).text(pattern);
}

std::string TimeTransform::transSeconds13(std::int64_t unixTime, const std::string& pattern) const {
    return localTime(unixTime).text(pattern.empty() ? localizedWord(datePatternTextId) : pattern);
}

std::string TimeTransform::getFormatNormalTime(const std::string& unixTime) {
    const Date time = localTime(engine::readNumber<std::int64_t>(unixTime));
    const Date today = Date::local(now());
    if (time.year() < today.year()) return time.text("yyyy-M-d H:mm:ss");
    // Month and day are compared separately, so on 15 June, 1 July counts as a past date.
    if (time.month() >= today.month() && time.day() >= today.day()) return time.text("M-d    H:mm");
    return time.text("M-d H:mm:ss");
}

std::string TimeTransform::getFormatNormalTime2(const std::string& unixTime) {
    const Date time = localTime(engine::readNumber<std::int64_t>(unixTime));
    return time.text(time.year() < Date::local(now()).year() ? "yyyy/MM/dd HH:mm:ss" : "MM/dd HH:mm:ss");
}

std::string TimeTransform::abortSeconds(std::int32_t sec) const {
    return Date::local(now() + seconds(sec)).text(localizedWord(deadlinePatternTextId)) + " 23" +
           localizedWord(hoursTextId) + "59" + localizedWord(minutesTextId);
}

std::string TimeTransform::GetUnix() {
    return std::to_string(unixNow());
}

}  // namespace client
