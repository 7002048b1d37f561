#include "engine/core/Callback.h"
#include "engine/core/Error.h"
#include "engine/core/Handle.h"
#include "engine/core/Value.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace engine {
namespace {

class Lamp : public Tracked {
public:
    using Tracked::markDestroyed;
    void switchOn() { ++timesLit; }
    int addTimesLit(int number) const { return number + timesLit; }
    int timesLit = 0;
};

class BigLamp : public Lamp {};

class Record : public Shared {
public:
    explicit Record(int number) : number(number) {}
    void increment() { ++number; }
    int number;
};

/// When this record is created, it stores a callback to its own increment() in `storedCallback`.
class RecordWithCallbackToItself : public Record {
public:
    explicit RecordWithCallbackToItself(VoidCallback& storedCallback)
        : Record(1), storedCallback(storedCallback) {}

protected:
    void onConstructed() override { storedCallback = {this, &Record::increment}; }

private:
    VoidCallback& storedCallback;
};

class Manager : public Permanent {
public:
    void work() {}
    void stopWorking() {}
};

void nonMemberFunction() {}

TEST(Handle, aHandleStaysEmptyAfterItsObjectIsDestroyed) {
    auto lamp = std::make_unique<BigLamp>();
    const Handle<BigLamp> bigLampHandle = lamp.get();
    const Handle<Lamp> handle = bigLampHandle;
    EXPECT_EQ(handle.get(), lamp.get());
    EXPECT_EQ(handle, bigLampHandle);
    EXPECT_FALSE(handle.isObjectDestroyed());

    lamp->markDestroyed();  // the lamp counts as destroyed, but its memory isn't freed yet
    EXPECT_TRUE(lamp->isDestroyed());
    EXPECT_FALSE(handle);
    EXPECT_THROW(handle->switchOn(), MissingObjectError);
    EXPECT_TRUE(handle.isObjectDestroyed());
    EXPECT_TRUE(handle.as<BigLamp>().isObjectDestroyed());
    EXPECT_FALSE(Handle<Lamp>().isObjectDestroyed())
        << "a handle that never had an object must not report a destroyed one";
    EXPECT_EQ(Handle<Lamp>(lamp.get()), handle) << "handles to the same destroyed object must stay equal";

    lamp.reset();
    std::vector<std::unique_ptr<Lamp>> newLamps;
    for (int i = 0; i < 2000; ++i) {
        newLamps.push_back(std::make_unique<Lamp>());
        ASSERT_FALSE(handle);
        ASSERT_NE(handle, Handle<Lamp>(newLamps.back().get()));
    }
    EXPECT_FALSE(Handle<Lamp>());
}

TEST(Callback, callbacksToTheSameFunctionAndObjectAreEqual) {
    BigLamp lamp, otherLamp;
    Manager manager;
    const auto record = make<Record>(1);
    const auto lambda = [&] { lamp.switchOn(); };
    const VoidCallback lambdaCallback = lambda;

    const std::vector<VoidCallback> distinctCallbacks{
        {&lamp, &Lamp::switchOn},
        {&otherLamp, &Lamp::switchOn},
        {record, &Record::increment},
        {&manager, &Manager::work},
        {&manager, &Manager::stopWorking},
        {&nonMemberFunction},
        lambdaCallback,
        VoidCallback(lambda),
        nullptr,
    };
    for (size_t i = 0; i < distinctCallbacks.size(); ++i)
        for (size_t j = 0; j < distinctCallbacks.size(); ++j)
            EXPECT_EQ(distinctCallbacks[i] == distinctCallbacks[j], i == j) << i << " and " << j;

    EXPECT_EQ(VoidCallback(static_cast<Lamp*>(&lamp), &Lamp::switchOn), distinctCallbacks[0]);
    EXPECT_EQ(VoidCallback(&nonMemberFunction), distinctCallbacks[5]);
    EXPECT_EQ(VoidCallback(distinctCallbacks[6]), lambdaCallback);
    EXPECT_EQ(std::hash<VoidCallback>()({&lamp, &Lamp::switchOn}), distinctCallbacks[0].hash());
}

TEST(Callback, aCallbackToADestroyedObjectDoesNothing) {
    auto lamp = std::make_unique<Lamp>();
    const Callback<int(int)> callback{lamp.get(), &Lamp::addTimesLit};
    lamp->switchOn();
    EXPECT_EQ(callback(2), 3);
    lamp->markDestroyed();
    EXPECT_EQ((Callback<int(int)>{lamp.get(), &Lamp::addTimesLit}), callback);
    lamp.reset();
    EXPECT_TRUE(callback.isTargetDestroyed());
    EXPECT_EQ(callback(2), 0);
}

TEST(Callback, aCallbackKeepsItsSharedObjectAlive) {
    VoidCallback callback;
    const std::weak_ptr<Record> weakRecord = make<RecordWithCallbackToItself>(callback);
    ASSERT_FALSE(weakRecord.expired());
    callback();
    EXPECT_EQ(weakRecord.lock()->number, 2);

    VoidCallback selfClearingCallback = [&selfClearingCallback, text = std::string("still here")] {
        selfClearingCallback = nullptr;
        EXPECT_EQ(text, "still here");
    };
    selfClearingCallback();
    callback = nullptr;
    EXPECT_TRUE(weakRecord.expired());
}

TEST(Value, valuesReturnTheirKindAndText) {
    Lamp lamp;
    const struct {
        Value value;
        Value::Kind kind;
        std::string text;
    } cases[] = {
        {{}, Value::Kind::none, ""},
        {true, Value::Kind::boolean, "True"},
        {-7, Value::Kind::int32, "-7"},
        {9007199254740993, Value::Kind::int64, "9007199254740993"},
        {0.1f, Value::Kind::decimal, "0.1"},
        {0.1, Value::Kind::decimal, "0.1"},
        {1766427000123.0, Value::Kind::decimal, "1766427000123"},
        {"text", Value::Kind::text, "text"},
        {Vector3(1, 0.5f, 0), Value::Kind::vector, "(1, 0.5, 0)"},
        {ValueList{1, "a"}, Value::Kind::list, "list of 2"},
        {&lamp, Value::Kind::object, "Lamp"},
        {make<Record>(1), Value::Kind::object, "Record"},
    };
    for (const auto& [value, kind, text] : cases) {
        EXPECT_EQ(value.kind(), kind) << text;
        EXPECT_EQ(value.text(), text);
    }
}

TEST(Value, valuesConvertNumbersOnlyWithoutLoss) {
    EXPECT_EQ(Value(5.0).asInt32(), 5);
    EXPECT_EQ(Value(5.5).asInt32(), std::nullopt);
    EXPECT_EQ(Value(5'000'000'000).asInt32(), std::nullopt);
    EXPECT_EQ(Value(9223372036854775808.0).asInt64(), std::nullopt);
    EXPECT_EQ(Value(-9223372036854775808.0).asInt64(), INT64_MIN);
    EXPECT_EQ(Value("5").asInt64(), std::nullopt);
    EXPECT_EQ(Value(7).asDouble(), 7.0);
}

TEST(Value, aValueThatHoldsADestroyedObjectIsEmpty) {
    auto lamp = std::make_unique<BigLamp>();
    const Value value = lamp.get();
    EXPECT_EQ(value.as<Lamp>(), lamp.get());
    EXPECT_EQ(value.asShared<Record>(), nullptr);
    lamp.reset();
    EXPECT_TRUE(value.isNull());
    EXPECT_EQ(value.as<Lamp>(), nullptr);
    EXPECT_EQ(value, Value());
}

}  // namespace
}  // namespace engine
