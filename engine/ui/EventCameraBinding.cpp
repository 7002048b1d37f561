#include "engine/render/Camera.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"
#include "engine/ui/EventCamera.h"

namespace engine {

void bindEventCamera(const script::Module& module) {
    module.bindClass<EventCamera, Component>("EventCamera")
        .getter<&EventCamera::camera>("camera")
        .method<&EventCamera::objectAt>("objectAt")
        .function<&focus::object>("focusedObject")
        .function<&focus::give>("giveFocus");
}

}  // namespace engine
