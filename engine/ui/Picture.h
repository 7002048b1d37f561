#pragma once

#include "engine/ui/PictureWidget.h"

namespace engine {

class Shader;

/// A widget that shows a texture, which may also be the target of a camera or a video.
class Picture final : public PictureWidget {
public:
    /// If the texture is null, nothing is drawn, unless the picture has a material of its own.
    Handle<Texture> texture() const override { return ownTexture; }
    void texture(Handle<Texture> texture);

    /// The part of the texture that is shown; (0, 0, 1, 1) is the whole texture.
    const Rect& uv() const { return ownUv; }
    void uv(const Rect& uv);
    /// Left, bottom, right, top: pixels of the texture that DrawType::sliced doesn't stretch.
    const Vector4& border() const { return ownBorder; }
    void border(const Vector4& border);

    /// Setting null, which Shader::named() returns for an unknown name, has no effect.
    const Handle<Shader>& shader() const { return ownShader; }
    void shader(Handle<Shader> shader);

    Handle<Material> material() const override;
    /// A material for this picture, which replaces the shader. If texture() is null, the material's main
    /// texture is shown.
    const Handle<Material>& ownMaterial() const { return customMaterial; }
    void ownMaterial(Handle<Material> material);

protected:
    TextureRegion textureRegion() const override;

private:
    Handle<Texture> ownTexture;
    Handle<Material> customMaterial;
    Handle<Shader> ownShader;
    Rect ownUv{0, 0, 1, 1};
    Vector4 ownBorder;
};

}  // namespace engine
