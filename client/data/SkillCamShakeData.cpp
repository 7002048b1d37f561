#include "client/data/SkillCamShakeData.h"

#include "client/config/views/ConfigRow.h"

namespace client {

SkillCamShakeData::SkillCamShakeData(const std::string& tableName, std::int32_t skillId,
                                     const std::string& column, std::int32_t index)
    : SkillCamShakeData(index, TableCell({tableName, skillId, column, index})) {}

SkillCamShakeData::SkillCamShakeData(std::int32_t step, const TableCell& element)
    : step(step),
      startFrame(element[1].as<float>()),
      endFrame(element[2].as<float>()),
      strengthAndDirection(element[3].as<float>(), element[4].as<float>(), element[5].as<float>()),
      vibrato(element[6].as<std::int32_t>()) {}

}  // namespace client
