#pragma once

#include "client/config/views/ConfigRow.h"
#include "client/core/Direction2D.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Something that an actor wears or rides, or an effect that is attached to him.
class PlayerHangerItem : public engine::Shared, protected ConfigRow {
public:
    /// Reads the table row whose key is the text `id`, for example "12" and not 12.
    explicit PlayerHangerItem(const std::string& id) : ConfigRow("tb_playerHanger", id) {}

    Column<std::string> floder{this, "floder"};
    Column<std::string> fileName{this, "fileName"};
    Column<std::string> modelName{this, "modelName"};
    Column<std::string> hideShader{this, "hide_shader"};
    /// Ids of the effects that are attached to this item.
    Column<std::vector<std::string>> effects{this, "effects"};

    /// Where the item is attached. On an actor: to his root object if this is "base" or empty, else to his
    /// model. On another item: to the bone of this name, or to the item itself if this is "base".
    Column<std::string> hang{this, "hang"};
    /// The height of the item: 0 at the actor's feet, 1 at half his height, 2 at his top.
    Column<std::int32_t> posType{this, "pos_type"};
    Column<engine::Vector3> sca{this, "offset_sca", scaleOrOne};
    Column<engine::Rotation> rot{this, "offset_rot", rotationOrZero};
    // The scale and the rotation are the same for all careers.
    const engine::Vector3& getCareerSca(std::int32_t) const { return sca(); }
    const engine::Rotation& getCareerRot(std::int32_t) const { return rot(); }

    Column<float> nameOffset{this, "nameOffset"};
    /// For a mount: an offset for the numbers of the rider's actions, see ZhanQiHanger::actOffset().
    Column<std::int32_t> actAdd{this, "act_add"};

private:
    static engine::Vector3 scaleOrOne(TableCell& cell) {
        return cell.exists() ? cell.as<engine::Vector3>() : engine::Vector3(1);
    }
    static engine::Rotation rotationOrZero(TableCell& cell) {
        return cell.exists() ? cell.as<engine::Rotation>() : Direction2D::ZERO;
    }
};

}  // namespace client
