#include "engine/app/Platform.h"
#include "engine/core/MainThread.h"
#include "engine/java/Java.h"
#include "engine/java/JavaStandIn.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace engine {
namespace {

using testing::ElementsAre;

class JavaTest : public testing::Test {
protected:
    JavaTest() { platform(Platform::android); }

    JavaStandIn& phone = JavaStandIn::getInstance();
};

TEST_F(JavaTest, javaCallsAreRecordedWithTheirArguments) {
    java::activity()->call("Exit", {"1200", 5, true, nullptr});
    java::classNamed("com.example.Reports")->call("setUserId", {"me"});
    ASSERT_EQ(phone.calls().size(), 2u);
    EXPECT_EQ(phone.calls()[0].className, JavaStandIn::activityClassName);
    EXPECT_EQ(phone.calls()[0].method, "Exit");
    EXPECT_THAT(phone.calls()[0].arguments, ElementsAre(Value("1200"), Value(5), Value(true), Value()));
    EXPECT_EQ(phone.calls()[1].className, "com.example.Reports");
}

TEST_F(JavaTest, javaCallsDoNothingOutsideAndroid) {
    platform(Platform::windowsPlayer);
    EXPECT_TRUE(java::activity()->callReturningObject("getWindow")->call("getAttributes").isNull());
    java::runOnActivityThread([] { FAIL(); });
    mainThread::runPostedTasks();
    EXPECT_TRUE(phone.calls().empty());
}

TEST_F(JavaTest, aJavaExceptionReachesTheCallerAndFreesTheArguments) {
    phone.setAnswer(JavaStandIn::activityClassName, "Pay",
                    [](JavaObject&, const auto&) -> Value { throw JavaError("no shop"); });
    std::weak_ptr<JavaObject> argument;
    const auto pay = [&] {
        const auto order = java::create("com.example.Order");
        argument = order;
        java::activity()->call("Pay", {order});
    };
    EXPECT_THROW(pay(), JavaError);
    EXPECT_TRUE(argument.expired());
    EXPECT_THROW(java::activity()->callReturningObject("getNothing"), JavaError);
}

TEST_F(JavaTest, screenBrightnessIsReadAndSetThroughJava) {
    phone.systemBrightness = 64;
    const auto resolver = java::activity()->callReturningObject("getContentResolver");
    const auto settings = java::classNamed("android.provider.Settings$System");
    EXPECT_EQ(settings->call("getInt", {resolver, "screen_brightness"}).asInt32(), 64);

    const auto window = java::activity()->callReturningObject("getWindow");
    java::runOnActivityThread([window] {
        const auto attributes = window->callReturningObject("getAttributes");
        attributes->set("screenBrightness", 0.25f);
        window->call("setAttributes", {attributes});
    });
    EXPECT_EQ(window->callReturningObject("getAttributes")->get("screenBrightness").asDouble(), -1)
        << "the caller doesn't wait for the activity's thread";
    mainThread::runPostedTasks();
    EXPECT_EQ(window->callReturningObject("getAttributes")->get("screenBrightness").asDouble(), 0.25);
}

}  // namespace
}  // namespace engine
