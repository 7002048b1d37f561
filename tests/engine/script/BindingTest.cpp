#include "ScriptTest.h"

#include <vector>

namespace engine::script {
namespace {

class Thing : public Tracked {
public:
    explicit Thing(std::string name = "thing") : ownName(std::move(name)) {}
    const std::string& name() const { return ownName; }
    void name(std::string name) { ownName = std::move(name); }
    virtual std::string describe() const { return "a thing"; }
    void destroy() { markDestroyed(); }

    Vector3 place;
    std::vector<std::int32_t> marks;
    std::vector<std::pair<std::string, std::int32_t>> prices;

private:
    std::string ownName;
};

class Lamp : public Thing {
public:
    using Thing::Thing;
    std::string describe() const override { return "a lamp"; }
    void light() { isLit = true; }
    bool isLit = false;
};

/// This class isn't bound, so scripts use its objects as objects of its base class Lamp.
class LampUnknownToScripts : public Lamp {};

class Record : public Shared {
public:
    Record() = default;
    explicit Record(std::int32_t number) : number(number) { ++aliveCount; }
    ~Record() override { aliveCount -= number != 0; }

    std::string take(std::int32_t value) { return "int " + std::to_string(value); }
    std::string take(const std::string& value) { return "text " + value; }
    std::string take(std::int32_t value, const Vector3&) { return "vector " + std::to_string(value); }
    std::string take(Thing* thing) { return thing ? thing->name() : "none"; }
    void fail() { throw ArgumentError("the record is full"); }

    std::int32_t number = 0;
    std::int64_t id = 0;
    Callback<std::string(std::int32_t)> onChange;
    VoidCallback onPress;
    std::vector<std::string> names;
    std::map<std::string, std::int32_t> prices;

    static inline std::int32_t shared = 7;
    static inline int aliveCount = 0;
    static std::int32_t twice(std::int32_t number) { return 2 * number; }
};

class BindingTest : public ScriptTest {
protected:
    BindingTest() {
        const Module rootModule(state.lua());
        // A subclass can be bound before its base class, because inherited members are looked up when they
        // are used.
        rootModule.bindClass<Lamp, Thing>("Lamp").method<&Lamp::light>("light").readOnlyField<&Lamp::isLit>(
            "isLit");
        rootModule.bindClass<Thing>("Thing")
            .property<std::string, &Thing::name, &Thing::name>("name")
            .method<&Thing::describe>("describe")
            .method<&Thing::destroy>("destroy")
            .field<&Thing::marks>("marks")
            .field<&Thing::prices>("prices")
            .field<&Thing::place>("place");
        const Module gameModule(rootModule, "game");
        gameModule.bindClass<Record>("Record")
            .constructors<Record(), Record(std::int32_t)>()
            .method<static_cast<std::string (Record::*)(std::int32_t)>(&Record::take),
                    static_cast<std::string (Record::*)(const std::string&)>(&Record::take),
                    static_cast<std::string (Record::*)(std::int32_t, const Vector3&)>(&Record::take),
                    static_cast<std::string (Record::*)(Thing*)>(&Record::take)>("take")
            .method<&Record::fail>("fail")
            .method<[](Record& record) { return record.onChange(record.number); }>("change")
            .field<&Record::number>("number")
            .field<&Record::id>("id")
            .field<&Record::onChange>("onChange")
            .field<&Record::onPress>("onPress")
            .field<&Record::names>("names")
            .field<&Record::prices>("prices")
            .variable<&Record::shared>("shared")
            .function<&Record::twice>("twice")
            .constant("limit", 12);
    }

    template <class T>
    void setLuaGlobal(const char* name, const T& value) {
        state.findTable("_G").set(name, value);
    }
};

TEST_F(BindingTest, anObjectIsTheSameLuaValueEvenIfPassedAsItsBaseClass) {
    Lamp lamp("lamp");
    LampUnknownToScripts secret;
    setLuaGlobal("a", static_cast<Thing*>(&lamp));
    setLuaGlobal("b", &lamp);
    setLuaGlobal("secret", static_cast<Thing*>(&secret));
    run(R"(
        assert(a == b and a.name == "lamp" and a:describe() == "a lamp")
        a.name = "sun"
        a:light()
        assert(b.isLit and b.name == "sun")
        secret:light()
        local seen = {}
        seen[a] = 1
        assert(seen[b] == 1)
        a.place = {x = 1, z = 3}
        assert(a.place + Vector3(1, 1, 1) == Vector3(2, 1, 4))
    )");
    EXPECT_TRUE(secret.isLit);
    EXPECT_EQ(lamp.place, Vector3(1, 0, 3));
}

TEST_F(BindingTest, usingADestroyedObjectIsAnErrorEvenIfItsAddressIsReused) {
    auto lamp = std::make_unique<Lamp>();
    setLuaGlobal("lamp", lamp.get());
    run("seen = {lamp}; marks = lamp.marks; lamp:destroy()");
    EXPECT_EQ(errorThrownBy("lamp:light()"),
              "test:1: MissingObjectError: there is no Lamp any more, or there never was one");
    lamp.reset();
    EXPECT_EQ(errorThrownBy("marks:add(1)"),
              "test:1: MissingObjectError: the object that this list belongs to is gone");
    EXPECT_EQ(errorThrownBy("local n = seen[1].name"),
              "test:1: MissingObjectError: there is no Thing any more, or there never was one");
    run("assert(game.Record():take(lamp) == 'none')");
    for (int i = 0; i < 100; ++i) {
        auto otherLamp = std::make_unique<Lamp>("other");
        setLuaGlobal("other", otherLamp.get());
        run("assert(other ~= lamp and other.name == 'other')");
    }
}

TEST_F(BindingTest, scriptsOwnTheObjectsThatTheyCreate) {
    run("record = game.Record(3); record.id = int64('9007199254740993')");
    EXPECT_EQ(Record::aliveCount, 1);
    {
        const auto record = state.findTable("_G").get<std::shared_ptr<Record>>("record");
        ASSERT_TRUE(record);
        EXPECT_EQ(record->id, 9007199254740993);
        run("record = nil");
        state.collectGarbage(State::CollectMode::fully);
        EXPECT_EQ(Record::aliveCount, 1);
    }
    state.collectGarbage(State::CollectMode::fully);
    EXPECT_EQ(Record::aliveCount, 0);
}

TEST_F(BindingTest, theOverloadThatFitsTheArgumentsBestIsCalled) {
    Lamp lamp("lamp");
    setLuaGlobal("lamp", &lamp);
    run(R"(
        local r = game.Record()
        assert(r:take(5) == "int 5")
        assert(r:take("5") == "text 5")
        assert(r:take(5, Vector3()) == "vector 5")
        assert(r:take(lamp) == "lamp")
        assert(game.Record.twice(4) == 8 and game.Record.limit == 12)
        game.Record.shared = game.Record.shared + 1
    )");
    EXPECT_EQ(Record::shared, 8);
    EXPECT_EQ(errorThrownBy("game.Record():take(5, 1)"),
              "test:1: ArgumentError: bad argument #2 to 'take' (table expected, got number)");
}

TEST_F(BindingTest, errorMessagesNameTheInvalidMemberOrArgument) {
    Lamp lamp;
    setLuaGlobal("lamp", &lamp);
    setLuaGlobal("record", make<Record>(1));
    const struct {
        const char* script;
        const char* error;
    } cases[]{
        {"lamp.colour = 1", "test:1: ArgumentError: Lamp has no field 'colour'"},
        {"lamp:dance()", "test:1: ArgumentError: Lamp has no member 'dance'"},
        {"lamp.isLit = true", "test:1: ArgumentError: 'isLit' of Lamp can't be written"},
        {"lamp.light = 1", "test:1: ArgumentError: Lamp has no field 'light'"},
        {"return game.Record.other", "test:1: ArgumentError: Record has no member 'other'"},
        {"record.number = 'many'", "test:1: ArgumentError: 'number': number expected, got string"},
        {"record.number = 2147483648",
         "test:1: ArgumentError: 'number': number from -2147483648 to 2147483647 expected, got number"},
        {"record:fail()", "test:1: ArgumentError: the record is full"},
        {"lamp.light(record)",
         "test:1: ArgumentError: bad argument #1 to 'light' (Lamp expected, got Record)"},
        {"lamp.light()", "test:1: ArgumentError: bad argument #1 to 'light' (Lamp expected, got no value)"},
        {"game.Record.twice({})",
         "test:1: ArgumentError: bad argument #1 to 'twice' (number expected, got table)"},
    };
    for (const auto& [script, error] : cases) EXPECT_EQ(errorThrownBy(script), error);
    run("assert(record.number == 1)");  // the record is still usable
}

class Manager : public Permanent {
public:
    std::int32_t number = 3;
};

TEST_F(BindingTest, objectCanBePassedToLuaBeforeItsClassIsBound) {
    Manager manager;
    setLuaGlobal("manager", &manager);
    EXPECT_EQ(errorThrownBy("return manager.number"),
              "test:1: ArgumentError: Manager has no member 'number'");
    {
        const Module rootModule(state.lua());
        rootModule.bindClass<Manager>("Manager").field<&Manager::number>("number");
    }
    run("manager.number = manager.number + 1; assert(manager.number == 4)");
}

TEST_F(BindingTest, callbacksOfTheSameLuaFunctionAreEqual) {
    auto record = make<Record>(1);
    auto otherRecord = make<Record>(2);
    setLuaGlobal("record", record);
    setLuaGlobal("other", otherRecord);
    run(R"(
        function press() presses = (presses or 0) + 1 end
        record.onPress = press
        other.onPress = press
        assert(record.onPress == press)
        record.onChange = function(number) return "now " .. number end
        assert(other:change() == "")
    )");
    EXPECT_EQ(record->onPress, otherRecord->onPress);
    record->onPress();
    EXPECT_EQ(record->onChange(5), "now 5");
    run("assert(presses == 1); other.onPress = function() end");
    EXPECT_FALSE(record->onPress == otherRecord->onPress);

    otherRecord->onPress = [&record] { ++record->number; };
    run("other.onPress(); assert(record.number == 2)");

    // An error that a script throws in a callback passes through the C++ code to the script that catches it.
    run("record.onPress = function() error({code = 5}) end");
    EXPECT_THROW(record->onPress(), ScriptError);
    run(R"(
        local ok, thrown = pcall(function() record.names:add("x"); record.names:forEach(record.onPress) end)
        assert(not ok and thrown.code == 5)
    )");
    run("record.onPress = function() record.onPress = nil; collectgarbage() end");
    record->onPress();
    EXPECT_FALSE(record->onPress);

    run("record.onPress = press; record.onChange = function() return 'x' end");
    state.dispose();
    EXPECT_TRUE(record->onPress.isTargetDestroyed());
    record->onPress();
    EXPECT_EQ(record->onChange(5), "");
}

TEST_F(BindingTest, scriptsChangeListsAndMapsOfAnObjectDirectly) {
    auto record = make<Record>(1);
    record->names = {"b", "a"};
    setLuaGlobal("record", record);
    run(R"(
        local names = record.names
        assert(names == record.names and names.count == 2 and #names == 2 and names[0] == "b")
        names:add("c")
        names:insert(0, "d")
        names:sort(function(left, right) return left < right end)
        assert(names:contains("c") and not names:contains("x") and names:remove("b") and not names:remove("x"))
        names[0] = names[0] .. "!"
        local all = ""
        names:forEach(function(name) all = all .. name end)
        assert(all == "a!cd", all)
        assert(names:find(function(name) return name == "d" end) == "d")
        record.prices = {apple = 3}
        record.prices:set("pear", 4)
        assert(record.prices:get("apple") == 3 and record.prices:get("plum") == nil and record.prices.count == 2)
        -- A random comparison gives no useful order, but does no harm.
        for i = 1, 300 do names:add(tostring(i)) end
        names:sort(function() return math.random() < 0.5 end)
        assert(names.count == 303)
    )");
    EXPECT_EQ(record->prices.at("pear"), 4);
    EXPECT_EQ(errorThrownBy("return record.names[400]"),
              "test:1: ArgumentError: position 400 of a list of 303");
    EXPECT_EQ(errorThrownBy("record.names:push()"), "test:1: ArgumentError: a list has no member 'push'");
    run("names = record.names; record = nil; collectgarbage()");
    record.reset();
    run("assert(names.count == 303)");  // the list keeps its owner alive
}

TEST_F(BindingTest, listMayBeChangedOrDestroyedWhileAScriptUsesIt) {
    for (const std::string scriptThatUsesList :
         {"prices:forEach(change)", "prices:find(change)", "prices:sort(change)", "prices:insert(50, trap)",
          "prices[49] = trap", "lamp.prices = {trap}"}) {
        for (const std::string scriptThatChangesList :
             {"prices:clear()", "prices:removeAt(0)", "prices:add(Pair)", "lamp.prices = {Pair}", "free()"}) {
            auto lamp = std::make_unique<Lamp>();
            lamp->prices.resize(50);
            setLuaGlobal("lamp", lamp.get());
            setLuaGlobal("free", VoidCallback([&lamp] { lamp.reset(); }));
            run("prices, Pair, steps = lamp.prices, {key = 'a', value = 1}, 0\n"
                "function change() steps = steps + 1; if steps < 99 then " +
                scriptThatChangesList +
                " end end\n"
                "trap = setmetatable({}, {__index = change})");
            errorThrownBy(scriptThatUsesList);
        }
    }
}

TEST_F(BindingTest, aScriptMayFailWhileAnExceptionIsBeingHandled) {
    Lamp lamp;
    setLuaGlobal("lamp", &lamp);
    try {
        throw Error("something else");
    } catch (const Error&) {
        for (const char* faultyScript : {"lamp.name = {}", "return lamp.name.first.letter",
                                         "game.Record.shared = {}", "game.Record(lamp)", "lamp.marks:add {}"})
            EXPECT_NE(errorThrownBy(faultyScript), "no error");
    }
}

TEST_F(BindingTest, luaFinalisersRunAfterTheScriptHasReturned) {
    run(R"(
        function ended() count = (count or 0) + 1; error "in vain" end
        getmetatable(newproxy(true)).__gc = ended
        collectgarbage()
        assert(not count)
    )");
    run("assert(count == 1)");
    run("for i = 1, 100 do getmetatable(newproxy(true)).__gc = ended end");
    for (int i = 0; i < 10000; ++i) setLuaGlobal("text", std::to_string(i));
    state.collectGarbage(State::CollectMode::fully);
    run("assert(count == 101)");
}

TEST_F(BindingTest, endlessRecursionThroughCppCallbacksEndsInAnError) {
    auto record = make<Record>(1);
    setLuaGlobal("record", record);
    run("record.onPress = function() record.onPress() end");
    run("record.onChange = function() return record:change() end");
    EXPECT_THROW(record->onChange(1), ScriptError);
    run("assert(record.number == 1)");
}

TEST_F(BindingTest, callbackSetInACoroutineWorksAfterTheCoroutineEnds) {
    auto record = make<Record>(1);
    setLuaGlobal("record", record);
    run(R"(
        local routine = coroutine.wrap(function()
            record.onChange = function(number) return "from afar " .. number end
            coroutine.yield()
            assert(record:change() == "from afar 1")
        end)
        routine()
        routine()
        routine = nil
        collectgarbage()
    )");
    EXPECT_EQ(record->onChange(2), "from afar 2");
}

TEST_F(BindingTest, luaStateCanBeClosedWhileAScriptRuns) {
    auto record = make<Record>(1);
    setLuaGlobal("record", record);
    record->onPress = [this] { state.dispose(); };
    run("record.onPress(); assert(record.number == 1); after = 1");
    EXPECT_FALSE(state.isAlive());
    EXPECT_FALSE(state.findFunction("print"));
    run("nothing happens");
}

}  // namespace
}  // namespace engine::script
