#pragma once

#include "engine/core/Json.h"
#include "engine/core/Value.h"
#include "engine/scene/Component.h"

#include <cstddef>
#include <cstdint>

namespace engine {
class WebRequest;
}

namespace client {

class LoadRequest;

/// The main entry object, which the boot object adds beside itself as its last step. It loads the fonts, has
/// the content brought up to date and then starts everything that needs content: shaders, message proxies,
/// scripts and tables. It lives until the end and drives the loader and the connections.
///
/// The end of the update is the event "UPDATE_END". The core raises it once; each later one comes from the
/// scripts and opens the start window, unless the player is in the middle of the login.
class GameEnter : public engine::Component {
public:
    /// None until the boot object has added it.
    static const engine::Handle<GameEnter>& Instance() { return _instance; }

    /// Takes the table that says where the package has fonts, pictures and archives. The boot object reads it
    /// before it loads any of them.
    static void onGameInfoLoaded(const engine::WebRequest& table);

    /// Frames a second of game time, measured over about a second.
    static inline float fps = 0;

protected:
    void onCreated() override;
    void onStarted() override;
    void onFixedStep() override;
    void onUpdate() override;
    void onQuit() override;

private:
    void askForUpdate();
    void loadGameFont();
    void resetCam();
    void loadFont();
    void loadNextFont();
    void onFontLoaded(LoadRequest& lr, const engine::Value& obj);
    void onFontError(LoadRequest& lr);
    void checkDoEnter();
    void enterUpdate(const engine::Value& o);
    engine::Routine loadUpdateControlFile();
    void onUpdateEnd(const engine::Value& obj);
    void openLogin();
    void onUIStateChange(const engine::Value& o);
    void getFps();

    static inline engine::Handle<GameEnter> _instance;

    engine::Json control;  // the update control file; null if it can't be read
    engine::Routine controlAnswer;

    std::size_t fontNumber = 0;
    int fontFailures = 0;  // of the current font
    bool bEnterUpdateEnd = false;

    // The frames of the running measurement.
    float passedTime = 0;
    std::int32_t frameCount = 0;
};

}  // namespace client
