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
    const auto all = script::Table::make();
    for (const Touch& touch : input.touches()) {
        const auto one = script::Table::make();
        one.set("finger", touch.finger);
        one.set("phase", touch.phase);
        one.set("position", touch.position);
        all.setAt(all.length() + 1, one);
    }
    return all;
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
