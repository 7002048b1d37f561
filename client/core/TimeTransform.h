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

    /// Puts fillStr in front until the text has `len` characters.
    std::string secondFill(const std::string& orgStr, std::int32_t len, const std::string& fillStr) const;
    std::string secondFill(std::int32_t orgStr, std::int32_t len, const std::string& fillStr) const;

    // Like a clock.

    /// "01:02:05". Without the hours if they are 0, unless showHour is set.
    std::string transSeconds6(std::int32_t sec, bool showHour, bool showSecs) const;
    /// "01h02m05s"
    std::string transSeconds9(std::int32_t sec) const;
    /// "01:02:05", and from a day on "3 days".
    std::string transSeconds4(std::int64_t HowManySecond) const;

    // Every unit that isn't zero: "1 day 2 hours 5 minutes 3 seconds". Nothing for a negative count.

    std::string transSeconds1(std::int32_t HowManySecond, bool showSecond) const;
    /// With other words for hours and minutes.
    std::string transSeconds15(std::int32_t HowManySecond, bool showSecond) const;
    /// If showMinute is false, the seconds go up to 3599.
    std::string transSeconds17(std::int32_t HowManySecond, bool showMinute, bool showSecond) const;
    /// Without days: "26 hours".
    std::string transSeconds3(std::int32_t HowManySecond, bool showSecond) const;

    // Always the same units.

    /// "0 hours 1 minutes"
    std::string transSeconds12(std::int32_t HowManySecond) const;
    /// Days, hours, minutes and seconds, in Chinese whatever the language.
    std::string transSeconds11(std::int32_t sec) const;

    // The largest unit alone.

    std::string transTimeLeft(std::int32_t HowManySecond) const;
    /// How long ago something was. Below an hour and from 8 days on, a text without a number.
    std::string transSeconds2(std::int64_t HowManySecond) const;
    /// The same from "just now" to "a year".
    std::string transSeconds14(std::int32_t sec) const;
    /// The same for a Unix time; 0 means "now", in green.
    std::string transSeconds16(const std::string& timeTick) const;

    // Unix times as dates of the local time zone. For the patterns see engine::Date.

    std::string transSeconds8(std::uint64_t sec, const std::string& str) const;
    /// An empty pattern stands for the one of the language table.
    std::string transSeconds13(std::int64_t sec, const std::string& format = "") const;
    /// Without the year if it is the current one.
    static std::string getFormatNormalTime(const std::string& timeStamp);
    static std::string getFormatNormalTime2(const std::string& timeStamp);
    /// The end of the day that is `sec` seconds ahead.
    std::string abortSeconds(std::int32_t sec) const;

    /// Now, in seconds since 1970.
    static std::string GetUnix();

private:
    TimeTransform() = default;
};

}  // namespace client
