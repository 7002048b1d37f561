#pragma once

#include <chrono>
#include <compare>
#include <concepts>
#include <cstdint>
#include <ratio>
#include <string>
#include <string_view>

namespace engine {

/// A date with the time of day, from the year 1 to 9999, without a time zone. utc() and local() make it from
/// an instant, for example from Clock::now().
class Date {
public:
    /// Units of 100 ns.
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    using Instant = std::chrono::system_clock::time_point;

    /// By default, 1 January of year 1, 00:00.
    constexpr Date() : ticks(0) {}
    /// These constructors throw ArgumentError if there is no such date.
    explicit Date(Ticks ticksSinceYearOne);
    Date(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);

    static Date utc(Instant instant);
    /// The date and time in the machine's time zone. localUtcOffset() is that zone's difference from UTC at
    /// this instant.
    static Date local(Instant instant);
    static std::chrono::seconds localUtcOffset(Instant instant);
    /// For converting Unix times: Date::unixEpoch() + std::chrono::seconds(time) is the date in UTC.
    static Date unixEpoch() { return {1970, 1, 1}; }

    Ticks ticksSinceYearOne() const { return ticks; }
    int year() const;
    int month() const;    ///< 1 to 12
    int day() const;      ///< 1 to 31
    int weekday() const;  ///< 0 is Sunday
    int hour() const;
    int minute() const;
    int second() const;

    /// Throws ArgumentError if the result isn't in the years 1 to 9999, however large `duration` is.
    template <std::signed_integral Count, class Period>
    Date operator+(std::chrono::duration<Count, Period> duration) const {
        // The conversion to ticks below would overflow if `duration` were very large, so that is checked
        // first. A `duration` in a finer unit than ticks can't be so large.
        if constexpr (std::ratio_greater_equal_v<Period, Ticks::period>)
            if (duration > daysInYears1To9999 || duration < -daysInYears1To9999) throwOutOfRange();
        return Date(ticks + std::chrono::floor<Ticks>(duration));
    }
    Ticks operator-(const Date& other) const { return ticks - other.ticks; }
    auto operator<=>(const Date&) const = default;

    /// The date and time, like "2025-01-31 13:05:09".
    std::string text() const { return text("G"); }

    /// The date in the form of a pattern, like "yyyy/M/d HH:mm", which comes from a table or a script:
    ///
    ///     yyyy yy      year                 HH H  hour, 0 to 23    fff  milliseconds
    ///     MMMM MMM     name of the month    hh h  hour, 1 to 12    tt   AM or PM
    ///     MM M         month                mm m  minute
    ///     dddd ddd     name of the weekday  ss s  second
    ///     dd d         day
    ///
    /// The names are English. Numbers below 10 get a leading zero if there are two letters. "f" to "fffffff"
    /// give one to seven decimals of the second. "F", "g", "K" and "z" are invalid, and "%" is left out. All
    /// other characters appear unchanged, and so does text in single or double quotes, and any character
    /// after a backslash.
    ///
    /// A pattern that is only one letter stands for a longer one: "d" for "yyyy-MM-dd", "t" for "HH:mm", "T"
    /// for "HH:mm:ss", "g" for "yyyy-MM-dd HH:mm" and "G" for "yyyy-MM-dd HH:mm:ss". An invalid pattern
    /// throws ArgumentError.
    std::string text(std::string_view pattern) const;

private:
    static constexpr std::chrono::days daysInYears1To9999{3'652'059};
    [[noreturn]] static void throwOutOfRange();

    Ticks ticks;
};

}  // namespace engine
