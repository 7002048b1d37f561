#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>

namespace client {

class TableCell;

/// A shake of the camera during a skill. Frames are counted from the start of the skill, 30 in a second.
class SkillCamShakeData : public engine::Shared {
public:
    /// Reads the element `index` of the list in the column `column`.
    SkillCamShakeData(const std::string& tableName, std::int32_t skillId, const std::string& column,
                      std::int32_t index);
    SkillCamShakeData(std::int32_t step, const TableCell& element);

    std::int32_t step;  ///< index of the shake in the skill's list, from 1 on
    float startFrame;
    float endFrame;
    engine::Vector3 strengthAndDirection;
    std::int32_t vibrato;  ///< number of swings of the camera
};

}  // namespace client
