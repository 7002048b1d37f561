#include "engine/ui/UiClasses.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/Class.h"
#include "engine/core/Error.h"
#include "engine/ui/ContainerMembers.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/EventListener.h"
#include "engine/ui/LabelMembers.h"
#include "engine/ui/PictureWidgetMembers.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/WidgetMembers.h"
#include "engine/ui/text/FontFace.h"

namespace engine {

FontFile::FontFile(std::string name, std::string bytes)
    : Asset(std::move(name)), ownFace(std::make_shared<FontFace>(std::move(bytes))) {}

const std::string& Font::name() const {
    return object().name();
}

void registerUiClasses() {
    AssetKind::add({.name = "font",
                    .fileExtensions = ".ttf .otf .ttc",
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
    describe<Atlas, Component>("Atlas")
        .field<&Atlas::texture>("texture")
        .field<&Atlas::pixelSize>("pixelSize")
        .field<&Atlas::sprites>("sprites");
    describe<Font, Component>("Font").field<&Font::file>("file");

    describe<UiRoot, Component>("UiRoot")
        .property<int, &UiRoot::manualHeight, &UiRoot::manualHeight>("manualHeight")
        .property<int, &UiRoot::minimumHeight, &UiRoot::minimumHeight>("minimumHeight")
        .property<int, &UiRoot::maximumHeight, &UiRoot::maximumHeight>("maximumHeight");
    describe<UiRect, Component>("UiRect").members(uiRectMembers());
    describe<Panel, UiRect>("Panel").members(panelMembers());
    describe<Widget, UiRect>("Widget").members(widgetMembers());
    describe<PictureWidget, Widget>("PictureWidget").members(pictureWidgetMembers());
    describe<Sprite, PictureWidget>("Sprite").members(spriteMembers());
    describe<Picture, PictureWidget>("Picture")
        .members(pictureMembers())
        .property<Handle<Material>, &Picture::ownMaterial, &Picture::ownMaterial>("material");
    describe<Label, Widget>("Label").members(labelMembers());

    describe<WidgetContainer, Component>("WidgetContainer");
    describe<InputField, WidgetContainer>("InputField").members(inputFieldMembers());
    describe<GridTable, WidgetContainer>("GridTable").members(gridTableMembers());
    describe<Grid, WidgetContainer>("Grid").members(gridMembers());
    describe<Toggle, WidgetContainer>("Toggle").members(toggleMembers());
    describe<ProgressWidget, WidgetContainer>("ProgressWidget").members(progressWidgetMembers());
    describe<Slider, ProgressWidget>("Slider");
    describe<ScrollBar, Slider>("ScrollBar").members(scrollBarMembers());
    describe<ScrollView, WidgetContainer>("ScrollView").members(scrollViewMembers());
    describe<WidgetTween, Component>("WidgetTween").members(widgetTweenMembers());
    describe<PositionTween, WidgetTween>("PositionTween").members(fromAndToMembers<PositionTween>());
    describe<ScaleTween, WidgetTween>("ScaleTween").members(fromAndToMembers<ScaleTween>());
    describe<RotationTween, WidgetTween>("RotationTween").members(fromAndToMembers<RotationTween>());
    describe<WidthTween, WidgetTween>("WidthTween").members(fromAndToMembers<WidthTween>());
    describe<EventCamera, Component>("EventCamera");
    describe<EventListener, Component>("EventListener");
}

}  // namespace engine
