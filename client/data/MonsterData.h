#pragma once

#include "client/config/views/FigureRow.h"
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
    MonsterData() : MonsterData(monsters) {}

    /// Clears the cached values of the row, and the nickname and scale that scripts have set. Has to be
    /// called after a change of objId.
    virtual void resetDefaultSrc();

    const std::string& nickname() const override {
        return _nickName ? *_nickName : read(known.name, &FigureRow::name);
    }
    void nickname(std::optional<std::string> name) override { _nickName = std::move(name); }
    bool isBoss() const override { return read(known.boss, &FigureRow::boss); }
    std::int32_t monsterType() const { return read(known.monster_type, &FigureRow::monster_type); }
    std::int32_t attrType() const override { return read(known.camp, &FigureRow::camp); }

    const std::string& modelFolder() const override { return read(known.folder, &FigureRow::model_folder); }
    const std::string& srcCid() const override { return modelSrc(); }
    const std::string& modelSrc() const override { return read(known.model, &FigureRow::default_model); }
    const std::string& modelName() const override { return read(known.modelName, &FigureRow::model_prefab); }
    engine::Vector3 position() const override;
    engine::Vector3 scale() const override;
    mutable engine::Vector3 _avatarScale{};  ///< 0 until it is read from the table; scripts may set it
    float nameHight() const override { return read(known.nameHight, &FigureRow::nameHight); }
    using AnData::isShowHpBar;
    bool isShowHpBar() const override { return AnData::isShowHpBar() && isUiShown(); }

    // The monster's movement, and how it reacts to hits.
    double actSpeed() const override;
    std::int32_t sky_hit() const override { return read(known.sky_hit, &FigureRow::sky_hit); }
    bool repelled() const override { return read(known.repelled, &FigureRow::repelled); }
    std::int32_t flyHurtType() const override { return read(known.hurtType, &FigureRow::career); }
    bool showFlash() const { return read(known.show_flash, &FigureRow::show_flash); }
    const engine::Colour& flashColor() const { return read(known.flashColor, &FigureRow::flashColor); }
    float flashWidth() const { return read(known.flashWidth, &FigureRow::flashWidth); }

    std::int32_t volume() const override { return read(known.volume, &FigureRow::volume); }
    const std::string& deadSound() const override;
    const std::string& strikeSound() const override;

protected:
    explicit MonsterData(FigureTable& table) : table(table) {}

    static inline FigureTable monsters{"tb_monster"};
    static inline FigureTable heroes{"tb_hero"};

    /// Returns a value from a table. The first call stores a pointer to the value in `known`.
    template <class T>
    static const T& read(const T*& known, Column<T> FigureRow::*column, FigureTable& table, std::int64_t id) {
        if (!known) known = &(table.row(id).*column)();
        return *known;
    }
    template <class T>
    const T& read(const T*& known, Column<T> FigureRow::*column) const {
        return read(known, column, table, objId);
    }
    virtual float tableScale() const { return table.row(objId).scale(); }

    FigureTable& table;
    /// The values that have been read so far; the other pointers are null. The tables never free their rows,
    /// so the pointers stay valid.
    struct Known {
        const std::string *name, *folder, *model, *modelName;
        const std::int32_t *monster_type, *camp, *sky_hit, *hurtType, *volume, *gender;
        const float *nameHight, *spd, *flashWidth;
        const bool *boss, *repelled, *show_flash;
        const engine::Colour* flashColor;
    };
    mutable Known known{};

private:
    std::optional<std::string> _nickName;
};

}  // namespace client
