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

    /// With isReal the path is a full address. Without one it shows nothing.
    void setUrl(const std::string& path, std::int32_t priority = 98, bool isReal = false);
    const std::string& url() const { return _url; }
    /// In case the picture can't be had; used only while isThrow is false, which also keeps the log silent.
    void setDefUrl(const std::string& path, bool isThrow);

    /// What a camera or a video draws, in place of a file.
    void showTexture(const engine::Handle<engine::Texture>& texture) const;

    /// It covers the whole screen, whatever its proportions.
    bool resetBgSize() const { return _resetBgSize; }
    void resetBgSize(bool value);
    /// The picture's own size. While none is loaded, the next one brings its own.
    void resetSize();

    /// 0 to 4 as in DrawType; nothing else changes it.
    void imgTypeNum(std::int32_t value);
    void fillDirection(FillDirection value);
    void fillAmount(float value);
    void invertFill(bool value);
    void setBorder(float x, float y, float z, float w);
    /// The part that is shown: x, y, then its height, then its width.
    void setUVRect(const engine::Vector4& v);

    void setShader(const std::string& name);
    /// One of the package that models share.
    void setShader2(const std::string& name);
    /// A shape that the shader knows by its number; the centre and the radius are parts of the picture.
    void setRoundSize(std::int32_t kind, float centerX, float centerY, float r);
    /// Counts from the next time that the picture is shown or updateBlur() called, until clearRes().
    bool needBlur() const { return _needBlur; }
    void needBlur(bool value) { _needBlur = value; }
    void updateBlur();

    /// Called whenever a picture is shown, with the content.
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
    std::string _url;  ///< that it waits for or shows
    std::string url2;
    bool _resetBgSize = false;
    bool isThrowError = true;
    std::vector<ClickFunction> loadCompleteLuaList;

    bool _needBlur = false;
    engine::Handle<engine::RenderTexture> blurred;
    engine::Handle<engine::Material> material;  ///< made for the mask and the operator's colours
    bool isRound = false;
    engine::Vector4 showRadius;  ///< the shape, 0, the radius, width by height
    engine::Vector4 showCenter;
};

}  // namespace client
