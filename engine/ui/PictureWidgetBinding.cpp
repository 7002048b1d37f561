#include "engine/script/EngineBindings.h"
#include "engine/script/List.h"
#include "engine/ui/PictureWidgetMembers.h"

namespace engine {
namespace {

/// The sprite's size in units of the user interface. Empty if the atlas has no sprite of this name.
std::optional<Vector2> spriteSize(const Atlas& atlas, std::string_view name) {
    const Atlas::Sprite* sprite = atlas.find(name);
    if (!sprite) return std::nullopt;
    return atlas.sizeOf(*sprite);
}

std::vector<std::string> spriteNames(const Atlas& atlas) {
    std::vector<std::string> names;
    for (const Atlas::Sprite& sprite : atlas.sprites) names.push_back(sprite.name);
    return names;
}

}  // namespace

void bindPictureWidget(const script::Module& module) {
    module.bindClass<PictureWidget, Widget>("PictureWidget")
        .members(pictureWidgetMembers())
        .method<&PictureWidget::takeOwnSize>("takeOwnSize");
}

void bindDrawType(const script::Module& module) {
    module.bindEnumeration<PictureWidget::DrawType>("DrawType")
        .value("simple", PictureWidget::DrawType::simple)
        .value("sliced", PictureWidget::DrawType::sliced)
        .value("tiled", PictureWidget::DrawType::tiled)
        .value("filled", PictureWidget::DrawType::filled)
        .value("advanced", PictureWidget::DrawType::advanced);
}

void bindAdvancedType(const script::Module& module) {
    module.bindEnumeration<PictureWidget::AdvancedType>("AdvancedType")
        .value("invisible", PictureWidget::AdvancedType::invisible)
        .value("sliced", PictureWidget::AdvancedType::sliced)
        .value("tiled", PictureWidget::AdvancedType::tiled);
}

void bindFillDirection(const script::Module& module) {
    module.bindEnumeration<PictureWidget::FillDirection>("FillDirection")
        .value("horizontal", PictureWidget::FillDirection::horizontal)
        .value("vertical", PictureWidget::FillDirection::vertical)
        .value("round90", PictureWidget::FillDirection::round90)
        .value("round180", PictureWidget::FillDirection::round180)
        .value("round360", PictureWidget::FillDirection::round360);
}

void bindSprite(const script::Module& module) {
    module.bindClass<Sprite, PictureWidget>("Sprite").members(spriteMembers());
}

void bindPicture(const script::Module& module) {
    module.bindClass<Picture, PictureWidget>("Picture")
        .members(pictureMembers())
        .property<Handle<Material>, &Picture::ownMaterial, &Picture::ownMaterial>("ownMaterial");
}

void bindAtlas(const script::Module& module) {
    module.bindClass<Atlas, Component>("Atlas")
        .getter<[](const Atlas& atlas) { return atlas.name(); }>("name")
        .readOnlyField<&Atlas::texture>("texture")
        .getter<[](const Atlas& atlas) { return atlas.material(); }>("material")
        .method<&spriteNames>("spriteNames")
        .method<&spriteSize>("spriteSize");
}

}  // namespace engine
