#pragma once

#include "client/resource/holders/ControllerLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/scene/Component.h"

#include <string>

namespace client {

/// Lets an animation from the folder "/effects/ultracam/" move the main camera, until another animation is
/// loaded or onExitCam() is called. Main thread only.
class LensAnimationManager : public engine::Component {
public:
    /// None while there is no "camRoot".
    static engine::Handle<LensAnimationManager> instance();

    /// Nothing happens for an empty name.
    void playLensAnimation(const std::string& str);
    /// Ends the animation, or cancels its loading.
    void onExitCam();

private:
    void onLoaded(LoadRequest& request, const engine::Value& param);
    void withdraw();

    std::string awaitedPath;
    Held<ControllerLoadParam> res;
};

}  // namespace client
