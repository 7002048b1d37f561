#pragma once

#include "client/config/views/ActorRow.h"
#include "client/data/AnData.h"

#include <cstdint>
#include <optional>
#include <string>
#include <utility>

namespace client {

/// The record of a monster, an NPC or another actor that is described by the row `objId` of a table. Values
/// of the row are cached until resetDefaultSrc() is called, even if objId changes.
class MonsterData : public AnData {
public:
    MonsterData() : MonsterData(monsterTable) {}

    /// Clears the cached values of the row, and the nickname and scale that scripts have set.
    virtual void resetDefaultSrc();

    const std::string& nickname() const override {
        return _nickName ? *_nickName : readCached(cachedValues.name, &ActorRow::name);
    }
    void nickname(std::optional<std::string> name) override { _nickName = std::move(name); }
    bool isBoss() const override { return readCached(cachedValues.boss, &ActorRow::boss); }
    std::int32_t monsterType() const {
        return readCached(cachedValues.monster_type, &ActorRow::monster_type);
    }
    std::int32_t attrType() const override { return readCached(cachedValues.camp, &ActorRow::camp); }

    const std::string& modelFolder() const override {
        return readCached(cachedValues.folder, &ActorRow::model_folder);
    }
    const std::string& srcCid() const override { return modelSrc(); }
    const std::string& modelSrc() const override {
        return readCached(cachedValues.model, &ActorRow::default_model);
    }
    const std::string& modelName() const override {
        return readCached(cachedValues.modelName, &ActorRow::model_prefab);
    }
    engine::Vector3 position() const override;
    engine::Vector3 scale() const override;
    mutable engine::Vector3 _avatarScale{};  ///< 0 until it is read from the table; scripts may set it
    float nameHight() const override { return readCached(cachedValues.nameHight, &ActorRow::nameHight); }
    using AnData::isShowHpBar;
    bool isShowHpBar() const override { return AnData::isShowHpBar() && isUiShown(); }

    // The monster's movement, and how it reacts to hits.
    double actSpeed() const override;
    std::int32_t sky_hit() const override { return readCached(cachedValues.sky_hit, &ActorRow::sky_hit); }
    bool repelled() const override { return readCached(cachedValues.repelled, &ActorRow::repelled); }
    std::int32_t flyHurtType() const override { return readCached(cachedValues.hurtType, &ActorRow::career); }
    bool showFlash() const { return readCached(cachedValues.show_flash, &ActorRow::show_flash); }
    const engine::Colour& flashColor() const {
        return readCached(cachedValues.flashColor, &ActorRow::flashColor);
    }
    float flashWidth() const { return readCached(cachedValues.flashWidth, &ActorRow::flashWidth); }

    std::int32_t volume() const override { return readCached(cachedValues.volume, &ActorRow::volume); }
    const std::string& deadSound() const override;
    const std::string& strikeSound() const override;

protected:
    explicit MonsterData(ActorTable& table) : table(table) {}

    static inline ActorTable monsterTable{"tb_monster"};
    static inline ActorTable heroTable{"tb_hero"};

    template <class T>
    static const T& readCached(const T*& cached, Column<T> ActorRow::*column, ActorTable& table,
                               std::int64_t id) {
        if (!cached) cached = &(table.row(id).*column)();
        return *cached;
    }
    template <class T>
    const T& readCached(const T*& cached, Column<T> ActorRow::*column) const {
        return readCached(cached, column, table, objId);
    }
    virtual float scaleFromTable() const { return table.row(objId).scale(); }

    ActorTable& table;
    /// The values that have been read so far; the other pointers are null. The tables never free their rows,
    /// so the pointers stay valid.
    struct CachedValues {
        const std::string *name, *folder, *model, *modelName;
        const std::int32_t *monster_type, *camp, *sky_hit, *hurtType, *volume, *gender;
        const float *nameHight, *spd, *flashWidth;
        const bool *boss, *repelled, *show_flash;
        const engine::Colour* flashColor;
    };
    mutable CachedValues cachedValues{};

private:
    std::optional<std::string> _nickName;
};

}  // namespace client
