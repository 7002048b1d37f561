#include "ScriptTest.h"

#include <chrono>
#include <thread>

namespace engine::script {
namespace {

class ValuesTest : public ScriptTest {};

TEST_F(ValuesTest, int64ValuesKeepAllBitsAndWorkAsTableKeys) {
    run(R"(
        local id = int64("9007199254740993")
        assert(tostring(id) == "9007199254740993" and "id " .. id == "id 9007199254740993")
        local rows = {[id] = "row"}
        assert(rows[int64("#9007199254740993")] == "row" and rows[int64("9007199254740992")] == nil)
        assert(id > int64(5) and id - 1 < id and id % 10 == int64(3) and -id + id == int64(0))
        assert(int64(-7) % 3 == int64(2) and -7 % 3 == 2)
        assert(int64("0xff") == int64(255))
        local plain = {[7] = "seven"}
        assert(plain[tonumber(tostring(int64(7)))] == "seven")
    )");
    EXPECT_EQ(errorThrownBy("return int64('9223372036854775807') + 1"),
              "test:1: ArgumentError: the result doesn't fit into 64 bits");
    EXPECT_EQ(errorThrownBy("return int64(1) / 0"), "test:1: ArgumentError: division by zero");
    EXPECT_EQ(errorThrownBy("return int64('-9223372036854775808') / -1"),
              "test:1: ArgumentError: the result doesn't fit into 64 bits");
    run("assert(int64('-9223372036854775808') % -1 == int64(0))");
}

TEST_F(ValuesTest, valuesOfEveryTypeSurviveARoundTripThroughLua) {
    run("function same(value) return value end; t = {}");
    const Function identity = state.function("same");
    for (const Value& value :
         {Value(), Value(true), Value(5), Value(0.5), Value(9007199254740993), Value("text"),
          Value(Vector3(1, 2, 3)), Value(state.table("t").value()), Value(identity.value())})
        EXPECT_EQ(identity.call<Value>(value), value) << value.text();
    const Value list(ValueList{1, "a"});
    EXPECT_EQ(identity.call<Value>(list).asList(), list.asList());
    EXPECT_EQ(identity.call<std::string>(100000000000000.0), "100000000000000");
    EXPECT_EQ(identity.call<std::int32_t>(2.5), 2);
    EXPECT_EQ(identity.call<std::int32_t>("17"), 17);
    EXPECT_EQ(identity.call<std::int32_t>(), 0);
    EXPECT_THROW(identity.call<std::int32_t>("many"), ArgumentError);
}

TEST_F(ValuesTest, tableFieldsCanBeReadWithOrWithoutTypeConversion) {
    run("t = {number = 5, text = '5', yes = true, word = 'True', decimal = 2.5, inner = {f = function(self, "
        "x) "
        "return self.n + x end, n = 2}, 10, 20}");
    const Table luaTable = state.table("t");
    EXPECT_EQ(luaTable.get<std::int32_t>("text"), 5);
    EXPECT_EQ(luaTable.get<std::int32_t>("missing"), 0);
    EXPECT_EQ(luaTable.parse<std::int32_t>("number"), 5);
    EXPECT_EQ(luaTable.parse<std::int32_t>("text"), 5);
    EXPECT_TRUE(luaTable.parse<bool>("yes") && luaTable.parse<bool>("word"));
    EXPECT_THROW(luaTable.parse<bool>("missing"), ArgumentError);
    EXPECT_EQ(luaTable.getExact<std::int32_t>("text"), std::nullopt);
    EXPECT_EQ(luaTable.getExact<bool>("yes"), true);
    EXPECT_EQ(luaTable.getExact<bool>("missing"), std::nullopt);
    EXPECT_EQ(luaTable.length(), 2u);
    EXPECT_EQ(luaTable.at<std::int32_t>(2), 20);
    EXPECT_EQ(luaTable.get<Table>("inner").call<std::int32_t>("f", 3), 5);
    EXPECT_EQ(luaTable.keys().size(), 8u);
    luaTable.set("text", "new");
    luaTable.clear("number");
    run("assert(t.text == 'new' and t.number == nil)");
    EXPECT_EQ(state.table("t"), luaTable);
    EXPECT_EQ(state.table("t.inner"), luaTable.get<Table>("inner"));
    EXPECT_FALSE(state.findTable("t.number.x"));
}

TEST_F(ValuesTest, errorInAMetatableReachesCppAsAScriptError) {
    run(R"(
        strict = setmetatable({here = 1}, {__index = function(t, key) error("no " .. key) end,
                                           __newindex = function(t, key) error("not " .. key) end})
        layered = setmetatable({}, {__index = strict})
        setmetatable(_G, getmetatable(strict))
    )");
    EXPECT_THROW(state.findFunction("missing"), ScriptError);
    const Table strict = state.table("strict");
    EXPECT_THROW(strict.get<std::int32_t>("missing"), ScriptError);
    EXPECT_THROW(strict.get(Value(5)), ScriptError);
    EXPECT_THROW(strict.set("missing", 1), ScriptError);
    EXPECT_EQ(state.table("layered").get<std::int32_t>("here"), 1);
    strict.set("here", 2);
    EXPECT_EQ(state.table("layered").get<std::int32_t>("here"), 2);
}

TEST_F(ValuesTest, variadicLuaFunctionsReadTheRightArguments) {
    run(R"(
        local function half(n) if n % 2 == 0 then return n end return n + 1 end
        local function first(n, ...)
            half(n)
            local x = ...
            return x
        end
        jit.on()
        for i = 1, 2500 do assert(first(i, 1, 2, 3) == 1) end
    )");
}

TEST_F(ValuesTest, aScriptThatLoopsForEverCanBeInterrupted) {
    for (const char* endlessScript : {"while true do end", "while true do pcall(error) end",
                                      "coroutine.wrap(function() while true do pcall(tostring) end end)()"}) {
        std::thread interruptingThread([] {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            State::interrupt();
        });
        EXPECT_NE(errorThrownBy(endlessScript).find("the script was interrupted"), std::string::npos);
        interruptingThread.join();
        run("for i = 1, 100 do tostring(i) end");
    }
    State::interrupt();  // no script is running, so this has no effect
    run("for i = 1, 100 do tostring(i) end");
}

TEST_F(ValuesTest, allScriptsAreLoadedThroughTheReaderFunction) {
    scripts["game/util"] = "return {name = ...}";
    scripts["empty"] = "";
    scripts["broken"] = "x = = 1";
    scripts["main"] = "util = require 'game.util'; assert(util == require 'game.util'); dofile('empty')";
    state.run("main");
    run("assert(util.name == 'game.util')");
    EXPECT_THROW(state.run("other"), ScriptError);
    EXPECT_NE(errorThrownBy("require 'broken'").find("broken:1: unexpected symbol"), std::string::npos);
    EXPECT_NE(errorThrownBy("require 'os.missing'").find("no script 'os/missing'"), std::string::npos);
}

TEST_F(ValuesTest, nativeLuaModulesLikeCjsonAreAvailable) {
    run(R"(
        assert(require "cjson".encode({1, 2}) == "[1,2]" and require "cjson.safe")
        assert(lpeg.match(lpeg.P "a" ^ 1, "aab") == 3)
        assert(require "socket.core" and require "mime.core")
        assert(jit and bit.band(6, 3) == 2 and require "ffi")
    )");
}

TEST_F(ValuesTest, luaStructModulePacksAndUnpacksBinaryData) {
    run(R"(
        assert(struct.pack("<!4biiii", 1, 2, 3, 4, 5):len() == 20 and struct.size("<!4biiii") == 20)
        assert(struct.pack(">I2", 258) == "\1\2" and struct.pack("<i3", -2) == "\254\255\255")
        local a, b, c, d, position = struct.unpack("<i3 s Bc0", "\254\255\255hi\0\3xyz")
        assert(a == -2 and b == "hi" and c == "xyz" and d == 11 and position == nil)
        assert(select("#", struct.unpack("<d", struct.pack("<d", 0.1))) == 2)
        assert(struct.unpack("<d", struct.pack("<d", 0.1)) == 0.1)
        assert(struct.unpack("<L", struct.pack("<L", int64(5))) == 5)
        assert(struct.pack("c2", "abc") == "ab")
    )");
    for (const char* faultyScript :
         {"struct.unpack('i', 'abc')", "struct.unpack('s', 'abc')", "struct.pack('i')", "struct.pack('y', 1)",
          "struct.pack('c5', 'abc')", "struct.pack('!3i', 1)", "struct.pack('!4i3', 1)", "struct.size('s')",
          "struct.unpack('c0', 'abc')", "struct.unpack('i', 'abcd', 9)", "struct.unpack('Bc0', '\\9a')"})
        EXPECT_NE(errorThrownBy(faultyScript), "no error") << faultyScript;
}

}  // namespace
}  // namespace engine::script
