#pragma once

#include "engine/assets/Asset.h"
#include "engine/scene/Component.h"

#include <memory>
#include <string>

namespace engine {

class FontFace;

/// A TrueType or OpenType file in a bundle.
class FontFile : public Asset {
public:
    /// Throws a FormatError if `bytes` isn't a TrueType or OpenType file.
    FontFile(std::string name, std::string bytes);

    const std::shared_ptr<const FontFace>& face() const { return ownFace; }

private:
    std::shared_ptr<const FontFace> ownFace;
};

/// A font for labels. Its name is that of its scene object.
class Font : public Component {
public:
    /// If this is null, texts are written in the built-in font.
    Handle<FontFile> file;

    const std::string& name() const;
};

}  // namespace engine
