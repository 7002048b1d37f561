#include "ScriptTest.h"
#include "engine/app/Files.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/text_format.h>
#include <google/protobuf/util/message_differencer.h>

#include <random>

namespace engine::script {
namespace {

/// Tests the Lua module "pb". Some of the tests compare it with libprotobuf.
class PbTest : public ScriptTest {
protected:
    PbTest() {
        for (const std::string name : {"game", "old"}) {
            const std::string compiledSchema = files::read(SCHEMAS + name + ".pb");
            google::protobuf::FileDescriptorSet descriptorSet;
            EXPECT_TRUE(descriptorSet.ParseFromString(compiledSchema));
            for (const auto& file : descriptorSet.file()) descriptorPool.BuildFile(file);
            state.findTable("_G").set(name, Bytes{compiledSchema});
        }
        run("assert(pb.load(game) and pb.load(old))");
    }

    std::unique_ptr<google::protobuf::Message> makeMessage(const std::string& text = "",
                                                           const char* type = "game.All") {
        std::unique_ptr<google::protobuf::Message> parsedMessage(
            messageFactory.GetPrototype(descriptorPool.FindMessageTypeByName(type))->New());
        EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(text, parsedMessage.get()));
        return parsedMessage;
    }
    void setBody(const google::protobuf::Message& message) {
        state.findTable("_G").set("body", Bytes{message.SerializeAsString()});
    }
    std::string decodeBodyWithLibprotobuf(const char* type = "game.All") {
        auto decodedMessage = makeMessage("", type);
        EXPECT_TRUE(decodedMessage->ParseFromString(state.findTable("_G").get<std::string>("body")));
        return decodedMessage->ShortDebugString();
    }

    /// `schemaText` is the text of a schema. Unlike a schema from protoc, it may have mistakes.
    void setLuaGlobalToSchema(const char* name, const std::string& schemaText) {
        google::protobuf::FileDescriptorSet descriptorSet;
        EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(schemaText, descriptorSet.add_file()));
        state.findTable("_G").set(name, Bytes{descriptorSet.SerializeAsString()});
    }

    struct Case {
        const char* expression;
        const char* expectedOutput;  ///< the results, as the Lua function `show` writes them
    };
    void checkExpressions(std::initializer_list<Case> cases) {
        run(R"(
            local function text(value)
                if type(value) == "string" then return (("%q"):format(value):gsub("\\\n", "\\n")) end
                if type(value) ~= "table" then return tostring(value) end
                local parts = {}
                for key, inner in pairs(value) do
                    if key ~= "__index" then
                        parts[#parts + 1] = (type(key) == "number" and "" or key .. "=") .. text(inner)
                    end
                end
                table.sort(parts)
                return "{" .. table.concat(parts, " ") .. "}"
            end
            function show(isFine, ...)
                if not isFine then return "error" end
                local parts = {}
                for i = 1, select("#", ...) do parts[i] = text((select(i, ...))) end
                return table.concat(parts, ", ")
            end
            function decode(name, hex, into) return pb.decode(name, pb.fromhex(hex), into) end
            function encode(name, message) return pb.tohex(pb.encode(name, message)) end
            function with(option, call, ...)
                pb.option(option)
                local result = {pcall(call, ...)}
                pb.option "auto_default_values"
                pb.option "no_decode_default_message"
                pb.option "int64_as_number"
                pb.option "enum_as_name"
                if not result[1] then error(result[2]) end
                return unpack(result, 2, table.maxn(result))
            end
        )");
        for (const auto& [expression, expectedOutput] : cases) {
            run("shown = show(pcall(function() return " + std::string(expression) + " end))");
            EXPECT_EQ(state.findTable("_G").get<std::string>("shown"), expectedOutput) << expression;
        }
    }

    google::protobuf::DescriptorPool descriptorPool;
    google::protobuf::DynamicMessageFactory messageFactory{&descriptorPool};
};

constexpr char messageWithAllFields[] =
    R"(i: -5 l: -9007199254740991 u: 4294967295 ul: 77 f: 0.5 d: 0.1 s: "h\303\251" )"
    R"(pair { key: 1 value: 2 } raw: "\000\377" b: true z: -3 zl: -4 x: 9 y: -10 colour: BLUE )"
    R"(loose: 1 loose: -2 tight: 300 tight: -1 pairs { key: 3 } pairs { } names: "a" names: "" )"
    R"(prices { key: "pear" value: 4 } two: "t" maybe: 0 inner { i: 6 names: "deep" })";

TEST_F(PbTest, messagesEncodedByLibprotobufAreDecodedCorrectly) {
    setBody(*makeMessage(messageWithAllFields));
    run(R"(
        local m = pb.decode("game.All", body)
        assert(m.i == -5 and m.l == -9007199254740991 and m.u == 4294967295 and m.ul == 77)
        assert(m.f == 0.5 and m.d == 0.1 and m.s == "h\195\169" and m.raw == "\0\255" and m.b == true)
        assert(m.pair.key == 1 and m.pair.value == 2 and m.z == -3 and m.zl == -4 and m.x == 9 and m.y == -10)
        assert(m.colour == "BLUE" and #m.loose == 2 and m.loose[2] == -2 and m.tight[1] == 300 and m.tight[2] == -1)
        assert(#m.pairs == 2 and m.pairs[1].key == 3 and m.pairs[2].value == 0 and m.names[2] == "")
        assert(m.prices.pear == 4 and m.choice == "two" and m.two == "t" and m.one == nil and m.maybe == 0)
        assert(m.inner.i == 6 and m.inner.names[1] == "deep" and m.inner.inner == nil)
        body = pb.encode("All" and ".game.All", m)
    )");
    EXPECT_EQ(decodeBodyWithLibprotobuf(), makeMessage(messageWithAllFields)->ShortDebugString());
}

TEST_F(PbTest, encodedMessagesEqualThoseOfLibprotobuf) {
    auto expected =
        makeMessage(R"(i: 1 s: "x" b: true colour: GREEN loose: 1 loose: 2 tight: 5 one: 0 pair { })");
    run(R"(body = pb.encode("game.All", {i = 1, s = "x", b = true, colour = "GREEN", loose = {1, 2}, tight = {5},
                                         one = 0, pair = {}, u = 0, l = int64(0), unknown = 3}))");
    EXPECT_EQ(state.findTable("_G").get<std::string>("body"), expected->SerializeAsString());

    // These messages are so long that their lengths take several bytes.
    run(R"(
        local pairs = {}
        for i = 1, 5000 do pairs[i] = {key = i, value = int64("9007199254740993")} end
        body = pb.encode("game.All", {inner = {inner = {pairs = pairs}}})
        assert(#pb.decode("game.All", body).inner.inner.pairs == 5000)
    )");
    auto decoded = makeMessage();
    EXPECT_TRUE(decoded->ParseFromString(state.findTable("_G").get<std::string>("body")));
}

class RandomMessageFiller {
public:
    void fill(google::protobuf::Message& message, int depth = 0) {
        const auto& type = *message.GetDescriptor();
        for (int i = 0; i < type.field_count(); ++i) {
            const auto& field = *type.field(i);
            const bool isMessage = field.message_type() != nullptr;
            if (isMessage && depth > 3) continue;
            for (unsigned count = random() % (field.is_repeated() && !field.is_map() ? 4 : 2); count > 0;
                 --count)
                isMessage ? fillMessageField(message, field, depth) : fillScalarField(message, field);
        }
    }

private:
    void fillMessageField(google::protobuf::Message& message, const google::protobuf::FieldDescriptor& field,
                          int depth) {
        const auto& reflection = *message.GetReflection();
        fill(field.is_repeated() ? *reflection.AddMessage(&message, &field)
                                 : *reflection.MutableMessage(&message, &field),
             depth + 1);
    }

    void fillScalarField(google::protobuf::Message& message, const google::protobuf::FieldDescriptor& field) {
        // The number may be small, or as large as the field allows.
        const std::int64_t number =
            static_cast<std::int64_t>(random() << 32 | random()) >> random() % 64 >> (random() % 2 * 31);
        std::string value = std::to_string(number);
        using Type = google::protobuf::FieldDescriptor;
        switch (field.cpp_type()) {
            case Type::CPPTYPE_INT32: value = std::to_string(static_cast<std::int32_t>(number)); break;
            case Type::CPPTYPE_UINT32: value = std::to_string(static_cast<std::uint32_t>(number)); break;
            case Type::CPPTYPE_UINT64: value = std::to_string(static_cast<std::uint64_t>(number)); break;
            case Type::CPPTYPE_BOOL: value = number % 2 ? "true" : "false"; break;
            case Type::CPPTYPE_STRING: value = '"' + std::string(random() % 200, 'a') + value + '"'; break;
            case Type::CPPTYPE_ENUM:
                value = field.enum_type()->value(static_cast<int>(random() % 2))->name();
                break;
            default: break;
        }
        google::protobuf::TextFormat::Parser parser;
        parser.AllowPartialMessage(true);
        ASSERT_TRUE(parser.MergeFromString(field.name() + ": " + value, &message))
            << field.full_name() << " " << value;
    }

    std::mt19937_64 random{5};
};

TEST_F(PbTest, randomMessagesSurviveDecodingAndEncoding) {
    run("pb.option 'int64_as_string'");
    RandomMessageFiller messageFiller;
    for (const char* type : {"game.All", "old.Person"}) {
        for (int i = 0; i < 200; ++i) {
            auto original = makeMessage("", type);
            messageFiller.fill(*original);
            setBody(*original);
            run(std::string("body = pb.encode('") + type + "', pb.decode('" + type + "', body))");
            auto reencoded = makeMessage("", type);
            ASSERT_TRUE(reencoded->ParseFromString(state.findTable("_G").get<std::string>("body")));
            ASSERT_TRUE(google::protobuf::util::MessageDifferencer::Equals(*original, *reencoded))
                << original->DebugString() << "\n"
                << reencoded->DebugString();
        }
    }
}

TEST_F(PbTest, optionsDecideTheValuesOfAbsentFields) {
    run(R"(
        local m = pb.decode("game.All", "")
        assert(m.i == 0 and m.s == "" and m.b == false and #m.names == 0 and m.pair == nil and m.colour == "RED")
        assert(m.one == nil and m.choice == nil and m.maybe == nil)
        pb.option "no_default_values"
        assert(next(pb.decode("game.All", "")) == nil)
        pb.option "use_default_metatable"
        m = pb.decode("game.All", "")
        assert(rawget(m, "i") == nil and m.i == 0 and m.s == "")
        pb.option "auto_default_values"
        pb.option "encode_default_values"
        assert(pb.encode("game.Pair", {key = 0}) == "\8\0")
        pb.option "enum_as_value"
        assert(pb.decode("game.All", "\120\1").colour == 1)
        local given = {i = 5}
        assert(pb.decode("game.All", "", given) == given and given.i == 5)
    )");
    EXPECT_NE(errorThrownBy("pb.option 'no_such_option'"), "no error");
}

TEST_F(PbTest, largeInt64ValuesSurviveEncodingAndDecoding) {
    run(R"(
        local id = int64("9007199254740993")
        body = pb.encode("game.Pair", {value = id})
        pb.option "int64_as_string"
        assert(pb.decode("game.Pair", body).value == "#9007199254740993")
        assert(pb.encode("game.Pair", pb.decode("game.Pair", body)) == body)
        pb.option "int64_as_hexstring"
        assert(pb.decode("game.Pair", body).value == "#0x20000000000001")
        assert(pb.encode("game.Pair", pb.decode("game.Pair", body)) == body)
        assert(pb.decode("game.Pair", pb.encode("game.Pair", {value = 7})).value == 7)
    )");
}

TEST_F(PbTest, scriptsCanQueryMessageTypesAndTheirFields) {
    run(R"(
        assert(table.concat({pb.type("game.Pair")}, " ") == ".game.Pair Pair message" and pb.type("Pair") == nil)
        assert(pb.enum("game.Colour", "BLUE") == -5 and pb.enum("game.Colour", 1) == "GREEN")
        assert(table.concat({pb.field("game.All", "one")}, " ", 1, 3) == "one 30 int32")
        assert(select(6, pb.field("game.All", 31)) == "choice" and select(5, pb.field("game.All", "tight")) == "packed")
        local names = {}
        for name in pb.fields "game.Pair" do names[#names + 1] = name end
        assert(table.concat(names, " ") == "key value")
        local types = 0
        for name, short, kind in pb.types() do if name:find "^.game" then types = types + 1 end end
        assert(types == 4, types)

        local pairs = 0
        pb.option "enable_hooks"
        pb.hook("game.Pair", function(pair) pairs = pairs + 1; pb.clear("game.Pair") end)
        local m = pb.decode("game.All", "\66\2\8\1")
        assert(m.pair.key == 1 and pairs == 1 and pb.type("game.Pair") == nil)
        local old = pb.state(nil)
        assert(pb.type("game.All") == nil)
        pb.state(old)
        assert(pb.type("game.All") == ".game.All")
    )");
}

TEST_F(PbTest, encodingAndDecodingErrorsNameTheInvalidField) {
    const struct {
        const char* script;
        const char* error;
    } cases[]{
        {"pb.encode('game.All', {i = {}})", "field 'i': number expected, got table"},
        {"pb.encode('game.All', {s = true})", "field 's': string expected, got boolean"},
        {"pb.encode('game.All', {pairs = {5}})", "field 'pairs': table expected, got number"},
        {"pb.encode('game.All', {colour = 'PINK'})", "field 'colour': '.game.Colour' has no value 'PINK'"},
        {"pb.encode('game.None', {})", "type 'game.None' does not exist"},
        {"pb.decode('game.All', '\\8')", "the message is cut off"},
        {"pb.decode('game.All', '\\58\\5ab')", "the message is cut off"},
        {"pb.decode('game.All', '\\10\\1a')", "field 'i' (int32) has wire type 2"},
        {"local t = {}; t.inner = t; pb.encode('game.All', t)", "messages are nested deeper than 100 levels"},
    };
    for (const auto& [script, error] : cases)
        EXPECT_EQ(errorThrownBy(script), std::string("test:1: ArgumentError: ") + error);
    run("assert(pb.load('nonsense') == false)");

    // Decoding a message that is cut off or damaged returns a table or throws an error.
    setBody(*makeMessage(messageWithAllFields));
    run(R"(
        math.randomseed(1)
        for cut = 0, #body do pcall(pb.decode, "game.All", body:sub(1, cut)) end
        for i = 1, 3000 do
            local at = math.random(#body)
            pcall(pb.decode, "game.All", body:sub(1, at - 1) .. string.char(math.random(0, 255)) .. body:sub(at + 1))
        end
    )");
}

TEST_F(PbTest, optionsDecideHowAbsentAndEmptyMessagesAreDecoded) {
    checkExpressions({
        {"decode('game.All', '42 00').pair", "{key=0 value=0}"},
        {"decode('game.All', 'FA 01 00').two", R"("")"},
        {"with('decode_default_message', decode, 'game.All', '').pair", "{key=0 value=0}"},
        {"with('decode_default_message', decode, 'game.All', '').inner", "nil"},
        {"with('no_default_values', decode, 'game.All', '')", "{}"},
        {"with('use_default_values', decode, 'game.Pair', '', {key = 3, other = 4})",
         "{key=0 other=4 value=0}"},
        {"decode('game.Pair', '', {key = 3})", "{key=3 value=0}"},
        {"with('use_default_values', decode, 'old.Phone', '')", "{}"},
        {"with('use_default_values', decode, 'old.Person', '').age", "18"},
        {"decode('old.Person', '')", "{}"},
        {"(function() local m = with('use_default_metatable', decode, 'old.Person', '')"
         " return #m.phones, rawget(m, 'age'), m.age, getmetatable(m) == pb.defaults 'old.Person' end)()",
         "0, nil, 18, true"},
    });
}

TEST_F(PbTest, messageWithFieldsOfAMissingTypeStaysUsable) {
    setLuaGlobalToSchema("partial", R"(message_type { name: "M"
        field { name: "n" number: 1 label: LABEL_OPTIONAL type: TYPE_MESSAGE type_name: ".N" }
        field { name: "list" number: 2 label: LABEL_REPEATED type: TYPE_MESSAGE type_name: ".N" }
        field { name: "e" number: 3 label: LABEL_OPTIONAL type: TYPE_ENUM type_name: ".E" } })");
    checkExpressions({
        {"(pb.load(partial))", "true"},
        {"encode('M', {n = {x = 1}, list = {{}, {}}, e = 5})", R"("0A 00 12 00 12 00 18 05")"},
        {"decode('M', '0A 02 08 01 12 00 12 00 18 05')", "{e=5 list={{} {}} n={}}"},
        {"decode('game.All', '42 02 08 01').pair.key", "1"},
        {"pb.clear 'game.Pair'", ""},
        {"decode('game.All', '42 02 08 01 08 05').pair", "nil"},
        {"decode('game.All', '42 02 08 01 08 05').i", "5"},
        {"encode('game.All', {pair = {key = 1}, pairs = {{}}, i = 5})", R"("08 05")"},
        {"(pb.load(game))", "true"},
        {"decode('game.All', '42 02 08 01').pair.key", "1"},
    });
}

TEST_F(PbTest, extensionsWorkLikeFieldsOfTheExtendedMessage) {
    setLuaGlobalToSchema("namesakes", R"(
        message_type { name: "M" field { name: "x" number: 1 type: TYPE_INT32 } }
        extension { name: "x" number: 2 type: TYPE_INT32 extendee: ".M" })");
    checkExpressions({
        {"(function() assert(pb.load(namesakes)) local numbers = {}"
         " for _, number in pb.fields 'M' do numbers[#numbers + 1] = number end return numbers end)()",
         "{1 2}"},
        {"encode('old.Person', {nick = 'a', years = {5}})", R"("A2 06 01 61 A8 06 05")"},
        {"decode('old.Person', 'A2 06 01 61 A8 06 05')", R"({nick="a" years={5}})"},
        {"pb.field('old.Person', 100)", R"("nick", 100, "string", nil, "optional")"},
        {"select(2, pb.field('old.Person', 'years'))", R"(101, "int32", nil, "repeated")"},
        {"pb.load(old) and decode('old.Person', 'A2 06 01 61').nick", R"("a")"},
        {"pb.clear('old.Person', 'nick')", ""},
        {"decode('old.Person', 'A2 06 01 61 A8 06 05')", "{years={5}}"},
        {"pb.clear('old.Person', 101)", ""},
        {"decode('old.Person', 'A2 06 01 61 A8 06 05')", "{}"},
        {"(function() for _, file in ipairs(pb.decode('google.protobuf.FileDescriptorSet', old).file) do"
         " for _, enum in ipairs(file.enum_type or {}) do for _, value in ipairs(enum.value) do"
         " if value.name == 'FANCY' then return value.options.label end end end end end)()",
         R"("so fancy")"},
    });
}

TEST_F(PbTest, largeIntegersAreEncodedExactlyOrRefused) {
    checkExpressions({
        {"encode('game.All', {ul = '#18446744073709551615'})", R"("20 FF FF FF FF FF FF FF FF FF 01")"},
        {"encode('game.All', {ul = '#18446744073709551616'})", "error"},
        {"encode('game.All', {l = '---1'}) == encode('game.All', {l = -1})", "true"},
        {"encode('game.All', {f = '#5'}) == encode('game.All', {f = 5})", "true"},
        {"encode('game.All', {u = -1, i = 4294967295})",
         R"("08 FF FF FF FF FF FF FF FF FF 01 18 FF FF FF FF 0F")"},
        {"encode('game.All', {l = 1e20})", "error"},
        // Lua rounds the largest integers to these powers of 2. When they are encoded, they become the
        // largest integers again.
        {"encode('game.All', {l = 2 ^ 63, zl = 2 ^ 63, ul = 2 ^ 64})",
         R"("10 FF FF FF FF FF FF FF FF 7F 20 FF FF FF FF FF FF FF FF FF 01 )"
         R"(60 FE FF FF FF FF FF FF FF FF 01")"},
        {"encode('game.All', {l = 0/0})", "error"},
        {"with('int64_as_string', decode, 'game.Pair', '10 FF FF FF FF 0F').value", "4294967295"},
        {"with('int64_as_string', decode, 'game.Pair', '10 80 80 80 80 10').value", R"("#4294967296")"},
        {"with('int64_as_string', decode, 'game.Pair', '10 FF FF FF FF FF FF FF FF FF 01').value",
         R"("#-1")"},
        {"with('int64_as_hexstring', decode, 'game.Pair', '10 80 80 80 80 10').value", R"("#0x100000000")"},
        {"encode('game.Pair', {value = '#0x100000000'})", R"("10 80 80 80 80 10")"},
    });
}

TEST_F(PbTest, enumValuesAreDecodedAsNamesOrNumbers) {
    checkExpressions({
        {"encode('game.All', {colour = '#18446744073709551615'})", R"("78 FF FF FF FF FF FF FF FF FF 01")"},
        {"encode('game.All', {colour = 'BLUE'}) == encode('game.All', {colour = -5})", "true"},
        {"decode('game.All', '78 FB FF FF FF FF FF FF FF FF 01').colour", R"("BLUE")"},
        {"decode('game.All', '78 09').colour", "9"},
        {"with('enum_as_value', decode, 'game.All', '78 FB FF FF FF FF FF FF FF FF 01').colour", "-5"},
        {"pb.enum('old.Twin', 1)", R"("LATER")"},
        {"decode('old.Person', '58 01').twin", R"("LATER")"},
        {"pb.field('game.Colour', -5)", R"("BLUE", -5)"},
        {"pb.field('game.Colour', 'GREEN')", R"("GREEN", 1)"},
        {"(function() local all = {} for name, number in pb.fields 'game.Colour' do all[name] = number end"
         " return all end)()",
         "{BLUE=-5 GREEN=1 RED=0}"},
    });
    run(R"(
        pb.option "enum_as_value"
        pb.option "int64_as_string"
        assert(decode("game.All", "78 FF FF FF FF FF FF FF FF FF 01").colour == "#18446744073709551615")
    )");
}

TEST_F(PbTest, damagedUnknownFieldEndsTheMessageWithoutAnError) {
    checkExpressions({
        {"decode('game.Pair', '08 05 1A 05 61')", "{key=5 value=0}"},
        {"decode('game.Pair', '08 05 80')", "{key=5 value=0}"},
        {"decode('game.Pair', '08 05 1B 10 06')", "{key=5 value=6}"},
        {"decode('game.Pair', '08 05 1B 10 06 1C 10 07')", "{key=5 value=7}"},
        {"decode('game.Pair', ('1B'):rep(200000) .. '08 05').key", "5"},
        {"decode('game.Pair', '08')", "error"},
        {"decode('game.Pair', '0A 01 61')", "error"},
        {"encode('old.Person', {marks = {}})", R"("42 00")"},
        {"decode('old.Person', '42 00')", "{marks={}}"},
        {"encode('game.All', {tight = {}})", R"("")"},
    });
}

TEST_F(PbTest, loadingABrokenSchemaReturnsThePositionOfTheError) {
    setLuaGlobalToSchema("nameless", R"(message_type { name: "M" field { number: 1 type: TYPE_INT32 } })");
    setLuaGlobalToSchema("extendsNothing", R"(extension { name: "x" number: 1 type: TYPE_INT32 })");
    setLuaGlobalToSchema("typeless", R"(message_type { name: "M" field { name: "x" number: 1 } })");
    checkExpressions({
        {"pb.load ''", "true, 1"},
        {"select(2, pb.load(game)) == #game + 1", "true"},
        {"pb.load(pb.fromhex '10 FF FF 01 0A 02 12 03')", "false, 8"},
        {"(pb.load 'nonsense')", "false"},
        {"(pb.load(nameless))", "false"},
        {"(pb.load(extendsNothing))", "false"},
        {"(pb.load(typeless))", "true"},
        {"pb.encode('M', {x = 1})", "error"},
        {"decode('M', '08 01')", "error"},
        {"(pb.loadfile '/none')", "nil"},
    });
    // Loading a schema that is cut off or nested too deeply may fail or succeed, but types that were loaded
    // before stay usable.
    run(R"(
        local nested = ""
        for depth = 1, 200 do nested = require "pb.buffer".pack("vs", depth < 200 and 26 or 34, nested) end
        assert(not pb.load(require "pb.buffer".pack("vs", 10, nested)))
        for cut = 1, #game do pb.load(game:sub(1, cut)) end
        assert(pb.load(game) and pb.encode("game.Pair", {key = 1}) == "\8\1")
    )");
}

TEST_F(PbTest, scriptsCanReadAndReplaceTheDefaultsOfAMessageType) {
    checkExpressions({
        {"pb.defaults 'old.Person'",
         R"({age=18 height=-inf id=1.844674407371e+19 isHere=true key="a\0b" size="LARGE"})"},
        {"pb.defaults 'game.Pair'", "{key=0 value=0}"},
        {"pb.defaults('game.All').one", "nil"},
        {"pb.defaults('game.All').maybe", "nil"},
        {"pb.defaults('game.All').colour", R"("RED")"},
        {"with('enum_as_value', function() return pb.defaults('game.All').colour end)", R"("RED")"},
        {"pb.defaults('game.All', nil).colour", R"("RED")"},
        {"with('enum_as_value', function() return pb.defaults('game.All').colour end)", "0"},
        {"(function() local own = {key = 7, __tostring = function() return 'own' end}"
         " pb.defaults('game.Pair', own)"
         " local m = with('use_default_metatable', decode, 'game.Pair', '')"
         " return m.key, tostring(m), getmetatable(m) == own, with('use_default_values', decode, "
         "'game.Pair', '') end)()",
         R"(7, "own", true, {key=7})"},
        {"pb.defaults('*array', {kind = 'list'})", "nil"},
        {"getmetatable(decode('game.All', '').names).kind", R"("list")"},
        {"getmetatable(decode('game.All', '').prices)", "nil"},
        {"pb.defaults '*map' == getmetatable(decode('game.All', '').prices)", "true"},
        {"pb.defaults '*arr'", R"({kind="list"})"},
    });
}

TEST_F(PbTest, hooksCanReplaceDecodedMessagesAndEnumValues) {
    run(R"(
        pb.option "enable_hooks"
        seen = {}
        pb.hook("game.Colour", function(name) seen[#seen + 1] = name; return {name} end)
        pb.hook("game.All", function(all) seen[#seen + 1] = "All"; all.colour = all.colour[1] .. "!" end)
        pb.hook("game.Pair", function(pair) return coroutine.create(print) end)
    )");
    checkExpressions({
        {"decode('game.All', '78 01').colour", R"("GREEN!")"},
        {"seen", R"({"All" "GREEN"})"},
        {"type(decode('game.All', '78 01 42 00').pair)", R"("thread")"},
        {"pb.hook('game.Pair', 5)", "error"},
        {"type(pb.hook 'game.Pair')", R"("function")"},
    });
}

TEST_F(PbTest, restoringAProtobufStateBringsItsTypesBack) {
    checkExpressions({
        {"(function() local old = pb.state(nil) local none = pb.type 'game.All'"
         " old:setdefault() return none, (pb.type 'game.All') end)()",
         R"(nil, ".game.All")"},
    });
}

TEST_F(PbTest, eachProtobufTypeHasAFormatLetter) {
    checkExpressions({
        {"pb.typefmt 'F', pb.typefmt 'double', pb.typefmt 'J', pb.typefmt 'bytes', pb.typefmt 'v'",
         R"("double", "F", "sint64", "s", "enum")"},
        {"pb.typefmt 'varint', pb.typefmt '64bit', pb.typefmt '32bit', pb.typefmt '.Phone'",
         R"("v", "q", "d", "message")"},
        {"pb.typefmt '?', pb.typefmt 'q', pb.typefmt 'what'", R"("!", "!", "!")"},
        {"pb.fromhex ' 01 6a\\n6B'", R"("\1jk")"},
        {"pb.fromhex '0'", "error"},
    });
}

TEST_F(PbTest, packAndUnpackUseAListOfFieldValues) {
    checkExpressions({
        {"pb.tohex(pb.pack('game.Pair', 1, 2))", R"("08 01 10 02")"},
        {"pb.tohex(pb.pack('game.Pair', nil, 2))", R"("10 02")"},
        {"pb.tohex(pb.pack('game.Pair', require 'pb.buffer' 'x', 1))", R"("78 08 01")"},
        {"pb.unpack('game.Pair', '\\16\\2')", "0, 2"},
        {"pb.unpack('old.Phone', '')", "nil, nil"},
        // An absent field whose type is a message gives one empty message, even if the field is a list or a
        // map.
        {"(select(8, pb.unpack('game.All', '')))", "{key=0 value=0}"},
        {"(select(16, pb.unpack('game.All', '')))", "{}"},
        {"(select(18, pb.unpack('game.All', '')))", "{key=0 value=0}"},
        {"(select(20, pb.unpack('game.All', '')))", R"({key="" value=0})"},
        {"(select(21, pb.unpack('game.All', '')))", "nil"},
    });
}

TEST_F(PbTest, protobufBufferCollectsPackedValues) {
    run("buffer = require 'pb.buffer'; b = buffer('a', 'b')");
    checkExpressions({
        {"b:result(), #b, tostring(b):find 'pb.Buffer' ~= nil", R"("ab", 2, true)"},
        {"b:reset('\\1', '\\10'):tohex()", R"("01 0A")"},
        {"b:tohex(-1)", R"("0A")"},
        {"buffer.tohex '\\1'", R"("01")"},
        {"buffer.tohex(buffer.pack('((vv))', 1, 2))", R"("03 02 01 02")"},
        {"b:reset('\\8\\1'):pack('#', 0):tohex()", R"("02 08 01")"},
        {"buffer.tohex(buffer.pack('i', 4294967295))", R"("FF FF FF FF FF FF FF FF FF 01")"},
        {"buffer.tohex(buffer.pack('udqsct', -1, 1, '#2', 'a', 'b', 'c'))",
         R"("FF FF FF FF 0F 01 00 00 00 02 00 00 00 00 00 00 00 01 61 62 01 63")"},
        {"b:pack('vz', 1)", "error"},
        {"b:pack('v)', 1)", "error"},
        {"b:pack('(v', 1)", "error"},
        {"b:pack('v#', 1, 9)", "error"},
        {"b:pack('s', 1)", "error"},
        {"b:tohex()", R"("02 08 01")"},
        {"pb.encode('game.Pair', {key = 1}, b) == b, b:tohex()", R"(true, "02 08 01 08 01")"},
        {"pb.decode('game.Pair', buffer '\\8\\1')", "{key=1 value=0}"},
        {"b:delete()", ""},
        {"#b, b:pack('v', 1):result()", R"(0, "\1")"},
    });
    // The buffer keeps one byte free for a length. These lengths take two bytes, so the bytes after them have
    // to move.
    run(R"(
        local inner = ("x"):rep(200)
        assert(buffer.pack('(c(c))', inner, inner) == "\146\3" .. inner .. "\200\1" .. inner)
    )");
}

TEST_F(PbTest, protobufSliceReadsNestedPartsOfItsBytes) {
    run("slice = require 'pb.slice'; s = slice '\\3\\1\\2\\3'");
    checkExpressions({
        {"s:level(), s:level(-1)", "1, 1, 1, 4"},
        {"s:enter() == s, s:level(-1)", "true, 2, 2, 4"},
        {"s:level(1)", "5, 1, 4"},
        {"s:unpack '@vv@'", "1, 1, 2, 3"},
        {"#s", "1"},
        {"s:enter()", "error"},
        {"select(2, s:leave())", "1"},
        {"s:leave(2)", "error"},
        {"s:level(9)", "nil"},
        {"s:unpack 'v'", "nil"},
        {"slice.unpack('\\1', 'v*v', 1)", "1, 1"},
        {"slice.unpack('\\1\\2\\3', 'v+v', 1)", "1, 3"},
        {"slice.unpack('\\1\\2\\3', 'v+v', -3)", "error"},
        {"slice.unpack('\\1\\2\\3', 'v+v', '9223372036854775807')", "error"},
        {"slice.unpack('\\3ab', 's')", "error"},
        {"slice.unpack('\\2abcde', 'sc', 2)", R"("ab", "cd")"},
        {"slice.unpack('\\1', '*', 3)", "error"},
        {"slice.unpack('\\1', 'k')", "error"},
        {"slice('abcd', 2, 3):result()", R"("bc")"},
        {"slice('abcd', 2, 3):level(1)", "2, 2, 3"},
        {"slice('abcd'):enter(2, 3):tohex()", R"("62 63")"},
        {"s:reset 'xy' == s, s:result(2), tostring(s):find 'pb.Slice' ~= nil", R"(true, "y", true)"},
        {"s:delete()", ""},
        {"#s, s:level(1)", "0, 1, 1, 0"},
        {"pb.decode('game.Pair', slice('\\2\\8\\1'):enter())", "{key=1 value=0}"},
    });
}

TEST_F(PbTest, numbersCanBeConvertedToTheirEncodedFormAndBack) {
    run("conv = require 'pb.conv'");
    checkExpressions({
        {"conv.encode_int32(0x123FFFFFFFE), conv.decode_int32(0x123FFFFFFFE)", "-2, -2"},
        {"with('int64_as_string', conv.encode_int32, -1)", R"("#18446744073709551615")"},
        {"conv.encode_uint32(-1), conv.decode_uint32(-1)", "4294967295, 4294967295"},
        {"conv.encode_sint32(0), conv.encode_sint32(-1), conv.encode_sint32(1), conv.encode_sint64(-2)",
         "0, 1, 2, 3"},
        {"conv.decode_sint32(1), conv.decode_sint64(2), conv.decode_sint64(3)", "-1, 1, -2"},
        {"conv.encode_float(1) == 0x3f800000, conv.decode_float(0x3f800000)", "true, 1"},
        {"conv.decode_double(conv.encode_double(1.5))", "1.5"},
        {"conv.encode_int32 'x'", "error"},
    });
}

TEST_F(PbTest, protobufModulesReadBytesFromFilesAndMemoryAddresses) {
    const TemporaryFolder folder;
    state.findTable("_G").set("path", folder / "bytes");
    run("io, unsafe = require 'pb.io', require 'pb.unsafe'");
    checkExpressions({
        {"io.dump(path, 'a', '\\0'), io.read(path)", R"(true, "a\0")"},
        {"io.read(path .. '/none') == nil", "true"},
        {"(io.dump(path .. '.none/bytes', 'a'))", "nil"},
        {"select(2, unsafe.touserdata 'abc')", "3"},
        {"unsafe.decode('game.Pair', unsafe.touserdata '\\8\\1')", "{key=1 value=0}"},
        {"unsafe.decode('game.Pair', unsafe.touserdata('\\8\\1\\16\\2', 2))", "{key=1 value=0}"},
        {"unsafe.slice(unsafe.touserdata 'abc', 2):result()", R"("ab")"},
        {"unsafe.slice(unsafe.touserdata 'abc', 4)", "error"},
        {"(unsafe.load(unsafe.touserdata(game)))", "true"},
        {"unsafe.use 'global'", "true"},
    });
}

TEST_F(PbTest, invalidArgumentsOfProtobufFunctionsAreErrors) {
    for (const char* faultyScript :
         {"pb.encode('None', {})", "pb.decode('None', '')", "pb.defaults 'None'", "pb.hook('None', print)",
          "pb.encode_hook('None', print)", "pb.encode('game.All', {s = 5})",
          "pb.encode('game.All', {raw = 5})", "pb.encode('game.All', {prices = {[5] = 5}})",
          "pb.encode('game.All', {i = 'five'})", "pb.encode('game.All', {b = 1})",
          "pb.encode('game.All', {pair = 5})", "pb.encode('game.All', 5)",
          "pb.encode_hook('game.All', 'print')"})
        EXPECT_NE(errorThrownBy(faultyScript), "no error") << faultyScript;
    checkExpressions({{"pb.type 'None'", "nil"},
                      {"pb.clear 'None'", ""},
                      {"pb.clear('None', 'x')", ""},
                      {"pb.field('None', 'x')", ""},
                      {"pb.enum('None', 'x')", "nil"}});
}

}  // namespace
}  // namespace engine::script
