#include "engine/scene/Transform.h"

#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

/// An object below a parent with a negative scale is mirrored, so it appears to have another rotation. This
/// function returns that rotation. Called again with the result, it returns the original one.
Rotation mirrored(const Rotation& rotation, const Vector3& scale) {
    const bool x = scale.x < 0, y = scale.y < 0, z = scale.z < 0;
    return {y != z ? -rotation.x : rotation.x, x != z ? -rotation.y : rotation.y,
            x != y ? -rotation.z : rotation.z, rotation.w};
}

Matrix withoutTranslation(Matrix matrix) {
    matrix[3] = Vector4(0, 0, 0, 1);
    return matrix;
}

bool isZero(const Matrix& matrix) {
    return matrix[3][3] == 0;
}

}  // namespace

void Transform::localPosition(const Vector3& position) {
    ownPosition = position;
    markWorldMatrixDirty();
}

void Transform::localRotation(const Rotation& rotation) {
    ownRotation = rotation;
    markWorldMatrixDirty();
}

void Transform::localScale(const Vector3& scale) {
    ownScale = scale;
    markWorldMatrixDirty();
}

void Transform::position(const Vector3& position) {
    localPosition(parentTransform() ? parentTransform()->pointToLocal(position) : position);
}

Rotation Transform::rotation() const {
    Rotation result = ownRotation.normalized();
    for (const Transform* ancestor = parentTransform(); ancestor; ancestor = ancestor->parentTransform())
        result = ancestor->ownRotation * mirrored(result, ancestor->ownScale);
    return result;
}

void Transform::rotation(const Rotation& rotation) {
    localRotation(parentTransform() ? parentTransform()->rotationToLocal(rotation) : rotation);
}

Rotation Transform::rotationToLocal(const Rotation& rotation) const {
    const Rotation rotationInParent =
        parentTransform() ? parentTransform()->rotationToLocal(rotation) : rotation;
    return mirrored(ownRotation.inverse() * rotationInParent, ownScale);
}

Vector3 Transform::scale() const {
    const Matrix& world = localToWorldMatrix();
    const Rotation inverseRotation = rotation().inverse();
    return {(inverseRotation * Vector3(world[0])).x, (inverseRotation * Vector3(world[1])).y,
            (inverseRotation * Vector3(world[2])).z};
}

void Transform::lookAt(const Vector3& point, const Vector3& up) {
    const Vector3 direction = point - position();
    if (direction != Vector3()) rotation(Rotation::lookingAlong(direction, up));
}

void Transform::turnAround(const Vector3& centre, const Vector3& axis, float degrees) {
    const Rotation turn = Rotation::aboutAxis(axis, degrees);
    const Rotation newRotation = turn * rotation();
    position(rotatedAround(position(), centre, turn));
    rotation(newRotation);
}

Matrix Transform::worldToLocalMatrix() const {
    const Matrix exactInverse = inverse(localToWorldMatrix());
    if (!isZero(exactInverse)) return exactInverse;
    // The matrix has no inverse, because a scale is 0. Undoing position, rotation and scale one by one keeps
    // the values along the other axes right.
    const auto inverseScale = [](float scale) { return scale == 0 ? 0 : 1 / scale; };
    const Matrix parentToLocal =
        composeMatrix({}, {},
                      {inverseScale(ownScale.x), inverseScale(ownScale.y), inverseScale(ownScale.z)}) *
        composeMatrix({}, ownRotation.inverse(), {1, 1, 1}) * composeMatrix(-ownPosition, {}, {1, 1, 1});
    return parentTransform() ? parentToLocal * parentTransform()->worldToLocalMatrix() : parentToLocal;
}

void Transform::setWorldTransform(const Matrix& world, const Rotation& worldRotation) {
    position(Vector3(world[3]));
    rotation(worldRotation);
    // Sets the local scale so that the scale in the world is as close as possible to that of `world`. If a
    // parent has a scale of 0, no local scale can achieve this, and the old one stays.
    const Matrix rotationMatrix = composeMatrix({}, ownRotation, {1, 1, 1});
    const Matrix inverseMatrix = inverse(withoutTranslation(
        parentTransform() ? parentTransform()->localToWorldMatrix() * rotationMatrix : rotationMatrix));
    if (isZero(inverseMatrix)) return;
    const Matrix scaleMatrix = inverseMatrix * withoutTranslation(world);
    localScale({scaleMatrix[0][0], scaleMatrix[1][1], scaleMatrix[2][2]});
}

const Transform* Transform::parentTransform() const {
    return object().ownParent ? &object().ownParent->ownTransform : nullptr;
}

void Transform::markWorldMatrixDirty() {
    if (isWorldMatrixDirty) return;
    isWorldMatrixDirty = true;
    for (SceneObject* child : object().ownChildren) child->ownTransform.markWorldMatrixDirty();
}

void Transform::updateWorldMatrix() const {
    worldMatrix = composeMatrix(ownPosition, ownRotation, ownScale);
    if (parentTransform()) worldMatrix = parentTransform()->localToWorldMatrix() * worldMatrix;
    isWorldMatrixDirty = false;
    ++ownVersion;
}

}  // namespace engine
