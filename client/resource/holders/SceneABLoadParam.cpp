#include "client/resource/holders/SceneABLoadParam.h"

#include "engine/core/Log.h"

namespace client {

void SceneABLoadParam::_decodeFromABFile(const engine::Handle<engine::Bundle>& bundle) {
    _ab = bundle;
    engine::log::info("SceneABLoadParam _decodeFromABFile {}", url);
}

}  // namespace client
