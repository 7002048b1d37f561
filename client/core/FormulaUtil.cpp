#include "client/core/FormulaUtil.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/math/Rounding.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace client {
namespace {

constexpr std::string_view roundingOperators = "$#@";
constexpr std::string_view multiplicativeOperators = "*/%^";
constexpr std::string_view allOperators = "+-*/%^$#@";

/// Stores a parsed part of the formula, and returns its new name.
std::string storeSubExpression(std::shared_ptr<IEquation> node, SubExpressions& subExpressions) {
    std::string name = "C_" + std::to_string(subExpressions.size());
    subExpressions.emplace(name, std::move(node));
    return name;
}

/// Removes parentheses around the whole text: "((a+b))" becomes "a+b", but "(a)+(b)" stays.
std::string_view withoutOuterParentheses(std::string_view expression) {
    while (expression.starts_with(Equation::LEFT_C) && expression.ends_with(Equation::RIGHT_C)) {
        int depth = 0;
        const auto closingParenthesis = std::ranges::find_if(expression, [&](char letter) {
            if (letter == Equation::LEFT_C) ++depth;
            if (letter == Equation::RIGHT_C) --depth;
            return depth == 0;
        });
        if (closingParenthesis != expression.end() - 1) break;
        expression = expression.substr(1, expression.size() - 2);
    }
    return expression;
}

/// The index of the operator that is evaluated first.
std::size_t nextOperatorIndex(const std::string& operators) {
    for (const auto operatorGroup : {roundingOperators, multiplicativeOperators})
        if (const auto found = operators.find_first_of(operatorGroup); found != std::string::npos)
            return found;
    return 0;
}

float roundToDecimals(float value, float decimals) {
    const int decimalPlaces = engine::truncated(decimals);
    if (decimalPlaces < 0 || decimalPlaces > 15)
        throw engine::ArgumentError("a formula can't round to {} decimals", decimals);
    const double power = std::pow(10.0, decimalPlaces);
    return static_cast<float>(std::round(value * power) / power);
}

}  // namespace

float IEquation::getRsValue(const std::unordered_map<std::string, engine::Value>& variables) const {
    return getRsValue([&](const std::string& name) {
        const auto found = variables.find(name);
        return found == variables.end() ? engine::Value() : found->second;
    });
}

void ConstParam::setText(const std::string& expression, SubExpressions&) {
    value = expression.empty() ? 0 : engine::readNumber<float>(expression);
}

float VariableParam::getRsValue(const FormulaVariableLookup& lookUpVariable) const {
    const engine::Value value = lookUpVariable(vName);
    if (value.isNull()) throw engine::ArgumentError("a formula lacks the variable \"{}\"", vName);
    if (const auto number = value.asDouble()) return static_cast<float>(*number);
    return engine::readNumber<float>(value.text());
}

float Equation::getRsValue(const FormulaVariableLookup& lookUpVariable) const {
    return valueA && valueB ? doCaculate(*valueA, *valueB, opCode, lookUpVariable) : 0;
}

int Equation::getLeftCIndex(std::string_view expression) {
    const auto closeIndex = expression.find(RIGHT_C);
    if (closeIndex == expression.npos) return -1;
    const auto openIndex = expression.rfind(LEFT_C, closeIndex);
    return static_cast<int>(openIndex == expression.npos ? expression.find(LEFT_C) : openIndex);
}

float Equation::doCaculate(const IEquation& leftOperand, const IEquation& rightOperand, char opSign,
                           const FormulaVariableLookup& lookUpVariable) {
    const auto leftValue = [&] { return leftOperand.getRsValue(lookUpVariable); };
    const float rightValue = rightOperand.getRsValue(lookUpVariable);
    switch (opSign) {
        case ADDITION: return leftValue() + rightValue;
        case SUBTRACTION: return leftValue() - rightValue;
        case MULTIPLICATION: return leftValue() * rightValue;
        case DIVISION: return leftValue() / rightValue;
        case REMAINDER: return std::fmod(leftValue(), rightValue);
        case POWER:
            return static_cast<float>(
                std::pow(static_cast<double>(leftValue()), static_cast<double>(rightValue)));
        case CEIL: return std::ceil(rightValue);
        case FLOOR: return std::floor(rightValue);
        case ROUND: return roundToDecimals(rightValue, leftValue());
        default: return 0;
    }
}

void Equation::setText(const std::string& expression, SubExpressions& subExpressions) {
    // Parses the parts in parentheses first, beginning with the innermost, and puts a name in place of each.
    std::string text = expression;
    while (text.find(LEFT_C) != std::string::npos) {
        const auto closeIndex = text.find(RIGHT_C);
        const auto openIndex = static_cast<std::size_t>(getLeftCIndex(text));
        if (closeIndex == std::string::npos || closeIndex < openIndex)
            throw engine::ArgumentError("the parentheses of the formula \"{}\" don't match", expression);
        const std::string innerExpression = text.substr(openIndex + 1, closeIndex - openIndex - 1);
        text.replace(openIndex, closeIndex - openIndex + 1,
                     storeSubExpression(FormulaUtil::createEquationObj(innerExpression, subExpressions),
                                        subExpressions));
    }

    std::string operators;
    std::vector<std::string> operands(1);
    for (const char letter : text) {
        if (allOperators.find(letter) == allOperators.npos) {
            operands.back() += letter;
        } else {
            operators += letter;
            operands.emplace_back();
        }
    }
    if (operators.empty()) {
        engine::log::error("no symbol:{}", text);
        return;
    }

    while (operators.size() > 1) {
        const auto index = nextOperatorIndex(operators);
        const auto binaryExpression = operands[index] + operators[index] + operands[index + 1];
        operands[index + 1] = storeSubExpression(
            FormulaUtil::createEquationObj(binaryExpression, subExpressions), subExpressions);
        operands.erase(operands.begin() + static_cast<std::ptrdiff_t>(index));
        operators.erase(index, 1);
    }
    valueA = FormulaUtil::createEquationObj(operands[0], subExpressions);
    valueB = FormulaUtil::createEquationObj(operands[1], subExpressions);
    opCode = operators[0];
}

std::shared_ptr<IEquation> FormulaUtil::createFormula(const std::string& formulaText) {
    static std::unordered_map<std::string, std::shared_ptr<IEquation>> formulas;
    const std::string text =
        engine::text::replaceAll(engine::text::replaceAll(formulaText, " ", ""), "\u3000", "");
    if (const auto found = formulas.find(text); found != formulas.end()) return found->second;
    SubExpressions subExpressions;
    return formulas.emplace(text, createEquationObj(text, subExpressions)).first->second;
}

std::shared_ptr<IEquation> FormulaUtil::createEquationObj(const std::string& expression,
                                                          SubExpressions& subExpressions) {
    if (const auto found = subExpressions.find(expression); found != subExpressions.end())
        return found->second;
    const std::string text(withoutOuterParentheses(expression));
    std::shared_ptr<IEquation> node;
    if (text.find_first_of(allOperators) != std::string::npos)
        node = engine::make<Equation>();
    else if (text.empty() || engine::tryReadNumber<float>(text))
        node = engine::make<ConstParam>();
    else
        node = engine::make<VariableParam>();
    node->setText(text, subExpressions);
    return node;
}

}  // namespace client
