#include "engine/core/CallStack.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace engine {
namespace {

struct Lamp {
    template <class T>
    [[gnu::noinline]] std::vector<CallSite> light(T) const {
        auto sites = callSites();
        return sites;
    }
};

TEST(CallStack, namesTheCallersWithFileAndLine) {
    const auto sites = Lamp().light(std::string("x"));
    const int line = __LINE__ - 1;
    ASSERT_GE(sites.size(), 2u);
    EXPECT_EQ(sites[0].type, "engine::(anonymous namespace)::Lamp");
    EXPECT_THAT(sites[0].function, testing::StartsWith("light"));
    EXPECT_EQ(sites[0].file, "tests/engine/core/CallStackTest.cpp");
    EXPECT_EQ(sites[1].function, "TestBody");
    EXPECT_EQ(sites[1].line, line);
    EXPECT_THAT(callStack(), testing::StartsWith("engine::(anonymous namespace)::CallStack_namesTheCallers"));
}

}  // namespace
}  // namespace engine
