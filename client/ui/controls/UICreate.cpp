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
std::shared_ptr<Control> getPooledOrNew(UICreate::Parent p, const std::string& name) {
    const auto pooled =
        std::dynamic_pointer_cast<Control>(PoolManager::getPoolObject(engine::Class::of<Control>()));
    if (!pooled || !pooled->mainContent()) return engine::make<Control>(p);
    // The caller sets the position anyway, so there is no need to keep the current position in the world.
    pooled->mainContent()->parent(p, engine::Keep::localTransform);
    pooled->setParent(p);
    if (SceneObject& content = *pooled->mainContent(); content.layer() != p->layer())
        for (const engine::Transform& part : content.collect<engine::Transform>(engine::Take::liveAndHidden))
            part.object().layer(p->layer());
    if (!name.empty()) pooled->name(name);
    return pooled;
}

void place(UIComponent& control, std::int32_t x, std::int32_t y, std::int32_t w, std::int32_t h) {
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

SceneObject& UICreate::createHolon(Parent p, float x, float y, float z) {
    SceneObject& made = SceneObject::make("holon", p);
    if (p) made.layer(p->layer());
    made.transform().localPosition({x, y, z});
    return made;
}

std::shared_ptr<TextField> UICreate::createLabel(Parent p, Text lab, std::int32_t x, std::int32_t y,
                                                 std::int32_t w, std::int32_t h, std::int32_t fontSize) {
    const auto label = getPooledOrNew<TextField>(p, "TextField");
    label->text(lab);
    label->pivot(engine::Pivot::left);
    place(*label, x, y, w, h);
    label->fontSize(fontSize);
    return label;
}

std::shared_ptr<TextInput> UICreate::createInput(Parent p, Text lab, std::int32_t x, std::int32_t y,
                                                 std::int32_t w, std::int32_t h, std::int32_t fontSize) {
    const auto input = engine::make<TextInput>(p);
    input->text(lab);
    input->defaultText(lab);
    place(*input, x, y, w, h);
    input->fontSize(fontSize);
    return input;
}

std::shared_ptr<AtlasImage> UICreate::createUIAtlasImage(Parent p, Text atlas, Text spriteName,
                                                         std::int32_t x, std::int32_t y, std::int32_t w,
                                                         std::int32_t h) {
    const auto image = getPooledOrNew<AtlasImage>(p, "AtlasImage");
    place(*image, x, y, w, h);
    image->setAltas(atlas, spriteName);
    return image;
}

std::shared_ptr<Image> UICreate::createImage(Parent p, Text url, std::int32_t x, std::int32_t y,
                                             std::int32_t w, std::int32_t h) {
    const auto image = getPooledOrNew<Image>(p, "Image");
    place(*image, x, y, w, h);
    image->setUrl(url);
    return image;
}

std::shared_ptr<Button> UICreate::createButton(Parent p, Text label, std::int32_t x, std::int32_t y,
                                               std::int32_t w, std::int32_t h) {
    const auto button = getPooledOrNew<Button>(p, "Button");
    place(*button, x, y, w, h);
    button->label(label);
    return button;
}

std::shared_ptr<CheckBox> UICreate::createCheckBox(Parent p, Text label, std::int32_t x, std::int32_t y,
                                                   std::int32_t w, std::int32_t h) {
    const auto checkBox = getPooledOrNew<CheckBox>(p, "CheckBox");
    place(*checkBox, x, y, w, h);
    checkBox->label(label);
    return checkBox;
}

std::shared_ptr<ProgressBar> UICreate::createProgressBar(Parent p, Text bgAtals, Text bgSpriteName,
                                                         Text barAtals, Text barSpriteName, std::int32_t x,
                                                         std::int32_t y, std::int32_t w, std::int32_t h,
                                                         bool isFillType) {
    const auto bar = getPooledOrNew<ProgressBar>(p, "ProgressBar");
    place(*bar, x, y, w, h);
    bar->setBarAtlas(barAtals, barSpriteName);
    bar->setBarBgAtlas(bgAtals, bgSpriteName);
    bar->SetFillType(isFillType);
    return bar;
}

std::shared_ptr<NumberImage> UICreate::createNumberImage(Parent p, Text atlas, Text spriteName,
                                                         std::int32_t x, std::int32_t y, std::int32_t w,
                                                         std::int32_t h) {
    if (spriteName.empty()) throw engine::ArgumentError("a number needs the name of a digit's sprite");
    const auto number = getPooledOrNew<NumberImage>(p, "");
    place(*number, x, y, w, h);
    number->atlas(atlas);
    number->prefix(spriteName.substr(0, spriteName.size() - 1));
    return number;
}

std::shared_ptr<NumberSprite> UICreate::createNumberSprite(Parent p) {
    const auto number = getPooledOrNew<NumberSprite>(p, "NumberSprite");
    number->setScale(1, 1, 1);
    return number;
}

std::shared_ptr<FlyNumSprite> UICreate::createFlyNumSp(Parent p, Text atlas, Text spiteName, std::int32_t x,
                                                       std::int32_t y, std::int32_t w, std::int32_t h) {
    const auto glyph = getPooledOrNew<FlyNumSprite>(p, "FlyNumSprite");
    place(*glyph, x, y, w, h);
    glyph->setAltas(atlas, spiteName);
    return glyph;
}

std::shared_ptr<Video> UICreate::createVideo(Parent p, Text url, std::int32_t x, std::int32_t y,
                                             std::int32_t w, std::int32_t h) {
    const auto video = engine::make<Video>(p, url, w, h);
    place(*video, x, y, w, h);
    return video;
}

std::shared_ptr<MaskObj> UICreate::createMask(Parent p, std::int32_t x, std::int32_t y, std::int32_t w,
                                              std::int32_t h, std::int32_t t) {
    const auto mask = engine::make<MaskObj>(p, t);
    mask->setLocation(static_cast<float>(x), static_cast<float>(y));
    mask->SetDimensions(w, h);
    return mask;
}

std::shared_ptr<UIEffect> UICreate::createUIEffect(Parent p, Text url, Text modelName, std::int32_t x,
                                                   std::int32_t y) {
    const auto effect = getPooledOrNew<UIEffect>(p, "UIEffect");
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

std::string UICreate::getPath(const SceneObject& go) {
    return ContainerUtil::genName(go, "uiContainer");
}

UIBounds UICreate::caculateBounds(const engine::Transform& trans) {
    constexpr float none = 2147483648.0f;
    UIBounds bounds{{none, none, 0}, {-none, -none, 0}};
    for (const engine::Widget& widget : trans.object().collect<engine::Widget>()) {
        const engine::Rect area = widget.area();
        for (const Vector3& corner :
             {Vector3(area.x, area.y, 0), Vector3(area.x + area.width, area.y + area.height, 0)}) {
            const Vector3 place = trans.pointToLocal(widget.transform().pointToWorld(corner));
            bounds.min = {std::min(bounds.min.x, place.x), std::min(bounds.min.y, place.y), 0};
            bounds.max = {std::max(bounds.max.x, place.x), std::max(bounds.max.y, place.y), 0};
        }
    }
    return bounds;
}

std::string UICreate::createLabelnumBig(Text str) {
    constexpr std::array<std::string_view, 11> numerals{"",   "一", "二", "三", "四", "五",
                                                        "六", "七", "八", "九", "十"};
    const auto number = engine::readNumber<std::int32_t>(str);
    if (number < 1 || number > 99) return std::to_string(number);
    const auto tens = static_cast<std::size_t>(number / 10);
    std::string text;
    if (tens > 1) text += numerals[tens];
    if (tens > 0) text += numerals[10];
    return text += numerals[static_cast<std::size_t>(number % 10)];
}

}  // namespace client
