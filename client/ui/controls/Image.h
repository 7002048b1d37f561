#pragma once

#include "client/resource/holders/TextureLoadParam.h"
#include "client/resource/loader/Held.h"
#include "client/ui/controls/SimpleComponent.h"
#include "engine/render/RenderTexture.h"
#include "engine/ui/Picture.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Shows a whole picture file: a background, a portrait, a banner. Without a size it takes the picture's own.
class Image : public SimpleComponent {
public:
    using DrawType = engine::PictureWidget::DrawType;
    using FillDirection = engine::PictureWidget::FillDirection;
    using SimpleComponent::SimpleComponent;

    /// With isReal the path is a full address. An empty path shows nothing.
    void setUrl(const std::string& path, std::int32_t priority = 98, bool isReal = false);
    const std::string& url() const { return _url; }
    /// Shown if another picture can't be loaded, but only with isThrow false. Failures aren't logged then.
    void setDefUrl(const std::string& path, bool isThrow);

    /// What a camera or a video draws, in place of a file.
    void showTexture(const engine::Handle<engine::Texture>& texture) const;

    /// Whether the picture covers the whole screen, whatever its proportions.
    bool resetBgSize() const { return _resetBgSize; }
    void resetBgSize(bool value);
    /// Takes the size of the picture. While none is loaded, the next one sets the size.
    void resetSize();

    /// 0 to 4 as in DrawType; other numbers are ignored.
    void imgTypeNum(std::int32_t value);
    void fillDirection(FillDirection value);
    void fillAmount(float value);
    void invertFill(bool value);
    void setBorder(float x, float y, float z, float w);
    /// The part that is shown: x, y, then its height, then its width.
    void setUVRect(const engine::Vector4& v);

    void setShader(const std::string& name);
    /// A shader of the package that models share, see ShaderMananger.
    void setShader2(const std::string& name);
    /// Cuts the picture to a shape: `kind` 1 is a rectangle with round corners, any other a circle. The
    /// centre is a place in the picture, from 0 to 1. The radius is a part of the picture's height.
    void setRoundSize(std::int32_t kind, float centerX, float centerY, float r);
    /// Blurs the picture, from the next time that it is shown or updateBlur() is called until clearRes(),
    /// which setUrl() calls for another path.
    bool needBlur() const { return _needBlur; }
    void needBlur(bool value) { _needBlur = value; }
    void updateBlur();

    /// Called with the control's scene object each time that a picture appears.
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
    void loadDefault();
    void drop(bool removeNow);
    void resetImg();
    void fitSize();
    void resetMaterial();
    void dropMaterial();
    void dropBlurred();
    engine::Handle<engine::Picture> picture() const;

    Held<TextureLoadParam> res;
    std::string _url;  ///< of the picture that is loading or shown
    std::string url2;
    bool _resetBgSize = false;
    bool isThrowError = true;
    std::vector<ClickFunction> loadCompleteLuaList;

    bool _needBlur = false;
    engine::Handle<engine::RenderTexture> blurred;
    engine::Handle<engine::Material> material;  ///< made for setRoundSize() and the colours of PhpDefineData
    bool isRound = false;
    engine::Vector4 showRadius;  ///< kind of shape, 0, radius, width / height
    engine::Vector4 showCenter;
};

}  // namespace client
