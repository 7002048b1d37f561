#pragma once

#include "client/login/roles/CareerWindow.h"

#include <array>

namespace client {

struct GateRole;
class RoleSelectItem;

/// Shows up to three roles that the account has on this game server, and enters the game with one of them. An
/// empty slot leads to CreateRoleWindow. The window opens with a list of roles, see GateRole::readRoles().
class SelectRoleWindow : public CareerWindow {
protected:
    void buildShowItem() override;
    void doShowData(const engine::Value& data) override;
    void placeControls() override;

private:
    void onSelectRole(const engine::Value& role);
    void onStart(const SceneObject& button) override;
    void onBack(const SceneObject& button) override;
    void onSelectRoleBack(const engine::Value& argument);

    std::array<std::shared_ptr<RoleSelectItem>, 3> roleItems;
    std::shared_ptr<GateRole> selectRoleData;
};

}  // namespace client
