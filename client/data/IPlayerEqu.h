#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// A part of an actor's appearance, like a costume, wings or a mount: the files of its model, and the bone to
/// which it is attached. An empty text means that there is no such file or bone.
class IPlayerEqu : public engine::Shared {
public:
    // The folder, the bundle in that folder, and the model in that bundle. If getFloder() returns an empty
    // text, the bundle is in the folder of the mounts.
    virtual const std::string& getFloder() const = 0;
    virtual const std::string& getModelFile() const = 0;
    virtual const std::string& getModelId() const = 0;
    // The bundle and the name of a second model.
    virtual const std::string& getModelFile2() const { return getModelFile(); }
    virtual const std::string& getModelId2() const { return getModelId(); }

    virtual const std::string& getNormalHangPoint(std::int32_t career) const = 0;
    virtual const std::string& getFightHangPoint(std::int32_t career) const = 0;
    /// Effects that are attached to this part, as ids of the table "tb_playerHanger".
    virtual const std::vector<std::string>& exEffectList() const = 0;

    // Which other parts this one hides, and what an actor can't do while he wears it.
    virtual bool shieldWeapon() const { return false; }
    virtual bool shieldMount() const { return false; }
    virtual bool shieldWing() const { return false; }
    virtual bool noJump() const { return false; }
    virtual bool noAngry() const { return false; }
    virtual std::vector<std::int32_t> getJumpActs() const { return {}; }

    std::int32_t putOnType = 0;  ///< the kind of this part, like MpData::WING; 0: another kind

protected:
    static inline const std::string emptyText;
    static inline const std::vector<std::string> emptyTexts;
};

}  // namespace client
