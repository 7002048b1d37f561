#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// A piece of somebody's look, like a costume, a wing or a mount: where its model lies, and on which bone it
/// hangs. An empty text is none.
class IPlayerEqu : public engine::Shared {
public:
    // The folder, the bundle in it, and the model in the bundle. No folder means the one of the mounts.
    virtual const std::string& getFloder() const = 0;
    virtual const std::string& getModelFile() const = 0;
    virtual const std::string& getModelId() const = 0;
    // The same for a second model.
    virtual const std::string& getModelFile2() const { return getModelFile(); }
    virtual const std::string& getModelId2() const { return getModelId(); }

    virtual const std::string& getNormalHangPoint(std::int32_t career) const = 0;
    virtual const std::string& getFightHangPoint(std::int32_t career) const = 0;
    /// Effects that hang on this piece, as ids of "tb_playerHanger".
    virtual const std::vector<std::string>& exEffectList() const = 0;

    // Which other pieces it hides, and what its wearer can't do.
    virtual bool shieldWeapon() const { return false; }
    virtual bool shieldMount() const { return false; }
    virtual bool shieldWing() const { return false; }
    virtual bool noJump() const { return false; }
    virtual bool noAngry() const { return false; }
    virtual std::vector<std::int32_t> getJumpActs() const { return {}; }

    std::int32_t putOnType = 0;  ///< the kind of look, like MpData::WING; 0 is none of them

protected:
    static inline const std::string noText;
    static inline const std::vector<std::string> noTexts;
};

}  // namespace client
