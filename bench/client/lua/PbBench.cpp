#include "bench/client/proto/SampleFight.h"
#include "client/proto/ProtoClass.h"
#include "client/proto/ProtobufNet.h"
#include "engine/app/Files.h"
#include "engine/script/State.h"

#include <benchmark/benchmark.h>
#include <lua.hpp>

#include <concepts>
#include <span>

// Measures how long scripts take to decode and encode a message with the Lua module "pb". For comparison, the
// client's own class for this message does the same, and is converted to or from a Lua table.

namespace client {
namespace {

using engine::script::State;

void push(lua_State* L, const ProtoMessage& message);

/// Pushes one member of a message as a Lua value. Types that don't occur in the message of this benchmark
/// become nil.
struct Push {
    lua_State* L;
    const ProtoField& field;

    void operator()(const std::integral auto& value) const { lua_pushnumber(L, static_cast<double>(value)); }
    void operator()(const std::string& text) const { lua_pushlstring(L, text.data(), text.size()); }
    void operator()(const ProtoMessage& message) const { push(L, message); }
    void operator()(const ProtoListBase& list) const {
        lua_createtable(L, static_cast<int>(list.size()), 0);
        for (std::size_t i = 0; i < list.size(); ++i) {
            push(L, *elementAt(list.data(), *field.message, i));
            lua_rawseti(L, -2, static_cast<int>(i) + 1);
        }
    }
    void operator()(const auto&) const { lua_pushnil(L); }
};

void push(lua_State* L, const ProtoMessage& message) {
    const ProtoClass& type = message.getClass();
    lua_createtable(L, 0, static_cast<int>(type.m_field_size));
    for (const ProtoField& field : std::span(type.m_field_list, type.m_field_size)) {
        field.visit(Push{L, field}, message);
        lua_setfield(L, -2, field.name);
    }
}

void read(lua_State* L, ProtoMessage& message);

/// Sets one member of a message to the value on top of the Lua stack.
struct Read {
    lua_State* L;
    const ProtoField& field;

    void operator()(std::integral auto& value) const {
        value = static_cast<std::remove_reference_t<decltype(value)>>(lua_tonumber(L, -1));
    }
    void operator()(std::string& text) const {
        std::size_t length = 0;
        const char* bytes = lua_tolstring(L, -1, &length);
        text.assign(bytes, length);
    }
    void operator()(ProtoMessage& message) const { read(L, message); }
    void operator()(ProtoListBase& list) const {
        const std::size_t count = lua_objlen(L, -1);
        ProtoMessage* first = count > 0 ? list.append(*field.message, count) : nullptr;
        for (std::size_t i = 0; i < count; ++i) {
            lua_rawgeti(L, -1, static_cast<int>(i) + 1);
            read(L, *elementAt(first, *field.message, i));
            lua_pop(L, 1);
        }
    }
    void operator()(auto&) const {}
};

void read(lua_State* L, ProtoMessage& message) {
    const ProtoClass& type = message.getClass();
    for (const ProtoField& field : std::span(type.m_field_list, type.m_field_size)) {
        lua_getfield(L, -1, field.name);
        if (!lua_isnil(L, -1)) field.visit(Read{L, field}, message);
        lua_pop(L, 1);
    }
}

struct Scripts {
    State state{[](const std::string&) -> std::optional<std::string> { return std::nullopt; }};
    lua_State* L = state.lua();
    std::string body = ProtobufNet::Serialize(sampleFight());

    Scripts() {
        state.findTable("_G").set("schema", engine::files::read(SCHEMA));
        state.findTable("_G").set("body", body);
        state.runCode(R"(
            assert(pb.load(schema))
            fight = pb.decode("protocol.Proto50102002", body)
            function decode() return pb.decode("protocol.Proto50102002", body) end
            function encode() return pb.encode("protocol.Proto50102002", fight) end
            assert(encode() == body and #fight.actions == 60 and #fight.actions[1].hurts == 5)
        )",
                      "bench");
    }

    void repeat(benchmark::State& run, const char* function) {
        for (auto _ : run) {
            lua_getglobal(L, function);
            lua_call(L, 0, 1);
            lua_pop(L, 1);
        }
    }
};

void decode(benchmark::State& run) {
    Scripts().repeat(run, "decode");
}
void encode(benchmark::State& run) {
    Scripts().repeat(run, "encode");
}

void decodeWithMessageClass(benchmark::State& run) {
    Scripts scripts;
    for (auto _ : run) {
        push(scripts.L, *ProtobufNet::unSerialize<Proto50102002>(scripts.body));
        lua_pop(scripts.L, 1);
    }
}
void encodeWithMessageClass(benchmark::State& run) {
    Scripts scripts;
    for (auto _ : run) {
        lua_getglobal(scripts.L, "fight");
        Proto50102002 message;
        read(scripts.L, message);
        lua_pop(scripts.L, 1);
        const std::string body = ProtobufNet::Serialize(message);
        lua_pushlstring(scripts.L, body.data(), body.size());
        lua_pop(scripts.L, 1);
    }
}

BENCHMARK(decode);
BENCHMARK(decodeWithMessageClass);
BENCHMARK(encode);
BENCHMARK(encodeWithMessageClass);

}  // namespace
}  // namespace client
