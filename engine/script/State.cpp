#include "engine/script/State.h"

#include "engine/core/Log.h"
#include "engine/script/BoundClass.h"
#include "engine/script/Caller.h"
#include "engine/script/Internal.h"

#include <algorithm>

extern "C" {
int luaopen_cjson(lua_State* L);
int luaopen_cjson_safe(lua_State* L);
int luaopen_lpeg(lua_State* L);
int luaopen_mime_core(lua_State* L);
int luaopen_socket_core(lua_State* L);
}

namespace engine::script {
namespace {

using Reader = State::Reader;

const Reader& readerUpvalue(lua_State* L) {
    return *static_cast<const Reader*>(lua_touserdata(L, lua_upvalueindex(1)));
}

void loadScript(lua_State* L, std::string_view bytes, const std::string& name) {
    if (luaL_loadbuffer(L, bytes.data(), bytes.size(), ("@" + name).c_str()) == 0) return;
    const std::string message(stack::readText(L, -1));
    lua_pop(L, 1);
    throw ScriptError(message);
}

/// Called by `require`. Returns the loaded script or, if there is none, a text for the error message.
int searchModule(lua_State* L) {
    std::string name = Convert<std::string>::read(L, 1);
    std::replace(name.begin(), name.end(), '.', '/');
    if (const auto bytes = readerUpvalue(L)(name))
        loadScript(L, *bytes, name);
    else
        stack::pushText(L, "\n\tno script '" + name + "'");
    return 1;
}

int runFile(lua_State* L) {
    const std::string name = Convert<std::string>::read(L, 1);
    const auto bytes = readerUpvalue(L)(name);
    if (!bytes) throw ScriptError("cannot open " + name);
    lua_settop(L, 0);
    detail::pushErrorHandler(L);
    loadScript(L, *bytes, name);
    detail::call(L, 0, LUA_MULTRET);
    return lua_gettop(L) - 1;
}

int loadFile(lua_State* L) {
    const std::string name = Convert<std::string>::read(L, 1);
    std::string message = "cannot open " + name;
    try {
        if (const auto bytes = readerUpvalue(L)(name)) {
            loadScript(L, *bytes, name);
            return 1;
        }
    } catch (const ScriptError& error) {
        message = error.what();
    }
    lua_pushnil(L);
    stack::pushText(L, message);
    return 2;
}

int print(lua_State* L) {
    std::string text;
    const int count = lua_gettop(L);
    for (int i = 1; i <= count; ++i) {
        detail::pushErrorHandler(L);
        lua_getglobal(L, "tostring");
        lua_pushvalue(L, i);
        detail::call(L, 1, 1);
        if (i > 1) text += '\t';
        text += stack::readText(L, -1);
        lua_pop(L, 2);
    }
    log::info("{}", text);
    return 0;
}

void openLibrary(lua_State* L, lua_CFunction openFunction, const char* name) {
    detail::pushErrorHandler(L);
    lua_pushcfunction(L, openFunction);
    lua_pushstring(L, name);
    detail::call(L, 1, 1);
    lua_remove(L, -2);
}

void openNativeModules(lua_State* L) {
    static constexpr struct {
        const char* name;
        lua_CFunction openFunction;
    } globalModules[]{
        {"pb", &detail::openPbModule}, {"struct", &detail::openStructModule}, {"lpeg", &luaopen_lpeg}};
    for (const auto& [name, openFunction] : globalModules) {
        openLibrary(L, openFunction, name);
        lua_pushvalue(L, -1);
        lua_setglobal(L, name);
        detail::registerModule(L, name);
    }
    openLibrary(L, &luaopen_cjson, "cjson");
    detail::registerModule(L, "cjson");
    openLibrary(L, &luaopen_cjson_safe, "cjson.safe");
    detail::registerModule(L, "cjson.safe");

    lua_getglobal(L, "package");
    lua_getfield(L, -1, "preload");
    lua_pushcfunction(L, &luaopen_socket_core);
    lua_setfield(L, -2, "socket.core");
    lua_pushcfunction(L, &luaopen_mime_core);
    lua_setfield(L, -2, "mime.core");
    lua_pop(L, 2);
}

void pushFunctionWithReader(lua_State* L, NativeFunction function, const Reader& reader) {
    lua_pushlightuserdata(L, const_cast<Reader*>(&reader));
    lua_pushcclosure(L, function, 1);
}

/// Makes Lua use only the reader. LuaJIT itself would run unchecked scripts from the working folder.
void installScriptReader(lua_State* L, const Reader& reader) {
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "loaders");
    for (int i = static_cast<int>(lua_objlen(L, -1)); i > 1; --i) {
        lua_pushnil(L);
        lua_rawseti(L, -2, i);
    }
    pushFunctionWithReader(L, &detail::guard<&searchModule>, reader);
    lua_rawseti(L, -2, 2);
    lua_pop(L, 2);
    pushFunctionWithReader(L, &detail::guard<&runFile>, reader);
    lua_setglobal(L, "dofile");
    pushFunctionWithReader(L, &detail::guard<&loadFile>, reader);
    lua_setglobal(L, "loadfile");
}

/// Turns LuaJIT's compiler off. Debian's version compiles functions with "..." wrongly: after the call of a
/// small function they read the second argument as the first (https://github.com/LuaJIT/LuaJIT/issues/864).
/// Some phones allow no compiler anyway, and scripts that mostly call C++ functions aren't faster with one.
void disableJitCompiler(lua_State* L) {
    luaJIT_setmode(L, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF);
    lua_getglobal(L, "jit");
    lua_getfield(L, -1, "off");
    lua_setfield(L, -2, "on");
    lua_pop(L, 1);
}

/// Queues the finalisers of scripts until no script runs. Except for values of the module "ffi", only objects
/// from newproxy() can have a finaliser, so this replaces newproxy().
void installFinaliserQueue(lua_State* L) {
    constexpr char source[] = R"lua(
        local makeQueuedFinaliser = ...
        local originalNewproxy = newproxy
        local finaliserInterceptor = {__newindex = function(metatable, key, value)
            rawset(metatable, key, key == "__gc" and value and makeQueuedFinaliser(value) or value)
        end}
        function newproxy(metatableSource)
            local proxy = originalNewproxy(metatableSource)
            if metatableSource == true then setmetatable(getmetatable(proxy), finaliserInterceptor) end
            return proxy
        end
    )lua";
    lua_newtable(L);
    lua_rawseti(L, LUA_REGISTRYINDEX, detail::pendingFinalisersKey);
    detail::pushErrorHandler(L);
    loadScript(L, source, "finalisers");
    lua_pushcfunction(L, &detail::makeQueuedFinaliser);
    detail::call(L, 1, 0);
    lua_pop(L, 1);
}

void registerWeakTable(lua_State* L, int key) {
    lua_newtable(L);
    lua_newtable(L);
    lua_pushliteral(L, "v");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    lua_rawseti(L, LUA_REGISTRYINDEX, key);
}

}  // namespace

void detail::registerModule(lua_State* L, const char* name) {
    lua_getfield(L, LUA_REGISTRYINDEX, "_LOADED");
    lua_insert(L, -2);
    lua_setfield(L, -2, name);
    lua_pop(L, 1);
}

State::State(Reader scriptReader) : reader(std::make_shared<const Reader>(std::move(scriptReader))) {
    if (detail::currentStateId) throw Error("there is a script state already");
    L = luaL_newstate();
    if (!L) throw Error("no memory for a script state");
    detail::registerState(L, reader);
    try {
        lua_pushcfunction(L, &detail::addTraceback);  // stays at the stack index errorHandlerIndex
        const detail::StackGuard guard(L);
        for (int key = 1; key <= detail::lastFixedKey; ++key) {
            lua_pushboolean(L, true);  // reserves the key until its value is set
            lua_rawseti(L, LUA_REGISTRYINDEX, key);
        }
        luaL_openlibs(L);
        disableJitCompiler(L);
        lua_pushcfunction(L, &detail::addTraceback);
        lua_rawseti(L, LUA_REGISTRYINDEX, detail::errorHandlerKey);
        registerWeakTable(L, detail::objectsKey);
        registerWeakTable(L, detail::int64ValuesKey);
        detail::registerInt64(L);
        detail::registerLists(L);
        detail::registerNativeCallbacks(L);
        detail::registerMathTypes(L);
        openNativeModules(L);
        installScriptReader(L, *reader);
        lua_pushcfunction(L, &detail::guard<&print>);
        lua_setglobal(L, "print");
        installFinaliserQueue(L);
    } catch (...) {
        dispose();
        throw;
    }
}

State::~State() {
    dispose();
}

void State::dispose() {
    if (!std::exchange(L, nullptr)) return;
    detail::closeState();
}

std::string callerLocation() {
    lua_State* currentStack = detail::currentLuaStack();
    if (!currentStack) return {};
    const detail::StackGuard guard(currentStack);
    luaL_where(currentStack, 1);
    return std::string(stack::readText(currentStack, -1));
}

void State::interrupt() {
    detail::stopScripts();
}

void State::run(const std::string& name) {
    const auto bytes = (*reader)(name);
    if (!bytes) throw ScriptError("cannot open " + name);
    runCode(*bytes, name);
}

void State::runCode(std::string_view text, const std::string& name) {
    lua_State* currentStack = detail::currentLuaStack();
    if (!currentStack) return;
    const detail::StackGuard guard(currentStack);
    detail::pushErrorHandler(currentStack);
    loadScript(currentStack, text, name);
    detail::call(currentStack, 0, 0);
}

Value State::findValue(std::string_view name) const {
    lua_State* currentStack = detail::currentLuaStack();
    if (!L || !currentStack) return {};
    const detail::StackGuard guard(currentStack);
    lua_pushvalue(currentStack, LUA_GLOBALSINDEX);
    while (true) {
        const std::size_t dot = name.find('.');
        stack::pushText(currentStack, name.substr(0, dot));
        stack::get(currentStack, -2);
        lua_remove(currentStack, -2);
        if (dot == name.npos) return stack::readValue(currentStack, -1);
        if (!lua_istable(currentStack, -1)) return {};
        name.remove_prefix(dot + 1);
    }
}

Function State::findFunction(std::string_view name) const {
    const Value found = findValue(name);
    return found.kind() == Value::Kind::function ? Function(found.asScriptValue()) : Function();
}

Table State::findTable(std::string_view name) const {
    const Value found = findValue(name);
    return found.kind() == Value::Kind::table ? Table(found.asScriptValue()) : Table();
}

Function State::function(std::string_view name) const {
    Function found = findFunction(name);
    if (!found) log::warn("the scripts have no function '{}'", name);
    return found;
}

Table State::table(std::string_view name) const {
    Table found = findTable(name);
    if (!found) log::warn("the scripts have no table '{}'", name);
    return found;
}

void State::collectGarbage(CollectMode mode) {
    if (!L) return;
    const detail::StackGuard guard(L);  // its destructor runs the finalisers of the collected objects
    lua_gc(L, mode == CollectMode::fully ? LUA_GCCOLLECT : LUA_GCSTEP, 0);
}

}  // namespace engine::script
