#include "engine/core/Json.h"

#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Number.h"

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include <cmath>

namespace engine {
namespace {

// This value is constinit, since global objects of other files may read it in their constructors.
constinit const Json nullValue;

/// JSON that is nested deeper is refused, since it could exhaust the stack.
constexpr std::size_t maxNestedLevels = 500;

/// Builds a Json value. The JSON library's parser calls these functions for what it finds in a text.
class JsonBuilder {
public:
    Json result;

    bool null() { return addValue(Json()); }
    bool boolean(bool value) { return addValue(value); }
    bool number_integer(std::int64_t value) { return addValue(value); }
    bool number_unsigned(std::uint64_t value) { return addValue(value); }
    bool number_float(double value, const std::string&) { return addValue(value); }
    bool string(std::string& value) { return addValue(std::move(value)); }
    bool binary(nlohmann::json::binary_t&) { return false; }
    bool start_object(std::size_t) { return startContainer(Json::Members()); }
    bool start_array(std::size_t) { return startContainer(Json::List()); }
    bool key(std::string& name) {
        openContainers.back().nextMemberName = std::move(name);
        return true;
    }
    bool end_object() { return endContainer(); }
    bool end_array() { return endContainer(); }
    bool parse_error(std::size_t position, const std::string&, const nlohmann::json::exception&) {
        // The message doesn't quote the text, which may contain secrets.
        throw FormatError("no JSON from byte {} on", position);
    }

private:
    struct OpenContainer {
        Json value;
        std::string nextMemberName;
    };

    bool startContainer(Json value) {
        if (openContainers.size() == maxNestedLevels)
            throw FormatError("JSON deeper than {} levels", maxNestedLevels);
        openContainers.push_back({std::move(value), {}});
        return true;
    }
    bool endContainer() {
        Json value = std::move(openContainers.back().value);
        openContainers.pop_back();
        return addValue(std::move(value));
    }
    bool addValue(Json value) {
        if (openContainers.empty())
            result = std::move(value);
        else if (openContainers.back().value.isList())
            openContainers.back().value.add(std::move(value));
        else
            openContainers.back().value.set(openContainers.back().nextMemberName, std::move(value));
        return true;
    }

    std::vector<OpenContainer> openContainers;
};

void writeQuotedText(std::string& out, std::string_view text) {
    out += '"';
    for (const char character : text) {
        switch (character) {
            case '"': out += "\\\""; break;
            case '\\': out += "\\\\"; break;
            case '\n': out += "\\n"; break;
            case '\r': out += "\\r"; break;
            case '\t': out += "\\t"; break;
            default:
                if (static_cast<unsigned char>(character) < 0x20)
                    out += fmt::format("\\u{:04x}", character);
                else
                    out += character;
        }
    }
    out += '"';
}

void writeValue(std::string& out, const Json& value) {
    if (value.isNull()) {
        out += "null";
    } else if (value.isBoolean()) {
        out += value.toBoolean() ? "true" : "false";
    } else if (value.isText()) {
        writeQuotedText(out, fromUtf8(value.toText()));
    } else if (value.isList()) {
        const char* separator = "[";
        for (const Json& element : value.list()) {
            out += std::exchange(separator, ",");
            writeValue(out, element);
        }
        out += value.list().empty() ? "[]" : "]";
    } else if (value.isObject()) {
        const char* separator = "{";
        for (const auto& [name, member] : value.members()) {
            out += std::exchange(separator, ",");
            writeQuotedText(out, fromUtf8(name));
            out += ':';
            writeValue(out, member);
        }
        out += value.members().empty() ? "{}" : "}";
    } else {
        out += value.toText();
    }
}

}  // namespace

Json::Json(double value) {
    if (std::isfinite(value)) data = value;
}
Json::Json(float value) {
    if (std::isfinite(value)) data = readNumber<double>(engine::toText(value));
}
Json::Json(List value) : data(std::move(value)) {}
Json::Json(Members value) : data(Object(std::move(value))) {}

Json Json::read(std::string_view text) {
    const std::string validUtf8 = fromUtf8(withoutByteOrderMark(text));
    JsonBuilder builder;
    nlohmann::json::sax_parse(validUtf8, &builder);
    return std::move(builder.result);
}

std::string Json::write() const {
    std::string text;
    writeValue(text, *this);
    return text;
}

bool Json::isNull() const {
    return std::holds_alternative<std::nullptr_t>(data);
}
bool Json::isObject() const {
    return std::holds_alternative<Object>(data);
}
bool Json::isList() const {
    return std::holds_alternative<List>(data);
}
bool Json::isText() const {
    return std::holds_alternative<std::string>(data);
}
bool Json::isBoolean() const {
    return std::holds_alternative<bool>(data);
}
bool Json::isNumber() const {
    return std::holds_alternative<std::int64_t>(data) || std::holds_alternative<std::uint64_t>(data) ||
           std::holds_alternative<double>(data);
}

const Json& Json::operator[](std::string_view name) const {
    const Json* const member = members().find(name);
    return member ? *member : nullValue;
}

const Json& Json::element(std::size_t index) const {
    return index < list().size() ? list()[index] : nullValue;
}

const Json::Members& Json::members() const {
    static const Members noMembers;
    const auto* const object = std::get_if<Object>(&data);
    return object ? *object->members : noMembers;
}

const Json::List& Json::list() const {
    static const List noElements;
    const auto* const list = std::get_if<List>(&data);
    return list ? *list : noElements;
}

std::string Json::toText(std::string_view ifNull) const {
    if (isNull()) return std::string(ifNull);
    if (const auto* const text = std::get_if<std::string>(&data)) return *text;
    if (const auto* const boolean = std::get_if<bool>(&data)) return engine::toText(*boolean);
    if (const auto* const number = std::get_if<std::int64_t>(&data)) return engine::toText(*number);
    if (const auto* const number = std::get_if<std::uint64_t>(&data)) return engine::toText(*number);
    if (const auto* const number = std::get_if<double>(&data)) return engine::toText(*number);
    return write();
}

std::int32_t Json::toInt32(std::int32_t ifNull) const {
    return isNull() ? ifNull : readNumber<std::int32_t>(toText());
}
std::int64_t Json::toInt64(std::int64_t ifNull) const {
    return isNull() ? ifNull : readNumber<std::int64_t>(toText());
}
float Json::toFloat(float ifNull) const {
    return isNull() ? ifNull : readNumber<float>(toText());
}
double Json::toDouble(double ifNull) const {
    return isNull() ? ifNull : readNumber<double>(toText());
}
bool Json::toBoolean(bool ifNull) const {
    return isNull() ? ifNull : readNumber<bool>(toText());
}

Json& Json::set(std::string_view name, Json value) {
    if (!isObject()) data = Object(Members());
    std::get<Object>(data).members->set(name, std::move(value));
    return *this;
}

Json& Json::add(Json value) {
    if (!isList()) data = List();
    std::get<List>(data).push_back(std::move(value));
    return *this;
}

bool Json::operator==(const Json& other) const {
    return data == other.data;
}

Json::Object::Object(Members members) : members(std::make_unique<Members>(std::move(members))) {}
Json::Object::Object(const Object& other) : Object(*other.members) {}
Json::Object::Object(Object&&) noexcept = default;
Json::Object& Json::Object::operator=(Object other) noexcept {
    members.swap(other.members);
    return *this;
}
Json::Object::~Object() = default;
bool Json::Object::operator==(const Object& other) const {
    return *members == *other.members;
}

}  // namespace engine
