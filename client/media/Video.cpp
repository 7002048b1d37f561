#include "client/media/Video.h"

#include "client/core/FrameTimerManager.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/UrlManager.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/UICreate.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/script/CallbackConvert.h"
#include "engine/video/VideoPlayer.h"

#include <algorithm>

namespace client {
namespace {

/// The path or URL of the newest copy of a video.
std::string videoLocation(const std::string& url) {
    const engine::Platform platform = engine::platform();
    if (platform == engine::Platform::windowsPlayer || platform == engine::Platform::windowsEditor) {
        const std::string location = UrlManager::GetServerFilePath(url);
        engine::log::info("video load webPath{}", location);
        return location;
    }
    std::string location = UrlManager::GetRealResourcesRootPath(url).rsUrl;
    engine::log::info(" --- rsUrl:{}", location);
    if (location.find("jar:file://") == location.npos)
        location = engine::text::replaceAll(location, "file://", "");
    engine::log::info(" ---final rsUrl:{}", location);
    return location;
}

}  // namespace

Video::Video(const SceneObject& parent, const std::string& url, std::int32_t w, std::int32_t h)
    : UIComponent(parent),
      givenWidth(w),
      givenHeight(h),
      _url(url.empty() ? url : UrlManager::fixFileSuffix(url)) {}

void Video::buildShowItem() {
    UIComponent::buildShowItem();
    if (!content) return;
    name("Video");
    doWhenGetOutPool();

    _renderTexture = engine::RenderTexture::make(givenWidth, givenHeight, 0);
    _videoContainer = UICreate::createHolon(content);
    _videoContainer->name("videoPlayer");
    _vPlayer = _videoContainer->add<engine::VideoPlayer>();
    _vPlayer->target(_renderTexture);
    _vPlayer->isLooping = true;
    _vPlayer->failed = {this, &Video::_vPlayer_errorReceived};
    RefreshVideoUrl();

    _image = makeChildControl<Image>();
    _image->name("image");
    _image->SetDimensions(givenWidth, givenHeight);
    _image->showTexture(_renderTexture);
    setDepth(_depth);
}

void Video::url(const std::string& value) {
    clearRes();
    _url = value;
    RefreshVideoUrl();
}

void Video::RefreshVideoUrl() {
    const auto self = shared_from_this();
    if (!_url.empty() && _vPlayer) {
        engine::log::info("video localPath {}{} , locaExists:{}", UrlManager::ResourcesRootPath(), _url,
                          LuaUtil::checkLocalFileExists(_url, false) ? "True" : "False");
        _vPlayer->url(videoLocation(_url));
        play();
    }
    callLoadListeners();
    videoCBFunc();
}

void Video::callLoadListeners() {
    const SceneObject originalContent = content;
    const auto originalListeners = loadCompleteLuaList;
    // Each listener may change the list, dispose the control, or throw an error.
    for (const auto& listener : originalListeners)
        if (std::ranges::find(loadCompleteLuaList, listener) != loadCompleteLuaList.end())
            engine::runGuarded("a listener of the video " + _url, [&] { listener(originalContent); });
}

void Video::setOuterVideoClip(const std::string& url, const engine::Handle<engine::VideoClip>& clip) {
    const auto self = shared_from_this();
    const std::string path = url.empty() ? url : UrlManager::fixFileSuffix(url);
    if (!path.empty() && path == _url) return play();
    clearRes();
    _url = path;
    if (path.empty() || !_vPlayer) return;
    _vPlayer->clip(clip);
    callLoadListeners();
    play();
    videoCBFunc();
}

void Video::play() {
    if (!_vPlayer) return;
    _vPlayer->play();
    clearRes();
    // Videos continue while the game is paused, so this timer must also run then.
    FrameTimerManager::getInstance().add("video_" + _url, 0.01f, {this, &Video::waitFrame},
                                         {.runsWhilePaused = true});
}

void Video::waitFrame(float /*elapsed*/) {
    if (frame() == 0) return;
    clearRes();
    if (_outerImage) _outerImage->setEnable(true);
}

void Video::clearRes(bool /*removeNow*/) {
    FrameTimerManager::getInstance().removeCallback({this, &Video::waitFrame});
}

void Video::pause() {
    if (_vPlayer) _vPlayer->pause();
}

void Video::stop() {
    if (_vPlayer) _vPlayer->stop();
}

bool Video::isLooping() const {
    return _vPlayer && _vPlayer->isLooping;
}

void Video::isLooping(bool value) {
    if (_vPlayer) _vPlayer->isLooping = value;
}

double Video::length() const {
    return _vPlayer ? _vPlayer->length() : 0;
}

std::int64_t Video::frame() const {
    return _vPlayer ? _vPlayer->frame() : 0;
}

void Video::setVideoAspectRatio(bool fitHorizon) {
    if (!_vPlayer) return;
    engine::log::info("setVideoAspectRatio");
    _vPlayer->fit(fitHorizon ? engine::VideoPlayer::Fit::width : engine::VideoPlayer::Fit::height);
}

void Video::SetDimensions(std::int32_t w, std::int32_t h) {
    UIComponent::SetDimensions(w, h);
    if (_renderTexture) _renderTexture->resize(w, h);
    if (_image) _image->SetDimensions(w, h);
}

void Video::setDepth(std::int32_t value) {
    UIComponent::setDepth(value);
    if (_image) _image->setDepth(value);
}

void Video::showInnerImage(bool isVisible) {
    if (_image) _image->setEnable(isVisible);
}

void Video::setOuterImage(const std::shared_ptr<Image>& outerImage) {
    _outerImage = outerImage;
    if (outerImage) outerImage->showTexture(_renderTexture);
}

void Video::addLoadCompleteFun(const Table& table, const Function& fun) {
    const auto listener = engine::script::makeMethodCallback<const SceneObject&>(table, fun);
    if (std::ranges::find(loadCompleteLuaList, listener) == loadCompleteLuaList.end())
        loadCompleteLuaList.push_back(listener);
}

void Video::removeLoadCompleteFun(const Table& table, const Function& fun) {
    std::erase(loadCompleteLuaList, engine::script::makeMethodCallback<const SceneObject&>(table, fun));
}

void Video::_vPlayer_errorReceived(const std::string& message) {
    engine::log::info("_vPlayer_errorReceived {} ,  message:{}", _vPlayer ? _vPlayer->url() : "", message);
}

void Video::doWhenReturnPool() {
    clearRes();
    UIComponent::doWhenReturnPool();
    if (content) name("Video");
    loadCompleteLuaList.clear();
    videoCBFunc = nullptr;
    // The next video gets a new texture. Otherwise an image from setOuterImage() could show that video, too.
    if (_renderTexture) _renderTexture->destroy();
    if (_videoContainer) _videoContainer->destroy();
    _outerImage = nullptr;
}

}  // namespace client
