#pragma once

#include "engine/ui/PictureWidget.h"

namespace engine {

class Shader;

/// Shows a texture, or what a camera or a video draws into one.
class Picture final : public PictureWidget {
public:
    /// Without a texture nothing is seen, unless the picture has a material of its own.
    Handle<Texture> texture() const override { return ownTexture; }
    void texture(Handle<Texture> texture);

    /// The part that is shown; (0, 0, 1, 1) is all of it.
    const Rect& uv() const { return ownUv; }
    void uv(const Rect& uv);
    /// Left, bottom, right, top: pixels that keep their size when it is drawn sliced.
    const Vector4& border() const { return ownBorder; }
    void border(const Vector4& border);

    /// Setting none, as for an unknown name, leaves the old shader in place.
    const Handle<Shader>& shader() const { return ownShader; }
    void shader(Handle<Shader> shader);

    Handle<Material> material() const override;
    /// Replaces the shader. Its main texture is drawn if the picture has none. Without a material of their
    /// own, many pictures share one.
    const Handle<Material>& ownMaterial() const { return given; }
    void ownMaterial(Handle<Material> material);

protected:
    Source source() const override;

private:
    Handle<Texture> ownTexture;
    Handle<Material> given;
    Handle<Shader> ownShader;
    Rect ownUv{0, 0, 1, 1};
    Vector4 ownBorder;
};

}  // namespace engine
