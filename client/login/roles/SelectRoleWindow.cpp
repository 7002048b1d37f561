#include "client/login/roles/SelectRoleWindow.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/PlayerData.h"
#include "client/login/roles/GateRole.h"
#include "client/login/roles/RoleSelectItem.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"

namespace client {

void SelectRoleWindow::buildShowItem() {
    _bgPath = "/images/loading/" + PlayerData::getInstance().phpData.login_bg;
    CareerWindow::buildShowItem();
    MsgUtil::addEventListener(EventNames::SELECTE_ROLEDATA_UPDATE, {this, &SelectRoleWindow::onSelectRole});
    MsgUtil::addEventListener(EventNames::SELECT_ROLE_BACK, {this, &SelectRoleWindow::onSelectRoleBack});
    for (auto& item : roleItems) item = engine::make<RoleSelectItem>(content);
    placeControls();
}

void SelectRoleWindow::placeControls() {
    CareerWindow::placeControls();
    const auto left = static_cast<float>(-MainWinDefine::safeHalfWidth());
    const auto bottom = static_cast<float>(-(MainWinDefine::V_height / 2));
    roleItems[0]->setLocation(left + 59, bottom + 299);
    roleItems[1]->setLocation(left + 93, bottom + 182);
    roleItems[2]->setLocation(left + 157, bottom + 80);
}

void SelectRoleWindow::doShowData(const engine::Value& data) {
    if (data.isNull()) return;
    const auto roles = GateRole::readRoles(data);
    selectRoleData = nullptr;
    for (std::size_t i = 0; i < roleItems.size(); ++i) {
        roleItems[i]->setRoleData(i < roles.size() ? roles[i] : nullptr);
        roleItems[i]->setSelected(false);
    }
    if (!roles.empty()) onSelectRole(roles[0]);
}

void SelectRoleWindow::onSelectRole(const engine::Value& role) {
    selectRoleData = role.asShared<GateRole>();
    if (!selectRoleData) {
        openWindow(WindowDefine::CreateRoleWindow);
        return hide();
    }
    for (const auto& item : roleItems) item->checkSelectedByRoleId(selectRoleData->data.role_id);
    showCareer(selectRoleData->data.career);
}

void SelectRoleWindow::onStart(const SceneObject& /*button*/) {
    if (selectRoleData && acceptsStartPress())
        MsgUtil::callFunc(EventsDefine::START_LOGIN_GAME, selectRoleData->data.role_id);
}

void SelectRoleWindow::onBack(const SceneObject& /*button*/) {
    logOut();
}

void SelectRoleWindow::onSelectRoleBack(const engine::Value& /*argument*/) {
    logOut();
}

}  // namespace client
