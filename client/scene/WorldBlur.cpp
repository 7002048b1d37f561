#include "client/scene/WorldBlur.h"

#include "client/core/ContainerUtil.h"
#include "client/resource/UrlManager.h"
#include "engine/core/Log.h"
#include "engine/render/volume/Volume.h"
#include "engine/scene/SceneObject.h"

namespace client {

WorldBlur& WorldBlur::getInstance() {
    static WorldBlur& instance = *new WorldBlur;
    return instance;
}

void WorldBlur::init() {
    if (_blurVolume) return;
    LoadManager::getInstance().LoadProfile(UrlManager::fixFileSuffix("/volume/blur_profile"),
                                           {this, &WorldBlur::postProfileLoaded},
                                           {.errorFun = {this, &WorldBlur::loadPostProfileError}});
}

void WorldBlur::loadPostProfileError(LoadRequest& /*request*/) {
    engine::log::info("load blur profile error");
}

void WorldBlur::postProfileLoaded(LoadRequest& request, const engine::Value& /*param*/) {
    if (_blurVolume) return;
    profile = HeldFile<ProfileLoadParam>(request, "PostProcessVol");
    const auto blurProfile = profile ? profile->volumeProfile() : nullptr;
    if (!blurProfile) return;
    engine::SceneObject& object =
        engine::SceneObject::make("BlurVolume", ContainerUtil::getConainer("Global Volume"));
    object.add<engine::Volume>().profile = blurProfile;
    _blurVolume = blurProfile->find(engine::VolumeEffect::Kind::blur);
    setValue(2, 2, 1);
    enable(isRequestedByWindow || isForcedByScript);
}

void WorldBlur::setValue(float grabWidth, float grabHeight, float size) const {
    if (!_blurVolume) return;
    _blurVolume->set("GrabWidth", grabWidth);
    _blurVolume->set("GrabHeight", grabHeight);
    _blurVolume->set("Size", size);
}

void WorldBlur::show(bool on, bool isKeptUntilLoaded) {
    if (!_blurVolume && !isKeptUntilLoaded) return;
    isRequestedByWindow = on;
    enable(on || isForcedByScript);
}

void WorldBlur::force(bool on) {
    isForcedByScript = on;
    enable(on || isRequestedByWindow);
}

void WorldBlur::enable(bool on) const {
    if (_blurVolume) _blurVolume->set("enableEffect", on ? 1.0f : 0.0f);
}

}  // namespace client
