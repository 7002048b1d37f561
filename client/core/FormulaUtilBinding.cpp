#include "client/core/FormulaUtil.h"
#include "engine/script/BoundClass.h"
#include "engine/script/Reference.h"

namespace client {
namespace {

float evaluateFormula(const IEquation& formula, const engine::script::Table& variables) {
    return formula.getRsValue(
        [&variables](const std::string& name) { return variables.get(engine::Value(name)); });
}

}  // namespace

void bindFormulaUtil(const engine::script::Module& module) {
    module.bindClass<FormulaUtil>("FormulaUtil").function<&FormulaUtil::createFormula>("createFormula");
}

void bindEquation(const engine::script::Module& module) {
    module.bindClass<Equation>("Equation").method<&evaluateFormula>("getRsValue");
}

void bindVariableParam(const engine::script::Module& module) {
    module.bindClass<VariableParam>("VariableParam").method<&evaluateFormula>("getRsValue");
}

void bindConstParam(const engine::script::Module& module) {
    module.bindClass<ConstParam>("ConstParam").method<&evaluateFormula>("getRsValue");
}

}  // namespace client
