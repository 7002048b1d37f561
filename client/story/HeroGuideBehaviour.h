#pragma once

#include "client/story/TypedTextBehaviour.h"
#include "engine/math/Vector.h"

#include <cstdint>

namespace client {

/// Shows the guide of the story: a portrait with a name, and a speech bubble into which the text is typed.
/// The guide stays visible until another clip hides him.
class HeroGuideBehaviour final : public TypedTextBehaviour {
public:
    std::int32_t heroHeadId = 0;  ///< 0 is the default guide; the name label then keeps its text
    /// The position of the portrait. Its name and background are placed next to it.
    engine::Vector3 headStartPos;
    engine::Vector3 txtBgPos;
    engine::Vector2 txtBgSize;
    engine::Vector3 txtPos;
    std::int32_t txtWidth = 0;
    float textSpeed = 1;

protected:
    engine::Handle<engine::Label> prepareLabel() override;
    float typingSpeed() const override { return textSpeed; }
};

}  // namespace client
