#pragma once

#include "client/ui/controls/AtlasImage.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// A number of a fight, or an icon, as a row of sprites that looks at the main camera. Tell it what it shows,
/// then buildNums(). Its place is the middle of the row.
class NumberSprite final : public UIComponent {
public:
    explicit NumberSprite(const SceneObject& parent);

    /// Adds what stands before a number of this TextTweenDefine::FLY_TYPE_..., like a minus. Only for hits.
    void addActType(std::int32_t attSource, std::int32_t type);
    /// Without a sign; `n` isn't negative.
    void addNum(std::int32_t type, std::int64_t n);
    void addSkillImg(const std::string& altas, const std::string& spriteName);
    /// Adds a text, which stands on a plate.
    void addSkillContent(const std::string& str);
    void buildNums();

    void faceCam();
    /// For the end of a tween.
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
        std::string content;  ///< in place of a sprite
    };

    struct Part {
        std::shared_ptr<SimpleComponent> control;
        std::int32_t overlap;  ///< with the next one

        std::int32_t room() const { return std::max(control->width() - overlap, 0); }
    };

    void onSpriteLoaded(const SceneObject& sprite);
    void layOut();
    void setOut(bool value);

    std::vector<NumStruct> contents;
    std::vector<Part> list;          ///< from left to right
    std::shared_ptr<AtlasImage> bg;  ///< behind letters
    bool isOut = false;              ///< in use, not in its pool
};

}  // namespace client
