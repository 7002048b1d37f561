#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/ui/Font.h"

namespace client {

/// A font of the user interface. It can't be read out of a packaged archive: then it stays empty.
class FontLoadParam : public BundleLoadParam {
public:
    FontLoadParam() : BundleLoadParam(LocalCopy::never) {}

    const engine::Handle<engine::Font>& font() const { return _font; }

    void initByBytes(std::string /*bytes*/) override {}

protected:
    void onAssetsRead() override;

private:
    engine::Handle<engine::Font> _font;
};

}  // namespace client
