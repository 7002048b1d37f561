#include "client/resource/holders/SceneABLoadParam.h"

#include "engine/core/Log.h"

namespace client {

void SceneABLoadParam::_decodeFromABFile(const engine::Handle<engine::Bundle>& abcr) {
    _ab = abcr;
    engine::log::plain("SceneABLoadParam _decodeFromABFile {}", url);
}

}  // namespace client
