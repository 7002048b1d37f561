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

/// A JSON value. Members keep their order; of two with one name the later counts. What is missing reads as
/// null, at any depth, so that settings and answers can be read without asking at every step:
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
    /// JSON has no infinity: that is null. A float keeps the digits that it shows: 0.1f is written as 0.1.
    Json(double value);
    Json(float value);
    Json(const char* value) : data(std::string(value)) {}
    Json(std::string_view value) : data(std::string(value)) {}
    Json(std::string value) : data(std::move(value)) {}
    Json(List value);
    Json(Members value);

    /// Throws FormatError for anything that isn't one whole JSON text.
    static Json read(std::string_view text);
    /// On one line, without blanks.
    std::string write() const;

    bool isNull() const;
    bool isObject() const;
    bool isList() const;
    bool isText() const;
    bool isNumber() const;
    bool isBoolean() const;

    /// The member or element; null when it is missing or when this isn't an object or a list.
    const Json& operator[](std::string_view name) const;
    const Json& operator[](const char* name) const { return (*this)[std::string_view(name)]; }
    const Json& operator[](std::integral auto index) const {
        return element(static_cast<std::size_t>(index));
    }
    /// Tells a missing member from one that is null.
    bool has(std::string_view name) const { return members().contains(name); }

    /// To walk them; empty when this isn't an object or a list.
    const Members& members() const;
    const List& list() const;

    /// Every scalar reads as its text, and numbers and booleans are read from the text, since servers and
    /// tables write them either way. Null gives what stands in the brackets; a text that is no such number
    /// throws FormatError. An object or a list reads as its JSON text.
    std::string toText(std::string_view ifNull = {}) const;
    std::int32_t toInt32(std::int32_t ifNull = 0) const;
    std::int64_t toInt64(std::int64_t ifNull = 0) const;
    float toFloat(float ifNull = 0) const;
    double toDouble(double ifNull = 0) const;
    bool toBoolean(bool ifNull = false) const;

    /// Makes this an object or a list if it is something else.
    Json& set(std::string_view name, Json value);
    Json& add(Json value);

    bool operator==(const Json& other) const;

private:
    const Json& element(std::size_t index) const;

    /// Copied with its content. An object is large and rare, so it lies outside.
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
