#pragma once

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// Called with the value of a progress bar.
using ProcessSliderDelegate = engine::Callback<void(float)>;

/// A bar that shows a value between 0 and a maximum. createSlider() adds a knob that the player can drag.
class ProgressBar : public UIComponent {
public:
    using Table = engine::script::Table;
    using Function = engine::script::Function;
    using UIComponent::UIComponent;

    void setBarAtlas(const std::string& atlas, const std::string& sprite) { proBar->setAltas(atlas, sprite); }
    void setBarBgAtlas(const std::string& atlas, const std::string& sprite) {
        proBg->setAltas(atlas, sprite);
    }
    /// How the bar shows a value. True: a part of its picture. False: the whole picture, drawn narrower.
    void SetFillType(bool isFillType);
    /// Sets how much smaller than its background the bar is, in width and height.
    void setBarOffset(std::int32_t offsetWidth, std::int32_t offsetHeight);
    void setBarPosition(float x, float y, float z) { proBar->setLocation(x, y, z); }
    void setBarPosOffset(float x, float y) { setBarPosition(x, y, 0); }
    void setProLightShow(bool isShown) { proLight->setEnable(isShown); }

    /// Sets the text on the bar, in which "{1}" stands for the value. The new text is shown after the next
    /// setValue(). "" hides the text.
    void setText(const std::string& pattern);
    void setNumTxtOffset(float x, float y) { numTxt->setLocation(x, y, 0); }
    void setNumTxtSize(std::int32_t w, std::int32_t h) { numTxt->SetDimensions(w, h); }
    const std::shared_ptr<TextField>& txt() const { return numTxt; }
    const std::shared_ptr<AtlasImage>& getProBg() const { return proBg; }

    /// Takes effect with the next setValue().
    void setMaxValue(std::int64_t max) { _maxValue = std::max<std::int64_t>(max, 1); }
    void setValue(std::int64_t value);
    /// Sets the value that belongs to the pointer's position on the bar.
    void calculateClickBgValue();

    /// Adds a knob, or gives the knob another sprite.
    void createSlider(const std::string& atlas, const std::string& sprite);
    /// Adds a function that is called with each new value, whether the player or a script has set it.
    void addSlidingFun(const ProcessSliderDelegate& fun) {
        addListener(slidingListeners.nativeCallbacks, fun);
    }
    void addSlidingFun(const Table& table, const Function& fun);
    void removeSlidingFun(const ProcessSliderDelegate& fun) {
        std::erase(slidingListeners.nativeCallbacks, fun);
    }
    void removeSlidingFun(const Table& table, const Function& fun);
    /// Adds a function that is called when the player releases the bar.
    void addSlideEndFun(const ProcessSliderDelegate& fun) {
        addListener(slideEndListeners.nativeCallbacks, fun);
    }
    void addSlideEndFun(const Table& table, const Function& fun);
    void removeSlideEndFun(const ProcessSliderDelegate& fun) {
        std::erase(slideEndListeners.nativeCallbacks, fun);
    }
    void removeSlideEndFun(const Table& table, const Function& fun);

    void setBarBgBoxClliderSize(float x, float y, float z) { proBg->setBoxClliderSize(x, y, z); }

    using UIComponent::setParent;
    void setParent(const engine::Handle<engine::Transform>& transform) override;
    void setDepth(std::int32_t value) override;
    void SetDimensions(std::int32_t w, std::int32_t h) override;
    using UIComponent::color;
    void color(const engine::Colour& value) override;

    const engine::Class* getPoolType() const override { return &engine::Class::of<ProgressBar>(); }
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;

private:
    struct Listeners {
        std::vector<ProcessSliderDelegate> nativeCallbacks;  ///< added without a Lua table
        std::vector<ProcessSliderDelegate>
            scriptCallbacks;  ///< added with a Lua table, called after those in `nativeCallbacks`

        void call(float value) const;
    };
    static void addListener(std::vector<ProcessSliderDelegate>& listeners, const ProcessSliderDelegate& fun);

    std::int32_t maxBarWidth() const { return std::max(_w - _barOffsetWidth, 0); }
    void setValueByPosition(float x);
    void onBackgroundPressed(const SceneObject& target);
    void onBackgroundReleased(const SceneObject& target);
    void onSlide(float deltaTime);
    void stopSliding();

    std::shared_ptr<AtlasImage> proBg;
    std::shared_ptr<AtlasImage> proBar;
    std::shared_ptr<AtlasImage> proLight;  ///< a highlight at the end of the bar
    std::shared_ptr<TextField> numTxt;
    std::shared_ptr<AtlasImage> slider;  ///< the knob
    std::int32_t _barOffsetWidth = 0;
    std::int32_t _barOffsetHeight = 0;
    std::int64_t _maxValue = 100;
    std::int64_t _value = 0;
    std::string _text;
    bool _isFillType = false;
    bool isSliding = false;
    Listeners slidingListeners;
    Listeners slideEndListeners;
};

}  // namespace client
