#include "client/sdk/DeviceQuality.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindDeviceQuality(const engine::script::Module& module) {
    module.bindClass<DeviceQuality>("DeviceQuality")
        .function<&DeviceQuality::AppQuality>("AppQuality")
        .function<&DeviceQuality::changeSettingCallback>("changeSettingCallback")
        .function<&DeviceQuality::setQualityLevel>("setQualityLevel")
        .function<&DeviceQuality::setAntiAliasing>("setAntiAliasing")
        .function<&DeviceQuality::revertSettingAntiAliasing>("revertSettingAntiAliasing")
        .variable<&DeviceQuality::playerRenderScale>("playerRenderScale")
        .function<[](float scale) { DeviceQuality::playerRenderScale = scale; }>("setPlayerRenderScale")
        .function<&DeviceQuality::setRenderScale>("setRenderScale")
        .function<&DeviceQuality::SetAsyncUploadTimeSlice>("SetAsyncUploadTimeSlice")
        .function<&DeviceQuality::resetDefaultAsyncUploadTimeSlice>("resetDefaultAsyncUploadTimeSlice")
        .function<&DeviceQuality::SetStreamingMipMapBias>("SetStreamingMipMapBias")
        .function<&DeviceQuality::setLightShadow>("setLightShadow")
        .variableWithGetter<&DeviceQuality::pbrEnable>("pbrEnable")
        .function<&DeviceQuality::SetPBREnable>("SetPBREnable")
        .function<&DeviceQuality::settingEnablePostProcessing>("settingEnablePostProcessing")
        .function<&DeviceQuality::IsEnablePostProcessing>("IsEnablePostProcessing")
        .function<&DeviceQuality::SetDepthOfFieldEnable>("SetDepthOfFieldEnable")
        .function<&DeviceQuality::SetSSPREnable>("SetSSPREnable")
        .function<&DeviceQuality::gpuName>("gpuName")
        .function<&DeviceQuality::isAdrenoGPU>("isAdrenoGPU");
}

}  // namespace client
