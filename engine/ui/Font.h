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
    /// Throws a FormatError for anything else.
    FontFile(std::string name, std::string bytes);

    const std::shared_ptr<const FontFace>& face() const { return ownFace; }

private:
    std::shared_ptr<const FontFace> ownFace;
};

/// Letters to write with. It has the name of its object.
class Font : public Component {
public:
    /// Without one, texts are written in the built-in letters.
    Handle<FontFile> file;

    const std::string& name() const;
};

}  // namespace engine
