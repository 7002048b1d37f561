#pragma once

#include "client/config/tables/SoundConfigData.h"
#include "client/resource/UrlManager.h"

#include <optional>
#include <string>

namespace client {

/// A sound, as its row of "tb_music" describes it.
struct AudioVo : SoundStruct {
    /// Reads the row of this sound. No value if there is no such row, or if it has errors.
    static std::optional<AudioVo> of(const std::string& id);

    std::string path() const { return UrlManager::GetAudioPath(fileName); }
    /// The pause before the sound starts, in seconds. The table has it in frames.
    float delay() const { return delay_time / 30; }
    /// Some sounds are played only sometimes. This decides at random whether the sound is played now.
    bool canPlay() const;
};

}  // namespace client
