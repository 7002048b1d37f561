#pragma once

#include "client/config/tables/SoundConfigData.h"
#include "client/resource/UrlManager.h"

#include <optional>
#include <string>

namespace client {

/// A sound that somebody asks for, as its row of "tb_music" describes it.
struct AudioVo : SoundStruct {
    /// None, with a line in the log, when there is no such row or it makes no sense.
    static std::optional<AudioVo> of(const std::string& id);

    std::string path() const { return UrlManager::GetAudioPath(fileName); }
    /// Seconds until it is heard; the table counts frames.
    float delay() const { return delay_time / 30; }
    /// Some sounds are only played now and then. Decides at random whether this is such a moment.
    bool canPlay() const;
};

}  // namespace client
