#pragma once

#include "engine/core/Value.h"
#include "engine/scene/Component.h"

#include <string>

namespace client {

/// The boot object: the first scene holds one, and everything of the client begins here. First it builds what
/// later parts find by name, learns which channel this build is for and, on a channel with an SDK, asks the
/// centre server how to go on. Then, on Android, it fetches a newer patch of the code. Last it adds
/// GameEnter to its own object. It lives as long as the game and runs the timers and the loader.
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

    engine::Routine switchScene(std::string scene);

    void Next();
    engine::Routine checkNeedHotfix();
    void gotoAutoUpdate();
    static void TestTolkMenthod();
};

}  // namespace client
