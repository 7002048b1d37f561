#include "client/login/roles/RoleSelectItem.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/login/roles/CareerWindow.h"
#include "client/login/roles/GateRole.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"

namespace client {

void RoleSelectItem::buildShowItem() {
    const auto addSprite = [this](const char* sprite, std::int32_t x, std::int32_t w, std::int32_t h,
                                  std::int32_t depth) {
        const auto image = UICreate::createUIAtlasImage(content, "login", sprite, x, 0, w, h);
        image->setDepth(depth);
        return image;
    };
    const auto addLabel = [this](std::int32_t x, std::int32_t y) {
        const auto label = UICreate::createLabel(content, "", x, y, 250, 30, 20);
        label->colorStr("4290109439");
        label->setDepth(5);
        return label;
    };
    nameBg = addSprite("createRole_selectbg", 98, 0, 0, 3);
    nameBg->addClickFuntion({this, &RoleSelectItem::onItemClick});
    bg = addSprite("createRoleBtn_normal", 0, 84, 84, 4);
    bg->addClickFuntion({this, &RoleSelectItem::onItemClick});
    addImg = addSprite("createRole_addBtn", 0, 45, 45, 5);
    nameTxt = addLabel(53, 10);
    lvlTxt = addLabel(55, -12);
}

void RoleSelectItem::setRoleData(const std::shared_ptr<GateRole>& role) {
    roleData = role;
    nameBg->setEnable(role != nullptr);
    nameTxt->text(role ? role->data.name : "");
    lvlTxt->text(role ? "Lv." + std::to_string(role->data.level) : "");
    if (role) return setSelected(bSelected);
    addImg->setAltas("login", "createRole_addBtn");
    addImg->SetDimensions(45, 45);
}

void RoleSelectItem::setSelected(bool isSelected) {
    bSelected = isSelected;
    showFrame(*bg, isSelected);
    if (roleData) showCareerIcon(*addImg, roleData->data.career, isSelected);
}

bool RoleSelectItem::checkSelectedByRoleId(std::int64_t roleId) {
    setSelected(roleData && roleData->data.role_id == roleId);
    return bSelected;
}

void RoleSelectItem::onItemClick(const SceneObject& /*button*/) {
    if (!bSelected) MsgUtil::callFunc(EventNames::SELECTE_ROLEDATA_UPDATE, roleData);
}

}  // namespace client
