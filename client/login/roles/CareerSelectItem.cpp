#include "client/login/roles/CareerSelectItem.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/login/roles/CareerWindow.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"

namespace client {

void CareerSelectItem::buildShowItem() {
    bg = UICreate::createUIAtlasImage(content, "", "", 0, 0, 0, 0);
    bg->setDepth(4);
    bg->addClickFuntion({this, &CareerSelectItem::onItemClick});
    careerImg = UICreate::createUIAtlasImage(content, "", "", 0, 0, 0, 0);
    careerImg->setDepth(5);
    setSelected(false);
}

void CareerSelectItem::setCareer(std::int32_t value) {
    career = value;
    setSelected(bSelected);
}

void CareerSelectItem::setSelected(bool isSelected) {
    bSelected = isSelected;
    showFrame(*bg, isSelected);
    showCareerIcon(*careerImg, career, isSelected);
}

void CareerSelectItem::onItemClick(const SceneObject& /*button*/) {
    if (!bSelected) MsgUtil::callFunc(EventNames::SELECTE_CREATEROLE_CAREER, career);
}

}  // namespace client
