#include "engine/core/Date.h"

#include "engine/core/Error.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <ctime>
#include <vector>

namespace engine {
namespace {

using std::chrono::days;
using std::chrono::floor;

constexpr std::array<std::string_view, 12> monthNames{"January",   "February", "March",    "April",
                                                      "May",       "June",     "July",     "August",
                                                      "September", "October",  "November", "December"};
constexpr std::array<std::string_view, 7> dayNames{"Sunday",   "Monday", "Tuesday", "Wednesday",
                                                   "Thursday", "Friday", "Saturday"};

constexpr std::chrono::sys_days startOfYearOne{std::chrono::year(1) / 1 / 1};

std::chrono::year_month_day calendarDate(Date::Ticks ticks) {
    return startOfYearOne + floor<days>(ticks);
}

/// The hour, minute or second of the time of day. The ticks aren't converted to std::chrono::minutes, since
/// on some phones that type has only 32 bits and would overflow in the year 4084.
template <class Unit>
int timeOfDayPart(Date::Ticks ticks, int modulus) {
    return static_cast<int>(ticks / Unit(1) % modulus);
}

/// A part of a date pattern: a letter with the number of its repetitions, or a text that appears unchanged.
struct PatternPart {
    char letter;
    int count;
    std::string text;
};

struct PatternLetter {
    char letter;
    int maxCount;  ///< how often the letter may be repeated; 0 if text() doesn't support the letter
};
constexpr PatternLetter patternLetters[] = {{'y', 5}, {'M', 4}, {'d', 4}, {'H', 2}, {'h', 2},
                                            {'m', 2}, {'s', 2}, {'f', 7}, {'t', 2}, {'F', 0},
                                            {'g', 0}, {'z', 0}, {'K', 0}};

constexpr struct {
    char letter;
    std::string_view pattern;
} predefinedPatterns[] = {{'d', "yyyy-MM-dd"},
                          {'t', "HH:mm"},
                          {'T', "HH:mm:ss"},
                          {'g', "yyyy-MM-dd HH:mm"},
                          {'G', "yyyy-MM-dd HH:mm:ss"}};

std::vector<PatternPart> parsePattern(std::string_view pattern) {
    if (pattern.empty()) pattern = "G";
    if (pattern.size() == 1) {
        for (const auto& [letter, fullPattern] : predefinedPatterns)
            if (letter == pattern[0]) return parsePattern(fullPattern);
        throw ArgumentError("no date pattern: \"{}\"", pattern);
    }
    std::vector<PatternPart> parts;
    for (std::size_t i = 0; i < pattern.size();) {
        const char letter = pattern[i];
        if (letter == '%') {  // "%d" is only the day, but "d" alone means "yyyy-MM-dd"
            ++i;
            continue;
        }
        if (letter == '\\' || letter == '\'' || letter == '"') {
            const std::size_t end = letter == '\\' ? i + 2 : pattern.find(letter, i + 1);
            if (end > pattern.size()) throw ArgumentError("a date pattern ends too soon: \"{}\"", pattern);
            parts.push_back({0, 0, std::string(pattern.substr(i + 1, end - i - 1))});
            i = letter == '\\' ? end : end + 1;
            continue;
        }
        const std::size_t end = std::min(pattern.find_first_not_of(letter, i), pattern.size());
        const int count = static_cast<int>(end - i);
        const auto* const supportedLetter =
            std::find_if(std::begin(patternLetters), std::end(patternLetters),
                         [&](const PatternLetter& entry) { return entry.letter == letter; });
        if (supportedLetter == std::end(patternLetters)) {
            parts.push_back({0, 0, std::string(pattern.substr(i, end - i))});
        } else {
            if (count > supportedLetter->maxCount)
                throw ArgumentError("no date shows \"{}\"", pattern.substr(i, end - i));
            parts.push_back({letter, count, {}});
        }
        i = end;
    }
    return parts;
}

std::string formatPatternPart(const Date& date, char letter, int count) {
    const auto zeroPadded = [&](int value) { return fmt::format("{:0{}}", value, count); };
    switch (letter) {
        case 'y': return count > 2 ? zeroPadded(date.year()) : zeroPadded(date.year() % 100);
        case 'M':
            if (count < 3) return zeroPadded(date.month());
            return std::string(monthNames[date.month() - 1].substr(0, count == 3 ? 3 : std::string::npos));
        case 'd':
            if (count < 3) return zeroPadded(date.day());
            return std::string(dayNames[date.weekday()].substr(0, count == 3 ? 3 : std::string::npos));
        case 'H': return zeroPadded(date.hour());
        case 'h': return zeroPadded((date.hour() + 11) % 12 + 1);
        case 'm': return zeroPadded(date.minute());
        case 's': return zeroPadded(date.second());
        case 'f': return fmt::format("{:07}", date.ticksSinceYearOne().count() % 10'000'000).substr(0, count);
        default: return std::string(date.hour() < 12 ? "AM" : "PM").substr(0, count);
    }
}

}  // namespace

Date::Date(Ticks ticksSinceYearOne) : ticks(ticksSinceYearOne) {
    if (ticks < Ticks::zero() || ticks >= daysInYears1To9999) throwOutOfRange();
}

Date::Date(int year, int month, int day, int hour, int minute, int second) {
    const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month),
                                           std::chrono::day(day)};
    if (year < 1 || year > 9999 || month < 1 || month > 12 || day < 1 || day > 31 || !date.ok() || hour < 0 ||
        hour > 23 || minute < 0 || minute > 59 || second < 0 || second > 59)
        throw ArgumentError("no such date: {}-{}-{} {}:{}:{}", year, month, day, hour, minute, second);
    ticks = std::chrono::sys_days(date) - startOfYearOne;
    ticks += std::chrono::hours(hour) + std::chrono::minutes(minute) + std::chrono::seconds(second);
}

Date Date::utc(Instant instant) {
    return unixEpoch() + floor<Ticks>(instant.time_since_epoch());
}

Date Date::local(Instant instant) {
    return utc(instant) + localUtcOffset(instant);
}

std::chrono::seconds Date::localUtcOffset(Instant instant) {
    const std::time_t time = floor<std::chrono::seconds>(instant.time_since_epoch()).count();
    std::tm localTime{};
    localtime_r(&time, &localTime);
    return std::chrono::seconds(localTime.tm_gmtoff);
}

int Date::year() const {
    return static_cast<int>(calendarDate(ticks).year());
}
int Date::month() const {
    return static_cast<int>(static_cast<unsigned>(calendarDate(ticks).month()));
}
int Date::day() const {
    return static_cast<int>(static_cast<unsigned>(calendarDate(ticks).day()));
}
int Date::weekday() const {
    return static_cast<int>(std::chrono::weekday(startOfYearOne + floor<days>(ticks)).c_encoding());
}
int Date::hour() const {
    return timeOfDayPart<std::chrono::hours>(ticks, 24);
}
int Date::minute() const {
    return timeOfDayPart<std::chrono::minutes>(ticks, 60);
}
int Date::second() const {
    return timeOfDayPart<std::chrono::seconds>(ticks, 60);
}

std::string Date::text(std::string_view pattern) const {
    std::string result;
    for (const PatternPart& part : parsePattern(pattern))
        result += part.letter ? formatPatternPart(*this, part.letter, part.count) : part.text;
    return result;
}

void Date::throwOutOfRange() {
    throw ArgumentError("a date outside the years 1 to 9999");
}

}  // namespace engine
