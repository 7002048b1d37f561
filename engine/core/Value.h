#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <variant>
#include <vector>

namespace engine {

class Value;
namespace script {
struct ClassInfo;
}

/// Raw bytes, where they must be distinguished from text. Elsewhere a byte buffer is a plain std::string.
struct Bytes {
    std::string data;
    bool operator==(const Bytes&) const = default;
};

/// A Lua table or function that C++ code holds. The code in engine/script makes these objects. Two of them
/// are equal if they refer to the same table or function.
class ScriptValue : public Shared {
public:
    virtual bool isFunction() const = 0;
    virtual bool equals(const ScriptValue& other) const = 0;
};

/// Stored in a Value when a script passes a manager or another object that lives as long as the process.
struct PermanentObject {
    void* object;
    const std::type_info* type;
    const script::ClassInfo* classInfo;
    bool operator==(const PermanentObject&) const = default;
};

using ValueList = std::vector<Value>;

/// A value whose type isn't fixed: an event argument, list data, a value from a script. Reading it as another
/// type gives an empty result.
class Value {
public:
    enum class Kind { none, boolean, int32, int64, decimal, text, vector, list, object, table, function };

    Value() = default;
    Value(std::nullptr_t) {}
    Value(bool value) : data(value) {}
    template <std::integral T>
    requires(!std::same_as<T, bool>) Value(T value)
        : data(static_cast<std::conditional_t<(sizeof(T) < 4 || std::same_as<T, std::int32_t>), std::int32_t,
                                              std::int64_t>>(value)) {}
    template <std::floating_point T>
    Value(T value) : data(static_cast<double>(value)) {}
    Value(const char* value) : data(std::string(value)) {}
    Value(std::string value) : data(std::move(value)) {}
    Value(std::string_view value) : data(std::string(value)) {}
    Value(const Vector3& value) : data(value) {}
    /// Copies of this Value share the list, so a change to the list is seen in all copies.
    Value(ValueList value) : data(std::make_shared<ValueList>(std::move(value))) {}
    Value(std::shared_ptr<ValueList> value) {
        if (value) data = std::move(value);
    }
    template <std::derived_from<Tracked> T>
    Value(const Handle<T>& value) {
        if (value) data = Handle<Tracked>(value);
    }
    template <std::derived_from<Tracked> T>
    Value(T* value) : Value(Handle<T>(value)) {}
    template <std::derived_from<Shared> T>
    Value(const std::shared_ptr<T>& value) {
        if (value) data = std::shared_ptr<Shared>(value);
    }
    Value(const PermanentObject& value) : data(value) {}

    Kind kind() const;
    /// True for an empty value, and for an object that was destroyed.
    bool isNull() const { return kind() == Kind::none; }

    /// Numbers are converted: 5.0 can be read as an integer, but 5.5 can't. asDouble() rounds integers that
    /// are too large for a double.
    std::optional<std::int32_t> asInt32() const;
    std::optional<std::int64_t> asInt64() const;
    std::optional<double> asDouble() const;
    std::optional<bool> asBoolean() const;
    /// Null if the value is of another kind. The pointers point into this value.
    const std::string* asText() const { return std::get_if<std::string>(&data); }
    const Vector3* asVector() const { return std::get_if<Vector3>(&data); }
    const PermanentObject* asPermanentObject() const { return std::get_if<PermanentObject>(&data); }
    std::shared_ptr<ValueList> asList() const;
    std::shared_ptr<ScriptValue> asScriptValue() const { return asShared<ScriptValue>(); }

    /// The engine object in this value, if it is of class T or a derived one; otherwise null.
    template <std::derived_from<Tracked> T>
    T* as() const {
        const auto* handle = std::get_if<Handle<Tracked>>(&data);
        return handle ? dynamic_cast<T*>(handle->get()) : nullptr;
    }
    /// The Shared object in this value, if it is of class T or a derived one; otherwise null.
    template <std::derived_from<Shared> T>
    std::shared_ptr<T> asShared() const {
        const auto* shared = std::get_if<std::shared_ptr<Shared>>(&data);
        return shared ? std::dynamic_pointer_cast<T>(*shared) : nullptr;
    }

    /// The value as logs and texts show it, like "True", "5" or "0.25". Empty for an empty value, and the
    /// class name for an object.
    std::string text() const;

    /// True if kind and content are equal. Objects, lists and script values are compared by identity: two
    /// separate lists are never equal, even if they have the same entries.
    bool operator==(const Value& other) const;

private:
    std::variant<std::monostate, bool, std::int32_t, std::int64_t, double, std::string, Vector3,
                 std::shared_ptr<ValueList>, Handle<Tracked>, std::shared_ptr<Shared>, PermanentObject>
        data;
};

}  // namespace engine
