#pragma once

#include "client/resource/holders/ProfileLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/core/Shared.h"

namespace client {

/// The world behind a window that wants all attention. Main thread only.
class WorldBlur : public engine::Permanent {
public:
    static WorldBlur& getInstance();

    /// Once; a profile that can't be loaded leaves the world as clear as it is.
    void init();
    void setValue(float grabWidth, float grabHeight, float size) const;
    /// Before init() has loaded the profile only a forced wish is kept.
    void show(bool on, bool force);
    /// Whatever windows want; the end of it brings their wish back.
    void force(bool on);

private:
    WorldBlur() = default;
    void postProfileLoaded(LoadRequest& request, const engine::Value& param);
    void loadPostProfileError(LoadRequest& request);
    void enable(bool on) const;

    Held<ProfileLoadParam> profile;
    engine::Handle<engine::VolumeEffect> _blurVolume;
    bool isWanted = false;  ///< by windows
    bool isForced = false;
};

}  // namespace client
