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

/// A script failed. The message has its file, line and traceback.
class ScriptError : public Error {
public:
    using Error::Error;
    ScriptError(const std::string& message, std::shared_ptr<ScriptValue> thrown)
        : Error(message), thrown(std::move(thrown)) {}

    /// The value that the script threw, if it is no text. Scripts further up that catch the failure get it.
    std::shared_ptr<ScriptValue> thrown;
};

template <class T>
struct Convert;

namespace detail {

/// The number of the live Lua state, or 0 when there is none. Values of earlier states are dead.
inline int liveStateId = 0;

/// Keeps one Lua function or table from being collected. Does nothing once its state is gone.
class Reference : public ScriptValue {
public:
    /// Takes the value from the top of the stack.
    explicit Reference(lua_State* L);
    ~Reference() override;

    bool isFunction() const override { return function; }
    bool equals(const ScriptValue& other) const override;
    bool isAlive() const { return life != 0 && life == liveStateId; }
    /// False, and nothing pushed, when it is not alive.
    bool push(lua_State* L) const;
    const void* identity() const { return address; }

private:
    int key;
    int life;  ///< which state it belongs to
    bool function;
    const void* address;
};

/// Ends the script that is running, see State::interrupt().
void stopScripts();

/// The stack to work on: the one of the script that is running, or the idle main one. Null without a live
/// state.
lua_State* current();

/// Pushes the error handler, which adds the traceback. call() needs it below the function.
void pushErrorHandler(lua_State* L);
/// Calls the function that lies between the error handler and its arguments. Leaves `results` values in the
/// place of the function, or throws a ScriptError.
void call(lua_State* L, int arguments, int results);
/// The same with the error handler at a given index.
void callWith(lua_State* L, int arguments, int results, int handler);

/// One call into a script. The constructor pushes the function, the caller adds the arguments, and the
/// destructor puts the stack back to where it was.
class Call {
public:
    explicit Call(const Reference* function);
    ~Call();
    Call(const Call&) = delete;

    /// Null when there is nothing to call.
    lua_State* L;

    /// The arguments lie on the stack. Leaves the results there, or throws a ScriptError.
    void run(int arguments, int results) const { callWith(L, arguments, results, handler); }

private:
    int top = 0;
    int handler = 0;
};

class Stack {  // puts the stack back to where it was
public:
    explicit Stack(lua_State* L);
    ~Stack();
    Stack(const Stack&) = delete;

private:
    lua_State* L;
    int top;
};

}  // namespace detail

/// Base of Function and Table. Copies share one reference; the last one to go releases it. Equal when they
/// are the same value in Lua.
class Kept {
public:
    Kept() = default;
    explicit Kept(std::shared_ptr<ScriptValue> value);

    /// False when it is empty or its Lua state has ended. The functions below then do nothing.
    bool isAlive() const { return reference && reference->isAlive(); }
    explicit operator bool() const { return isAlive(); }

    bool operator==(const Kept& other) const;
    std::size_t hash() const;

    /// To put it into a Value, or to store it with other kinds.
    std::shared_ptr<ScriptValue> value() const { return reference; }
    /// Nil when it is not alive.
    void push(lua_State* L) const;

protected:
    std::shared_ptr<detail::Reference> reference;
};

/// A Lua function that the core keeps.
class Function : public Kept {
public:
    using Kept::Kept;

    /// A failure inside is a ScriptError. Without a live function nothing happens and the result is empty.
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

/// A Lua table that the core keeps. Keys are names, or positions from 1.
class Table : public Kept {
public:
    using Kept::Kept;

    /// An empty one in the live state.
    static Table make();

    /// Converted by Convert<T>; nil gives 0, false or none.
    template <class T>
    T get(std::string_view key) const;
    /// Prints the value and reads that text: 5 and "5" both give 5. Nil is an ArgumentError.
    template <class T>
    T parse(std::string_view key) const;
    /// None unless it is exactly of that kind.
    template <class T>
    std::optional<T> exact(std::string_view key) const;

    template <class T>
    void set(std::string_view key, const T& value) const;
    void clear(std::string_view key) const;

    std::size_t length() const;
    template <class T>
    T at(std::size_t position) const;
    template <class T>
    void setAt(std::size_t position, const T& value) const;

    /// In any order.
    std::vector<Value> keys() const;
    /// For a key of any kind, like an id.
    Value get(const Value& key) const;

    /// None when there is no function of that name.
    Function function(std::string_view name) const;
    /// The function of that name with this table as its first argument; nothing when there is none.
    template <class Result = void, class... Args>
    Result call(std::string_view name, Args&&... args) const {
        return function(name).call<Result>(*this, std::forward<Args>(args)...);
    }

private:
    /// Pushes the field; false, and nothing pushed, without a live table.
    bool pushField(lua_State* L, std::string_view key) const;
    void storeField(lua_State* L, std::string_view key) const;  // takes the value from the top
    bool pushEntry(lua_State* L, std::size_t position) const;
    void storeEntry(lua_State* L, std::size_t position) const;
    std::string printed(std::string_view key) const;
};

}  // namespace engine::script

// Stack.h needs Function and Table, and the templates above need its conversions.
#include "engine/script/Stack.h"
