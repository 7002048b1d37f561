#pragma once

#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

namespace client {

class IEquation;

/// Returns the value of the variable with this name, or an empty Value if there is no such variable.
using FormulaVariableLookup = std::function<engine::Value(const std::string& name)>;

/// The parts of one formula that are already parsed. Each has a name like "C_0", which replaces it in the
/// formula's text.
using SubExpressions = std::unordered_map<std::string, std::shared_ptr<IEquation>>;

/// A node of a parsed formula. Evaluating the node doesn't change it.
class IEquation : public engine::Shared {
public:
    /// Calculates the node's value from those of the variables. Throws if one is missing or isn't a number.
    virtual float getRsValue(const FormulaVariableLookup& lookUpVariable) const = 0;
    float getRsValue(const std::unordered_map<std::string, engine::Value>& variables) const;

    virtual void setText(const std::string& expression, SubExpressions& subExpressions) = 0;
};

class ConstParam : public IEquation {
public:
    using IEquation::getRsValue;
    float getRsValue(const FormulaVariableLookup&) const override { return value; }
    /// An empty text counts as 0. Throws if any other text isn't a number.
    void setText(const std::string& expression, SubExpressions& subExpressions) override;

    float value = 0;
};

class VariableParam : public IEquation {
public:
    using IEquation::getRsValue;
    float getRsValue(const FormulaVariableLookup& lookUpVariable) const override;
    void setText(const std::string& expression, SubExpressions&) override { vName = expression; }

    std::string vName;
};

/// One operator with its two operands. Without operands, its value is 0.
class Equation : public IEquation {
public:
    static constexpr char ADDITION = '+';
    static constexpr char SUBTRACTION = '-';
    static constexpr char MULTIPLICATION = '*';
    static constexpr char DIVISION = '/';
    static constexpr char REMAINDER = '%';
    static constexpr char POWER = '^';
    static constexpr char CEIL = '$';   ///< rounds the right operand up; the left one isn't used
    static constexpr char FLOOR = '#';  ///< rounds the right operand down; the left one isn't used
    static constexpr char ROUND = '@';  ///< rounds the right operand; the left one is the number of decimals
    static constexpr char LEFT_C = '(';
    static constexpr char RIGHT_C = ')';

    using IEquation::getRsValue;
    float getRsValue(const FormulaVariableLookup& lookUpVariable) const override;
    void setText(const std::string& expression, SubExpressions& subExpressions) override;

    /// The position of the "(" that belongs to the first ")", or -1 if the text has no ")".
    static int getLeftCIndex(std::string_view expression);
    static float doCaculate(const IEquation& leftOperand, const IEquation& rightOperand, char opSign,
                            const FormulaVariableLookup& lookUpVariable);

    std::shared_ptr<IEquation> valueA;
    std::shared_ptr<IEquation> valueB;
    char opCode = 0;
};

/// Parses the formulas for growth and costs in the game's tables, like "100 + level * 5". Main thread only.
///
/// The order of the operators isn't the usual one, and stored formulas rely on it: parentheses, then $ # @,
/// then * / % ^ from left to right, then + -. A missing operand counts as 0, so "3 * -2" is (3 * 0) - 2.
class FormulaUtil : public engine::Permanent {
public:
    /// Parses a formula, but each text only once: the result is kept until the process ends.
    static std::shared_ptr<IEquation> createFormula(const std::string& formulaText);
    static std::shared_ptr<IEquation> createEquationObj(const std::string& expression,
                                                        SubExpressions& subExpressions);
};

}  // namespace client
