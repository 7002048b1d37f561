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

/// Returns the value of a variable, or none when there is no such variable.
using FormulaVariables = std::function<engine::Value(const std::string& name)>;

/// The pieces of one formula that already have a node, by the names which stand for them in its text.
using SubExpressions = std::unordered_map<std::string, std::shared_ptr<IEquation>>;

/// A node of a parsed formula. It keeps nothing between two evaluations.
class IEquation : public engine::Shared {
public:
    /// Throws when a variable is missing or is no number.
    virtual float getRsValue(const FormulaVariables& objs) const = 0;
    float getRsValue(const std::unordered_map<std::string, engine::Value>& objs) const;

    virtual void setText(const std::string& str, SubExpressions& eqDic) = 0;
};

class ConstParam : public IEquation {
public:
    using IEquation::getRsValue;
    float getRsValue(const FormulaVariables&) const override { return value; }
    /// The empty text is 0; anything else that is no number throws.
    void setText(const std::string& str, SubExpressions& eqDic) override;

    float value = 0;
};

class VariableParam : public IEquation {
public:
    using IEquation::getRsValue;
    float getRsValue(const FormulaVariables& objs) const override;
    void setText(const std::string& str, SubExpressions&) override { vName = str; }

    std::string vName;
};

/// One operator with its two operands; without them it counts 0.
class Equation : public IEquation {
public:
    static constexpr char ADDITION = '+';
    static constexpr char SUBTRACTION = '-';
    static constexpr char MULTIPLICATION = '*';
    static constexpr char DIVISION = '/';
    static constexpr char REMAINDER = '%';
    static constexpr char POWER = '^';
    static constexpr char CEIL = '$';   ///< of the right operand; the left one is not used
    static constexpr char FLOOR = '#';  ///< the same
    static constexpr char ROUND = '@';  ///< the right operand to as many decimals as the left one says
    static constexpr char LEFT_C = '(';
    static constexpr char RIGHT_C = ')';

    using IEquation::getRsValue;
    float getRsValue(const FormulaVariables& objs) const override;
    void setText(const std::string& str, SubExpressions& eqDic) override;

    /// The position of the "(" that belongs to the first ")"; -1 without a ")".
    static int getLeftCIndex(std::string_view str);
    static float doCaculate(const IEquation& va, const IEquation& vb, char opSign,
                            const FormulaVariables& objs);

    std::shared_ptr<IEquation> valueA;
    std::shared_ptr<IEquation> valueB;
    char opCode = 0;
};

/// Growth and cost formulas from the configuration tables, like "100 + level * 5". Main thread only.
///
/// The order of the operators isn't the usual one, and stored formulas rely on it: parentheses, then $ # @,
/// then * / % ^ from left to right, then + -. An empty operand counts 0, so "3 * -2" is (3 * 0) - 2.
class FormulaUtil : public engine::Permanent {
public:
    /// Each text is parsed once, without its blanks, and the formula is kept until the process ends.
    static std::shared_ptr<IEquation> createFormula(const std::string& value);
    static std::shared_ptr<IEquation> createEquationObj(const std::string& str, SubExpressions& eqDic);
};

}  // namespace client
