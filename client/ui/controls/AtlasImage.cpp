#include "client/ui/controls/AtlasImage.h"

#include "client/data/PlayerData.h"
#include "client/resource/UrlManager.h"
#include "client/ui/controls/CallEachListener.h"
#include "engine/core/Log.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/script/CallbackConvert.h"
#include "engine/ui/Sprite.h"

#include <algorithm>
#include <set>
#include <utility>

namespace client {
namespace {

const std::string atlasOwnerTag = "AtlasImage";
constexpr const char* defaultAtlasShader = "Unlit/Transparent Colored";
constexpr float atlasKeepSeconds = 20;

/// Logs each missing sprite only once, because scripts request the same ones again and again.
void logMissingSprite(const std::string& atlas, const std::string& sprite) {
    static auto& loggedSprites = *new std::set<std::pair<std::string, std::string>>;
    if (loggedSprites.emplace(atlas, sprite).second)
        engine::log::warn("the atlas \"{}\" has no sprite \"{}\"", atlas, sprite);
}

}  // namespace

AtlasImage::AtlasImage(const SceneObject& parent) : SimpleComponent(parent) {
    _w = _h = 0;
}

void AtlasImage::buildShowItem() {
    SimpleComponent::buildShowItem();
    if (!content) return;
    name("AtlasImage");
    auto& spriteWidget = content->add<engine::Sprite>();
    spriteWidget.drawType(DrawType::sliced);
    widget = spriteWidget;
    pivot(engine::Pivot::centre);
}

/// The widget that shows the sprite. Null if a script has replaced it by another kind of widget.
engine::Handle<engine::Sprite> AtlasImage::sprite() const {
    return dynamic_cast<engine::Sprite*>(widget.get());
}

void AtlasImage::setAltas(const std::string& atlas, const std::string& sprite, std::int32_t priority) {
    clearRes();
    _atlas = atlas;
    _spiteName = sprite;
    if (atlas.empty() || sprite.empty()) return;
    _url = UrlManager::fixFileSuffix("/uiatlas/" + atlas);
    if (HeldFile<AtlasLoadParam> loadedAtlas(_url, atlasOwnerTag); loadedAtlas)
        return showLoadedSprite(std::move(loadedAtlas));
    LoadManager::getInstance().LoadModuleResource(
        _url, {this, &AtlasImage::onLoadComplete},
        {.errorFun = {this, &AtlasImage::onErrorLoaded}, .priority = priority, .keepTime = atlasKeepSeconds});
}

void AtlasImage::setDefault(const std::string& atlas, const std::string& sprite) {
    _defaultAtlas = atlas;
    _defaultSpiteName = sprite;
}

void AtlasImage::onLoadComplete(LoadRequest& request, const engine::Value& /*param*/) {
    // Do nothing if the control needs another atlas by now, is back in its pool, or is destroyed.
    if (!content || request.url() != _url) return;
    showLoadedSprite(HeldFile<AtlasLoadParam>(request, atlasOwnerTag));
}

void AtlasImage::onErrorLoaded(LoadRequest& request) {
    if (content && request.url() == _url) showDefaultSprite();
}

void AtlasImage::showLoadedSprite(HeldFile<AtlasLoadParam> loadedAtlas) {
    const auto spriteWidget = sprite();
    if (!spriteWidget) return clearRes();
    const engine::Handle<engine::Atlas> atlas = loadedAtlas ? loadedAtlas->uiatlas() : nullptr;
    if (!atlas || !atlas->find(_spiteName)) {
        if (atlas && _defaultSpiteName.empty()) logMissingSprite(_atlas, _spiteName);
        return showDefaultSprite();
    }
    res = std::move(loadedAtlas);

    spriteWidget->atlas(atlas);
    spriteWidget->spriteName(_spiteName);
    spriteWidget->colour(tinted(_color));
    // Don't set the size and alpha again, because sliders or toggles may have changed them during loading.
    if (_w == 0 && _h == 0) {
        resetSize();
        setScale(_scale.x, _scale.y, _scale.z);
    }
    if (box) updateCollider();

    const PhpDefineData& settings = PlayerData::getInstance().phpData;
    if (settings.no_func_open_tips == 1) {
        const auto material = spriteWidget->material();
        material->set("_Hue", static_cast<float>(settings.hue));
        material->set("_Saturation", settings.saturation);
        material->set("_Bright", settings.bright);
    }
    const auto self = shared_from_this();
    callEachListener({&loadCompleteLuaList}, content);
}

void AtlasImage::showDefaultSprite() {
    if (_defaultAtlas.empty() || _defaultSpiteName.empty()) return;
    const std::string atlas = std::exchange(_defaultAtlas, {});
    setAltas(atlas, std::exchange(_defaultSpiteName, {}));
}

void AtlasImage::resetSize() {
    if (!res) {
        _w = _h = 0;
        return;
    }
    const engine::Atlas& atlas = *res->uiatlas();
    if (const auto* atlasSprite = atlas.find(_spiteName)) {
        const engine::Vector2 size = atlas.sizeOf(*atlasSprite);
        SetDimensions(static_cast<std::int32_t>(size.x), static_cast<std::int32_t>(size.y));
    }
}

void AtlasImage::type(DrawType value) {
    if (const auto spriteWidget = sprite()) spriteWidget->drawType(value);
}

void AtlasImage::fillDirection(FillDirection value) {
    if (const auto spriteWidget = sprite()) spriteWidget->fillDirection(value);
}

void AtlasImage::fillAmount(float value) {
    if (const auto spriteWidget = sprite()) spriteWidget->fillAmount(value);
}

void AtlasImage::invertFill(bool value) {
    if (const auto spriteWidget = sprite()) spriteWidget->isFillInverted(value);
}

void AtlasImage::setShader(const std::string& name, bool isShader) {
    const auto spriteWidget = sprite();
    if (!isShader || !spriteWidget) return;
    if (const auto material = spriteWidget->material()) material->shader(engine::Shader::named(name));
}

void AtlasImage::addLoadCompleteFun(const ClickFunction& fun) {
    if (std::ranges::find(loadCompleteLuaList, fun) == loadCompleteLuaList.end())
        loadCompleteLuaList.push_back(fun);
}

void AtlasImage::addLoadCompleteFun(const Table& table, const Function& fun) {
    addLoadCompleteFun(engine::script::makeMethodCallback<const SceneObject&>(table, fun));
}

void AtlasImage::removeLoadCompleteFun(const Table& table, const Function& fun) {
    std::erase(loadCompleteLuaList, engine::script::makeMethodCallback<const SceneObject&>(table, fun));
}

void AtlasImage::clearRes() {
    if (!_url.empty()) LoadManager::getInstance().removeLoad(_url, {this, &AtlasImage::onLoadComplete});
    _url.clear();
    _atlas.clear();
    res.giveBack();
}

void AtlasImage::clearAtlas() {
    clearRes();
    if (const auto spriteWidget = sprite()) {
        spriteWidget->atlas(nullptr);
        spriteWidget->spriteName("");
    }
}

void AtlasImage::onPress(engine::SceneObject& obj, bool pressed) {
    // Change the sprite before the listeners are called, because they may set another one.
    if (const auto spriteWidget = sprite();
        spriteWidget && !_clickSprite.empty() && (mouseEnable() || !pressed))
        spriteWidget->spriteName(pressed ? _clickSprite : _spiteName);
    SimpleComponent::onPress(obj, pressed);
}

void AtlasImage::doWhenReturnPool() {
    setShader(defaultAtlasShader, true);
    SimpleComponent::doWhenReturnPool();
    clearAtlas();
    _spiteName.clear();
    if (content) name("AtlasImage");
    type(DrawType::sliced);
    if (const auto spriteWidget = sprite()) spriteWidget->centre(engine::PictureWidget::AdvancedType::sliced);
    fillDirection(FillDirection::horizontal);
    fillAmount(1);
    invertFill(false);
    _clickSprite.clear();
    setDefault({}, {});
    SetDimensions(0, 0);
    loadCompleteLuaList.clear();
    dispathUIClickEvent = true;
}

}  // namespace client
