#pragma once

#include "client/resource/holders/ProfileLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/core/Shared.h"
#include "engine/scene/Routine.h"

#include <string>

namespace engine {
class Volume;
}

namespace client {

/// The post-processing of the whole picture. Each scene may choose its profile, which the object "Global
/// Volume" holds. Main thread only.
class PostProfile : public engine::Permanent {
public:
    static PostProfile& getInstance();

    /// Shows the profile of a scene, unless it is shown already. If it can't be loaded, the old one stays.
    void showForScene(const std::string& path);
    /// Shows another profile for now. This switches post-processing neither on nor off.
    void show(const std::string& path);
    /// Switches post-processing on or off for the player, also in later scenes.
    static void switchByPlayer(bool on);
    /// Switches post-processing off, for a scene that has none.
    void switchOff();
    /// Removes the profile from the picture and gives its file back.
    void giveBack();

    /// None before the first scene.
    static engine::Handle<engine::Volume> globalVolume();
    bool isLoading() const { return !loading.isDone(); }

    /// The profile of the latest scene. Empty once that scene has gone, so that the next one loads its own.
    std::string curGlobalVolume;

private:
    PostProfile() = default;
    engine::Routine load(std::string path, bool isForScene);

    engine::Routine loading;
    Held<ProfileLoadParam> shown;
};

}  // namespace client
