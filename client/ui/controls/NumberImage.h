#pragma once

#include "client/ui/controls/AtlasImage.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// A number that is drawn with one sprite for each character. The sprite's name is the prefix and the
/// character, like "red_7". Settings like the prefix take effect with the next call of num().
class NumberImage : public UIComponent {
public:
    using UIComponent::UIComponent;

    const std::string& num() const { return _num; }
    void num(const std::string& value);
    const std::string& atlas() const { return _atlas; }
    void atlas(const std::string& value) { _atlas = value; }
    const std::string& prefix() const { return _prefix; }
    void prefix(const std::string& value) { _prefix = value; }
    /// The distance from one character to the next.
    std::int32_t spaceX() const { return _spaceX; }
    void spaceX(std::int32_t value) { _spaceX = value; }
    /// The part of the number that is at the control's position: 1 the start, 2 the middle, 3 the end.
    std::int32_t align() const { return _align; }
    void align(std::int32_t value) { _align = value; }
    /// Sets the least number of digits. Shorter numbers get zeros in front.
    void minFix(std::int32_t value) { _minFix = value < 2 ? 1 : value; }

    /// Sets the size of each character.
    void SetDimensions(std::int32_t w, std::int32_t h) override;
    std::int32_t getWidth() const { return numW * len; }
    void setGray(bool becomesGray) override;

    const engine::Class* getPoolType() const override { return &engine::Class::of<NumberImage>(); }
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;

private:
    void update();
    AtlasImage& getOneSprite(std::size_t i);

    std::vector<std::shared_ptr<AtlasImage>> list;  ///< one for each character; unused sprites are hidden
    std::string _num = "0";
    std::int32_t numW = 20;
    std::int32_t numH = 20;
    std::string _atlas = "number";
    std::string _prefix;
    std::int32_t _align = 1;
    std::int32_t _spaceX = 0;
    std::int32_t len = 0;
    std::int32_t _minFix = 0;
};

}  // namespace client
