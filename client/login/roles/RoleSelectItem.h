#pragma once

#include "client/ui/controls/DisplayObject.h"

#include <cstdint>
#include <memory>

namespace client {

class AtlasImage;
struct GateRole;
class TextField;

/// A slot for one of the account's roles. It shows the role, or a plus sign if it is empty. If it isn't
/// selected, a press raises "SELECTE_ROLEDATA_UPDATE" with the GateRole, or with null to create a new role.
class RoleSelectItem final : public DisplayObject {
public:
    using DisplayObject::DisplayObject;

    void setRoleData(const std::shared_ptr<GateRole>& role);
    void setSelected(bool isSelected);
    /// Selects the item if it holds this role, or else deselects it. Returns whether it is selected.
    bool checkSelectedByRoleId(std::int64_t roleId);

protected:
    void buildShowItem() override;

private:
    void onItemClick(const SceneObject& button);

    std::shared_ptr<AtlasImage> bg;
    std::shared_ptr<AtlasImage> addImg;
    std::shared_ptr<TextField> nameTxt;
    std::shared_ptr<TextField> lvlTxt;
    std::shared_ptr<AtlasImage> nameBg;
    bool bSelected = false;
    std::shared_ptr<GateRole> roleData;
};

}  // namespace client
