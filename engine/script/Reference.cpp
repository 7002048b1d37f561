#include "engine/script/Reference.h"

#include "engine/core/Log.h"
#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"
#include "engine/script/Internal.h"
#include "engine/script/Stack.h"

#include <fmt/format.h>

#include <atomic>

namespace engine::script {
namespace detail {
namespace {

lua_State* mainState = nullptr;
/// The State::Reader, see registerState().
std::shared_ptr<const void> keptScriptReader;
int newestStateId = 0;
int callDepth = 0;  ///< number of C++ functions that are using the Lua state, one inside the other
bool isCloseRequested = false;
std::atomic<bool> isStopRequested = false;

/// Lua may run finalisers whenever it creates a value, also in the middle of C++ code where no script may
/// run. So the finalisers of scripts are queued, and run when no other script is running.
bool hasPendingFinalisers = false;

std::string latestTraceback;  ///< traceback of the latest error whose value isn't a text

// Without this limit, scripts and C++ functions that call each other without end would use up the C++ stack.
constexpr int maxNestedCalls = 150;

}  // namespace

void registerState(lua_State* newState, std::shared_ptr<const void> scriptReader) {
    mainState = newState;
    keptScriptReader = std::move(scriptReader);
    currentStateId = ++newestStateId;
    hasPendingFinalisers = false;
}

void stopScripts() {
    if (!mainState) return;
    isStopRequested = true;
    // The hook raises its error again before each instruction. Otherwise the script could catch the error
    // with `pcall` and go on.
    lua_sethook(
        mainState, [](lua_State* L, lua_Debug*) { luaL_error(L, "the script was interrupted"); },
        LUA_MASKCOUNT, 1);
}

void closeState() {
    if (callDepth > 0) {
        isCloseRequested = true;
        return;
    }
    isCloseRequested = false;
    currentStateId = 0;
    lua_State* closingState = std::exchange(mainState, nullptr);
    if (closingState) lua_close(closingState);
    keptScriptReader = nullptr;
}

lua_State* currentLuaStack() {
    if (isCloseRequested) return nullptr;
    return ActiveLuaState::current ? ActiveLuaState::current : mainState;
}

namespace {

void clearStopRequest() {
    if (isStopRequested.exchange(false)) lua_sethook(mainState, nullptr, 0, 0);
}

int queueFinaliser(lua_State* L) {  // called by Lua, which passes the object to finalise
    lua_rawgeti(L, LUA_REGISTRYINDEX, pendingFinalisersKey);
    for (const int valueIndex : {lua_upvalueindex(1), 1}) {
        lua_pushvalue(L, valueIndex);
        lua_rawseti(L, -2, static_cast<int>(lua_objlen(L, -2)) + 1);
    }
    hasPendingFinalisers = true;
    return 0;
}

void runFinalisers(lua_State* L) {
    hasPendingFinalisers = false;
    lua_rawgeti(L, LUA_REGISTRYINDEX, pendingFinalisersKey);
    lua_newtable(L);
    lua_rawseti(L, LUA_REGISTRYINDEX, pendingFinalisersKey);
    const int finalisersIndex = lua_gettop(L);
    for (int i = 1; i < static_cast<int>(lua_objlen(L, finalisersIndex)); i += 2) {
        pushErrorHandler(L);
        lua_rawgeti(L, finalisersIndex, i);
        lua_rawgeti(L, finalisersIndex, i + 1);
        runGuarded("finaliser", [&] { call(L, 1, 0); });
        lua_settop(L, finalisersIndex);
    }
}

void beginCall() {
    if (callDepth >= maxNestedCalls) throw ScriptError("core and scripts call each other without end");
    // If no script is running, the request to stop was for an earlier script, and must not stop the next one.
    if (callDepth == 0 && isStopRequested) clearStopRequest();
    ++callDepth;
}

void endCall(lua_State* L, int initialTop) {
    if (callDepth == 1 && hasPendingFinalisers && !isCloseRequested) runFinalisers(L);
    lua_settop(L, initialTop);
    if (--callDepth > 0) return;
    if (isStopRequested) clearStopRequest();
    if (isCloseRequested) closeState();
}

}  // namespace

StackGuard::StackGuard(lua_State* L) : L(L), initialTop(lua_gettop(L)) {
    beginCall();
}
StackGuard::~StackGuard() {
    endCall(L, initialTop);
}

Call::Call(const Reference* function) : L(function && function->isAlive() ? currentLuaStack() : nullptr) {
    if (!L) return;
    beginCall();
    initialTop = lua_gettop(L);
    handlerIndex = errorHandlerIndex;
    if (ActiveLuaState::current) {
        pushErrorHandler(L);
        handlerIndex = initialTop + 1;
    }
    function->push(L);
}

Call::~Call() {
    if (L) endCall(L, initialTop);
}

int addTraceback(lua_State* L) {
    if (lua_type(L, 1) == LUA_TSTRING) {
        // An error that has passed through C++ code has its traceback already.
        const std::string_view message = stack::readText(L, 1);
        if (message.find("\nstack traceback:\n") != message.npos) return 1;
        luaL_traceback(L, L, lua_tostring(L, 1), 1);
        return 1;
    }
    if (!luaL_callmeta(L, 1, "__tostring")) lua_pushfstring(L, "error of kind %s", luaL_typename(L, 1));
    luaL_traceback(L, L, lua_tostring(L, -1), 1);
    latestTraceback = stack::readText(L, -1);
    lua_settop(L, 1);
    return 1;
}

int makeQueuedFinaliser(lua_State* L) {
    lua_settop(L, 1);
    lua_pushcclosure(L, &queueFinaliser, 1);
    return 1;
}

void pushErrorHandler(lua_State* L) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, errorHandlerKey);
}

void call(lua_State* L, int argumentCount, int resultCount) {
    callWithHandler(L, argumentCount, resultCount, lua_gettop(L) - argumentCount - 1);
}

void callWithHandler(lua_State* L, int argumentCount, int resultCount, int handlerIndex) {
    if (lua_pcall(L, argumentCount, resultCount, handlerIndex) == 0) [[likely]]
        return;
    if (lua_type(L, -1) != LUA_TSTRING) {
        const std::shared_ptr<ScriptValue> thrownValue = std::make_shared<Reference>(L);
        throw ScriptError(std::exchange(latestTraceback, {}), thrownValue);
    }
    const std::string message(stack::readText(L, -1));
    lua_pop(L, 1);
    throw ScriptError(message);
}

void pushCurrentException(lua_State* L) {
    std::string message;
    try {
        throw;
    } catch (const ScriptError& error) {
        if (const ScriptReference thrownValue(error.thrownValue); thrownValue) return thrownValue.push(L);
        message = error.what();
    } catch (const std::exception& error) {
        luaL_where(L, 1);
        message = std::string(stack::readText(L, -1)) + describe(error);
    } catch (...) {
        return;  // an error of Lua itself, whose value is on the stack already
    }
    stack::pushText(L, message);
}

int raiseError(lua_State* L) {
    return lua_error(L);
}

Reference::Reference(lua_State* L)
    : stateId(currentStateId), refersToFunction(lua_isfunction(L, -1)), address(lua_topointer(L, -1)) {
    registryKey = luaL_ref(L, LUA_REGISTRYINDEX);
}

Reference::~Reference() {
    if (isAlive())
        if (lua_State* L = currentLuaStack()) luaL_unref(L, LUA_REGISTRYINDEX, registryKey);
}

bool Reference::push(lua_State* L) const {
    if (!isAlive()) return false;
    lua_rawgeti(L, LUA_REGISTRYINDEX, registryKey);
    return true;
}

bool Reference::equals(const ScriptValue& other) const {
    const auto* reference = dynamic_cast<const Reference*>(&other);
    return reference && reference->address == address && reference->stateId == stateId;
}

}  // namespace detail

ScriptReference::ScriptReference(std::shared_ptr<ScriptValue> value)
    : reference(std::dynamic_pointer_cast<detail::Reference>(std::move(value))) {}

bool ScriptReference::operator==(const ScriptReference& other) const {
    if (!reference || !other.reference) return reference == other.reference;
    return reference->equals(*other.reference);
}

std::size_t ScriptReference::hash() const {
    return std::hash<const void*>()(reference ? reference->identity() : nullptr);
}

void ScriptReference::push(lua_State* L) const {
    if (!reference || !reference->push(L)) lua_pushnil(L);
}

Function Convert<Function>::read(lua_State* L, int index) {
    if (lua_isnoneornil(L, index)) return {};
    if (!lua_isfunction(L, index)) stack::throwBadArgument(L, index, "function");
    lua_pushvalue(L, index);
    return Function(std::make_shared<detail::Reference>(L));
}

Table Convert<Table>::read(lua_State* L, int index) {
    if (lua_isnoneornil(L, index)) return {};
    if (!lua_istable(L, index)) stack::throwBadArgument(L, index, "table");
    lua_pushvalue(L, index);
    return Table(std::make_shared<detail::Reference>(L));
}

Table Table::make() {
    lua_State* L = detail::currentLuaStack();
    if (!L) return {};
    const detail::StackGuard guard(L);
    lua_newtable(L);
    return Convert<Table>::read(L, -1);
}

bool Table::pushField(lua_State* L, std::string_view key) const {
    if (!L || !isAlive()) return false;
    push(L);
    stack::pushText(L, key);
    stack::get(L, -2);
    return true;
}

void Table::storeField(lua_State* L, std::string_view key) const {
    push(L);
    stack::pushText(L, key);
    lua_pushvalue(L, -3);
    stack::set(L, -3);
}

void Table::clear(std::string_view key) const {
    lua_State* L = detail::currentLuaStack();
    if (!L || !isAlive()) return;
    const detail::StackGuard guard(L);
    lua_pushnil(L);
    storeField(L, key);
}

std::string Table::fieldText(std::string_view key) const {
    lua_State* L = detail::currentLuaStack();
    if (!L || !isAlive()) throw MissingObjectError("the table with '{}' is gone", key);
    const detail::StackGuard guard(L);
    pushField(L, key);
    if (lua_isnil(L, -1)) throw ArgumentError("the table has no '{}'", key);
    return stack::readValue(L, -1).text();
}

std::size_t Table::length() const {
    lua_State* L = detail::currentLuaStack();
    if (!L || !isAlive()) return 0;
    const detail::StackGuard guard(L);
    push(L);
    return lua_objlen(L, -1);
}

bool Table::pushEntry(lua_State* L, std::size_t position) const {
    if (!L || !isAlive()) return false;
    push(L);
    lua_rawgeti(L, -1, static_cast<int>(position));
    return true;
}

void Table::storeEntry(lua_State* L, std::size_t position) const {
    push(L);
    lua_pushvalue(L, -2);
    lua_rawseti(L, -2, static_cast<int>(position));
}

std::vector<Value> Table::keys() const {
    std::vector<Value> keys;
    lua_State* L = detail::currentLuaStack();
    if (!L || !isAlive()) return keys;
    const detail::StackGuard guard(L);
    push(L);
    lua_pushnil(L);
    while (lua_next(L, -2)) {
        lua_pop(L, 1);
        keys.push_back(stack::readValue(L, -1));
    }
    return keys;
}

Value Table::get(const Value& key) const {
    lua_State* L = detail::currentLuaStack();
    if (!L || !isAlive() || key.isNull()) return {};
    const detail::StackGuard guard(L);
    push(L);
    stack::pushValue(L, key);
    stack::get(L, -2);
    return stack::readValue(L, -1);
}

Function Table::function(std::string_view name) const {
    lua_State* L = detail::currentLuaStack();
    if (!L || !isAlive()) return {};
    const detail::StackGuard guard(L);
    pushField(L, name);
    return lua_isfunction(L, -1) ? Convert<Function>::read(L, -1) : Function();
}

namespace detail {
namespace {

/// A C++ callback that scripts can call like a Lua function.
struct NativeCallbackBox {
    std::shared_ptr<void> callback;
    int (*call)(lua_State*, void*);
};

int callNativeCallback(lua_State* L) {
    const auto* box = static_cast<const NativeCallbackBox*>(lua_touserdata(L, lua_upvalueindex(1)));
    const std::shared_ptr<void> callback = box->callback;
    if (!callback) throw MissingObjectError("this callback of the core has been collected");
    return box->call(L, callback.get());
}

int releaseNativeCallback(lua_State* L) {
    // The box itself stays valid, since a finaliser that runs later may still call it.
    static_cast<NativeCallbackBox*>(lua_touserdata(L, 1))->callback.reset();
    return 0;
}

}  // namespace

void pushNativeCallback(lua_State* L, std::shared_ptr<void> nativeCallback, int (*call)(lua_State*, void*)) {
    new (lua_newuserdata(L, sizeof(NativeCallbackBox))) NativeCallbackBox{std::move(nativeCallback), call};
    lua_rawgeti(L, LUA_REGISTRYINDEX, callbackMetatableKey);
    lua_setmetatable(L, -2);
    lua_pushcclosure(L, &guard<&callNativeCallback>, 1);
}

void registerNativeCallbacks(lua_State* L) {
    lua_newtable(L);
    lua_pushcfunction(L, &guard<&releaseNativeCallback>);
    lua_setfield(L, -2, "__gc");
    lua_rawseti(L, LUA_REGISTRYINDEX, callbackMetatableKey);
}

}  // namespace detail
}  // namespace engine::script
