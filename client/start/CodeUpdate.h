#pragma once

#include "engine/core/Value.h"
#include "engine/scene/Component.h"

#include <string>

namespace client {

/// The client starts with this component of the first scene. It builds the scene objects that other code
/// finds by name, and reads for which distribution channel this build is. On a channel with an SDK, it
/// requests the start configuration from the centre server. Then, on Android, it downloads a newer patch of
/// the client's code, if there is one. Last, it adds GameEnter to its own scene object. It lives as long as
/// the game, and runs the timers and the loader.
class CodeUpdate : public engine::Component {
protected:
    void onCreated() override;
    void onStarted() override { run(start()); }
    void onFixedStep() override;
    void onUpdate() override;

private:
    engine::Routine start();

    void requestClientConfig(float elapsed);
    void OnBaseClientConfigLoaded(const std::string& text, const engine::Value& paramObj);
    void OnBaseClientConfigLoadError(const std::string& text, const engine::Value& paramObj);

    engine::Routine switchScene(std::string sceneName);

    void Next();
    engine::Routine checkNeedHotfix();
    void gotoAutoUpdate();
    static void TestTolkMenthod();
};

}  // namespace client
