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

/// Starts the game. CodeUpdate adds this component to its own scene object, as its last step. GameEnter loads
/// the fonts, updates the content and then starts everything that needs content: shaders, message proxies,
/// scripts and tables. It lives as long as the game, and runs the loader and the connections.
///
/// The event "UPDATE_END" reports the end of the update. The client raises it once. Later, scripts raise it
/// to open the start window, unless the player is in the middle of the login.
class GameEnter : public engine::Component {
public:
    /// Null until CodeUpdate has added this component.
    static const engine::Handle<GameEnter>& Instance() { return _instance; }

    /// Passes the table "gameInfo.os" of the package to UnpackFileManager.
    static void onGameInfoLoaded(const engine::WebRequest& request);

    /// Frames per second of game time, measured over about a second.
    static inline float fps = 0;

protected:
    void onCreated() override;
    void onStarted() override;
    void onFixedStep() override;
    void onUpdate() override;
    void onQuit() override;

private:
    void requestUpdateFiles();
    void loadGameFont();
    void resetCam();
    void loadCurrentFont();
    void loadNextFont();
    void onFontLoaded(LoadRequest& request, const engine::Value& obj);
    void onFontError(LoadRequest& request);
    void checkDoEnter();
    void enterUpdate(const engine::Value& eventData);
    engine::Routine loadUpdateControlFile();
    void onUpdateEnd(const engine::Value& eventData);
    void openStartWindow();
    void onUIStateChange(const engine::Value& eventData);
    void getFps();

    static inline engine::Handle<GameEnter> _instance;

    engine::Json updateControl;  // the update control file; null if it can't be read
    engine::Routine controlFileDownload;

    std::size_t currentFontIndex = 0;
    int currentFontFailureCount = 0;
    bool bEnterUpdateEnd = false;

    // Seconds and frames since `fps` was last calculated.
    float passedTime = 0;
    std::int32_t frameCount = 0;
};

}  // namespace client
