#pragma once

#include "client/resource/holders/ControllerLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/scene/Component.h"

#include <string>

namespace client {

/// Lets an animation from the folder "/effects/ultracam/" move the main camera, until another animation is
/// loaded or onExitCam() is called. Main thread only.
class LensAnimationManager : public engine::Component {
public:
    /// Null while the scene has no object "camRoot".
    static engine::Handle<LensAnimationManager> instance();

    /// Loads and plays the animation `animationName`. An empty name does nothing.
    void playLensAnimation(const std::string& animationName);
    /// Ends the animation, or cancels its loading.
    void onExitCam();

private:
    void onLoaded(LoadRequest& request, const engine::Value& param);
    /// Cancels the loading of an animation.
    void cancelLoading();

    std::string loadingPath;
    HeldFile<ControllerLoadParam> res;
};

}  // namespace client
