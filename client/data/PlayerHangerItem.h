#pragma once

#include "client/config/views/ConfigRow.h"
#include "client/core/Direction2D.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Something that an actor wears or rides, or an effect on him.
class PlayerHangerItem : public engine::Shared, protected ConfigRow {
public:
    /// The row is read by its id as a text, even if the id is a number.
    explicit PlayerHangerItem(const std::string& id) : ConfigRow("tb_playerHanger", id) {}

    Column<std::string> floder{this, "floder"};
    Column<std::string> fileName{this, "fileName"};
    Column<std::string> modelName{this, "modelName"};
    Column<std::string> hideShader{this, "hide_shader"};
    Column<std::vector<std::string>> effects{this, "effects"};  ///< ids of what hangs on this item

    Column<std::string> hang{this, "hang"};          ///< a bone; "base" or nothing is the actor itself
    Column<std::int32_t> posType{this, "pos_type"};  ///< height: 0 at the feet, 1 half the body, 2 its top
    Column<engine::Vector3> sca{this, "offset_sca", sizeOrOne};
    Column<engine::Rotation> rot{this, "offset_rot", turnOrNone};
    // The same for every career.
    const engine::Vector3& getCareerSca(std::int32_t) const { return sca(); }
    const engine::Rotation& getCareerRot(std::int32_t) const { return rot(); }

    Column<float> nameOffset{this, "nameOffset"};
    Column<std::int32_t> actAdd{this, "act_add"};  ///< offset for the numbers of the actor's actions

private:
    static engine::Vector3 sizeOrOne(Cell& cell) {
        return cell.exists() ? cell.as<engine::Vector3>() : engine::Vector3(1);
    }
    static engine::Rotation turnOrNone(Cell& cell) {
        return cell.exists() ? cell.as<engine::Rotation>() : Direction2D::ZERO;
    }
};

}  // namespace client
