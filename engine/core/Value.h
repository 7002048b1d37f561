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

/// A Lua table or function that the core keeps; engine/script makes them. Two are equal when they are the
/// same in Lua.
class ScriptValue : public Shared {
public:
    virtual bool isFunction() const = 0;
    virtual bool equals(const ScriptValue& other) const = 0;
};

/// A manager or another object that lives as long as the process, when a script passes it as a value.
struct PermanentObject {
    void* object;
    const std::type_info* type;
    const script::ClassInfo* info;
    bool operator==(const PermanentObject&) const = default;
};

using ValueList = std::vector<Value>;

/// A value whose type isn't fixed: an event argument, list data, a value from a script. Reading it as a wrong
/// kind gives none.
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
    /// Copies share one list, so a receiver sees what another one adds.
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
    /// Also true for an object that has been destroyed since.
    bool isNone() const { return kind() == Kind::none; }

    /// Numbers are converted as long as nothing of them is lost: 5.0 reads as 5, 5.5 doesn't.
    std::optional<std::int32_t> asInt32() const;
    std::optional<std::int64_t> asInt64() const;
    std::optional<double> asDecimal() const;
    std::optional<bool> asBoolean() const;
    /// Null unless it is of that kind. Borrowed from this value.
    const std::string* asText() const { return std::get_if<std::string>(&data); }
    const Vector3* asVector() const { return std::get_if<Vector3>(&data); }
    const PermanentObject* asPermanent() const { return std::get_if<PermanentObject>(&data); }
    std::shared_ptr<ValueList> asList() const;
    /// A table or a function.
    std::shared_ptr<ScriptValue> asScript() const { return asShared<ScriptValue>(); }

    /// The engine's object of this class or a derived one, or null.
    template <std::derived_from<Tracked> T>
    T* as() const {
        const auto* handle = std::get_if<Handle<Tracked>>(&data);
        return handle ? dynamic_cast<T*>(handle->get()) : nullptr;
    }
    /// The Shared object of this class or a derived one, or null.
    template <std::derived_from<Shared> T>
    std::shared_ptr<T> asShared() const {
        const auto* shared = std::get_if<std::shared_ptr<Shared>>(&data);
        return shared ? std::dynamic_pointer_cast<T>(*shared) : nullptr;
    }

    /// As logs and texts show it: "True", "5", "0.25"; empty for none, the class name for an object.
    std::string text() const;

    /// The same kind and content; objects, lists and script values when they are the same one.
    bool operator==(const Value& other) const;

private:
    std::variant<std::monostate, bool, std::int32_t, std::int64_t, double, std::string, Vector3,
                 std::shared_ptr<ValueList>, Handle<Tracked>, std::shared_ptr<Shared>, PermanentObject>
        data;
};

}  // namespace engine
