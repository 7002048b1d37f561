#pragma once

#include "client/resource/holders/BundleLoadParam.h"

namespace client {

/// A bundle with scenes, which the engine loads out of it by their names. It can't be read out of a packaged
/// archive.
class SceneABLoadParam : public BundleLoadParam {
public:
    SceneABLoadParam() : BundleLoadParam(LocalCopy::always) {}

    const engine::Handle<engine::Bundle>& getAB() const { return _ab; }

    bool isDone() override { return !isDecoding() && _ab; }
    void initByBytes(std::string /*bytes*/) override {}

protected:
    void _decodeFromABFile(const engine::Handle<engine::Bundle>& abcr) override;
    void onOpened() override {}
};

}  // namespace client
