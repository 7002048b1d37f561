#include "engine/core/Error.h"
#include "engine/core/Memory.h"
#include "engine/core/Number.h"
#include "engine/core/Random.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <set>

namespace engine {
namespace {

TEST(Number, floatsAreShownWithSevenDigitsAndNoExponent) {
    const struct {
        float value;
        const char* text;
    } cases[] = {{0, "0"},
                 {-0.0f, "0"},
                 {5, "5"},
                 {-0.25f, "-0.25"},
                 {0.99f, "0.99"},
                 {1 / 3.0f, "0.3333333"},
                 {0.1f + 0.2f, "0.3"},
                 {1e-5f, "0.00001"},
                 {16777216, "16777220"},
                 {1e10f, "10000000000"},
                 {1234.5678f, "1234.568"},
                 {std::numeric_limits<float>::quiet_NaN(), "NaN"}};
    for (const auto& [value, text] : cases) EXPECT_EQ(toText(value), text);
    EXPECT_EQ(toText(0.1), "0.1");
    EXPECT_EQ(toText(1766427000123.5), "1766427000123.5");
    EXPECT_EQ(toText(1e21), "1000000000000000000000");
    EXPECT_EQ(toText(true), "True");
    EXPECT_EQ(toText(std::numeric_limits<std::int64_t>::min()), "-9223372036854775808");
}

TEST(Number, numbersAreShownWithDecimalsAndThousandsSeparators) {
    EXPECT_EQ(toTextWithDecimals(3.5, 2), "3.50");
    EXPECT_EQ(toTextWithCommas(1234567), "1,234,567");
    EXPECT_EQ(toTextWithCommas(999), "999");
    EXPECT_EQ(toTextWithCommas(-123456), "-123,456");
    EXPECT_EQ(toTextWithCommas(5, 2), "05");
    EXPECT_EQ(toTextWithCommas(-5, 2), "-05");
    EXPECT_EQ(toTextWithCommas(std::numeric_limits<std::int64_t>::min()), "-9,223,372,036,854,775,808");
}

TEST(Number, readNumberAcceptsOnlyCompleteNumbersOfItsType) {
    EXPECT_EQ(readNumber<std::int32_t>(" -42\n"), -42);
    EXPECT_EQ(readNumber<std::int32_t>("+7"), 7);
    EXPECT_EQ(readNumber<std::uint32_t>("4294967295"), 4294967295u);
    EXPECT_EQ(readNumber<std::int64_t>("-9223372036854775808"), std::numeric_limits<std::int64_t>::min());
    EXPECT_EQ(readNumber<float>(" .5"), 0.5f);
    EXPECT_EQ(readNumber<float>("-1.5E3"), -1500);
    EXPECT_EQ(readNumber<float>("1e-60"), 0) << "a number that is too small for a float must be read as 0";
    EXPECT_EQ(readNumber<double>("1e-400"), 0);
    EXPECT_EQ(readNumber<bool>("TRUE "), true);
    EXPECT_EQ(readNumber<bool>("false"), false);

    for (const char* text :
         {"", " ", "2147483648", "-2147483649", "5.0", "5a", "1 2", "0x10", "+-5", "--5", "1e2", "1,000"})
        EXPECT_THROW(readNumber<std::int32_t>(text), FormatError) << text;
    for (const char* text : {"", ".", "1e60", "-1e60", "1.2.3", "nan", "inf", "e5", "1,5"})
        EXPECT_EQ(tryReadNumber<float>(text), std::nullopt) << text;
    EXPECT_EQ(tryReadNumber<std::uint32_t>("-1"), std::nullopt);
    EXPECT_EQ(tryReadNumber<double>("1e400"), std::nullopt);
    EXPECT_EQ(tryReadNumber<bool>("1"), std::nullopt);
}

TEST(Random, randomNumbersStayWithinTheirRange) {
    random::seed(1);
    std::set<std::int32_t> seen;
    for (int i = 0; i < 200; ++i) seen.insert(random::integer(-1, 2));
    EXPECT_EQ(seen, (std::set<std::int32_t>{-1, 0, 1}));
    EXPECT_EQ(random::integer(5, 5), 5);
    EXPECT_EQ(random::integer(5, 4), 5);
    random::integer(std::numeric_limits<std::int32_t>::min(), std::numeric_limits<std::int32_t>::max());
    for (int i = 0; i < 200; ++i) {
        const float number = random::real(-1, 3);
        EXPECT_TRUE(number >= -1 && number <= 3);
    }
    random::seed(7);
    const float first = random::real(0, 1);
    random::seed(7);
    EXPECT_EQ(random::real(0, 1), first);
}

TEST(Random, noiseIsSmoothAndStaysBetweenZeroAndOne) {
    float lowest = 1;
    float highest = 0;
    for (float x = -50; x < 50; x += 0.01f) {
        lowest = std::min(lowest, smoothNoise(x));
        highest = std::max(highest, smoothNoise(x));
        EXPECT_NEAR(smoothNoise(x), smoothNoise(x + 0.01f), 0.04f) << x;
    }
    EXPECT_GE(lowest, 0);
    EXPECT_LE(highest, 1);
    EXPECT_GT(highest - lowest, 0.5f);
    EXPECT_EQ(smoothNoise(3), 0.5f);
    EXPECT_EQ(smoothNoise(1e30f), 0.5f);
    EXPECT_EQ(smoothNoise(-1e30f), 0.5f);
}

TEST(Memory, memoryInUseGrowsWhenMemoryIsAllocated) {
    const std::int64_t initialKiB = memoryInUseKiB();
    const std::string largeText(64 << 20, 'x');
    EXPECT_GT(memoryInUseKiB(), initialKiB + (32 << 10));
    EXPECT_EQ(largeText.find('y'), largeText.npos);  // uses the string, or the compiler could leave it out
}

}  // namespace
}  // namespace engine
