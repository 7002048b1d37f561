#include "client/config/views/SceneConfigData.h"

#include "client/lua/LuaManager.h"

namespace client {

std::string SceneConfigData::res_ab() const {
    return "/maps/" + cell("resRoot") + "/" + cell("src_name");
}

/// Folders and files without a name of their own are called after the scene.
std::string SceneConfigData::cell(const std::string& column) const {
    const auto read = LuaManager::getInstance().getFuntion("getConfigInLua");
    const auto text = read.call<std::string>("tb_scene", sceneId, column);
    return text.empty() ? std::to_string(sceneId) : text;
}

}  // namespace client
