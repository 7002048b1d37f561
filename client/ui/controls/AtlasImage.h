#pragma once

#include "client/resource/holders/AtlasLoadParam.h"
#include "client/resource/loader/Held.h"
#include "client/ui/controls/SimpleComponent.h"
#include "engine/ui/Sprite.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Shows one sprite of an atlas, which it loads by name. If that fails, it shows the sprite of setDefault().
/// Without a size it takes that of its first sprite, and keeps it for later ones.
class AtlasImage : public SimpleComponent {
public:
    using DrawType = engine::PictureWidget::DrawType;
    using FillDirection = engine::PictureWidget::FillDirection;

    explicit AtlasImage(const SceneObject& parent);

    /// Shows the sprite, at once if its atlas is loaded already. With an empty name the present one stays
    /// visible.
    void setAltas(const std::string& atlas, const std::string& sprite, std::int32_t priority = 99);
    /// The sprite to show when another one can't be shown. It is used once, then forgotten.
    void setDefault(const std::string& atlas, const std::string& sprite);
    const std::string& atlas() const { return _atlas; }
    const std::string& spiteName() const { return _spiteName; }

    /// Takes the size of the sprite. While none is loaded, the next one sets the size.
    void resetSize();

    void type(DrawType value);
    void fillDirection(FillDirection value);
    void fillAmount(float value);
    void invertFill(bool value);
    /// A sprite of the same atlas, shown while the control is pressed.
    void clickSprite(const std::string& value) { _clickSprite = value; }
    /// Changes the shader for all sprites of the atlas.
    void setShader(const std::string& name, bool isShader);

    /// Called with the control's scene object each time that a sprite appears.
    void addLoadCompleteFun(const ClickFunction& fun);
    void addLoadCompleteFun(const Table& table, const Function& fun);
    void removeLoadCompleteFun(const Table& table, const Function& fun);

    /// Gives the atlas back, but goes on showing it.
    void clearRes();
    void clearAtlas();

    bool dispathUIClickEvent = true;  ///< only scripts read this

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
    std::string _url;  ///< of the atlas that is loading or shown
    std::string _clickSprite;
    std::string _defaultAtlas;
    std::string _defaultSpiteName;
    Held<AtlasLoadParam> res;
    std::vector<ClickFunction> loadCompleteLuaList;
};

}  // namespace client
