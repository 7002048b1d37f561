#pragma once

#include "client/ui/controls/UIComponent.h"
#include "engine/core/Callback.h"
#include "engine/render/RenderTexture.h"
#include "engine/video/VideoClip.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {
class VideoPlayer;
namespace script {
class Function;
class Table;
}  // namespace script
}  // namespace engine

namespace client {

class Image;

/// Plays a video in a window, again and again unless isLooping(false) is called. The video starts as soon as
/// the control has a path or a clip. Nothing is visible before the first frame.
class Video : public UIComponent {
public:
    using VideoLoadedCallback = engine::VoidCallback;
    using Table = engine::script::Table;
    using Function = engine::script::Function;

    /// `url` is relative to the resource root, without the file extension. If it is empty, nothing is played
    /// until url() or setOuterVideoClip() is called.
    Video(const SceneObject& parent, const std::string& url, std::int32_t w, std::int32_t h);

    const std::string& url() const { return _url; }
    /// Plays the video with this path, which must include the file extension. Before url() returns, it calls
    /// the functions that were passed to addLoadCompleteFun().
    void url(const std::string& value);
    /// Plays a clip that the caller has loaded. `url` is the clip's path without the file extension. If the
    /// control already plays the video of this path, that video continues.
    void setOuterVideoClip(const std::string& url, const engine::Handle<engine::VideoClip>& clip);

    void play();
    void pause();
    void stop();
    bool isLooping() const;
    void isLooping(bool value);
    double length() const;       ///< seconds; 0 while the length isn't known
    std::int64_t frame() const;  ///< 0 until a frame is shown
    /// The video keeps its proportions. It fills the width of the control if `fitHorizon` is true, otherwise
    /// the height.
    void setVideoAspectRatio(bool fitHorizon);

    void SetDimensions(std::int32_t w, std::int32_t h) override;
    void setDepth(std::int32_t value) override;

    void showInnerImage(bool isVisible);
    /// Sets another image that also shows the video. The image is enabled when the first frame is ready.
    void setOuterImage(const std::shared_ptr<Image>& outerImage);
    void waitFrame(float elapsed);

    /// The function is called with `content` whenever another video is set. Adding it twice has no effect.
    void addLoadCompleteFun(const Table& table, const Function& fun);
    void removeLoadCompleteFun(const Table& table, const Function& fun);
    VideoLoadedCallback videoCBFunc;

    void clearRes(bool removeNow = false);

    const engine::Class* getPoolType() const override { return &engine::Class::of<Video>(); }
    void doWhenReturnPool() override;

    // The size that was passed to the constructor, for scripts. Changing it doesn't resize the control.
    std::int32_t givenWidth;
    std::int32_t givenHeight;

protected:
    void buildShowItem() override;

private:
    void RefreshVideoUrl();
    void callLoadListeners();
    void _vPlayer_errorReceived(const std::string& message);

    std::vector<engine::Callback<void(const SceneObject&)>> loadCompleteLuaList;
    SceneObject _videoContainer;
    engine::Handle<engine::VideoPlayer> _vPlayer;
    engine::Handle<engine::RenderTexture> _renderTexture;
    std::shared_ptr<Image> _image;
    std::shared_ptr<Image> _outerImage;
    std::string _url;
};

}  // namespace client
