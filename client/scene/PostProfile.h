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

/// How the whole picture looks: the profile of the object "Global Volume", which each scene may choose. Main
/// thread only.
class PostProfile : public engine::Permanent {
public:
    static PostProfile& getInstance();

    /// The look that a scene brings along. The one in place stays when it is the same, and when this one
    /// can't be loaded.
    void showForScene(const std::string& path);
    /// Another look for now; whether the picture has one at all stays.
    void show(const std::string& path);
    /// The player's own switch, which each scene obeys.
    static void switchByPlayer(bool on);
    /// The picture as it is drawn.
    void switchOff();
    /// Gives the files back, so that nothing of it shows any more.
    void giveBack();

    /// None before the first scene.
    static engine::Handle<engine::Volume> globalVolume();
    bool isLoading() const { return !loading.isDone(); }

    /// What the latest scene has asked for. Empty once that scene has gone: then the next one loads its own.
    std::string curGlobalVolume;

private:
    PostProfile() = default;
    engine::Routine load(std::string path, bool isForScene);

    engine::Routine loading;
    Held<ProfileLoadParam> shown;
};

}  // namespace client
