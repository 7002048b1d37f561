#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {

void bindTransform(const script::Module& module) {
    module.bindClass<Transform, Component>("Transform")
        .property<Vector3, &Transform::localPosition, &Transform::localPosition>("localPosition")
        .property<Rotation, &Transform::localRotation, &Transform::localRotation>("localRotation")
        .property<Vector3, &Transform::localEuler, &Transform::localEuler>("localEuler")
        .property<Vector3, &Transform::localScale, &Transform::localScale>("localScale")
        .property<Vector3, &Transform::position, &Transform::position>("position")
        .property<Rotation, &Transform::rotation, &Transform::rotation>("rotation")
        .property<Vector3, &Transform::euler, &Transform::euler>("euler")
        .readOnlyProperty<Vector3, &Transform::scale>("scale")
        .readOnlyProperty<Vector3, &Transform::right>("right")
        .readOnlyProperty<Vector3, &Transform::up>("up")
        .readOnlyProperty<Vector3, &Transform::forward>("forward")
        .method<[](Transform& transform, const Vector3& point, const std::optional<Vector3>& up) {
            transform.lookAt(point, up.value_or(axis::up));
        }>("lookAt")
        .method<&Transform::turnAround>("turnAround")
        .method<&Transform::pointToWorld>("pointToWorld")
        .method<&Transform::pointToLocal>("pointToLocal")
        .method<&Transform::directionToWorld>("directionToWorld")
        .method<&Transform::directionToLocal>("directionToLocal")
        .method<&Transform::vectorToWorld>("vectorToWorld")
        .method<&Transform::vectorToLocal>("vectorToLocal");
}

}  // namespace engine
