#include "client/scene/PostProfile.h"

#include "client/core/ContainerUtil.h"
#include "client/resource/loader/AwaitedFile.h"
#include "client/scene/SceneRoutines.h"
#include "client/sdk/DeviceQuality.h"
#include "engine/render/volume/Volume.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {

PostProfile& PostProfile::getInstance() {
    static PostProfile& instance = *new PostProfile;
    return instance;
}

engine::Handle<engine::Volume> PostProfile::globalPostProcessingVolume() {
    const auto object = ContainerUtil::getConainer("Global Volume");
    return object ? object->get<engine::Volume>() : nullptr;
}

void PostProfile::useSceneProfile(const std::string& path) {
    if (std::exchange(curGlobalVolume, path) == path) return;
    loadingRoutine.stop();
    loadingRoutine = runDespiteSceneChanges(loadProfile(path, true));
}

void PostProfile::useTemporaryProfile(const std::string& path) {
    loadingRoutine.stop();
    loadingRoutine = runDespiteSceneChanges(loadProfile(path, false));
}

engine::Routine PostProfile::loadProfile(std::string path, bool isForScene) {
    AwaitedFile<ProfileLoadParam> profileFile(LoadFileType::PROFILE, path, "PostProcessVol",
                                              {.priority = 401, .keepTime = 0});
    co_await profileFile;
    const auto volume = globalPostProcessingVolume();
    if (!profileFile.file() || !volume) co_return;
    volume->profile = profileFile.file()->volumeProfile();
    currentProfile = std::move(profileFile.file());
    if (isForScene) volume->enabled(DeviceQuality::IsEnablePostProcessing());
}

void PostProfile::applyPostProcessingSetting(bool on) {
    const auto volume = globalPostProcessingVolume();
    if (!volume) return;
    volume->enabled(on);
    DeviceQuality::settingEnablePostProcessing(volume->enabled());
}

void PostProfile::switchOff() {
    releaseProfile();
    if (const auto volume = globalPostProcessingVolume()) volume->enabled(false);
}

void PostProfile::releaseProfile() {
    curGlobalVolume.clear();
    loadingRoutine.stop();
    if (const auto volume = globalPostProcessingVolume()) volume->profile = nullptr;
    currentProfile.giveBack(true);
}

}  // namespace client
