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

void pushMessage(lua_State* L, const ProtoMessage& message);

/// Pushes one member of a message as a Lua value. Types that don't occur in the message of this benchmark
/// become nil.
struct FieldPusher {
    lua_State* L;
    const ProtoField& field;

    void operator()(const std::integral auto& value) const { lua_pushnumber(L, static_cast<double>(value)); }
    void operator()(const std::string& text) const { lua_pushlstring(L, text.data(), text.size()); }
    void operator()(const ProtoMessage& message) const { pushMessage(L, message); }
    void operator()(const ProtoListBase& list) const {
        lua_createtable(L, static_cast<int>(list.size()), 0);
        for (std::size_t i = 0; i < list.size(); ++i) {
            pushMessage(L, *elementAt(list.data(), *field.messageClass, i));
            lua_rawseti(L, -2, static_cast<int>(i) + 1);
        }
    }
    void operator()(const auto&) const { lua_pushnil(L); }
};

void pushMessage(lua_State* L, const ProtoMessage& message) {
    const ProtoClass& protoClass = message.getClass();
    lua_createtable(L, 0, static_cast<int>(protoClass.m_field_size));
    for (const ProtoField& field : std::span(protoClass.m_field_list, protoClass.m_field_size)) {
        field.visit(FieldPusher{L, field}, message);
        lua_setfield(L, -2, field.name);
    }
}

void readMessage(lua_State* L, ProtoMessage& message);

/// Sets one member of a message to the value on top of the Lua stack.
struct FieldReader {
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
    void operator()(ProtoMessage& message) const { readMessage(L, message); }
    void operator()(ProtoListBase& list) const {
        const std::size_t count = lua_objlen(L, -1);
        ProtoMessage* firstElement = count > 0 ? list.append(*field.messageClass, count) : nullptr;
        for (std::size_t i = 0; i < count; ++i) {
            lua_rawgeti(L, -1, static_cast<int>(i) + 1);
            readMessage(L, *elementAt(firstElement, *field.messageClass, i));
            lua_pop(L, 1);
        }
    }
    void operator()(auto&) const {}
};

void readMessage(lua_State* L, ProtoMessage& message) {
    const ProtoClass& protoClass = message.getClass();
    for (const ProtoField& field : std::span(protoClass.m_field_list, protoClass.m_field_size)) {
        lua_getfield(L, -1, field.name);
        if (!lua_isnil(L, -1)) field.visit(FieldReader{L, field}, message);
        lua_pop(L, 1);
    }
}

struct Scripts {
    State state{[](const std::string&) -> std::optional<std::string> { return std::nullopt; }};
    lua_State* L = state.lua();
    std::string encodedFight = ProtobufNet::Serialize(sampleFight());

    Scripts() {
        state.findTable("_G").set("schema", engine::files::read(SCHEMA));
        state.findTable("_G").set("body", encodedFight);
        state.runCode(R"(
            assert(pb.load(schema))
            fight = pb.decode("protocol.Proto50102002", body)
            function decode() return pb.decode("protocol.Proto50102002", body) end
            function encode() return pb.encode("protocol.Proto50102002", fight) end
            assert(encode() == body and #fight.actions == 60 and #fight.actions[1].hurts == 5)
        )",
                      "bench");
    }

    void callRepeatedly(benchmark::State& benchmarkState, const char* functionName) {
        for (auto _ : benchmarkState) {
            lua_getglobal(L, functionName);
            lua_call(L, 0, 1);
            lua_pop(L, 1);
        }
    }
};

void decodeWithPbModule(benchmark::State& benchmarkState) {
    Scripts().callRepeatedly(benchmarkState, "decode");
}
void encodeWithPbModule(benchmark::State& benchmarkState) {
    Scripts().callRepeatedly(benchmarkState, "encode");
}

void decodeWithMessageClass(benchmark::State& benchmarkState) {
    Scripts scripts;
    for (auto _ : benchmarkState) {
        pushMessage(scripts.L, *ProtobufNet::unSerialize<Proto50102002>(scripts.encodedFight));
        lua_pop(scripts.L, 1);
    }
}
void encodeWithMessageClass(benchmark::State& benchmarkState) {
    Scripts scripts;
    for (auto _ : benchmarkState) {
        lua_getglobal(scripts.L, "fight");
        Proto50102002 message;
        readMessage(scripts.L, message);
        lua_pop(scripts.L, 1);
        const std::string encodedMessage = ProtobufNet::Serialize(message);
        lua_pushlstring(scripts.L, encodedMessage.data(), encodedMessage.size());
        lua_pop(scripts.L, 1);
    }
}

BENCHMARK(decodeWithPbModule);
BENCHMARK(decodeWithMessageClass);
BENCHMARK(encodeWithPbModule);
BENCHMARK(encodeWithMessageClass);

}  // namespace
}  // namespace client
