#pragma once

#include "client/login/screens/StartEffectWindow.h"

#include <cstdint>

namespace client {

/// Where each login begins. It gets the scene behind the login ready and then, by itself, calls the login of
/// the platform's SDK, or opens that of developers where there is none. Its button is for whoever has closed
/// the SDK's window.
class StartWindow final : public StartEffectWindow {
public:
    static constexpr std::int32_t loginScene = 88888;  ///< behind the login, where it has one

protected:
    void buildShowItem() override;

private:
    void onVideoLoaded(const engine::Value& argument);
    void LoadLoginScene();
    void loginSceneLoaded(std::int32_t sceneId);
    void onStartClick(const SceneObject& button);

    double time = -999999;  // in real seconds, when the SDK was last called
};

}  // namespace client
