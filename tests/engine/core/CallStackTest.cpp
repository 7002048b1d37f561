#include "engine/core/CallStack.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <exception>
#include <thread>

namespace engine {
namespace {

struct Lamp {
    template <class T>
    [[gnu::noinline]] std::vector<CallSite> light(T) const {
        std::vector<CallSite> sites;
        // `return currentCallStack()` could be a tail call, which would take light() off the stack.
        sites = currentCallStack();
        return sites;
    }
};

TEST(CallStack, callStackContainsFunctionsFilesAndLines) {
    const auto sites = Lamp().light(std::string("x"));
    const int line = __LINE__ - 1;
    ASSERT_GE(sites.size(), 2u);
    EXPECT_EQ(sites[0].type, "engine::(anonymous namespace)::Lamp");
    EXPECT_THAT(sites[0].function, testing::StartsWith("light"));
    EXPECT_EQ(sites[0].file, "tests/engine/core/CallStackTest.cpp");
    EXPECT_EQ(sites[1].function, "TestBody");
    EXPECT_EQ(sites[1].line, line);
    EXPECT_THAT(callStackText(),
                testing::StartsWith("engine::(anonymous namespace)::CallStack_callStackContains"));
}

struct ExceptionThrower {
    [[gnu::noinline]] void throwException() {
        if (exceptionKind == 0) throw Error("blown");
        exceptionKind = std::vector<int>().at(7);
    }
    int exceptionKind = 0;
};

TEST(CallStack, anExceptionsCallStackBeginsWhereItWasThrown) {
    std::string stack;
    const int listenerKey = log::startListening([&](const LogLine& line) { stack = line.callStack; });
    // Throws an Error of the engine first, and then an exception of the standard library.
    for (const int exceptionKind : {0, 1}) {
        ExceptionThrower thrower{exceptionKind};
        runGuarded("test", [&] { thrower.throwException(); });
        EXPECT_THAT(stack,
                    testing::StartsWith("engine::(anonymous namespace)::ExceptionThrower::throwException"))
            << exceptionKind;

        // An exception that is stored and thrown again later keeps the call stack of its first throw.
        std::exception_ptr storedException;
        std::thread([&] {
            try {
                thrower.throwException();
            } catch (...) {
                storedException = std::current_exception();
            }
        }).join();
        stack.clear();
        runGuarded("test", [&] { std::rethrow_exception(storedException); });
        EXPECT_THAT(stack,
                    testing::StartsWith("engine::(anonymous namespace)::ExceptionThrower::throwException"))
            << exceptionKind;
    }
    runGuarded("test", [] { throw 5; });
    EXPECT_THAT(stack, testing::HasSubstr("CallStack_anExceptionsCallStack"))
        << "the call stack must at least contain the function that caught the exception";
    log::stopListening(listenerKey);
}

}  // namespace
}  // namespace engine
