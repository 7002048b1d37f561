#include "client/config/views/SceneConfigData.h"
#include "client/core/GlobalVar.h"
#include "client/lua/LuaCommand.h"
#include "client/resource/UrlManager.h"
#include "client/scene/PostProfile.h"

namespace client {
namespace {

void showLookOf(std::int32_t sceneId) {
    if (!LuaConfigUtil::hasConfig({SceneConfigData::sceneConfigStr, sceneId}))
        throw engine::ArgumentError("there is no scene {}", sceneId);
    const auto scene = SceneConfigData::getConfigDataBySceneId(sceneId);
    PostProfile::getInstance().show(UrlManager::fixFileSuffix(scene->res_ab() + "_profile"));
}

}  // namespace

LuaCommands postProcessingCommands() {
    static constexpr LuaCommand commands[]{
        {102, "gives the whole picture the look of its scene, or not",
         [](bool on) { PostProfile::switchByPlayer(on); }},
        {111, "takes the look of this scene; a table means the main one",
         [](const engine::Value& scene) {
             showLookOf(scene.kind() == engine::Value::Kind::table ? GlobalVar::mainSceneID
                        : scene.isNone()                           ? 0
                                                                   : roundedNumber(scene));
         }},
    };
    return commands;
}

}  // namespace client
