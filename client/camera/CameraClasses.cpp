#include "client/camera/CameraGyroController.h"
#include "client/camera/MirrorManager.h"
#include "engine/core/Class.h"

namespace client {

void registerCameraClasses() {
    using engine::Component;
    using engine::describe;

    describe<CameraGyroController, Component>("CameraGyroController")
        .field<&CameraGyroController::initEuler>("initEuler")
        .field<&CameraGyroController::initLocation>("initLocation")
        .field<&CameraGyroController::follower>("follower")
        .field<&CameraGyroController::aroundP>("aroundP")
        .field<&CameraGyroController::aroundP1>("aroundP1")
        .field<&CameraGyroController::vertRotateRateScale>("vertRotateRateScale")
        .field<&CameraGyroController::horiRotateRateScale>("horiRotateRateScale")
        .field<&CameraGyroController::maxRotateRate>("maxRotateRate")
        .field<&CameraGyroController::restoreRate>("restoreRate")
        .field<&CameraGyroController::restoreRateFollower>("restoreRateFollower");
    describe<MirrorManager, Component>("MirrorManager").field<&MirrorManager::Mirrors>("Mirrors");
}

}  // namespace client
