#pragma once

#include "client/login/screens/StartEffectWindow.h"

#include <cstdint>

namespace client {

/// The first window of each login. It prepares the scene behind the login and then opens the login of the
/// platform's SDK, or LoginWindow if there is no SDK. Its button opens the SDK's login again, in case the
/// player has closed it.
class StartWindow final : public StartEffectWindow {
public:
    /// Id of the 3D scene behind the login, see GlobalVar::useLoginScene.
    static constexpr std::int32_t loginSceneId = 88888;

protected:
    void buildShowItem() override;

private:
    void onVideoLoaded(const engine::Value& argument);
    void LoadLoginScene();
    void loginSceneLoaded(std::int32_t sceneId);
    void onStartClick(const SceneObject& button);

    double lastSdkLoginTime = -999999;  // real time in seconds at which the SDK's login was last opened
};

}  // namespace client
