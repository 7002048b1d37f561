#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace client {

/// Turns durations in seconds and Unix times into texts for windows, with words from the language table.
/// Clock and time zone are the device's, never the game server's. The examples here are in English.
class TimeTransform : public engine::Permanent {
public:
    static TimeTransform& getInstance();

    /// Repeats fillStr in front of the text until it has `minLength` characters.
    std::string secondFill(const std::string& text, std::int32_t minLength, const std::string& fillStr) const;
    std::string secondFill(std::int32_t number, std::int32_t minLength, const std::string& fillStr) const;

    // Durations in the style of a clock.

    /// "01:02:05". The hours are left out if they are 0, unless showHour is set.
    std::string transSeconds6(std::int32_t sec, bool showHour, bool showSecs) const;
    /// "01h02m05s"
    std::string transSeconds9(std::int32_t sec) const;
    /// "01:02:05", but "0" for 0 seconds, and "3 days" if it is a day or longer.
    std::string transSeconds4(std::int64_t totalSeconds) const;

    // Durations with all units that aren't zero: "1 day 2 hours 5 minutes 3 seconds". 0 seconds give "0". The
    // text is empty if the duration is negative or shorter than the smallest unit that is shown.

    std::string transSeconds1(std::int32_t totalSeconds, bool showSecond) const;
    /// Like transSeconds1(), but with other words for hours and minutes.
    std::string transSeconds15(std::int32_t totalSeconds, bool showSecond) const;
    /// Without showMinute, minutes are written as seconds: "2 hours 303 seconds".
    std::string transSeconds17(std::int32_t totalSeconds, bool showMinute, bool showSecond) const;
    /// Like transSeconds1(), but without days: "26 hours". 0 seconds give "0 seconds" or "0 minutes".
    std::string transSeconds3(std::int32_t totalSeconds, bool showSecond) const;

    // Durations that always have the same units.

    /// "0 hours 1 minutes", but only "0 hours" if negative.
    std::string transSeconds12(std::int32_t totalSeconds) const;
    /// Days, hours, minutes and seconds, always in Chinese.
    std::string transSeconds11(std::int32_t sec) const;

    // Durations with only their largest unit.

    std::string transTimeLeft(std::int32_t totalSeconds) const;
    /// How long ago something was: "0" for 0 seconds, "just now" below an hour, then "5 hours" or "7 days",
    /// and from 8 days on "long ago".
    std::string transSeconds2(std::int64_t totalSeconds) const;
    /// How long ago something was, from "now" to "a year".
    std::string transSeconds14(std::int32_t sec) const;
    /// How long ago this Unix time was; 0 gives "now" in green.
    std::string transSeconds16(const std::string& unixTime) const;

    // Unix times as dates of the local time zone. For the patterns see engine::Date.

    std::string transSeconds8(std::uint64_t unixTime, const std::string& pattern) const;
    /// If `pattern` is empty, it comes from the language table.
    std::string transSeconds13(std::int64_t unixTime, const std::string& pattern = "") const;
    /// The year is left out unless it is a past one.
    static std::string getFormatNormalTime(const std::string& unixTime);
    static std::string getFormatNormalTime2(const std::string& unixTime);
    /// The date `sec` seconds from now, always with the time 23:59.
    std::string abortSeconds(std::int32_t sec) const;

    /// The current time, in seconds since 1970.
    static std::string GetUnix();

private:
    TimeTransform() = default;
};

}  // namespace client
