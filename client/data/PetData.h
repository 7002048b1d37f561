#pragma once

#include "client/data/MpData.h"
#include "client/data/ZhanQiHanger.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// The record of a pet that follows its master. The pet's body, mount, weapon and wings each have a "shape":
/// the id of a row in the table "tb_playerHanger", or 0 for none.
class PetData : public MpData {
public:
    explicit PetData(std::int32_t followType) : followType(followType) {}

    std::int64_t master_id = 0;
    const std::int32_t followType;
    std::int32_t followTarget = 0;
    using MpData::canBeClick;
    bool canBeClick() const override { return false; }

    std::int32_t beast_id() const { return _beast_id; }
    void beast_id(std::int32_t id) {
        _beast_id = id;
        _bodyData = engine::make<ZhanQiHanger>(id, 0);
    }
    const std::string& srcCid() const override { return _bodyData ? _bodyData->getModelFile() : emptyText; }
    const std::string& modelSrc() const override { return _bodyData ? _bodyData->getModelId() : emptyText; }
    const std::string& modelName() const override { return modelSrc(); }

    std::int32_t mount_shape() const { return mount.id; }
    void mount_shape(std::int32_t shape) {
        mount = {shape, {}};
        curState->setState(4, shape != 0);
    }
    AppearancePart mountsData() const override { return getOrCreatePart(mount, mount.id, 0); }

    std::int32_t weapon_shape() const { return weapon.id; }
    void weapon_shape(std::int32_t shape) { weapon = {shape, {}}; }
    AppearancePart weaponVo() const override { return getOrCreatePart(weapon, weapon.id, 0); }
    bool isFightAct() const override { return weapon.id != 0; }

    std::int32_t wing_shape() const { return wing.id; }
    void wing_shape(std::int32_t shape) { wing = {shape, {}}; }
    AppearancePart wingData() const override { return getOrCreatePart(wing, wing.id, WING); }

private:
    std::int32_t _beast_id = 0;
    std::shared_ptr<ZhanQiHanger> _bodyData;
    mutable PartSlot mount, weapon, wing;
};

}  // namespace client
