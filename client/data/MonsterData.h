#pragma once

#include "client/config/views/ConfigRow.h"
#include "client/data/AnData.h"
#include "engine/math/Colour.h"

#include <cstdint>
#include <optional>
#include <string>

namespace client {

/// The record of a monster, an NPC or anything else that looks and acts as the row `objId` of a table says.
/// What has been read stays, also when objId changes, until resetDefaultSrc().
class MonsterData : public AnData {
public:
    MonsterData() : MonsterData("tb_monster") {}

    /// For a new objId.
    virtual void resetDefaultSrc() {
        known = {};
        _avatarScale = {};
    }

    const std::string& nickname() const override { return column(known.nickName, "name"); }
    void nickname(const std::string& name) override { known.nickName = name; }
    bool isBoss() const override { return column(known.isBoss, "boss", isAboveZero); }
    std::int32_t monsterType() const { return column(known.monsterType, "monster_type"); }
    std::int32_t attrType() const override { return column(known.attrType, "camp"); }

    // The file has the model's name. Without one it is called after the row.
    const std::string& modelFolder() const override {
        return column(known.modelFolder, "model_folder", folder);
    }
    const std::string& srcCid() const override { return modelSrc(); }
    const std::string& modelSrc() const override {
        return column(known.modelSrc, "default_model", readNameOrId);
    }
    const std::string& modelName() const override { return column(known.modelName, "model_prefab"); }
    engine::Vector3 position() const override;
    engine::Vector3 scale() const override;
    mutable engine::Vector3 _avatarScale{};  ///< scripts may set it before it is read
    float nameHight() const override { return column(known.nameHight, "nameHight", heightOrUsual); }
    using AnData::isShowHpBar;
    bool isShowHpBar() const override { return AnData::isShowHpBar() && isUiShown(); }

    // How it moves, and takes a hit.
    double actSpeed() const override;
    std::int32_t sky_hit() const override { return column(known.skyHit, "sky_hit"); }
    bool repelled() const override { return column(known.repelled, "repelled", isZero); }
    std::int32_t flyHurtType() const override {
        return column(known.flyHurtType, "career", hurtTypeOfCareer);
    }
    bool showFlash() const { return column(known.showFlash, "show_flash"); }
    const engine::Colour& flashColor() const { return column(known.flashColor, "flashColor", colourOrWhite); }
    float flashWidth() const { return column(known.flashWidth, "flashWidth", widthOrUsual); }

    std::int32_t volume() const override { return column(known.volume, "volume"); }
    const std::string& deadSound() const override;
    const std::string& strikeSound() const override;

protected:
    explicit MonsterData(const char* table) : _configFileName(table) {}

    /// A value of a table, which is read when it is needed first.
    template <class T>
    static const T& read(std::optional<T>& known, const ConfigPath& path, T (*convert)(Cell& cell)) {
        Cell cell(path);
        return known.emplace(convert(cell));
    }
    template <class T>
    const T& column(std::optional<T>& known, const char* name,
                    T (*convert)(Cell& cell) = &readCell<T>) const {
        return known ? *known : read(known, {_configFileName, objId, name}, convert);
    }

    virtual float tableScale() const;
    static float aboveZeroOrOne(Cell& cell);
    static float heightOrUsual(Cell& cell);
    static std::int32_t hurtTypeOfCareer(Cell& cell);

    const char* const _configFileName;

    struct Known {
        std::optional<std::string> nickName, modelFolder, modelSrc, modelName;
        std::optional<std::int32_t> monsterType, attrType, volume, skyHit, flyHurtType, gender;
        std::optional<float> nameHight, flashWidth, actSpd;
        std::optional<engine::Colour> flashColor;
        std::optional<bool> isBoss, repelled, showFlash;
    };
    mutable Known known;

private:
    static bool isAboveZero(Cell& cell) { return cell.as<std::int32_t>() > 0; }
    static bool isZero(Cell& cell) { return cell.as<std::int32_t>() == 0; }
    static std::string folder(Cell& cell);
    static engine::Colour colourOrWhite(Cell& cell);
    static float widthOrUsual(Cell& cell);
};

}  // namespace client
