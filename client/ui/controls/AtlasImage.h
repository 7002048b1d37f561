#pragma once

#include "client/resource/holders/AtlasLoadParam.h"
#include "client/resource/loader/Held.h"
#include "client/ui/controls/SimpleComponent.h"
#include "engine/ui/Sprite.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Shows one sprite of an atlas, which it loads by name, and shows another one when that fails. Without a
/// size it takes the first sprite's own, and keeps that for later ones.
class AtlasImage : public SimpleComponent {
public:
    using DrawType = engine::PictureWidget::DrawType;
    using FillDirection = engine::PictureWidget::FillDirection;

    explicit AtlasImage(const SceneObject& parent);

    /// An atlas that is there already is shown at once. Without a name it goes on showing what it shows.
    void setAltas(const std::string& atlas, const std::string& sprite, std::int32_t priority = 99);
    /// In case the next one can't be shown; used once.
    void setDefault(const std::string& atlas, const std::string& sprite);
    const std::string& atlas() const { return _atlas; }
    const std::string& spiteName() const { return _spiteName; }

    /// The sprite's own size. While none is loaded, the next one brings its own.
    void resetSize();

    void type(DrawType value);
    void fillDirection(FillDirection value);
    void fillAmount(float value);
    void invertFill(bool value);
    /// Out of the same atlas, shown while it is pressed.
    void clickSprite(const std::string& value) { _clickSprite = value; }
    /// Changes all sprites of that atlas.
    void setShader(const std::string& name, bool isShader);

    /// Called whenever a sprite is shown, with the content.
    void addLoadCompleteFun(const ClickFunction& fun);
    void addLoadCompleteFun(const Table& table, const Function& fun);
    void removeLoadCompleteFun(const Table& table, const Function& fun);

    /// Gives the atlas back, but goes on showing it.
    void clearRes();
    void clearAtlas();

    bool dispathUIClickEvent = true;  ///< the scripts' own

    const engine::Class* getPoolType() const override { return &engine::Class::of<AtlasImage>(); }
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;
    void onPress(engine::SceneObject& obj, bool pressed) override;

private:
    void onLoadComplete(LoadRequest& request, const engine::Value& param);
    void onErrorLoaded(LoadRequest& request);
    void show(Held<AtlasLoadParam> loaded);
    void showDefault();
    engine::Handle<engine::Sprite> sprite() const;

    std::string _atlas;
    std::string _spiteName;
    std::string _url;  ///< that it waits for or shows
    std::string _clickSprite;
    std::string _defaultAtlas;
    std::string _defaultSpiteName;
    Held<AtlasLoadParam> res;
    std::vector<ClickFunction> loadCompleteLuaList;
};

}  // namespace client
