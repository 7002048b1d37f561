#pragma once

#include "client/ui/controls/DisplayObject.h"

#include <memory>
#include <string>

namespace client {

class AtlasImage;
class TextField;

/// The name of a skill or buff on its icon. It stands in the world and faces the main camera.
class WordsSprite final : public DisplayObject {
public:
    WordsSprite(const SceneObject& parent, const std::string& atlas, const std::string& spriteName,
                const std::string& name);

    /// Sets the height, from 0 (flat) to 1 (full height).
    void setWordsSpriteScale(float heightScale);
    void faceCam();
    void dispose() override;

private:
    std::shared_ptr<AtlasImage> _atlasImage;
    std::shared_ptr<TextField> _lable;
};

}  // namespace client
