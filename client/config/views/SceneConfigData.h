#pragma once

#include <cstdint>
#include <string>

namespace client {

/// A row of the scripts' table "tb_scene". So far only where the scene lies.
class SceneConfigData {
public:
    static SceneConfigData getConfigDataBySceneId(std::int32_t sid) { return SceneConfigData(sid); }

    /// The path of its bundle, without the ending.
    std::string res_ab() const;

private:
    explicit SceneConfigData(std::int32_t mid) : sceneId(mid) {}
    std::string cell(const std::string& column) const;

    std::int32_t sceneId;
};

}  // namespace client
