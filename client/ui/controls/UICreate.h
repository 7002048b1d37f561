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

/// Two corners of the rectangle that a tree of widgets covers.
struct UIBounds {
    engine::Vector3 min;
    engine::Vector3 max;
};

/// Creates controls, or reuses them from their pools. Each control is a child of `parent` at the position (x,
/// y), with the size w x h, no rotation and the scale 1.
class UICreate : public engine::Shared {
public:
    using Parent = const engine::Handle<engine::SceneObject>&;
    using Text = const std::string&;

    /// Creates a pool for each pooled class, large enough for a few windows. Called when the client starts.
    static void registerPoolableTypes();

    /// Creates an empty scene object as a child of `parent`, on the same layer.
    static engine::SceneObject& createHolon(Parent parent, float x = 0, float y = 0, float z = 0);

    static std::shared_ptr<TextField> createLabel(Parent parent, Text text, std::int32_t x, std::int32_t y,
                                                  std::int32_t w, std::int32_t h, std::int32_t fontSize);
    static std::shared_ptr<TextInput> createInput(Parent parent, Text text, std::int32_t x, std::int32_t y,
                                                  std::int32_t w, std::int32_t h, std::int32_t fontSize);
    static std::shared_ptr<AtlasImage> createUIAtlasImage(Parent parent, Text atlas, Text spriteName,
                                                          std::int32_t x, std::int32_t y, std::int32_t w,
                                                          std::int32_t h);
    static std::shared_ptr<Image> createImage(Parent parent, Text url, std::int32_t x, std::int32_t y,
                                              std::int32_t w, std::int32_t h);
    static std::shared_ptr<Button> createButton(Parent parent, Text label, std::int32_t x, std::int32_t y,
                                                std::int32_t w, std::int32_t h);
    static std::shared_ptr<CheckBox> createCheckBox(Parent parent, Text label, std::int32_t x, std::int32_t y,
                                                    std::int32_t w, std::int32_t h);
    static std::shared_ptr<ProgressBar> createProgressBar(Parent parent, Text bgAtlas, Text bgSpriteName,
                                                          Text barAtlas, Text barSpriteName, std::int32_t x,
                                                          std::int32_t y, std::int32_t w, std::int32_t h,
                                                          bool isFillType = false);
    /// `spriteName` is the sprite of any digit, like "red_0". The sprites of the other digits have the same
    /// name except for the last character.
    static std::shared_ptr<NumberImage> createNumberImage(Parent parent, Text atlas, Text spriteName,
                                                          std::int32_t x, std::int32_t y, std::int32_t w,
                                                          std::int32_t h);
    /// Creates a number for a fight, like the damage of a hit. The caller then sets what it shows.
    static std::shared_ptr<NumberSprite> createNumberSprite(Parent parent);
    static std::shared_ptr<FlyNumSprite> createFlyNumSp(Parent parent, Text atlas, Text spriteName,
                                                        std::int32_t x, std::int32_t y, std::int32_t w,
                                                        std::int32_t h);
    static std::shared_ptr<Video> createVideo(Parent parent, Text url, std::int32_t x, std::int32_t y,
                                              std::int32_t w, std::int32_t h);
    static std::shared_ptr<MaskObj> createMask(Parent parent, std::int32_t x, std::int32_t y, std::int32_t w,
                                               std::int32_t h, std::int32_t shape);

    static std::shared_ptr<UIEffect> createUIEffect(Parent parent, Text url, Text modelName, std::int32_t x,
                                                    std::int32_t y);

    /// Creates a table that arranges its children. It lies at the world's origin, wherever its parent is.
    static engine::GridTable& createUITable(Parent parent, std::int32_t columns, std::int32_t sortType,
                                            std::int32_t paddingX, std::int32_t paddingY);

    /// The path of an object, like "BagWindow/list/Button". It begins below "uiContainer", or at the top of
    /// the scene if the object isn't in "uiContainer".
    static std::string getPath(const engine::SceneObject& object);
    /// The area of all visible widgets of `root` and its children, in local coordinates of `root`. Without
    /// widgets, `min` is greater than `max`.
    static UIBounds caculateBounds(const engine::Transform& root);
    /// Converts a number to text: from 1 to 99 in Chinese numerals, any other in digits.
    static std::string createLabelnumBig(Text numberText);
};

}  // namespace client
