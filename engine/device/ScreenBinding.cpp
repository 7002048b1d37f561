#include "engine/device/Screen.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {

void bindScreen(const script::Module& module) {
    module.bindClass<Screen>("Screen")
        .function<&Screen::getInstance>("getInstance")
        .readOnlyBy<&Screen::width>("width")
        .readOnlyBy<&Screen::height>("height")
        .readOnlyBy<&Screen::safeArea>("safeArea")
        .readOnlyBy<&Screen::orientation>("orientation")
        .field<&Screen::wantedOrientation>("wantedOrientation")
        .field<&Screen::neverSleeps>("neverSleeps");
}

}  // namespace engine
