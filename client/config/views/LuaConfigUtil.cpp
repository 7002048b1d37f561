#include "client/config/views/LuaConfigUtil.h"

#include "client/lua/LuaManager.h"
#include "engine/core/Error.h"

#include <cassert>
#include <charconv>
#include <memory_resource>
#include <unordered_map>

namespace client {
namespace {

namespace script = engine::script;

/// Caches values of the scripts' tables. They are never removed, so a monotonic buffer is enough.
template <class T>
class ValueCache {
public:
    const T* find(std::string_view key) const {
        const auto found = values.find(key);
        return found == values.end() ? nullptr : &found->second;
    }
    const T& add(std::string_view key, T value) {
        char* const keyCopy = static_cast<char*>(memory.allocate(key.size(), 1));
        key.copy(keyCopy, key.size());
        return values.emplace(std::string_view(keyCopy, key.size()), std::move(value)).first->second;
    }

private:
    std::pmr::monotonic_buffer_resource memory;
    std::pmr::unordered_map<std::string_view, T> values{&memory};
};

ValueCache<std::int32_t> intDic;
ValueCache<std::int64_t> longDic;
ValueCache<float> floatDic;
ValueCache<std::string> stringDic;
ValueCache<std::int32_t> lenDic;
ValueCache<std::int32_t> LengthDic;
ValueCache<bool> boolDic;

void appendStep(std::string& text, const ConfigPathStep& step) {
    if (step.kind == ConfigPathStep::Kind::text) {
        text += step.text;
        return;
    }
    char digits[20];
    text.append(digits, std::to_chars(digits, std::end(digits), step.number).ptr);
}

/// The key under which the value of a path is cached. It begins with one letter for each step, "s" for a text
/// and "i" for a number, because the text "1" and the number 1 are different steps. The reference is valid
/// until the next call.
const std::string& cacheKeyOf(const ConfigPath& path) {
    constexpr char separator = '\x1F';
    static std::string key;  // static, to reuse its memory
    key.clear();
    for (const ConfigPathStep& step : path) key += step.kind == ConfigPathStep::Kind::text ? 's' : 'i';
    for (const ConfigPathStep& step : path) appendStep(key += separator, step);
    return key;
}

void pushStep(lua_State* L, const ConfigPathStep& step) {
    switch (step.kind) {
        case ConfigPathStep::Kind::int32:
            return script::stack::pushNumber(L, static_cast<double>(step.number));
        case ConfigPathStep::Kind::int64: return script::stack::pushInt64(L, step.number);
        case ConfigPathStep::Kind::text: return script::stack::pushText(L, step.text);
    }
}

/// Returns a cached value, or calls `functionName` in the scripts to read it. Null if the scripts aren't
/// loaded or have no such function.
template <class T>
const T* findValue(ValueCache<T>& cache, const char* functionName, const ConfigPath& path) {
    if (const T* cachedValue = cache.find(cacheKeyOf(path))) return cachedValue;
    // Finds and calls the Lua function directly, because creating a script::Function would take longer than
    // the call itself.
    static script::Table globals;
    if (!globals) globals = LuaManager::getInstance().getTable("_G");
    lua_State* const L = script::detail::currentLuaStack();
    if (!globals || !L) return nullptr;
    const script::detail::StackGuard guard(L);
    globals.push(L);
    script::detail::pushErrorHandler(L);
    script::stack::getRawField(L, -2, functionName);
    if (script::stack::fitForFunctionParameter(L, -1) != script::ArgumentFit::exact) return nullptr;
    for (const ConfigPathStep& step : path) pushStep(L, step);
    script::detail::call(L, static_cast<int>(path.end() - path.begin()), 1);
    try {
        // Calls cacheKeyOf() again, because the Lua function may also have read values with LuaConfigUtil,
        // which overwrites the first key.
        return &cache.add(cacheKeyOf(path), script::Convert<T>::read(L, -1));
    } catch (const engine::ArgumentError& error) {
        throw engine::ArgumentError("{}: {}", path.toText(), error.what());
    }
}

template <class T>
const T& valueOrThrow(ValueCache<T>& cache, const char* functionName, const ConfigPath& path) {
    if (const T* value = findValue(cache, functionName, path)) return *value;
    throw engine::MissingObjectError("{}: the scripts have no '{}'", path.toText(), functionName);
}

}  // namespace

ConfigPath ConfigPath::operator/(const ConfigPathStep& next) const {
    assert(count < steps.size() && "no table is that deep");
    ConfigPath extendedPath = *this;
    extendedPath.steps[extendedPath.count++] = next;
    return extendedPath;
}

std::string ConfigPath::rowId() const {
    std::string id;
    appendStep(id, steps[1]);
    return id;
}

std::string ConfigPath::toText() const {
    std::string text;
    for (const ConfigPathStep& step : *this) {
        if (!text.empty()) text += ' ';
        appendStep(text, step);
    }
    return text;
}

std::int32_t LuaConfigUtil::getConfigInt(const ConfigPath& path) {
    return valueOrThrow(intDic, "getConfigInLuaInt", path);
}

std::int64_t LuaConfigUtil::getConfigLong(const ConfigPath& path) {
    return valueOrThrow(longDic, "getConfigInLuaInt", path);
}

float LuaConfigUtil::getConfigFloat(const ConfigPath& path) {
    return valueOrThrow(floatDic, "getConfigInLuaInt", path);
}

const std::string& LuaConfigUtil::getConfigString(const ConfigPath& path) {
    return valueOrThrow(stringDic, "getConfigInLua", path);
}

std::int32_t LuaConfigUtil::getConfigLen(const ConfigPath& path) {
    return valueOrThrow(lenDic, "getConfigInLuaLen", path);
}

std::int32_t LuaConfigUtil::getConfigLength(const std::string& table) {
    return valueOrThrow(LengthDic, "getConfigLength", {table});
}

std::optional<bool> LuaConfigUtil::hasConfigIfScriptsLoaded(const ConfigPath& path) {
    const bool* foundValue = findValue(boolDic, "getConfigInLuaContain", path);
    return foundValue ? std::optional(*foundValue) : std::nullopt;
}

}  // namespace client
