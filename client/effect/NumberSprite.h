#pragma once

#include "client/ui/controls/AtlasImage.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// A number or an icon that flies up in a fight: a row of sprites that faces the main camera. Call the add
/// functions first, then buildNums(). The position of this sprite is the middle of the row.
class NumberSprite final : public UIComponent {
public:
    explicit NumberSprite(const SceneObject& parent);

    /// Adds the pictures in front of a number: a word like "critical", and a plus or minus. `type` is a
    /// TextTweenDefine::FLY_TYPE_... Does nothing unless `attSource` is HURT_SOURCE.
    void addActType(std::int32_t attSource, std::int32_t type);
    /// Adds the digits of `number`, which must not be negative.
    void addNum(std::int32_t type, std::int64_t number);
    void addSkillImg(const std::string& atlas, const std::string& spriteName);
    /// Adds a text, which gets a background picture.
    void addSkillContent(const std::string& text);
    void buildNums();

    void faceCam();
    void returnToPool();

    const engine::Class* getPoolType() const override { return &engine::Class::of<NumberSprite>(); }
    void doWhenGetOutPool() override;
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;

private:
    struct NumStruct {
        std::string atlas;
        std::string spiteName;
        std::string content;  ///< a text that is shown instead of a sprite
    };

    struct Part {
        std::shared_ptr<SimpleComponent> control;
        std::int32_t overlap;  ///< width of the part that the next sprite covers

        std::int32_t visibleWidth() const { return std::max(control->width() - overlap, 0); }
    };

    void onSpriteLoaded(const SceneObject& sprite);
    void arrangeParts();
    void setInUse(bool value);

    std::vector<NumStruct> contents;
    std::vector<Part> parts;         ///< from left to right
    std::shared_ptr<AtlasImage> bg;  ///< the background of texts
    bool isInUse = false;            ///< false while this sprite is in its pool
};

}  // namespace client
