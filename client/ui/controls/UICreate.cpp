#include "client/ui/controls/UICreate.h"

#include "client/core/ContainerUtil.h"
#include "client/effect/FlyNumSprite.h"
#include "client/effect/NumberSprite.h"
#include "client/media/Video.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Button.h"
#include "client/ui/controls/CheckBox.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/MaskObj.h"
#include "client/ui/controls/NumberImage.h"
#include "client/ui/controls/PoolManager.h"
#include "client/ui/controls/ProgressBar.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/TextInput.h"
#include "client/ui/controls/UIComponent.h"
#include "client/ui/models/UIEffect.h"
#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Widget.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace client {
namespace {

using engine::SceneObject;
using engine::Vector3;

/// Takes a control out of the pool of its class, or creates one if there is none.
template <class Control>
std::shared_ptr<Control> getPooledOrNew(UICreate::Parent parent, const std::string& name) {
    const auto pooled =
        std::dynamic_pointer_cast<Control>(PoolManager::getPoolObject(engine::Class::of<Control>()));
    if (!pooled || !pooled->mainContent()) return engine::make<Control>(parent);
    // The caller sets the position anyway, so there is no need to keep the current position in the world.
    pooled->mainContent()->parent(parent, engine::Keep::localTransform);
    pooled->setParent(parent);
    if (SceneObject& content = *pooled->mainContent(); content.layer() != parent->layer())
        for (const engine::Transform& transform :
             content.collect<engine::Transform>(engine::SearchScope::liveAndHidden))
            transform.object().layer(parent->layer());
    if (!name.empty()) pooled->name(name);
    return pooled;
}

void placeControl(UIComponent& control, std::int32_t x, std::int32_t y, std::int32_t w, std::int32_t h) {
    control.setScale(1, 1, 1);
    control.SetDimensions(w, h);
    control.setLocation(static_cast<float>(x), static_cast<float>(y));
    control.setRot(0, 0, 0, 1);
}

}  // namespace

void UICreate::registerPoolableTypes() {
    PoolManager::registPoolableType<TextField>(50);
    PoolManager::registPoolableType<AtlasImage>(200);
    PoolManager::registPoolableType<Image>(30);
    PoolManager::registPoolableType<Button>(20);
    PoolManager::registPoolableType<CheckBox>(5);
    PoolManager::registPoolableType<FlyNumSprite>(300);
    PoolManager::registPoolableType<NumberImage>(10);
    PoolManager::registPoolableType<NumberSprite>(50);
}

SceneObject& UICreate::createHolon(Parent parent, float x, float y, float z) {
    SceneObject& object = SceneObject::make("holon", parent);
    if (parent) object.layer(parent->layer());
    object.transform().localPosition({x, y, z});
    return object;
}

std::shared_ptr<TextField> UICreate::createLabel(Parent parent, Text text, std::int32_t x, std::int32_t y,
                                                 std::int32_t w, std::int32_t h, std::int32_t fontSize) {
    const auto label = getPooledOrNew<TextField>(parent, "TextField");
    label->text(text);
    label->pivot(engine::Pivot::left);
    placeControl(*label, x, y, w, h);
    label->fontSize(fontSize);
    return label;
}

std::shared_ptr<TextInput> UICreate::createInput(Parent parent, Text text, std::int32_t x, std::int32_t y,
                                                 std::int32_t w, std::int32_t h, std::int32_t fontSize) {
    const auto input = engine::make<TextInput>(parent);
    input->text(text);
    input->defaultText(text);
    placeControl(*input, x, y, w, h);
    input->fontSize(fontSize);
    return input;
}

std::shared_ptr<AtlasImage> UICreate::createUIAtlasImage(Parent parent, Text atlas, Text spriteName,
                                                         std::int32_t x, std::int32_t y, std::int32_t w,
                                                         std::int32_t h) {
    const auto image = getPooledOrNew<AtlasImage>(parent, "AtlasImage");
    placeControl(*image, x, y, w, h);
    image->setAltas(atlas, spriteName);
    return image;
}

std::shared_ptr<Image> UICreate::createImage(Parent parent, Text url, std::int32_t x, std::int32_t y,
                                             std::int32_t w, std::int32_t h) {
    const auto image = getPooledOrNew<Image>(parent, "Image");
    placeControl(*image, x, y, w, h);
    image->setUrl(url);
    return image;
}

std::shared_ptr<Button> UICreate::createButton(Parent parent, Text label, std::int32_t x, std::int32_t y,
                                               std::int32_t w, std::int32_t h) {
    const auto button = getPooledOrNew<Button>(parent, "Button");
    placeControl(*button, x, y, w, h);
    button->label(label);
    return button;
}

std::shared_ptr<CheckBox> UICreate::createCheckBox(Parent parent, Text label, std::int32_t x, std::int32_t y,
                                                   std::int32_t w, std::int32_t h) {
    const auto checkBox = getPooledOrNew<CheckBox>(parent, "CheckBox");
    placeControl(*checkBox, x, y, w, h);
    checkBox->label(label);
    return checkBox;
}

std::shared_ptr<ProgressBar> UICreate::createProgressBar(Parent parent, Text bgAtlas, Text bgSpriteName,
                                                         Text barAtlas, Text barSpriteName, std::int32_t x,
                                                         std::int32_t y, std::int32_t w, std::int32_t h,
                                                         bool isFillType) {
    const auto bar = getPooledOrNew<ProgressBar>(parent, "ProgressBar");
    placeControl(*bar, x, y, w, h);
    bar->setBarAtlas(barAtlas, barSpriteName);
    bar->setBarBgAtlas(bgAtlas, bgSpriteName);
    bar->SetFillType(isFillType);
    return bar;
}

std::shared_ptr<NumberImage> UICreate::createNumberImage(Parent parent, Text atlas, Text spriteName,
                                                         std::int32_t x, std::int32_t y, std::int32_t w,
                                                         std::int32_t h) {
    if (spriteName.empty()) throw engine::ArgumentError("a number needs the name of a digit's sprite");
    const auto number = getPooledOrNew<NumberImage>(parent, "");
    placeControl(*number, x, y, w, h);
    number->atlas(atlas);
    number->prefix(spriteName.substr(0, spriteName.size() - 1));
    return number;
}

std::shared_ptr<NumberSprite> UICreate::createNumberSprite(Parent parent) {
    const auto number = getPooledOrNew<NumberSprite>(parent, "NumberSprite");
    number->setScale(1, 1, 1);
    return number;
}

std::shared_ptr<FlyNumSprite> UICreate::createFlyNumSp(Parent parent, Text atlas, Text spriteName,
                                                       std::int32_t x, std::int32_t y, std::int32_t w,
                                                       std::int32_t h) {
    const auto glyph = getPooledOrNew<FlyNumSprite>(parent, "FlyNumSprite");
    placeControl(*glyph, x, y, w, h);
    glyph->setAltas(atlas, spriteName);
    return glyph;
}

std::shared_ptr<Video> UICreate::createVideo(Parent parent, Text url, std::int32_t x, std::int32_t y,
                                             std::int32_t w, std::int32_t h) {
    const auto video = engine::make<Video>(parent, url, w, h);
    placeControl(*video, x, y, w, h);
    return video;
}

std::shared_ptr<MaskObj> UICreate::createMask(Parent parent, std::int32_t x, std::int32_t y, std::int32_t w,
                                              std::int32_t h, std::int32_t shape) {
    const auto mask = engine::make<MaskObj>(parent, shape);
    mask->setLocation(static_cast<float>(x), static_cast<float>(y));
    mask->SetDimensions(w, h);
    return mask;
}

std::shared_ptr<UIEffect> UICreate::createUIEffect(Parent parent, Text url, Text modelName, std::int32_t x,
                                                   std::int32_t y) {
    const auto effect = getPooledOrNew<UIEffect>(parent, "UIEffect");
    effect->setScale(1, 1, 1);
    effect->setLocation(static_cast<float>(x), static_cast<float>(y));
    effect->setUrl(url, modelName);
    effect->setRot(0, 0, 0, 1);
    return effect;
}

engine::GridTable& UICreate::createUITable(Parent parent, std::int32_t columns, std::int32_t sortType,
                                           std::int32_t paddingX, std::int32_t paddingY) {
    SceneObject& object = SceneObject::make("uiTable");
    auto& table = object.add<engine::GridTable>();
    table.columns = columns;
    table.sorting = static_cast<engine::GridTable::Sorting>(sortType);
    table.padding = engine::Vector2(paddingX, paddingY);
    object.parent(parent);
    return table;
}

std::string UICreate::getPath(const SceneObject& object) {
    return ContainerUtil::genName(object, "uiContainer");
}

UIBounds UICreate::caculateBounds(const engine::Transform& root) {
    constexpr float initialBound = 2147483648.0f;
    UIBounds bounds{{initialBound, initialBound, 0}, {-initialBound, -initialBound, 0}};
    for (const engine::Widget& widget : root.object().collect<engine::Widget>()) {
        const engine::Rect area = widget.area();
        for (const Vector3& corner :
             {Vector3(area.x, area.y, 0), Vector3(area.x + area.width, area.y + area.height, 0)}) {
            const Vector3 localCorner = root.pointToLocal(widget.transform().pointToWorld(corner));
            bounds.min = {std::min(bounds.min.x, localCorner.x), std::min(bounds.min.y, localCorner.y), 0};
            bounds.max = {std::max(bounds.max.x, localCorner.x), std::max(bounds.max.y, localCorner.y), 0};
        }
    }
    return bounds;
}

std::string UICreate::createLabelnumBig(Text numberText) {
    constexpr std::array<std::string_view, 11> numerals{"",   "一", "二", "三", "四", "五",
                                                        "六", "七", "八", "九", "十"};
    const auto number = engine::readNumber<std::int32_t>(numberText);
    if (number < 1 || number > 99) return std::to_string(number);
    const auto tens = static_cast<std::size_t>(number / 10);
    std::string text;
    if (tens > 1) text += numerals[tens];
    if (tens > 0) text += numerals[10];
    return text += numerals[static_cast<std::size_t>(number % 10)];
}

}  // namespace client
