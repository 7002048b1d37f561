#include "ScriptTest.h"

#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/text_format.h>

#include <fstream>
#include <iterator>

namespace engine::script {
namespace {

/// The stock library is the judge of every byte.
class PbTest : public ScriptTest {
protected:
    PbTest() {
        std::ifstream file(GAME_SCHEMA, std::ios::binary);
        const std::string compiled(std::istreambuf_iterator<char>(file), {});
        google::protobuf::FileDescriptorSet files;
        EXPECT_TRUE(files.ParseFromString(compiled));
        all = pool.BuildFile(files.file(0))->FindMessageTypeByName("All");
        state.findTable("_G").set("schema", Bytes{compiled});
        run("assert(pb.load(schema))");
    }

    std::unique_ptr<google::protobuf::Message> message(const std::string& text = "") {
        std::unique_ptr<google::protobuf::Message> made(factory.GetPrototype(all)->New());
        EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(text, made.get()));
        return made;
    }
    void setBody(const google::protobuf::Message& message) {
        state.findTable("_G").set("body", Bytes{message.SerializeAsString()});
    }
    std::string bodyAsText(const char* name = "body") {
        auto made = message();
        EXPECT_TRUE(made->ParseFromString(state.findTable("_G").get<std::string>(name)));
        return made->ShortDebugString();
    }

    google::protobuf::DescriptorPool pool;
    google::protobuf::DynamicMessageFactory factory{&pool};
    const google::protobuf::Descriptor* all = nullptr;
};

constexpr char full[] =
    R"(i: -5 l: -9007199254740991 u: 4294967295 ul: 77 f: 0.5 d: 0.1 s: "h\303\251" )"
    R"(pair { key: 1 value: 2 } raw: "\000\377" b: true z: -3 zl: -4 x: 9 y: -10 colour: BLUE )"
    R"(loose: 1 loose: -2 tight: 300 tight: -1 pairs { key: 3 } pairs { } names: "a" names: "" )"
    R"(prices { key: "pear" value: 4 } two: "t" maybe: 0 inner { i: 6 names: "deep" })";

TEST_F(PbTest, decodesWhatTheStockLibraryWrites) {
    setBody(*message(full));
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
    EXPECT_EQ(bodyAsText(), message(full)->ShortDebugString());
}

TEST_F(PbTest, encodesAsTheStockLibraryDoes) {
    auto expected =
        message(R"(i: 1 s: "x" b: true colour: GREEN loose: 1 loose: 2 tight: 5 one: 0 pair { })");
    run(R"(body = pb.encode("game.All", {i = 1, s = "x", b = true, colour = "GREEN", loose = {1, 2}, tight = {5},
                                         one = 0, pair = {}, u = 0, l = int64(0), unknown = 3}))");
    EXPECT_EQ(state.findTable("_G").get<std::string>("body"), expected->SerializeAsString());

    // Long enough for lengths of several bytes.
    run(R"(
        local pairs = {}
        for i = 1, 5000 do pairs[i] = {key = i, value = int64("9007199254740993")} end
        body = pb.encode("game.All", {inner = {inner = {pairs = pairs}}})
        assert(#pb.decode("game.All", body).inner.inner.pairs == 5000)
    )");
    auto decoded = message();
    EXPECT_TRUE(decoded->ParseFromString(state.findTable("_G").get<std::string>("body")));
}

TEST_F(PbTest, absentFieldsFollowTheOptions) {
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
    EXPECT_NE(errorOf("pb.option 'no_such_option'"), "no error");
}

TEST_F(PbTest, largeIdsGoRoundWithoutLoss) {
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

TEST_F(PbTest, typesTellAboutThemselves) {
    run(R"(
        assert(table.concat({pb.type("game.Pair")}, " ") == ".game.Pair Pair message" and pb.type("Pair") == nil)
        assert(pb.enum("game.Colour", "BLUE") == -5 and pb.enum("game.Colour", 1) == "GREEN")
        assert(table.concat({pb.field("game.All", "one")}, " ", 1, 3) == "one 30 int32")
        assert(select(6, pb.field("game.All", 31)) == "choice" and select(5, pb.field("game.All", "tight")) == "packed")
        local names = {}
        for name in pb.fields "game.Pair" do names[#names + 1] = name end
        assert(table.concat(names, " ") == "key value")
        local types = 0
        for name, short, kind in pb.types() do types = types + 1 end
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

TEST_F(PbTest, wrongValuesAndBodiesAreErrorsThatTellWhere) {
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
        EXPECT_EQ(errorOf(script), std::string("test:1: ArgumentError: ") + error);
    run("assert(pb.load('nonsense') == false)");

    // Whatever is cut or changed gives a table or an error.
    setBody(*message(full));
    run(R"(
        math.randomseed(1)
        for cut = 0, #body do pcall(pb.decode, "game.All", body:sub(1, cut)) end
        for i = 1, 3000 do
            local at = math.random(#body)
            pcall(pb.decode, "game.All", body:sub(1, at - 1) .. string.char(math.random(0, 255)) .. body:sub(at + 1))
        end
    )");
}

}  // namespace
}  // namespace engine::script
