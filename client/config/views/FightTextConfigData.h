#pragma once

#include "client/config/views/ConfigRow.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// A label that rises above an actor in a fight: an icon with a name. If the table has no row for its id,
/// nothing is shown.
class FightTextConfigVo : public engine::Shared, protected ConfigRow {
public:
    Column<std::string> name{this, "name", textIfRowExists};
    Column<std::string> flyAtlas{this, "flyAtlas", textIfRowExists};
    Column<std::string> flyIcon{this, "flyIcon", textIfRowExists};
    bool isShow() const { return !name().empty() && !flyAtlas().empty() && !flyIcon().empty(); }

protected:
    FightTextConfigVo(const char* table, std::int32_t id) : ConfigRow(table, id) {}
    static std::string textIfRowExists(TableCell& cell) {
        return cell.rowExists() ? cell.as<std::string>() : "";
    }
};

/// A label like FightTextConfigVo, which can also show an effect on the actor.
class FightTextWithEffectVo : public FightTextConfigVo {
public:
    Column<std::string> effect{this, "effect", textIfRowExists};
    bool isShowEffect() const { return !effect().empty(); }

protected:
    FightTextWithEffectVo(const char* table, std::int32_t id) : FightTextConfigVo(table, id) {}
};

/// The label for a type of action in a fight.
class FightActionTypeConfigVo : public FightTextWithEffectVo {
public:
    explicit FightActionTypeConfigVo(std::int32_t type) : FightTextWithEffectVo("tb_actionType", type) {}
};

/// The label for the skill of a piece of equipment.
class FightEquSkillConfigVo : public FightTextConfigVo {
public:
    explicit FightEquSkillConfigVo(std::int32_t id) : FightTextConfigVo("tb_skill", id) {}
};

/// The label for a bond between heroes.
class FightFetterConfigVo : public FightTextWithEffectVo {
public:
    explicit FightFetterConfigVo(std::int32_t id) : FightTextWithEffectVo("tb_origin_prop", id) {}
};

// These classes find a label by its id. The result is never null, even for an unknown id.

struct FightActionTypeConfigData {
    static std::shared_ptr<FightActionTypeConfigVo> getActionTypeConfig(std::int32_t type) {
        return findOrCreateRowView(dic, type);
    }
    static inline RowViews<FightActionTypeConfigVo> dic;
};
struct FightEquSkillConfigData {
    static std::shared_ptr<FightEquSkillConfigVo> getEquSkillConfig(std::int32_t id) {
        return findOrCreateRowView(dic, id);
    }
    static inline RowViews<FightEquSkillConfigVo> dic;
};
struct FightFetterConfigData {
    static std::shared_ptr<FightFetterConfigVo> getFetterypeConfig(std::int32_t id) {
        return findOrCreateRowView(dic, id);
    }
    static inline RowViews<FightFetterConfigVo> dic;
};

}  // namespace client
