#pragma once

#include "engine/core/Error.h"
#include "engine/core/Value.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct lua_State;

namespace engine::script {

/// A script failed or can't be loaded. If it was running, the message has its file, line and traceback.
class ScriptError : public Error {
public:
    using Error::Error;
    ScriptError(const std::string& message, std::shared_ptr<ScriptValue> thrownValue)
        : Error(message), thrownValue(std::move(thrownValue)) {}

    /// The value that the script passed to error(), if it isn't a text. A script that catches this error with
    /// `pcall` gets the value.
    std::shared_ptr<ScriptValue> thrownValue;
};

/// See Stack.h.
template <class T>
struct Convert;

namespace detail {

/// The number of the current Lua state, or 0 if there is none. Values of earlier states can't be used.
inline int currentStateId = 0;

/// Refers to a Lua function or table, and keeps Lua from collecting it as garbage. Does nothing when its Lua
/// state is closed.
class Reference : public ScriptValue {
public:
    /// Pops the function or table from the Lua stack.
    explicit Reference(lua_State* L);
    ~Reference() override;

    bool isFunction() const override { return refersToFunction; }
    bool equals(const ScriptValue& other) const override;
    bool isAlive() const { return stateId != 0 && stateId == currentStateId; }
    /// Pushes the function or table. If its Lua state is closed, pushes nothing and returns false.
    bool push(lua_State* L) const;
    const void* identity() const { return address; }

private:
    int registryKey;
    int stateId;  ///< number of the Lua state to which the function or table belongs
    bool refersToFunction;
    const void* address;
};

/// See State::interrupt().
void stopScripts();

/// The Lua stack for C++ code: that of the running script or, if no script is running, the main one. Null if
/// there is no Lua state, or if it is closed as soon as the running scripts have returned.
lua_State* currentLuaStack();

/// Pushes the error handler, which adds a traceback to error messages. call() needs it below the function.
void pushErrorHandler(lua_State* L);
/// Calls the function that is on the stack between the error handler and its arguments. Replaces function and
/// arguments by `resultCount` values, or throws a ScriptError.
void call(lua_State* L, int argumentCount, int resultCount);
/// Like call(), but the error handler is at the stack index `handlerIndex`.
void callWithHandler(lua_State* L, int argumentCount, int resultCount, int handlerIndex);

/// One call of a Lua function. The constructor pushes the function, and the caller pushes the arguments. The
/// destructor removes everything that was pushed.
class Call {
public:
    explicit Call(const Reference* function);
    ~Call();
    Call(const Call&) = delete;

    /// Null if there is no function to call, or if its Lua state is closed.
    lua_State* L;

    /// Pushes the results, or throws a ScriptError.
    void run(int argumentCount, int resultCount) const {
        callWithHandler(L, argumentCount, resultCount, handlerIndex);
    }

private:
    int initialTop = 0;
    int handlerIndex = 0;
};

class StackGuard {  // its destructor removes all values that were pushed after its constructor
public:
    explicit StackGuard(lua_State* L);
    ~StackGuard();
    StackGuard(const StackGuard&) = delete;

private:
    lua_State* L;
    int initialTop;
};

}  // namespace detail

/// Base of Function and Table. Copies share one reference, and the last copy releases it. Two objects are
/// equal if they refer to the same Lua value.
class ScriptReference {
public:
    ScriptReference() = default;
    explicit ScriptReference(std::shared_ptr<ScriptValue> value);

    /// False if nothing is stored, or if the Lua state is closed.
    bool isAlive() const { return reference && reference->isAlive(); }
    explicit operator bool() const { return isAlive(); }

    bool operator==(const ScriptReference& other) const;
    std::size_t hash() const;

    /// For storing the function or table in a Value, or together with values of other types.
    std::shared_ptr<ScriptValue> value() const { return reference; }
    /// Pushes the function or table, or nil if isAlive() is false.
    void push(lua_State* L) const;

protected:
    std::shared_ptr<detail::Reference> reference;
};

/// A Lua function that C++ code can store and call.
class Function : public ScriptReference {
public:
    using ScriptReference::ScriptReference;

    /// Throws a ScriptError if the function fails. If isAlive() is false, only returns an empty result.
    template <class Result = void, class... Args>
    Result call(Args&&... args) const {
        const detail::Call call(reference.get());
        lua_State* L = call.L;
        if (!L) return Result();
        (Convert<std::decay_t<Args>>::push(L, args), ...);
        call.run(sizeof...(Args), std::is_void_v<Result> ? 0 : 1);
        if constexpr (!std::is_void_v<Result>) return readResult<Result>(L);
    }

private:
    template <class Result>
    static Result readResult(lua_State* L);
};

/// A Lua table that C++ code can store. Its keys are names, or positions that count from 1.
class Table : public ScriptReference {
public:
    using ScriptReference::ScriptReference;

    static Table make();

    /// Returns the field as a T, see Convert. If it is nil, returns T(), like 0, false or an empty text.
    template <class T>
    T get(std::string_view key) const;
    /// Converts the field to a text and reads a T from it, so that 5 and "5" both give 5. Throws an
    /// ArgumentError if it is nil.
    template <class T>
    T parse(std::string_view key) const;
    /// Returns the field if it is exactly of type T. If it would have to be converted, returns nothing.
    template <class T>
    std::optional<T> getExact(std::string_view key) const;

    template <class T>
    void set(std::string_view key, const T& value) const;
    void clear(std::string_view key) const;

    std::size_t length() const;
    template <class T>
    T at(std::size_t position) const;
    template <class T>
    void setAt(std::size_t position, const T& value) const;

    /// Returns all keys, in any order.
    std::vector<Value> keys() const;
    /// Returns the value of a key that isn't a text, like a 64-bit id.
    Value get(const Value& key) const;

    /// Returns the function with this name in the table, or an empty one if there is none.
    Function function(std::string_view name) const;
    /// Calls the function with this name in the table, and passes the table as its first argument. Does
    /// nothing if there is no such function.
    template <class Result = void, class... Args>
    Result call(std::string_view name, Args&&... args) const {
        return function(name).call<Result>(*this, std::forward<Args>(args)...);
    }

private:
    /// Pushes this table and then its field. If isAlive() is false, pushes nothing and returns false.
    bool pushField(lua_State* L, std::string_view key) const;
    /// Sets the field to the value at the top of the Lua stack.
    void storeField(lua_State* L, std::string_view key) const;
    bool pushEntry(lua_State* L, std::size_t position) const;
    void storeEntry(lua_State* L, std::size_t position) const;
    std::string fieldText(std::string_view key) const;
};

}  // namespace engine::script

// Included last: Stack.h needs Function and Table, and the templates above need its conversions.
#include "engine/script/Stack.h"
