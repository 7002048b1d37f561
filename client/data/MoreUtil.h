#pragma once

#include "client/data/ToolVO.h"
#include "engine/core/Number.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// The categories of items. The first digit of an item's id is its category, so DRUG and MATERIAL are never
/// used.
struct MoreUtil {
    static constexpr std::int32_t EQUIP = 1;
    static constexpr std::int32_t PROPS = 2;
    static constexpr std::int32_t DRUG = 200;
    static constexpr std::int32_t MATERIAL = 201;

    // The part of the body on which an item is worn. RoleDefine has other numbers for the same parts.
    static constexpr std::int32_t PART_WEAPON = 1;
    static constexpr std::int32_t PART_NECKLACE = 2;
    static constexpr std::int32_t PART_RING = 3;
    static constexpr std::int32_t PART_CUFF = 4;
    static constexpr std::int32_t PART_HELMET = 5;
    static constexpr std::int32_t PART_CLOTH = 6;
    static constexpr std::int32_t PART_GAITER = 7;
    static constexpr std::int32_t PART_SHOE = 8;
    static constexpr std::int32_t PART_TITLE = 22;

    static std::int32_t getType(std::int32_t id) {
        while (id > 9) id /= 10;
        return id;
    }
    /// A record for a single item. Null if its id doesn't belong to the category PROPS.
    static std::shared_ptr<ToolVO> getVoById(std::int32_t id) { return PackVo(id); }
    static std::shared_ptr<ToolVO> getVoById(const std::string& id) {
        return PackVo(engine::readNumber<std::int32_t>(id));
    }
    static std::shared_ptr<ToolVO> PackVo(std::int32_t id) {
        return getType(id) == PROPS ? props(id) : nullptr;
    }
    static std::shared_ptr<PropsVO> props(std::int32_t id) { return engine::make<PropsVO>(id, 1, 0); }
};

}  // namespace client
