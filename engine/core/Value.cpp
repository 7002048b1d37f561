#include "engine/core/Value.h"

#include "engine/core/CallStack.h"
#include "engine/core/Number.h"

#include <fmt/format.h>

#include <cmath>
#include <limits>

namespace engine {
namespace {

template <class Integer>
std::optional<Integer> toExactInteger(double number) {
    // As a double, the highest std::int64_t is rounded up to 2^63, so the number must be below that limit.
    const double limit = std::ldexp(1.0, std::numeric_limits<Integer>::digits);
    if (!(number >= -limit && number < limit) || number != std::trunc(number)) return std::nullopt;
    return static_cast<Integer>(number);
}

std::string decimalText(double number) {
    // A value that came from a 32-bit float shows no more digits than the float had.
    const auto rounded = static_cast<float>(number);
    return rounded == number && !toExactInteger<std::int64_t>(number) ? toText(rounded) : toText(number);
}

}  // namespace

Value::Kind Value::kind() const {
    switch (data.index()) {
        case 0: return Kind::none;
        case 1: return Kind::boolean;
        case 2: return Kind::int32;
        case 3: return Kind::int64;
        case 4: return Kind::decimal;
        case 5: return Kind::text;
        case 6: return Kind::vector;
        case 7: return Kind::list;
        case 8: return std::get<Handle<Tracked>>(data) ? Kind::object : Kind::none;
        default: break;
    }
    if (const auto scriptValue = asScriptValue())
        return scriptValue->isFunction() ? Kind::function : Kind::table;
    return Kind::object;
}

std::optional<std::int64_t> Value::asInt64() const {
    if (const auto* number = std::get_if<std::int32_t>(&data)) return *number;
    if (const auto* number = std::get_if<std::int64_t>(&data)) return *number;
    if (const auto* number = std::get_if<double>(&data)) return toExactInteger<std::int64_t>(*number);
    return std::nullopt;
}

std::optional<std::int32_t> Value::asInt32() const {
    const auto number = asInt64();
    if (!number || *number != static_cast<std::int32_t>(*number)) return std::nullopt;
    return static_cast<std::int32_t>(*number);
}

std::optional<double> Value::asDouble() const {
    if (const auto* number = std::get_if<double>(&data)) return *number;
    const auto integer = asInt64();
    if (!integer) return std::nullopt;
    return static_cast<double>(*integer);
}

std::optional<bool> Value::asBoolean() const {
    const auto* boolean = std::get_if<bool>(&data);
    return boolean ? std::optional(*boolean) : std::nullopt;
}

std::shared_ptr<ValueList> Value::asList() const {
    const auto* list = std::get_if<std::shared_ptr<ValueList>>(&data);
    return list ? *list : nullptr;
}

std::string Value::text() const {
    switch (kind()) {
        case Kind::none: return {};
        case Kind::boolean: return std::get<bool>(data) ? "True" : "False";
        case Kind::int32: return std::to_string(std::get<std::int32_t>(data));
        case Kind::int64: return std::to_string(std::get<std::int64_t>(data));
        case Kind::decimal: return decimalText(std::get<double>(data));
        case Kind::text: return std::get<std::string>(data);
        case Kind::vector: {
            const Vector3& vector = std::get<Vector3>(data);
            return fmt::format("({}, {}, {})", vector.x, vector.y, vector.z);
        }
        case Kind::list: return fmt::format("list of {}", asList()->size());
        case Kind::table: return "table";
        case Kind::function: return "function";
        case Kind::object: break;
    }
    if (const PermanentObject* permanentObject = asPermanentObject())
        return shortTypeName(*permanentObject->type);
    if (const Tracked* object = as<Tracked>()) return shortTypeName(typeid(*object));
    const auto shared = asShared<Shared>();
    const Shared& object = *shared;
    return shortTypeName(typeid(object));
}

bool Value::operator==(const Value& other) const {
    const auto scriptValue = asScriptValue();
    const auto otherScriptValue = other.asScriptValue();
    if (scriptValue && otherScriptValue) return scriptValue->equals(*otherScriptValue);
    if (isNull() || other.isNull()) return isNull() == other.isNull();
    return data == other.data;
}

}  // namespace engine
