#include "client/resource/loader/LoadFileType.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindLoadFileType(const engine::script::Module& module) {
    module.bindClass<LoadFileType>("LoadFileType")
        .constant("IMG", LoadFileType::IMG)
        .constant("MOTOR3D", LoadFileType::MOTOR3D)
        .constant("TXT", LoadFileType::TXT)
        .constant("LUA", LoadFileType::LUA)
        .constant("JSON", LoadFileType::JSON)
        .constant("ATLAS", LoadFileType::ATLAS)
        .constant("AUDIO", LoadFileType::AUDIO)
        .constant("FONT", LoadFileType::FONT)
        .constant("BINARY", LoadFileType::BINARY)
        .constant("MAP", LoadFileType::MAP)
        .constant("FILE_LIST", LoadFileType::FILE_LIST)
        .constant("CONFIG_FILE", LoadFileType::CONFIG_FILE)
        .constant("SHADER", LoadFileType::SHADER)
        .constant("MATS", LoadFileType::MATS)
        .constant("ZIP", LoadFileType::ZIP)
        .constant("IMG_SCENE", LoadFileType::IMG_SCENE)
        .constant("LIGHTMAP", LoadFileType::LIGHTMAP)
        .constant("PROFILE", LoadFileType::PROFILE)
        .constant("CONTROLLER", LoadFileType::CONTROLLER)
        .constant("ANIM", LoadFileType::ANIM)
        .constant("PLAYABLE", LoadFileType::PLAYABLE)
        .constant("VIDEO", LoadFileType::VIDEO)
        .constant("AB_MANIFEST", LoadFileType::AB_MANIFEST)
        .constant("SCENE_AB", LoadFileType::SCENE_AB)
        .constant("ANIMATION_CALCULUS", LoadFileType::ANIMATION_CALCULUS);
}

}  // namespace client
