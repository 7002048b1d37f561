#pragma once

#include "engine/core/OrderedMap.h"

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace engine {

/// A JSON value. Members keep their order; if two have the same name, the later one counts. A missing member
/// or element reads as null, at any depth, so that settings and answers can be read without a check at every
/// step:
///
///     const Json answer = Json::read(text);
///     if (answer["code"].toInt32() == 1) show(answer["data"]["title"].toText("Notice"));
class Json {
public:
    using List = std::vector<Json>;
    using Members = OrderedMap<std::string, Json>;

    Json() = default;
    Json(std::nullptr_t) {}
    Json(std::same_as<bool> auto value) : data(value) {}
    Json(std::integral auto value) requires(!std::same_as<decltype(value), bool>);
    /// Infinity and NaN become null. A float keeps its short form: 0.1f is written as 0.1.
    Json(double value);
    Json(float value);
    Json(const char* value) : data(std::string(value)) {}
    Json(std::string_view value) : data(std::string(value)) {}
    Json(std::string value) : data(std::move(value)) {}
    Json(List value);
    Json(Members value);

    /// Throws FormatError unless the text is one complete JSON value.
    static Json read(std::string_view text);
    /// The value as JSON text, on one line and without blanks.
    std::string write() const;

    bool isNull() const;
    bool isObject() const;
    bool isList() const;
    bool isText() const;
    bool isNumber() const;
    bool isBoolean() const;

    /// The member or element. Null if it is missing, or if this isn't an object or a list.
    const Json& operator[](std::string_view name) const;
    const Json& operator[](const char* name) const { return (*this)[std::string_view(name)]; }
    const Json& operator[](std::integral auto index) const {
        return element(static_cast<std::size_t>(index));
    }
    /// True if the member exists, even if it is null.
    bool has(std::string_view name) const { return members().contains(name); }

    /// The members or elements, for loops. Empty if this isn't an object or a list.
    const Members& members() const;
    const List& list() const;

    /// Numbers and booleans are also read from texts, since servers and tables write them both ways. Null
    /// gives `ifNull`. Any other value that isn't of the requested type throws FormatError, for example 5.5
    /// for toInt32() and 1 for toBoolean(). toText() converts any value, and writes an object or a list as
    /// JSON.
    std::string toText(std::string_view ifNull = {}) const;
    std::int32_t toInt32(std::int32_t ifNull = 0) const;
    std::int64_t toInt64(std::int64_t ifNull = 0) const;
    float toFloat(float ifNull = 0) const;
    double toDouble(double ifNull = 0) const;
    bool toBoolean(bool ifNull = false) const;

    /// If this isn't an object, set() first replaces it by an empty object. If this isn't a list, add() first
    /// replaces it by an empty list.
    Json& set(std::string_view name, Json value);
    Json& add(Json value);

    bool operator==(const Json& other) const;

private:
    const Json& element(std::size_t index) const;

    /// The members are stored outside the Json value, since they are large and most values have none. A copy
    /// of the object has its own members.
    struct Object {
        std::unique_ptr<Members> members;
        Object(Members members);
        Object(const Object& other);
        Object(Object&&) noexcept;
        Object& operator=(Object other) noexcept;
        ~Object();
        bool operator==(const Object& other) const;
    };

    std::variant<std::nullptr_t, bool, std::int64_t, std::uint64_t, double, std::string, List, Object> data;
};

Json::Json(std::integral auto value) requires(!std::same_as<decltype(value), bool>) {
    if (std::in_range<std::int64_t>(value))
        data = static_cast<std::int64_t>(value);
    else
        data = static_cast<std::uint64_t>(value);
}

}  // namespace engine
