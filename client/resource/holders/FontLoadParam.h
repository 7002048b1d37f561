#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/ui/Font.h"

namespace client {

/// A loaded font of the user interface. It can't be loaded from an archive, see PackFileManager.
class FontLoadParam : public BundleLoadParam {
public:
    FontLoadParam() : BundleLoadParam(CopyToLocalFolder::never) {}

    const engine::Handle<engine::Font>& font() const { return _font; }

    void initByBytes(std::string /*bytes*/) override {}

protected:
    void onAssetsLoaded() override;

private:
    engine::Handle<engine::Font> _font;
};

}  // namespace client
