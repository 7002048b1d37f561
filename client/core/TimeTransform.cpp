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

std::string word(std::int32_t key) {
    return LanUtil::getValue(key);
}
std::string counted(std::int64_t count, std::int32_t unit) {
    return std::to_string(count) + word(unit);
}

struct Unit {
    int length;
    std::int32_t word;
};

/// Writes a duration in these units, which begin with the largest. Units that would be 0 are left out.
std::string durationText(int rest, std::initializer_list<Unit> units, bool showSecond) {
    std::string text;
    for (const Unit& unit : units) {
        if (rest < unit.length) continue;
        text += counted(rest / unit.length, unit.word);
        rest %= unit.length;
    }
    if (rest >= 1 && showSecond) text += counted(rest, 26);
    return text;
}

Date::Instant now() {
    return engine::Clock::getInstance().now();
}

Date localTime(std::int64_t unixTime) {
    // Date::Instant ends in the year 2262. Later times have the time zone's offset of that year.
    const std::int64_t known = std::clamp<std::int64_t>(unixTime, -9'000'000'000, 9'000'000'000);
    return Date::unixEpoch() + seconds(unixTime) + Date::localUtcOffset(Date::Instant(seconds(known)));
}

std::int64_t unixNow() {
    return std::chrono::round<seconds>(now().time_since_epoch()).count();
}

}  // namespace

TimeTransform& TimeTransform::getInstance() {
    static TimeTransform& instance = *new TimeTransform;
    return instance;
}

std::string TimeTransform::secondFill(const std::string& orgStr, std::int32_t len,
                                      const std::string& fillStr) const {
    const auto step = static_cast<std::int64_t>(engine::text::length(fillStr));
    std::string filling;
    if (step > 0)
        for (auto missing = len - static_cast<std::int64_t>(engine::text::length(orgStr)); missing > 0;
             missing -= step)
            filling += fillStr;
    return filling + orgStr;
}

std::string TimeTransform::secondFill(std::int32_t orgStr, std::int32_t len,
                                      const std::string& fillStr) const {
    return secondFill(std::to_string(orgStr), len, fillStr);
}

std::string TimeTransform::transSeconds6(std::int32_t sec, bool showHour, bool showSecs) const {
    const int count = std::max(sec, 0);
    std::string text;
    if (count >= hour || showHour) text = fmt::format("{:02}:", count / hour);
    text += fmt::format("{:02}", count / minute % 60);
    if (showSecs) text += fmt::format(":{:02}", count % 60);
    return text;
}

std::string TimeTransform::transSeconds9(std::int32_t sec) const {
    const int count = std::max(sec, 0);
    return fmt::format("{:02}{}{:02}{}{:02}{}", count / hour, word(44), count / minute % 60, word(25),
                       count % 60, word(26));
}

std::string TimeTransform::transSeconds4(std::int64_t HowManySecond) const {
    if (HowManySecond == 0) return "0";
    if (HowManySecond >= day) return counted(HowManySecond / day, 27);
    return transSeconds6(static_cast<std::int32_t>(std::max<std::int64_t>(HowManySecond, 0)), true, true);
}

std::string TimeTransform::transSeconds1(std::int32_t HowManySecond, bool showSecond) const {
    return transSeconds17(HowManySecond, true, showSecond);
}

std::string TimeTransform::transSeconds15(std::int32_t HowManySecond, bool showSecond) const {
    if (HowManySecond == 0) return "0";
    return durationText(HowManySecond, {{day, 23}, {hour, 120809}, {minute, 120808}}, showSecond);
}

std::string TimeTransform::transSeconds17(std::int32_t HowManySecond, bool showMinute,
                                          bool showSecond) const {
    if (HowManySecond == 0) return "0";
    return showMinute ? durationText(HowManySecond, {{day, 23}, {hour, 24}, {minute, 25}}, showSecond)
                      : durationText(HowManySecond, {{day, 23}, {hour, 24}}, showSecond);
}

std::string TimeTransform::transSeconds3(std::int32_t HowManySecond, bool showSecond) const {
    if (HowManySecond == 0) return "0" + word(showSecond ? 26 : 25);
    return durationText(HowManySecond, {{hour, 44}, {minute, 45}}, showSecond);
}

std::string TimeTransform::transSeconds12(std::int32_t HowManySecond) const {
    if (HowManySecond < 0) return "0" + word(24);
    return counted(HowManySecond / hour, 24) + counted(HowManySecond % hour / minute, 25);
}

std::string TimeTransform::transSeconds11(std::int32_t sec) const {
    return fmt::format("{}天{}时{}分{}秒", sec / day, sec / hour % 24, sec / minute % 60, sec % 60);
}

std::string TimeTransform::transTimeLeft(std::int32_t HowManySecond) const {
    if (HowManySecond == 0) return "0";
    if (HowManySecond >= day) return counted(HowManySecond / day, 23);
    if (HowManySecond >= hour) return counted(HowManySecond / hour, 24);
    return counted(std::max(HowManySecond, 0) / minute, 25);
}

std::string TimeTransform::transSeconds2(std::int64_t HowManySecond) const {
    if (HowManySecond == 0) return "0";
    if (HowManySecond >= 8 * day) return word(30);
    if (HowManySecond >= day) return counted(HowManySecond / day, 27);
    if (HowManySecond >= hour) return counted(HowManySecond / hour, 28);
    return word(29);
}

std::string TimeTransform::transSeconds14(std::int32_t sec) const {
    if (sec < 1) return word(100747);
    if (sec < minute) return word(100748);
    if (sec < hour) return counted(sec / minute, 100749);
    if (sec < day) return counted(sec / hour, 100750);
    if (sec < 30 * day) return counted(sec / day, 100751);
    if (sec < 90 * day) return word(100752);
    if (sec < 180 * day) return word(100753);
    if (sec < 360 * day) return word(100754);
    return word(100755);
}

std::string TimeTransform::transSeconds16(const std::string& timeTick) const {
    const auto since = engine::readNumber<std::int64_t>(timeTick);
    if (since < 1) return "[00922D]" + word(100747) + "[-]";
    const std::int64_t elapsed = unixNow() - since;
    if (elapsed < hour) return word(29);
    if (elapsed < day) return counted(elapsed / hour, 28);
    if (elapsed >= 8 * day) return word(30);
    return LanUtil::formateStr({word(46), std::to_string(elapsed / day)});
}

std::string TimeTransform::transSeconds8(std::uint64_t sec, const std::string& str) const {
    return localTime(static_cast<std::int64_t>(std::min<std::uint64_t>(sec, INT64_MAX))).text(str);
}

std::string TimeTransform::transSeconds13(std::int64_t sec, const std::string& format) const {
    return localTime(sec).text(format.empty() ? word(31) : format);
}

std::string TimeTransform::getFormatNormalTime(const std::string& timeStamp) {
    const Date time = localTime(engine::readNumber<std::int64_t>(timeStamp));
    const Date today = Date::local(now());
    if (time.year() < today.year()) return time.text("yyyy-M-d H:mm:ss");
    // Month and day are compared separately, so on 15 June, 1 July counts as a past date.
    if (time.month() >= today.month() && time.day() >= today.day()) return time.text("M-d    H:mm");
    return time.text("M-d H:mm:ss");
}

std::string TimeTransform::getFormatNormalTime2(const std::string& timeStamp) {
    const Date time = localTime(engine::readNumber<std::int64_t>(timeStamp));
    return time.text(time.year() < Date::local(now()).year() ? "yyyy/MM/dd HH:mm:ss" : "MM/dd HH:mm:ss");
}

std::string TimeTransform::abortSeconds(std::int32_t sec) const {
    return Date::local(now() + seconds(sec)).text(word(41)) + " 23" + word(24) + "59" + word(25);
}

std::string TimeTransform::GetUnix() {
    return std::to_string(unixNow());
}

}  // namespace client
