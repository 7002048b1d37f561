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

/// Plays a video in a window, over and over unless told otherwise. It starts as soon as it knows which, and
/// shows nothing before the first picture.
class Video : public UIComponent {
public:
    using VideoLoadedCallback = engine::VoidCallback;
    using Table = engine::script::Table;
    using Function = engine::script::Function;

    /// The path lies below the resource root and gets the ending of a bundle, as videos lie there under such
    /// names. None waits for url().
    Video(const SceneObject& parent, const std::string& url, std::int32_t w, std::int32_t h);

    const std::string& url() const { return _url; }
    /// Plays this path as it stands. Whoever listens hears at once that the player has it.
    void url(const std::string& value);
    /// Plays a clip that somebody has loaded from this path, which gets the ending of a bundle. The path that
    /// plays already only goes on.
    void setOuterVideoClip(const std::string& url, const engine::Handle<engine::VideoClip>& clip);

    void play();
    void pause();
    void stop();
    bool isLooping() const;
    void isLooping(bool value);
    double length() const;       ///< seconds, 0 while it isn't known
    std::int64_t frame() const;  ///< 0 until a picture is shown
    /// It fills the width or the height of the control, and keeps its shape.
    void setVideoAspectRatio(bool fitHorizon);

    void SetDimensions(std::int32_t w, std::int32_t h) override;
    void setDepth(std::int32_t value) override;

    void showInnerImage(bool value);
    /// One elsewhere that shows the video, too. It is enabled with the first picture.
    void setOuterImage(const std::shared_ptr<Image>& value);
    void waitFrame(float time);

    /// Called whenever the player got another video, with the content. Each only once.
    void addLoadCompleteFun(const Table& table, const Function& fun);
    void removeLoadCompleteFun(const Table& table, const Function& fun);
    VideoLoadedCallback videoCBFunc;

    void clearRes(bool removeNow = false);

    const engine::Class* getPoolType() const override { return &engine::Class::of<Video>(); }
    void doWhenReturnPool() override;

    // As it was made, for the scripts. A change resizes nothing.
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
