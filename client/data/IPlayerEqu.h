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
    // Of a bundle. One without a folder lies where the mounts do.
    virtual const std::string& getFloder() const = 0;
    virtual const std::string& getModelFile() const = 0;
    virtual const std::string& getModelId() const = 0;
    // Of a second model.
    virtual const std::string& getModelFile2() const { return getModelFile(); }
    virtual const std::string& getModelId2() const { return getModelId(); }

    virtual const std::string& getNormalHangPoint(std::int32_t career) const = 0;
    virtual const std::string& getFightHangPoint(std::int32_t career) const = 0;
    /// What hangs on it in turn, by ids of "tb_playerHanger".
    virtual const std::vector<std::string>& exEffectList() const = 0;

    // Which other pieces it hides, and what its wearer can't do.
    virtual bool shieldWeapon() const { return false; }
    virtual bool shieldMount() const { return false; }
    virtual bool shieldWing() const { return false; }
    virtual bool noJump() const { return false; }
    virtual bool noAngry() const { return false; }
    virtual std::vector<std::int32_t> getJumpActs() const { return {}; }

    std::int32_t putOnType = 0;  ///< which slot it fills, see MpData; 0 is none of them

protected:
    static inline const std::string noText;
    static inline const std::vector<std::string> noTexts;
};

}  // namespace client
