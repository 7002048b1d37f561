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
    /// 100 ns.
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    using Instant = std::chrono::system_clock::time_point;

    /// 1 January of year 1, 00:00.
    constexpr Date() : ticks(0) {}
    /// These throw ArgumentError when there is no such date.
    explicit Date(Ticks sinceYearOne);
    Date(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);

    static Date utc(Instant instant);
    /// In the machine's time zone, with its offset at that instant.
    static Date local(Instant instant);
    static std::chrono::seconds localOffset(Instant instant);
    /// Unix time as UTC: Date::unixEpoch() + std::chrono::seconds(time).
    static Date unixEpoch() { return {1970, 1, 1}; }

    Ticks sinceYearOne() const { return ticks; }
    int year() const;
    int month() const;    ///< 1 to 12
    int day() const;      ///< 1 to 31
    int weekday() const;  ///< 0 is Sunday
    int hour() const;
    int minute() const;
    int second() const;

    /// Throws ArgumentError when the result isn't in the years 1 to 9999, however large the number is.
    template <std::signed_integral Count, class Period>
    Date operator+(std::chrono::duration<Count, Period> time) const {
        // Compared in the caller's unit, since ticks could overflow. Finer units can't hold that much time.
        if constexpr (std::ratio_greater_equal_v<Period, Ticks::period>)
            if (time > wholeCalendar || time < -wholeCalendar) throwOutOfRange();
        return Date(ticks + std::chrono::floor<Ticks>(time));
    }
    Ticks operator-(const Date& other) const { return ticks - other.ticks; }
    auto operator<=>(const Date&) const = default;

    /// "2025-01-31 13:05:09".
    std::string text() const { return text("G"); }

    /// By a pattern from a table or a script, like "yyyy/M/d HH:mm":
    ///
    ///     yyyy yy      year             HH H  hour 0 to 23    fff  milliseconds (f to fffffff)
    ///     MMMM MMM     English name     hh h  hour 1 to 12    tt   AM or PM
    ///     MM M         month            mm m  minute          '..' as it stands, also \x and "..."
    ///     dddd ddd     English name     ss s  second
    ///     dd d         day
    ///
    /// Two letters mean a leading zero. Everything else stands for itself. A single letter is a whole
    /// pattern: "d" the date, "t" and "T" the time without and with seconds, "g" and "G" both. A pattern that
    /// makes no sense throws ArgumentError.
    std::string text(std::string_view pattern) const;

private:
    static constexpr std::chrono::days wholeCalendar{3'652'059};
    [[noreturn]] static void throwOutOfRange();

    Ticks ticks;
};

}  // namespace engine
