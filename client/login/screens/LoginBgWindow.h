#pragma once

#include "client/ui/windows/FullSizeWindow.h"
#include "engine/core/Handle.h"

#include <memory>
#include <string>

namespace engine {
class Texture;
}

namespace client {

class LoadRequest;
class TextField;
class Video;

/// The background of all login windows: a video, the game's logo and the notices that the law requires.
class LoginBgWindow final : public FullSizeWindow {
public:
    LoginBgWindow();
    void dispose() override;

    /// Becomes true one second after the video was started, even if it can't be loaded. Then the event
    /// "LOGIN_VIDEO_LOADED" is raised.
    static inline bool isLoadVideo = false;

protected:
    void buildShowItem() override;
    void onScreenResize(const engine::Value& argument) override;

private:
    std::shared_ptr<TextField> addText(const std::string& text);
    engine::Routine LoadLogo();
    engine::Routine awaitVideo();
    void loadPublisherInfo();
    void onAuthorLodComplete(LoadRequest& request, const engine::Value& parameter);
    void onInfoUrlClick(const std::string& url);
    void onAgeTipsClick(const SceneObject& logo);
    void onVideoLoaded();
    void onVideoComplete();
    void onBgChange(const engine::Value& path);
    void onFielVersionLoaded(const engine::Value& argument);
    /// Positions the controls for the current size of the screen.
    void placeControls();

    std::shared_ptr<AtlasImage> versionBg;
    std::shared_ptr<TextField> versionTxt;
    std::shared_ptr<AtlasImage> ageTips;  // null if SDKPlatform::ShowAgeLogo is false
    std::shared_ptr<TextField> topTxt;    // null unless the distribution channel is channel20
    std::shared_ptr<AtlasImage> infoBg;
    std::shared_ptr<TextField> infoTxt;
    std::shared_ptr<Image> tenTitle;
    std::shared_ptr<Image> loginIconImg;
    engine::Handle<engine::Texture> logoTexture;  // the texture of loginIconImg, once it is loaded
    std::shared_ptr<Video> video;
};

}  // namespace client
