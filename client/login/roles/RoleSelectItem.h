#pragma once

#include "client/ui/controls/DisplayObject.h"

#include <cstdint>
#include <memory>

namespace client {

class AtlasImage;
struct GateRole;
class TextField;

/// One place for a role of the account: the role, or a plus sign. A press asks for it by
/// "SELECTE_ROLEDATA_UPDATE" with the GateRole, or with none where the player wants a new one.
class RoleSelectItem final : public DisplayObject {
public:
    using DisplayObject::DisplayObject;

    void setRoleData(const std::shared_ptr<GateRole>& role);
    void setSelected(bool selected);
    /// Whether it holds this role, and so is the selected one now.
    bool checkSelectedByRoleId(std::int64_t roleId);

protected:
    void buildShowItem() override;

private:
    void onItemClick(const SceneObject& pressed);

    std::shared_ptr<AtlasImage> bg;
    std::shared_ptr<AtlasImage> addImg;
    std::shared_ptr<TextField> nameTxt;
    std::shared_ptr<TextField> lvlTxt;
    std::shared_ptr<AtlasImage> nameBg;
    bool bSelected = false;
    std::shared_ptr<GateRole> roleData;
};

}  // namespace client
