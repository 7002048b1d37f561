#include "client/sdk/DeviceQuality.h"

#include "client/camera/CameraControl.h"
#include "client/config/views/SceneConfigData.h"
#include "client/core/LogManager.h"
#include "client/scene/PostProfile.h"
#include "client/scene/Scene3DManager.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "engine/device/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/Quality.h"
#include "engine/render/ShaderValues.h"
#include "engine/render/volume/Volume.h"
#include "engine/scene/SceneObject.h"

namespace client {
namespace {

engine::Quality& quality() {
    return engine::Quality::getInstance();
}

}  // namespace

void DeviceQuality::AppQuality() {
    setQualityLevel(5);
    quality().antiAliasing = 0;
    setAntiAliasing(0);
    changeSettingCallback();
    quality().streaming.loadsAllMipLevels = false;
    quality().wantsDepthTexture = true;
    quality().usesDynamicBatching = true;
    quality().shadowDistance = 20;
    if (engine::platform() == engine::Platform::android) quality().renderScale = 0.8f;
    if (engine::isApple()) quality().renderScale = 0.85f;
}

void DeviceQuality::changeSettingCallback() {
    engine::log::info("changeSettingCallback");
    engine::Quality::Streaming& streaming = quality().streaming;
    streaming.isOn = true;
    streaming.usesAllCameras = true;
    streaming.unloadsUnusedMipLevels = true;
    streaming.maxSkippedMipLevels = 3;
    LogManager::getInstance().showLog("supportsMipStreaming" +
                                      engine::toText(engine::Quality::Streaming::isSupported));
    quality().uploadMegabytes = 512;
    SetAsyncUploadTimeSlice(_curAUPTimeSlice);
    quality().verticalSync = 0;
}

void DeviceQuality::setQualityLevel(std::int32_t level) {
    quality().level = level;
}

void DeviceQuality::setAntiAliasing(std::int32_t level) {
    engine::log::info("setAntiAliasing {}", level);
    const auto camera = CameraControl::mainCamera();
    if (!camera) return;
    _settingAntiAtliasingLv = level;
    if (level < 0 || level > 2) return;
    camera->edgeSmoothing = 0;
    quality().samplesPerPixel = std::max(level, 1);
}

void DeviceQuality::setRenderScale(float scale, bool usesScenePrecision) {
    float precision = 0;
    if (usesScenePrecision)
        precision = SceneConfigData::getConfigDataBySceneId(Scene3DManager::instance().curShowSceneId())
                        ->render_precision();
    quality().renderScale = precision == 0 ? scale : scale * precision;
}

void DeviceQuality::SetAsyncUploadTimeSlice(std::int32_t milliseconds) {
    _curAUPTimeSlice = milliseconds;
    quality().uploadMilliseconds = milliseconds;
    engine::log::info("SetAsyncUploadTimeSlice {}", milliseconds);
}

void DeviceQuality::SetStreamingMipMapBias(float bias) {
    const auto camera = CameraControl::mainCamera();
    const auto streaming = camera ? camera->object().get<engine::TextureStreaming>() : nullptr;
    if (streaming) streaming->mipBias(bias);
}

void DeviceQuality::setLightShadow(bool on) {
    if (const auto camera = CameraControl::mainCamera()) camera->rendersShadows = on;
    if (const auto scene = Scene3DManager::instance().curShowScene()) scene->updatePlanarShadows();
}

void DeviceQuality::SetDepthOfFieldEnable(bool on) {
    const auto volume = PostProfile::globalPostProcessingVolume();
    const auto effect =
        volume && volume->profile ? volume->profile->find(engine::VolumeEffect::Kind::depthOfField) : nullptr;
    if (effect) effect->isActive = on;
}

void DeviceQuality::SetSSPREnable(bool on) {
    const auto scene = Scene3DManager::instance().curShowScene();
    const auto mirror = scene && scene->sceneRoot() ? scene->sceneRoot()->find("fs_jb") : nullptr;
    if (mirror) mirror->shown(on);
}

void DeviceQuality::SetPBREnable(bool on) {
    _pbrEnable = on;
    engine::shaderGlobals::keyword("_PBS_ON", on);
}

const std::string& DeviceQuality::gpuName() {
    static const std::string name =
        engine::text::toLowerCase(engine::deviceInfo().graphicsName + "|" + engine::deviceInfo().processor);
    return name;
}

bool DeviceQuality::isAdrenoGPU() {
    return engine::deviceInfo().graphicsName.find("Adreno") != std::string::npos;
}

}  // namespace client
