#pragma once

#include "client/resource/holders/ProfileLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/core/Shared.h"

namespace client {

/// Blurs the 3D world behind the windows of the user interface. Main thread only.
class WorldBlur : public engine::Permanent {
public:
    static WorldBlur& getInstance();

    /// Loads the profile of the blur, unless it is loaded already. Without this profile, nothing is blurred.
    void init();
    void setValue(float grabWidth, float grabHeight, float size) const;
    /// Called by windows of the user interface to switch the blur on or off. Until the profile is loaded,
    /// calls without `isKeptUntilLoaded` are ignored.
    void show(bool on, bool isKeptUntilLoaded);
    /// Blurs the world even if no window has requested it, until this function is called with `false`.
    void force(bool on);

private:
    WorldBlur() = default;
    void postProfileLoaded(LoadRequest& request, const engine::Value& param);
    void loadPostProfileError(LoadRequest& request);
    void enable(bool on) const;

    HeldFile<ProfileLoadParam> profile;
    engine::Handle<engine::VolumeEffect> _blurVolume;
    bool isRequestedByWindow = false;
    bool isForcedByScript = false;
};

}  // namespace client
