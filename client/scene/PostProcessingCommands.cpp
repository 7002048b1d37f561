#include "client/config/views/SceneConfigData.h"
#include "client/core/GlobalVar.h"
#include "client/lua/LuaCommand.h"
#include "client/resource/UrlManager.h"
#include "client/scene/PostProfile.h"

namespace client {
namespace {

void showPostProcessingOf(std::int32_t sceneId) {
    if (!LuaConfigUtil::hasConfig({SceneConfigData::sceneConfigStr, sceneId}))
        throw engine::ArgumentError("there is no scene {}", sceneId);
    const auto scene = SceneConfigData::getConfigDataBySceneId(sceneId);
    PostProfile::getInstance().useTemporaryProfile(UrlManager::fixFileSuffix(scene->res_ab() + "_profile"));
}

}  // namespace

LuaCommands postProcessingCommands() {
    static constexpr LuaCommand commands[]{
        {102, "switches post-processing on (true) or off (false)",
         [](bool on) { PostProfile::applyPostProcessingSetting(on); }},
        {111, "uses the post-processing of the scene with this id; a table means the main scene",
         [](const engine::Value& scene) {
             showPostProcessingOf(scene.kind() == engine::Value::Kind::table ? GlobalVar::mainSceneID
                                  : scene.isNull()                           ? 0
                                                                             : roundToInteger(scene));
         }},
    };
    return commands;
}

}  // namespace client
