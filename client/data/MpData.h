#pragma once

#include "client/data/ActionState.h"
#include "client/data/AnData.h"
#include "client/data/IPlayerEqu.h"

#include <cstdint>
#include <memory>

namespace client {

/// The record of an actor whose appearance has several parts, like wings or a fairy that accompanies him.
/// Each part has an id, and an object of the type IPlayerEqu, which is created when it is first needed. While
/// the actor swims, no parts are shown, and while he is transformed, only some.
class MpData : public AnData {
public:
    static constexpr std::int32_t PUT_ON_NUM = 7;
    // The kinds of parts in an actor's appearance, see IPlayerEqu::putOnType.
    static constexpr std::int32_t WING = 1;
    static constexpr std::int32_t FAIRY = 2;
    static constexpr std::int32_t FAQI = 3;
    static constexpr std::int32_t SPOOR = 4;
    static constexpr std::int32_t FASHIN_HEAD = 5;
    static constexpr std::int32_t LONGMAI = 6;
    static constexpr std::int32_t CLOAK = 7;
    static constexpr std::int32_t OTHER_EFFECT = 90;  ///< an effect that is attached to another part

    std::int32_t career = 0;
    std::int64_t transId = 0;  ///< what the actor is transformed into; 0: he isn't transformed
    /// The actor's state, with one bit for each flag. Bit 3: he is swimming. Bit 4: he is a pet on a mount.
    std::shared_ptr<ActionState> curState = engine::make<ActionState>();

    using AppearancePart = std::shared_ptr<IPlayerEqu>;
    std::int32_t fairyId() const { return fairy.id; }
    void fairyId(std::int32_t id) { fairy = {id, {}}; }
    AppearancePart fairyData() const {
        return isTransformed() ? nullptr : visiblePart(fairy, fairy.id, FAIRY);
    }
    std::int32_t faqiId() const { return faqi.id; }
    void faqiId(std::int32_t id) { faqi = {id, {}}; }
    AppearancePart faqiData() const { return isTransformed() ? nullptr : visiblePart(faqi, faqi.id, FAQI); }
    std::int32_t spoorId() const { return spoor.id; }
    void spoorId(std::int32_t id) { spoor = {id, {}}; }
    AppearancePart spoorData() const { return visiblePart(spoor, spoor.id, SPOOR); }
    std::int32_t fashionHeadId() const { return fashionHead.id; }
    void fashionHeadId(std::int32_t id) { fashionHead = {id, {}}; }
    AppearancePart fashionHeadData() const {
        return isTransformed() ? nullptr : visiblePart(fashionHead, fashionHead.id, FASHIN_HEAD);
    }
    std::int32_t longmaiId() const { return longmai.id; }
    void longmaiId(std::int32_t id) { longmai = {id, {}}; }
    AppearancePart longmaiData() const {
        return visiblePart(longmai, longmai.id + std::int64_t{1100000}, LONGMAI);
    }

    std::int32_t jinglingId() const { return isSwimming() ? 0 : _jinglingId; }
    void jinglingId(std::int32_t id) { _jinglingId = id; }
    std::int32_t cloakId() const { return _cloakId; }
    /// `id` is a row of the table "cloakInfo". cloakId() then returns the value in that row's column
    /// "illusion".
    void cloakId(std::int32_t id);

    // Only pets have these.
    std::int32_t mount_id = 0;
    virtual AppearancePart mountsData() const { return nullptr; }
    virtual AppearancePart weaponVo() const { return nullptr; }
    virtual AppearancePart wingData() const { return nullptr; }

    // For an actor that shares a mount with another actor.
    std::int32_t comountConfigId = 0;  ///< 0 if the actor rides alone or not at all
    std::int64_t comountRoleId = 0;    ///< the other actor
    std::int64_t comountOwner = 0;
    bool isInComount() const { return comountConfigId != 0; }
    bool isComountOwner() const { return isInComount() && comountOwner == roleId; }

    std::int64_t pet_id = 0;
    std::int64_t escort_id = 0;   ///< the id of the actor that this one escorts
    std::int64_t coplayerID = 0;  ///< only scripts use this

protected:
    struct PartSlot {
        std::int32_t id = 0;
        AppearancePart part;
    };
    const AppearancePart& getOrCreatePart(PartSlot& slot, std::int64_t shape, std::int32_t putOnType) const;

private:
    bool isSwimming() const { return curState->getState(3); }
    bool isTransformed() const { return transId != 0; }
    AppearancePart visiblePart(PartSlot& slot, std::int64_t shape, std::int32_t putOnType) const {
        return isSwimming() ? nullptr : getOrCreatePart(slot, shape, putOnType);
    }

    mutable PartSlot fairy, faqi, spoor, fashionHead, longmai;
    std::int32_t _jinglingId = 0;
    std::int32_t _cloakId = 0;
};

}  // namespace client
