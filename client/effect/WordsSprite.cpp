#include "client/effect/WordsSprite.h"

#include "client/effect/TextTweenDefine.h"
#include "client/scene/GameWorld.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"

#include <utility>

namespace client {
namespace {

constexpr std::int32_t labelSize = 20;
constexpr std::int32_t brushFontType = 2;
constexpr const char* white = "4294967295";

}  // namespace

WordsSprite::WordsSprite(const SceneObject& parent, const std::string& atlas, const std::string& spriteName,
                         const std::string& name)
    : DisplayObject(parent) {
    setDepth(TextTweenDefine::FLY_TEXT_DEPTH);
    setScale(0.01f, 0.01f, 0.01f);
    _atlasImage = UICreate::createUIAtlasImage(content, atlas, spriteName, 0, 0, 0, 0);
    _atlasImage->pivot(engine::Pivot::centre);
    _atlasImage->setDepth(depth());
    _lable = UICreate::createLabel(content, name, 0, 0, labelSize, labelSize, labelSize);
    _lable->fontType(brushFontType);
    _lable->overflowMethod(engine::Label::Overflow::resizeFreely);
    _lable->colorStr(white);
    _lable->pivot(engine::Pivot::centre);
    _lable->setDepth(depth() + 1);
    faceCam();
}

void WordsSprite::setWordsSpriteScale(float heightScale) {
    _atlasImage->setScale(1, heightScale);
    _lable->setScale(1, heightScale);
}

void WordsSprite::faceCam() {
    if (!content || !GameWorld::main_camera) return;
    engine::Transform& contentTransform = content->transform();
    contentTransform.rotation(GameWorld::main_camera->transform().rotation());
    // Moves the icon and the name towards x = 0, the middle of the fight. The more the camera looks down, the
    // further they move.
    float tiltAngle = contentTransform.euler().x;
    if (tiltAngle > 180) tiltAngle -= 360;
    const float offsetX = contentTransform.localPosition().x < 0 ? tiltAngle : -tiltAngle;
    _atlasImage->setLocation(offsetX, 0);
    _lable->setLocation(offsetX, 0);
}

void WordsSprite::dispose() {
    if (const auto icon = std::exchange(_atlasImage, nullptr)) icon->dispose();
    if (const auto label = std::exchange(_lable, nullptr)) label->dispose();
    DisplayObject::dispose();
}

}  // namespace client
