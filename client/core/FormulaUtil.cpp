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
std::string keep(std::shared_ptr<IEquation> node, SubExpressions& eqDic) {
    std::string name = "C_" + std::to_string(eqDic.size());
    eqDic.emplace(name, std::move(node));
    return name;
}

/// Removes parentheses around the whole text: "((a+b))" becomes "a+b", but "(a)+(b)" stays.
std::string_view withoutOuterParentheses(std::string_view str) {
    while (str.starts_with(Equation::LEFT_C) && str.ends_with(Equation::RIGHT_C)) {
        int depth = 0;
        const auto closes = std::ranges::find_if(str, [&](char letter) {
            if (letter == Equation::LEFT_C) ++depth;
            if (letter == Equation::RIGHT_C) --depth;
            return depth == 0;
        });
        if (closes != str.end() - 1) break;
        str = str.substr(1, str.size() - 2);
    }
    return str;
}

/// The index of the operator that is evaluated first.
std::size_t nextOperatorIndex(const std::string& operators) {
    for (const auto level : {roundingOperators, multiplicativeOperators})
        if (const auto found = operators.find_first_of(level); found != std::string::npos) return found;
    return 0;
}

float roundToDecimals(float value, float decimals) {
    const int places = engine::truncated(decimals);
    if (places < 0 || places > 15)
        throw engine::ArgumentError("a formula can't round to {} decimals", decimals);
    const double power = std::pow(10.0, places);
    return static_cast<float>(std::round(value * power) / power);
}

}  // namespace

float IEquation::getRsValue(const std::unordered_map<std::string, engine::Value>& objs) const {
    return getRsValue([&](const std::string& name) {
        const auto found = objs.find(name);
        return found == objs.end() ? engine::Value() : found->second;
    });
}

void ConstParam::setText(const std::string& str, SubExpressions&) {
    value = str.empty() ? 0 : engine::readNumber<float>(str);
}

float VariableParam::getRsValue(const FormulaVariableLookup& objs) const {
    const engine::Value value = objs(vName);
    if (value.isNull()) throw engine::ArgumentError("a formula lacks the variable \"{}\"", vName);
    if (const auto number = value.asDouble()) return static_cast<float>(*number);
    return engine::readNumber<float>(value.text());
}

float Equation::getRsValue(const FormulaVariableLookup& objs) const {
    return valueA && valueB ? doCaculate(*valueA, *valueB, opCode, objs) : 0;
}

int Equation::getLeftCIndex(std::string_view str) {
    const auto close = str.find(RIGHT_C);
    if (close == str.npos) return -1;
    const auto open = str.rfind(LEFT_C, close);
    return static_cast<int>(open == str.npos ? str.find(LEFT_C) : open);
}

float Equation::doCaculate(const IEquation& va, const IEquation& vb, char opSign,
                           const FormulaVariableLookup& objs) {
    const auto a = [&] { return va.getRsValue(objs); };
    const float b = vb.getRsValue(objs);
    switch (opSign) {
        case ADDITION: return a() + b;
        case SUBTRACTION: return a() - b;
        case MULTIPLICATION: return a() * b;
        case DIVISION: return a() / b;
        case REMAINDER: return std::fmod(a(), b);
        case POWER: return static_cast<float>(std::pow(static_cast<double>(a()), static_cast<double>(b)));
        case CEIL: return std::ceil(b);
        case FLOOR: return std::floor(b);
        case ROUND: return roundToDecimals(b, a());
        default: return 0;
    }
}

void Equation::setText(const std::string& str, SubExpressions& eqDic) {
    // Parses the parts in parentheses first, beginning with the innermost, and puts a name in place of each.
    std::string text = str;
    while (text.find(LEFT_C) != std::string::npos) {
        const auto close = text.find(RIGHT_C);
        const auto open = static_cast<std::size_t>(getLeftCIndex(text));
        if (close == std::string::npos || close < open)
            throw engine::ArgumentError("the parentheses of the formula \"{}\" don't match", str);
        const std::string group = text.substr(open + 1, close - open - 1);
        text.replace(open, close - open + 1, keep(FormulaUtil::createEquationObj(group, eqDic), eqDic));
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
        const auto piece = operands[index] + operators[index] + operands[index + 1];
        operands[index + 1] = keep(FormulaUtil::createEquationObj(piece, eqDic), eqDic);
        operands.erase(operands.begin() + static_cast<std::ptrdiff_t>(index));
        operators.erase(index, 1);
    }
    valueA = FormulaUtil::createEquationObj(operands[0], eqDic);
    valueB = FormulaUtil::createEquationObj(operands[1], eqDic);
    opCode = operators[0];
}

std::shared_ptr<IEquation> FormulaUtil::createFormula(const std::string& value) {
    static std::unordered_map<std::string, std::shared_ptr<IEquation>> formulas;
    const std::string text = engine::text::replaceAll(engine::text::replaceAll(value, " ", ""), "\u3000", "");
    if (const auto known = formulas.find(text); known != formulas.end()) return known->second;
    SubExpressions pieces;
    return formulas.emplace(text, createEquationObj(text, pieces)).first->second;
}

std::shared_ptr<IEquation> FormulaUtil::createEquationObj(const std::string& str, SubExpressions& eqDic) {
    if (const auto known = eqDic.find(str); known != eqDic.end()) return known->second;
    const std::string text(withoutOuterParentheses(str));
    std::shared_ptr<IEquation> node;
    if (text.find_first_of(allOperators) != std::string::npos)
        node = engine::make<Equation>();
    else if (text.empty() || engine::tryReadNumber<float>(text))
        node = engine::make<ConstParam>();
    else
        node = engine::make<VariableParam>();
    node->setText(text, eqDic);
    return node;
}

}  // namespace client
