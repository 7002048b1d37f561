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

/// Plays a video in a window, again and again unless isLooping(false) is called. It starts as soon as there
/// is a path or a clip, and nothing is shown before its first picture.
class Video : public UIComponent {
public:
    using VideoLoadedCallback = engine::VoidCallback;
    using Table = engine::script::Table;
    using Function = engine::script::Function;

    /// The path is relative to the resource root. It gets the ending of a bundle, because the files of videos
    /// have this ending. An empty path plays nothing until url() is called.
    Video(const SceneObject& parent, const std::string& url, std::int32_t w, std::int32_t h);

    const std::string& url() const { return _url; }
    /// Plays this path, without adding an ending. Calls the listeners at once.
    void url(const std::string& value);
    /// Plays a clip that the caller has loaded from this path, which gets the ending of a bundle. If the
    /// video of this path is playing already, it just goes on.
    void setOuterVideoClip(const std::string& url, const engine::Handle<engine::VideoClip>& clip);

    void play();
    void pause();
    void stop();
    bool isLooping() const;
    void isLooping(bool value);
    double length() const;       ///< seconds, 0 while it isn't known
    std::int64_t frame() const;  ///< 0 until a picture is shown
    /// The picture fills the width or the height of the control, and keeps its proportions.
    void setVideoAspectRatio(bool fitHorizon);

    void SetDimensions(std::int32_t w, std::int32_t h) override;
    void setDepth(std::int32_t value) override;

    void showInnerImage(bool value);
    /// Another image that shows the video, too. It is enabled when the first picture is there.
    void setOuterImage(const std::shared_ptr<Image>& value);
    void waitFrame(float time);

    /// The function is called with `content` whenever another video is set. Adding it twice has no effect.
    void addLoadCompleteFun(const Table& table, const Function& fun);
    void removeLoadCompleteFun(const Table& table, const Function& fun);
    VideoLoadedCallback videoCBFunc;

    void clearRes(bool removeNow = false);

    const engine::Class* getPoolType() const override { return &engine::Class::of<Video>(); }
    void doWhenReturnPool() override;

    // The size that the constructor got, for the scripts. Changing it doesn't resize the control.
    std::int32_t givenWidth;
    std::int32_t givenHeight;

protected:
    void buildShowItem() override;

private:
    void RefreshVideoUrl();
    void callLoadComplete();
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
