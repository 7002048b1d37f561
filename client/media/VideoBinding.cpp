#include "client/lua/LuaUtilParts.h"
#include "client/media/Video.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/VideoLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "client/ui/controls/Image.h"
#include "engine/core/Log.h"
#include "engine/script/CallbackConvert.h"
#include "engine/script/List.h"

#include <optional>

namespace client {
namespace {

constexpr float videoKeepSeconds = 30;

void preLoadVideos(const std::vector<std::string>& paths) {
    LoadManager& loader = LoadManager::getInstance();
    for (const std::string& path : paths) {
        if (UrlManager::isPathTraversal(path)) {
            engine::log::warn("the video {} isn't loaded: it lies outside the client's folders", path);
            continue;
        }
        const std::string url = UrlManager::fixFileSuffix(path);
        // If the video is already loaded, HeldFile marks it as used, so that LoadManager keeps it longer.
        if (!HeldFile<VideoLoadParam>(url, "Video"))
            loader.LoadVideo(url, {}, {.keepTime = videoKeepSeconds});
    }
}

}  // namespace

void bindVideos(LuaUtilBinding& luaUtil) {
    luaUtil.function<&preLoadVideos>("preLoadVideos");
}

void bindVideo(const engine::script::Module& module) {
    module.bindClass<Video, UIComponent>("Video")
        .constructors<Video(DisplayObject::SceneObject, std::string, std::int32_t, std::int32_t)>()
        .property<std::string, &Video::url, &Video::url>("url")
        .property<bool, &Video::isLooping, &Video::isLooping>("isLooping")
        .getter<&Video::length>("length")
        .method<&Video::frame>("frame")
        .method<&Video::play>("play")
        .method<&Video::pause>("pause")
        .method<&Video::stop>("stop")
        .method<&Video::waitFrame>("waitFrame")
        .method<&Video::setVideoAspectRatio>("setVideoAspectRatio")
        .method<&Video::setOuterVideoClip>("setOuterVideoClip")
        .method<&Video::showInnerImage>("showInnerImage")
        .method<&Video::setOuterImage>("setOuterImage")
        .method<&Video::addLoadCompleteFun>("addLoadCompleteFun")
        .method<&Video::removeLoadCompleteFun>("removeLoadCompleteFun")
        .method<[](Video& video, const std::optional<bool>& removeNow) {
            video.clearRes(removeNow.value_or(false));
        }>("clearRes")
        .field<&Video::givenWidth>("width")
        .field<&Video::givenHeight>("height")
        .field<&Video::videoCBFunc>("videoCBFunc");
}

}  // namespace client
