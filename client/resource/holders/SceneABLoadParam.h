#pragma once

#include "client/resource/holders/BundleLoadParam.h"

namespace client {

/// A loaded bundle with scenes, which the engine loads by name. The bundle can't be loaded from an archive,
/// see PackFileManager.
class SceneABLoadParam : public BundleLoadParam {
public:
    SceneABLoadParam() : BundleLoadParam(CopyToLocalFolder::always) {}

    const engine::Handle<engine::Bundle>& getAB() const { return _ab; }

    bool isDone() override { return !isDecoding() && _ab; }
    void initByBytes(std::string /*bytes*/) override {}

protected:
    void _decodeFromABFile(const engine::Handle<engine::Bundle>& bundle) override;
    void onBundleOpened() override {}
};

}  // namespace client
