#include "engine/core/Log.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {
namespace {

class Logger {};

}  // namespace

void bindLogger(const script::Module& module) {
    using Text = std::string_view;
    module.bindClass<Logger>("Logger")
        .function<[](Text text) { log::info("{}", text); }>("plain")
        .function<[](Text text) { log::warn("{}", text); }>("warn")
        .function<[](Text text) { log::error("{}", text); }>("error");
}

}  // namespace engine
