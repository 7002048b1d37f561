#include "client/core/FormulaUtil.h"
#include "engine/core/Error.h"

#include <gtest/gtest.h>

#include <cmath>

namespace client {
namespace {

using Variables = std::unordered_map<std::string, engine::Value>;

float valueOf(const std::string& formula, const Variables& variables = {}) {
    return FormulaUtil::createFormula(formula)->getRsValue(variables);
}

TEST(FormulaUtil, formulasFollowTheirOwnOperatorPrecedence) {
    const std::pair<const char*, float> cases[] = {
        {"", 0},
        {"2.5", 2.5f},
        {"7 - 2 - 1", 4},
        {"8 / 2 * 2", 8},
        {"2 ^ 3 ^ 2", 64},
        {"1 + 2 * 3 ^ 2", 37},  // * and ^ have the same precedence: (2 * 3) ^ 2
        {"-4", -4},
        {"3 * -2", -2},  // the missing number between * and - counts as 0: (3 * 0) - 2
        {"$ 1.2 * 2", 4},
        {"5 $ 2.5", 3},
        {"# 2.5", 2},
        {"# -1.5", -1.5f},
        {"@ 2.5", 3},
        {"1 @ 0.25", 0.3f},
        {"2 @ -0.125", -0.125f},
        {"7 % 3", 1},
        {"-7 % 3", -1},
        {"(0 - 7) % 3", -1},
        {"2 @ ((1 + 1) / 3)", 0.67f},
        {"(1 + 2) * (3 + 4)", 21},
    };
    for (const auto& [formula, value] : cases) EXPECT_FLOAT_EQ(valueOf(formula), value) << formula;
    EXPECT_TRUE(std::isinf(valueOf("1 / 0")));
    EXPECT_TRUE(std::isnan(valueOf("1 % 0")));
}

TEST(FormulaUtil, parenthesesAroundAWholeFormulaDontChangeItsValue) {
    EXPECT_EQ(valueOf("(a + b)", {{"a", 1}, {"b", 2}}), 3);
    EXPECT_EQ(valueOf("((a + b) * 2)", {{"a", 1}, {"b", 2}}), 6);
    EXPECT_EQ(valueOf("(5)"), 5);
    EXPECT_EQ(valueOf("((level))", {{"level", 9}}), 9);
}

TEST(FormulaUtil, formulaVariablesCanBeNumbersOrNumericTexts) {
    const Variables variables{{"b", 3}, {"text", "2.5"}, {"name", "Ada"}};
    EXPECT_EQ(valueOf("1 + b * 2 ^ 2", variables), 37);
    EXPECT_EQ(valueOf("text * 2", variables), 5);
    EXPECT_THROW(valueOf("name + 1", variables), engine::Error);
    EXPECT_THROW(valueOf("missing + 1", variables), engine::Error);
    EXPECT_THROW(valueOf("16 @ b", variables), engine::Error);
    // The formula calls its own intermediate results C_0, C_1 and so on. A variable can't replace them.
    EXPECT_EQ(valueOf("(2 + 3) * C_0", {{"C_0", 100}}), 25);
}

TEST(FormulaUtil, aFormulaIsParsedOnlyOnceRegardlessOfBlanks) {
    EXPECT_EQ(FormulaUtil::createFormula("1 + 2"), FormulaUtil::createFormula("1+\u30002"));
}

TEST(FormulaUtil, formulasWithUnmatchedParenthesesAreRejected) {
    for (const char* formula : {"(1 + 2", "1 + 2) * (3", ")1+2(", "((1+2)"})
        for (int attempt = 0; attempt < 2; ++attempt)  // the cache must not keep a formula that failed
            EXPECT_THROW(FormulaUtil::createFormula(formula), engine::Error) << formula;
}

}  // namespace
}  // namespace client
