#pragma once

#include "client/resource/holders/ProfileLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/core/Shared.h"

namespace client {

/// Blurs the world behind windows. Main thread only.
class WorldBlur : public engine::Permanent {
public:
    static WorldBlur& getInstance();

    /// Loads the profile of the blur, unless it is there already. Without it nothing is blurred.
    void init();
    void setValue(float grabWidth, float grabHeight, float size) const;
    /// For windows. Until the profile is loaded, a call without `force` is ignored.
    void show(bool on, bool force);
    /// Blurs the world whatever windows ask for. Afterwards their latest call of show() counts again.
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
