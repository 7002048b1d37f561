#include "engine/device/Screen.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {

void bindScreen(const script::Module& module) {
    module.bindClass<Screen>("Screen")
        .function<&Screen::getInstance>("getInstance")
        .getter<&Screen::width>("width")
        .getter<&Screen::height>("height")
        .getter<&Screen::safeArea>("safeArea")
        .getter<&Screen::orientation>("orientation")
        .field<&Screen::wantedOrientation>("wantedOrientation")
        .field<&Screen::neverSleeps>("neverSleeps");
}

}  // namespace engine
