#pragma once

#include "client/ui/controls/DisplayObject.h"

#include <cstdint>
#include <memory>

namespace client {

class AtlasImage;

/// The button for one career. If it isn't selected, a press raises "SELECTE_CREATEROLE_CAREER" with the
/// number of the career.
class CareerSelectItem final : public DisplayObject {
public:
    using DisplayObject::DisplayObject;

    void setCareer(std::int32_t value);
    void setSelected(bool isSelected);

protected:
    void buildShowItem() override;

private:
    void onItemClick(const SceneObject& button);

    std::shared_ptr<AtlasImage> bg;
    std::shared_ptr<AtlasImage> careerImg;
    bool bSelected = false;
    std::int32_t career = 1;
};

}  // namespace client
