#include "client/ui/controls/Image.h"

#include "client/data/PlayerData.h"
#include "client/resource/holders/ShaderMananger.h"
#include "client/ui/controls/CallEachListener.h"
#include "client/ui/windows/MainWinDefine.h"
#include "engine/core/Log.h"
#include "engine/render/Material.h"
#include "engine/script/CallbackConvert.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

const std::string imageOwnerTag = "Image";
constexpr float imageKeepSeconds = 30;
constexpr std::int32_t defaultPriority = 98;
constexpr const char* defaultImageShader = "Unlit/Transparent Colored";

/// Returns `loadedPicture`, or an empty HeldFile if the file isn't a picture. Players can upload any file as
/// a picture.
HeldFile<TextureLoadParam> pictureOrEmpty(HeldFile<TextureLoadParam> loadedPicture) {
    return loadedPicture && loadedPicture->texture2d() ? std::move(loadedPicture)
                                                       : HeldFile<TextureLoadParam>();
}

}  // namespace

void Image::buildShowItem() {
    SimpleComponent::buildShowItem();
    if (!content) return;
    name("Image");
    widget = content->add<engine::Picture>();
    pivot(engine::Pivot::centre);
}

/// The widget that shows the picture. Null if a script has replaced it by another kind of widget.
engine::Handle<engine::Picture> Image::picture() const {
    return dynamic_cast<engine::Picture*>(widget.get());
}

void Image::setUrl(const std::string& path, std::int32_t priority, bool isReal) {
    if (path == _url) {
        if (res) return resetImg();
        if (path.empty()) clearRes();
        return;
    }
    clearRes();
    if (!path.empty()) load(path, priority, isReal);
}

void Image::load(const std::string& path, std::int32_t priority, bool isReal) {
    _url = path;
    res = pictureOrEmpty({path, imageOwnerTag});
    if (res) return resetImg();

    auto& loader = LoadManager::getInstance();
    if (loader.comparedErrorMap(path, 3)) return loadDefaultPicture();
    loader.LoadImg(path, {this, &Image::onImageLoaded},
                   {.errorFun = {this, &Image::onImageLoadedError},
                    .priority = priority,
                    .keepTime = imageKeepSeconds,
                    .isReal = isReal,
                    .isThrowError = isThrowError});
}

/// Shows the picture of setDefUrl(), with the shape and the blur that were set for the missing picture.
void Image::loadDefaultPicture() {
    if (url2.empty() || isThrowError || url2 == _url) return;
    releasePicture(false);
    load(std::string(url2), defaultPriority, false);
}

void Image::showTexture(const engine::Handle<engine::Texture>& texture) const {
    if (const auto pictureWidget = picture()) pictureWidget->texture(texture);
}

void Image::setDefUrl(const std::string& path, bool isThrow) {
    url2 = path;
    isThrowError = isThrow;
}

void Image::onImageLoaded(LoadRequest& request, const engine::Value& /*param*/) {
    // Do nothing if the control needs another picture by now, is back in its pool, or is destroyed.
    if (!content || request.url() != _url) return;
    res = pictureOrEmpty({request, imageOwnerTag});
    res ? resetImg() : loadDefaultPicture();
}

void Image::onImageLoadedError(LoadRequest& request) {
    if (content && request.url() == _url) loadDefaultPicture();
}

void Image::resetImg() {
    const auto pictureWidget = picture();
    if (!res || !pictureWidget) {
        engine::log::error("Image.resetImg res = {} this.widget = {} {}", static_cast<bool>(res),
                           static_cast<bool>(pictureWidget), _url);
        return;
    }
    pictureWidget->texture(res->texture2d());
    releaseBlurredTexture();
    updateSize();
    pictureWidget->colour(tinted(_color));
    pictureWidget->alpha(_alpha);
    resetMaterial();
    updateBlur();
    const auto self = shared_from_this();
    callEachListener({&loadCompleteLuaList}, content);
}

void Image::resetBgSize(bool value) {
    _resetBgSize = value;
    if (res) updateSize();
}

void Image::updateSize() {
    const engine::Texture& texture = *res->texture2d();
    if (_resetBgSize && texture.width() > 0 && texture.height() > 0) {
        const float aspectRatio = static_cast<float>(texture.width()) / static_cast<float>(texture.height());
        std::int32_t w = MainWinDefine::V_width;
        auto h = static_cast<std::int32_t>(static_cast<float>(w) / aspectRatio);
        if (h < MainWinDefine::V_height) {
            h = MainWinDefine::V_height;
            w = static_cast<std::int32_t>(static_cast<float>(h) * aspectRatio);
        }
        // Add one unit to the width and the height, so that no gap shows at the edge of the screen.
        return SetDimensions(w + 1, h + 1);
    }
    if (_w != 0 || _h != 0) return SetDimensions(_w, _h);
    resetSize();
    setScale(_scale.x, _scale.y, _scale.z);
}

void Image::resetSize() {
    if (res)
        SetDimensions(res->texture2d()->width(), res->texture2d()->height());
    else
        _w = _h = 0;
}

void Image::resetMaterial() {
    releaseMaterial();
    const PhpDefineData& settings = PlayerData::getInstance().phpData;
    const bool adjustsColours = settings.no_func_open_tips == 1;
    const auto pictureWidget = picture();
    if (!res || !pictureWidget || (!hasRoundShape && !adjustsColours)) return;

    material = engine::Material::make(pictureWidget->material()->shader());
    material->mainTexture(res->texture2d());
    if (adjustsColours) {
        material->set("_Hue", static_cast<float>(settings.hue));
        material->set("_Saturation", settings.saturation);
        material->set("_Bright", settings.bright);
    }
    if (hasRoundShape) {
        const auto w = static_cast<float>(width()), h = static_cast<float>(height());
        showRadius.w = h > 0 ? w / h : 0;
        material->set("_showRadius", showRadius);
        material->set("_showCenter", showCenter);
    }
    pictureWidget->ownMaterial(material);
}

void Image::releaseMaterial() {
    if (!material) return;
    if (const auto pictureWidget = picture()) pictureWidget->ownMaterial(nullptr);
    std::exchange(material, nullptr)->destroy();
}

void Image::setRoundSize(std::int32_t kind, float centerX, float centerY, float radius) {
    hasRoundShape = true;
    showRadius = {static_cast<float>(kind), 0, radius, 1};
    showCenter = {centerX, centerY, 0, 1};
    resetMaterial();
}

void Image::updateBlur() {
    const auto pictureWidget = picture();
    if (!_needBlur || _w <= 0 || _h <= 0 || !pictureWidget || !pictureWidget->texture()) return;
    engine::Material& blurMaterial = engine::Material::make(pictureWidget->material()->shader());
    const auto makeBlurredCopy = [&](const engine::Texture& sourceTexture) {
        auto& blurredCopy = engine::RenderTexture::takeTemporary(_w, _h);
        blurredCopy.fill(sourceTexture, blurMaterial);
        return engine::Handle<engine::RenderTexture>(blurredCopy);
    };
    auto result = makeBlurredCopy(*pictureWidget->texture());
    for (int i = 0; i < 4; ++i) {
        blurMaterial.set("_Distance", static_cast<float>(i) * 0.003f);
        const auto previousTexture = std::exchange(result, makeBlurredCopy(*result));
        engine::RenderTexture::giveBack(previousTexture);
    }
    blurMaterial.destroy();
    pictureWidget->texture(result);
    releaseBlurredTexture();
    blurredTexture = result;
}

void Image::releaseBlurredTexture() {
    if (blurredTexture) engine::RenderTexture::giveBack(std::exchange(blurredTexture, nullptr));
}

void Image::imgTypeNum(std::int32_t value) {
    const auto pictureWidget = picture();
    if (pictureWidget && value >= 0 && value <= 4) pictureWidget->drawType(static_cast<DrawType>(value));
}

void Image::fillDirection(FillDirection value) {
    if (const auto pictureWidget = picture()) pictureWidget->fillDirection(value);
}

void Image::fillAmount(float value) {
    if (const auto pictureWidget = picture()) pictureWidget->fillAmount(value);
}

void Image::invertFill(bool value) {
    if (const auto pictureWidget = picture()) pictureWidget->isFillInverted(value);
}

void Image::setBorder(float x, float y, float z, float w) {
    if (const auto pictureWidget = picture()) pictureWidget->border({x, y, z, w});
}

void Image::setUVRect(const engine::Vector4& uvRect) {
    if (const auto pictureWidget = picture()) pictureWidget->uv({uvRect.x, uvRect.y, uvRect.w, uvRect.z});
}

void Image::setShader(const std::string& name) {
    if (const auto pictureWidget = picture()) pictureWidget->shader(engine::Shader::named(name));
    updateBlur();
}

void Image::setShader2(const std::string& name) {
    if (const auto pictureWidget = picture())
        pictureWidget->shader(ShaderMananger::getInstance().getShader(name));
}

void Image::addLoadCompleteFun(const Table& table, const Function& fun) {
    const ClickFunction callback = engine::script::makeMethodCallback<const SceneObject&>(table, fun);
    if (std::ranges::find(loadCompleteLuaList, callback) == loadCompleteLuaList.end())
        loadCompleteLuaList.push_back(callback);
}

void Image::removeLoadCompleteFun(const Table& table, const Function& fun) {
    std::erase(loadCompleteLuaList, engine::script::makeMethodCallback<const SceneObject&>(table, fun));
}

void Image::clearRes(bool removeNow) {
    releasePicture(removeNow);
    _needBlur = hasRoundShape = false;
}

void Image::releasePicture(bool removeNow) {
    if (!_url.empty()) LoadManager::getInstance().removeLoad(_url, {this, &Image::onImageLoaded});
    _url.clear();
    if (const auto pictureWidget = picture()) pictureWidget->texture(nullptr);
    releaseMaterial();
    releaseBlurredTexture();
    res.giveBack(removeNow);
}

void Image::doWhenReturnPool() {
    SimpleComponent::doWhenReturnPool();
    clearRes();
    setDefUrl({}, true);
    loadCompleteLuaList.clear();
    _resetBgSize = false;
    if (content) name("AtlasImage");
    if (const auto pictureWidget = picture()) {
        pictureWidget->shader(engine::Shader::named(defaultImageShader));
        pictureWidget->centre(engine::PictureWidget::AdvancedType::sliced);
    }
    setUVRect({0, 0, 1, 1});
    setBorder(0, 0, 0, 0);
    imgTypeNum(0);
    fillDirection(FillDirection::horizontal);
    fillAmount(1);
    invertFill(false);
}

}  // namespace client
