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
    /// Also a number is given as a text.
    explicit PlayerHangerItem(const std::string& id) : ConfigRow("tb_playerHanger", id) {}

    Column<std::string> floder{this, "floder"};
    Column<std::string> fileName{this, "fileName"};
    Column<std::string> modelName{this, "modelName"};
    Column<std::string> hideShader{this, "hide_shader"};
    Column<std::vector<std::string>> effects{this, "effects"};  ///< ids of what hangs on it in turn

    Column<std::string> hang{this, "hang"};          ///< a bone; "base" or nothing is the actor's own place
    Column<std::int32_t> posType{this, "pos_type"};  ///< how far up: 0 not, 1 half of the body, 2 all of it
    Column<engine::Vector3> sca{this, "offset_sca", sizeOrOne};
    Column<engine::Rotation> rot{this, "offset_rot", turnOrNone};
    // The same for every career.
    const engine::Vector3& getCareerSca(std::int32_t) const { return sca(); }
    const engine::Rotation& getCareerRot(std::int32_t) const { return rot(); }

    Column<float> nameOffset{this, "nameOffset"};
    Column<std::int32_t> actAdd{this, "act_add"};  ///< what it adds to the numbers of the actor's actions

private:
    static engine::Vector3 sizeOrOne(Cell& cell) {
        return cell.exists() ? cell.as<engine::Vector3>() : engine::Vector3(1);
    }
    static engine::Rotation turnOrNone(Cell& cell) {
        return cell.exists() ? cell.as<engine::Rotation>() : Direction2D::ZERO;
    }
};

}  // namespace client
