#include "engine/render/light/PlanarMirror.h"

#include "engine/render/Camera.h"
#include "engine/render/DrawList.h"
#include "engine/render/Renderer.h"
#include "engine/render/gl/GlDevice.h"
#include "engine/scene/Frame.h"

#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

#include <cmath>
#include <optional>

namespace engine {
namespace {

Matrix reflectionIn(const Vector4& plane) {
    Matrix reflection(1);
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 3; ++row) reflection[column][row] -= 2 * plane[row] * plane[column];
    return reflection;
}

/// Returns `projection` with `plane` as its near plane, so that nothing below the mirror is drawn. `plane` is
/// in the camera's space. The formula is from https://terathon.com/lengyel/Lengyel-Oblique.pdf.
Matrix obliqueProjection(const Vector4& plane, Matrix projection) {
    const Vector4 corner =
        glm::inverse(projection) * Vector4(std::copysign(1.0f, plane.x), std::copysign(1.0f, plane.y), 1, 1);
    const Vector4 scaledPlane = plane * (2 / glm::dot(plane, corner));
    for (int column = 0; column < 4; ++column)
        projection[column][2] = scaledPlane[column] - projection[column][3];
    return projection;
}

}  // namespace

void PlanarMirror::onEnabled() {
    Frame::getInstance().addCallback(FrameMoment::layout, {this, &PlanarMirror::drawReflection});
}

void PlanarMirror::onDisabled() {
    Frame::getInstance().removeCallback(FrameMoment::layout, {this, &PlanarMirror::drawReflection});
    if (reflectionTexture) reflectionTexture->destroy();
}

void PlanarMirror::drawReflection() {
    GlDevice* const device = GlDevice::current();
    const Handle<Camera> camera = Camera::main();
    const Handle<Renderer> renderer = object().get<Renderer>();
    if (!device || !camera || !renderer) return;
    const Vector3 up = transform().up();
    const Vector4 plane(up, -glm::dot(up, transform().position()));
    // From below, the mirror isn't visible.
    if (glm::dot(plane, Vector4(camera->transform().position(), 1)) <= 0) return;

    const Vector2 size = camera->pictureSize() * resolutionScale;
    const auto width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    if (!reflectionTexture) reflectionTexture = RenderTexture::make(width, height);
    if (reflectionTexture->width() != width || reflectionTexture->height() != height)
        reflectionTexture->resize(width, height);

    const Matrix view = camera->viewMatrix() * reflectionIn(plane);
    const Matrix projection = obliqueProjection(glm::transpose(glm::inverse(view)) * plane,
                                                camera->projectionMatrix(camera->pictureSize()));
    device->begin(*reflectionTexture, 1);
    device->clear(camera->background);
    device->draw(DrawList(*camera, *renderer, static_cast<std::uint32_t>(layers), view, projection), false);
    device->finish();
    if (const Handle<Material> material = renderer->material()) {
        material->set("_ReflectionTex", Handle<Texture>(reflectionTexture));
        material->set("_ReflectionMatrix",
                      camera->projectionMatrix(camera->pictureSize()) * camera->viewMatrix());
    }
}

}  // namespace engine
