#include "engine/core/Error.h"
#include "engine/input/Input.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {
namespace {

bool wentDown(const Input& input, std::string_view name) {
    if (const auto key = keyNamed(name)) return input.wentDown(*key);
    throw ArgumentError("no key is called '{}'", name);
}

/// Returns a list to the script, with one table for each finger on the screen.
script::Table touches(const Input& input) {
    const auto touchList = script::Table::make();
    for (const Touch& touch : input.touches()) {
        const auto touchTable = script::Table::make();
        touchTable.set("finger", touch.finger);
        touchTable.set("phase", touch.phase);
        touchTable.set("position", touch.position);
        touchList.setAt(touchList.length() + 1, touchTable);
    }
    return touchList;
}

}  // namespace

void bindInput(const script::Module& module) {
    module.bindClass<Input>("Input")
        .function<&Input::getInstance>("getInstance")
        .getter<&Input::pointer>("pointer")
        .getter<&Input::isPointerDown>("isPointerDown")
        .getter<&touches>("touches")
        .field<&Input::isMultiTouch>("isMultiTouch")
        .method<&wentDown>("wentDown");
}

}  // namespace engine
