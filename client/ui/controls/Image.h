#pragma once

#include "client/resource/holders/TextureLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/ui/controls/SimpleComponent.h"
#include "engine/render/RenderTexture.h"
#include "engine/ui/Picture.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// A control that shows a whole picture file, like a background, a portrait or a banner. If its width and
/// height are 0, it takes the size of the picture.
class Image : public SimpleComponent {
public:
    using DrawType = engine::PictureWidget::DrawType;
    using FillDirection = engine::PictureWidget::FillDirection;
    using SimpleComponent::SimpleComponent;

    /// Loads and shows a picture. With `isReal`, the path is a full address. An empty path shows nothing.
    void setUrl(const std::string& path, std::int32_t priority = 98, bool isReal = false);
    const std::string& url() const { return _url; }
    /// Sets a picture that is shown if another one can't be loaded. For this, `isThrow` must be false: if it
    /// is true, failed downloads are only logged.
    void setDefUrl(const std::string& path, bool isThrow);

    /// Shows the texture of a camera or a video instead of a picture file.
    void showTexture(const engine::Handle<engine::Texture>& texture) const;

    /// Whether the picture covers the whole screen, whatever its proportions.
    bool resetBgSize() const { return _resetBgSize; }
    void resetBgSize(bool value);
    /// Gives the control the size of its picture. If none is loaded, the next picture sets the size.
    void resetSize();

    /// Sets how the picture is drawn, as a number of DrawType from 0 to 4. Other numbers are ignored.
    void imgTypeNum(std::int32_t value);
    void fillDirection(FillDirection value);
    void fillAmount(float value);
    void invertFill(bool value);
    void setBorder(float x, float y, float z, float w);
    /// Sets the part of the picture that is shown. `uvRect` contains x, y, height and width in this order,
    /// each from 0 to 1.
    void setUVRect(const engine::Vector4& uvRect);

    void setShader(const std::string& name);
    /// Sets one of the shaders that ShaderMananger has for models.
    void setShader2(const std::string& name);
    /// Cuts the picture to a shape: `kind` 1 is a rectangle with round corners, any other a circle. The
    /// centre is a position in the picture, from 0 to 1. `radius` is relative to the picture's
    /// height.
    void setRoundSize(std::int32_t kind, float centerX, float centerY, float radius);
    /// Whether the picture is blurred. The blur appears when a picture is shown or updateBlur() is called.
    /// clearRes() switches it off, and so does setUrl() with another path.
    bool needBlur() const { return _needBlur; }
    void needBlur(bool value) { _needBlur = value; }
    void updateBlur();

    /// Adds a function that is called with the control's scene object each time that a picture is shown.
    void addLoadCompleteFun(const Table& table, const Function& fun);
    void removeLoadCompleteFun(const Table& table, const Function& fun);

    void clearRes(bool removeNow = false);

    const engine::Class* getPoolType() const override { return &engine::Class::of<Image>(); }
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;

private:
    void onImageLoaded(LoadRequest& request, const engine::Value& param);
    void onImageLoadedError(LoadRequest& request);
    void load(const std::string& path, std::int32_t priority, bool isReal);
    void loadDefaultPicture();
    void releasePicture(bool removeNow);
    void resetImg();
    void updateSize();
    void resetMaterial();
    void releaseMaterial();
    void releaseBlurredTexture();
    engine::Handle<engine::Picture> picture() const;

    HeldFile<TextureLoadParam> res;
    std::string _url;  ///< path of the picture that is loading or shown
    std::string url2;
    bool _resetBgSize = false;
    bool isThrowError = true;
    std::vector<ClickFunction> loadCompleteLuaList;

    bool _needBlur = false;
    engine::Handle<engine::RenderTexture> blurredTexture;
    /// Null if the picture has no round shape and PhpDefineData doesn't change its colours.
    engine::Handle<engine::Material> material;
    bool hasRoundShape = false;
    engine::Vector4 showRadius;  ///< for the shader: kind of shape, 0, radius, aspect ratio
    engine::Vector4 showCenter;
};

}  // namespace client
