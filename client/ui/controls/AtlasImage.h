#pragma once

#include "client/resource/holders/AtlasLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/ui/controls/SimpleComponent.h"
#include "engine/ui/Sprite.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// A control that shows one sprite of an atlas, which it loads by name. If width and height are 0, the
/// control takes the size of the next sprite, and keeps it.
class AtlasImage : public SimpleComponent {
public:
    using DrawType = engine::PictureWidget::DrawType;
    using FillDirection = engine::PictureWidget::FillDirection;

    explicit AtlasImage(const SceneObject& parent);

    /// Shows a sprite as soon as its atlas is loaded. With an empty name, the current sprite stays visible.
    void setAltas(const std::string& atlas, const std::string& sprite, std::int32_t priority = 99);
    /// Sets a sprite that is shown when another one is missing. It is used once, then forgotten.
    void setDefault(const std::string& atlas, const std::string& sprite);
    const std::string& atlas() const { return _atlas; }
    const std::string& spiteName() const { return _spiteName; }

    /// Gives the control the size of its sprite. If no atlas is loaded, the next sprite sets the size.
    void resetSize();

    void type(DrawType value);
    void fillDirection(FillDirection value);
    void fillAmount(float value);
    void invertFill(bool value);
    /// Sets a sprite of the same atlas that is shown while the player presses the control.
    void clickSprite(const std::string& value) { _clickSprite = value; }
    /// Changes the shader for all sprites of the atlas. Does nothing if `isShader` is false.
    void setShader(const std::string& name, bool isShader);

    /// Adds a function that is called with the control's scene object each time that a new sprite is shown.
    void addLoadCompleteFun(const ClickFunction& fun);
    void addLoadCompleteFun(const Table& table, const Function& fun);
    void removeLoadCompleteFun(const Table& table, const Function& fun);

    /// Returns the atlas to LoadManager, or cancels its loading. The current sprite stays visible.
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
    void showLoadedSprite(HeldFile<AtlasLoadParam> loadedAtlas);
    void showDefaultSprite();
    engine::Handle<engine::Sprite> sprite() const;

    std::string _atlas;
    std::string _spiteName;
    std::string _url;  ///< address of the atlas that is loading or shown
    std::string _clickSprite;
    std::string _defaultAtlas;
    std::string _defaultSpiteName;
    HeldFile<AtlasLoadParam> res;
    std::vector<ClickFunction> loadCompleteLuaList;
};

}  // namespace client
