#pragma once

#include "engine/core/Members.h"
#include "engine/render/Material.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Sprite.h"

namespace engine {

consteval auto pictureWidgetMembers() {
    return Members<PictureWidget>()
        .property<PictureWidget::DrawType, &PictureWidget::drawType, &PictureWidget::drawType>("drawType")
        .property<PictureWidget::AdvancedType, &PictureWidget::centre, &PictureWidget::centre>("centre")
        .property<PictureWidget::FillDirection, &PictureWidget::fillDirection, &PictureWidget::fillDirection>(
            "fillDirection")
        .property<float, &PictureWidget::fillAmount, &PictureWidget::fillAmount>("fillAmount")
        .property<bool, &PictureWidget::isFillInverted, &PictureWidget::isFillInverted>("isFillInverted");
}

consteval auto spriteMembers() {
    return Members<Sprite>()
        .property<Handle<Atlas>, &Sprite::atlas, &Sprite::atlas>("atlas")
        .property<std::string, &Sprite::spriteName, &Sprite::spriteName>("spriteName");
}

consteval auto pictureMembers() {
    return Members<Picture>()
        .property<Handle<Texture>, &Picture::texture, &Picture::texture>("texture")
        .property<Rect, &Picture::uv, &Picture::uv>("uv")
        .property<Vector4, &Picture::border, &Picture::border>("border")
        .property<Handle<Shader>, &Picture::shader, &Picture::shader>("shader");
}

}  // namespace engine
