#pragma once

#include "client/resource/holders/ProfileLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/core/Shared.h"
#include "engine/scene/Routine.h"

#include <string>

namespace engine {
class Volume;
}

namespace client {

/// The post-processing of the whole screen. Each scene may have a profile for it. The scene object "Global
/// Volume" has the current profile. Main thread only.
class PostProfile : public engine::Permanent {
public:
    static PostProfile& getInstance();

    /// Uses the profile of a scene, unless it is the current one already. If it can't be loaded, the old
    /// profile stays.
    void useSceneProfile(const std::string& path);
    /// Uses another profile until the next scene. Doesn't switch post-processing on or off.
    void useTemporaryProfile(const std::string& path);
    /// Switches post-processing on or off, as the player has chosen in the settings. Later scenes use the
    /// same setting.
    static void applyPostProcessingSetting(bool on);
    /// Called for scenes without post-processing.
    void switchOff();
    /// Removes the current profile and returns its file to LoadManager.
    void releaseProfile();

    /// Returns null before the first scene.
    static engine::Handle<engine::Volume> globalPostProcessingVolume();
    bool isLoading() const { return !loadingRoutine.isDone(); }

    /// Path of the latest scene's profile. Empty after this scene is unloaded, so that the next scene loads
    /// its own profile.
    std::string curGlobalVolume;

private:
    PostProfile() = default;
    engine::Routine loadProfile(std::string path, bool isForScene);

    engine::Routine loadingRoutine;
    HeldFile<ProfileLoadParam> currentProfile;
};

}  // namespace client
