#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"
#include "engine/ui/GridTable.h"

#include <cstdint>
#include <memory>
#include <string>

namespace engine {
class SceneObject;
class Transform;
}  // namespace engine

namespace client {

class AtlasImage;
class Button;
class CheckBox;
class FlyNumSprite;
class Image;
class MaskObj;
class NumberImage;
class NumberSprite;
class ProgressBar;
class TextField;
class TextInput;
class UIEffect;
class Video;

/// The corners of what a tree of widgets covers.
struct UIBounds {
    engine::Vector3 min;
    engine::Vector3 max;
};

/// Makes all controls, or takes them out of their pools. Each lies below `p` at (x, y), has the given size,
/// isn't turned and has the scale 1.
class UICreate : public engine::Shared {
public:
    using Parent = const engine::Handle<engine::SceneObject>&;
    using Text = const std::string&;

    /// Gives each pooled class a pool that holds as many as a few windows need. Once, at the start.
    static void registPoolableTypes();

    /// An empty object below `p`, on the same layer. Without a parent it lies at the top of the scene.
    static engine::SceneObject& createHolon(Parent p, float x = 0, float y = 0, float z = 0);

    static std::shared_ptr<TextField> createLabel(Parent p, Text lab, std::int32_t x, std::int32_t y,
                                                  std::int32_t w, std::int32_t h, std::int32_t fontSize);
    static std::shared_ptr<TextInput> createInput(Parent p, Text lab, std::int32_t x, std::int32_t y,
                                                  std::int32_t w, std::int32_t h, std::int32_t fontSize);
    static std::shared_ptr<AtlasImage> createUIAtlasImage(Parent p, Text atlas, Text spriteName,
                                                          std::int32_t x, std::int32_t y, std::int32_t w,
                                                          std::int32_t h);
    static std::shared_ptr<Image> createImage(Parent p, Text url, std::int32_t x, std::int32_t y,
                                              std::int32_t w, std::int32_t h);
    static std::shared_ptr<Button> createButton(Parent p, Text label, std::int32_t x, std::int32_t y,
                                                std::int32_t w, std::int32_t h);
    static std::shared_ptr<CheckBox> createCheckBox(Parent p, Text label, std::int32_t x, std::int32_t y,
                                                    std::int32_t w, std::int32_t h);
    static std::shared_ptr<ProgressBar> createProgressBar(Parent p, Text bgAtals, Text bgSpriteName,
                                                          Text barAtals, Text barSpriteName, std::int32_t x,
                                                          std::int32_t y, std::int32_t w, std::int32_t h,
                                                          bool isFillType = false);
    /// `spriteName` is the sprite of any digit, like "red_0". The names of all digits begin like this one.
    static std::shared_ptr<NumberImage> createNumberImage(Parent p, Text atlas, Text spriteName,
                                                          std::int32_t x, std::int32_t y, std::int32_t w,
                                                          std::int32_t h);
    /// A number of a fight. The caller sets afterwards what it shows.
    static std::shared_ptr<NumberSprite> createNumberSprite(Parent p);
    static std::shared_ptr<FlyNumSprite> createFlyNumSp(Parent p, Text atlas, Text spiteName, std::int32_t x,
                                                        std::int32_t y, std::int32_t w, std::int32_t h);
    static std::shared_ptr<Video> createVideo(Parent p, Text url, std::int32_t x, std::int32_t y,
                                              std::int32_t w, std::int32_t h);
    static std::shared_ptr<MaskObj> createMask(Parent p, std::int32_t x, std::int32_t y, std::int32_t w,
                                               std::int32_t h, std::int32_t t);

    static std::shared_ptr<UIEffect> createUIEffect(Parent p, Text url, Text modelName, std::int32_t x,
                                                    std::int32_t y);

    /// The table's object lies at the origin of the world, wherever its parent is.
    static engine::GridTable& createUITable(Parent parent, std::int32_t columns, std::int32_t sortType,
                                            std::int32_t paddingX, std::int32_t paddingY);

    /// The path to an object from "uiContainer" or from the top, like "BagWindow/list/Button".
    static std::string getPath(const engine::SceneObject& go);
    /// The area of all visible widgets at `trans` and below, in the space of `trans`.
    static UIBounds caculateBounds(const engine::Transform& trans);
    /// Up to 99 in Chinese numerals, all else in digits.
    static std::string createLabelnumBig(Text str);
};

}  // namespace client
