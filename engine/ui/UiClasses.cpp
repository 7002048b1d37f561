#include "engine/ui/UiClasses.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/Class.h"
#include "engine/core/Error.h"
#include "engine/render/Material.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/EventListener.h"
#include "engine/ui/Font.h"
#include "engine/ui/GridTable.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Picture.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/text/FontFace.h"

namespace engine {

FontFile::FontFile(std::string name, std::string bytes)
    : Asset(std::move(name), "font"), ownFace(std::make_shared<FontFace>(std::move(bytes))) {}

const std::string& Font::name() const {
    return object().name();
}

void describeUiClasses() {
    AssetKind::add({.name = "font",
                    .endings = ".ttf .otf .ttc",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        return std::make_unique<FontFile>(source.name, std::move(source.bytes));
                    }});

    describe<Rect>("Rect")
        .field<&Rect::x>("x")
        .field<&Rect::y>("y")
        .field<&Rect::width>("width")
        .field<&Rect::height>("height");
    describe<Atlas::Sprite>("AtlasSprite")
        .field<&Atlas::Sprite::name>("name")
        .field<&Atlas::Sprite::x>("x")
        .field<&Atlas::Sprite::y>("y")
        .field<&Atlas::Sprite::width>("width")
        .field<&Atlas::Sprite::height>("height")
        .field<&Atlas::Sprite::border>("border");
    describe<Atlas, Component>("Atlas").field<&Atlas::texture>("texture").field<&Atlas::sprites>("sprites");
    describe<Font, Component>("Font").field<&Font::file>("file");

    describe<UiRoot, Component>("UiRoot")
        .property<int, &UiRoot::manualHeight, &UiRoot::manualHeight>("manualHeight")
        .property<int, &UiRoot::minimumHeight, &UiRoot::minimumHeight>("minimumHeight")
        .property<int, &UiRoot::maximumHeight, &UiRoot::maximumHeight>("maximumHeight");
    describe<UiRect, Component>("UiRect").property<float, &UiRect::alpha, &UiRect::alpha>("alpha");
    describe<Panel, UiRect>("Panel")
        .property<int, &Panel::depth, &Panel::depth>("depth")
        .field<&Panel::sortingOrder>("sortingOrder")
        .field<&Panel::queueMode>("queueMode")
        .field<&Panel::startingQueue>("startingQueue")
        .field<&Panel::clipping>("clipping")
        .field<&Panel::clipRegion>("clipRegion")
        .field<&Panel::clipOffset>("clipOffset")
        .field<&Panel::clipSoftness>("clipSoftness")
        .field<&Panel::isAnchoredByOffset>("isAnchoredByOffset")
        .field<&Panel::hasStaticWidgets>("hasStaticWidgets");
    describe<Widget, UiRect>("Widget")
        .property<Pivot, &Widget::pivot, &Widget::pivot>("pivot")
        .property<int, &Widget::width, &Widget::width>("width")
        .property<int, &Widget::height, &Widget::height>("height")
        .property<int, &Widget::depth, &Widget::depth>("depth")
        .property<Colour, &Widget::colour, &Widget::colour>("colour")
        .property<bool, &Widget::resizesCollider, &Widget::resizesCollider>("resizesCollider");
    describe<PictureWidget, Widget>("PictureWidget")
        .property<PictureWidget::DrawType, &PictureWidget::drawType, &PictureWidget::drawType>("drawType")
        .property<PictureWidget::FillDirection, &PictureWidget::fillDirection, &PictureWidget::fillDirection>(
            "fillDirection")
        .property<float, &PictureWidget::fillAmount, &PictureWidget::fillAmount>("fillAmount")
        .property<bool, &PictureWidget::isFillInverted, &PictureWidget::isFillInverted>("isFillInverted");
    describe<Sprite, PictureWidget>("Sprite")
        .property<Handle<Atlas>, &Sprite::atlas, &Sprite::atlas>("atlas")
        .property<std::string, &Sprite::spriteName, &Sprite::spriteName>("spriteName");
    describe<Picture, PictureWidget>("Picture")
        .property<Handle<Texture>, &Picture::texture, &Picture::texture>("texture")
        .property<Rect, &Picture::uv, &Picture::uv>("uv")
        .property<Vector4, &Picture::border, &Picture::border>("border")
        .property<Handle<Shader>, &Picture::shader, &Picture::shader>("shader")
        .property<Handle<Material>, &Picture::ownMaterial, &Picture::ownMaterial>("material");
    describe<Label, Widget>("Label")
        .property<std::string, &Label::text, &Label::text>("text")
        .property<bool, &Label::hasMarks, &Label::hasMarks>("hasMarks")
        .property<Handle<Font>, &Label::font, &Label::font>("font")
        .property<int, &Label::fontSize, &Label::fontSize>("fontSize")
        .property<Label::FontStyle, &Label::fontStyle, &Label::fontStyle>("fontStyle")
        .property<Label::Overflow, &Label::overflow, &Label::overflow>("overflow")
        .property<int, &Label::lineLimit, &Label::lineLimit>("lineLimit")
        .property<Vector2, &Label::spacing, &Label::spacing>("spacing")
        .property<TextAlignment, &Label::alignment, &Label::alignment>("alignment")
        .property<Label::Effect, &Label::effect, &Label::effect>("effect")
        .property<Colour, &Label::effectColour, &Label::effectColour>("effectColour")
        .property<Vector2, &Label::effectDistance, &Label::effectDistance>("effectDistance")
        .property<bool, &Label::hasGradient, &Label::hasGradient>("hasGradient")
        .property<Colour, &Label::gradientTop, &Label::gradientTop>("gradientTop")
        .property<Colour, &Label::gradientBottom, &Label::gradientBottom>("gradientBottom")
        .field<&Label::keepsCrisp>("keepsCrisp");

    describe<InputField, Component>("InputField")
        .field<&InputField::label>("label")
        .field<&InputField::valueColour>("valueColour")
        .field<&InputField::defaultColour>("defaultColour")
        .field<&InputField::isPassword>("isPassword")
        .field<&InputField::characterLimit>("characterLimit")
        .field<&InputField::check>("check")
        .field<&InputField::selectionColour>("selectionColour");
    describe<GridTable, Component>("GridTable")
        .field<&GridTable::columns>("columns")
        .field<&GridTable::sorting>("sorting")
        .field<&GridTable::padding>("padding");
    describe<ScrollView, Component>("ScrollView");
    describe<EventCamera, Component>("EventCamera");
    describe<EventListener, Component>("EventListener");
}

}  // namespace engine
