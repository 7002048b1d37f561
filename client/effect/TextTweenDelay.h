#pragma once

#include "client/effect/TextTweenEffect.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class SceneObject;
}

namespace client {

/// A number or icon that flies up from an actor.
struct TextTweenData {
    std::int64_t roleId = 0;
    engine::Handle<engine::SceneObject> parent = {};  ///< null means the object "Thing"
    std::int32_t type = 0;                            ///< a TextTweenDefine::FLY_TYPE_...
    std::int32_t attSource = 0;                       ///< a TextTweenDefine::..._SOURCE
    std::int32_t buffId = 0;                          ///< only for a buff
    double num = 0;                                   ///< the number to show; only for a hit
    float aniSpeed = 1;                               ///< speed of the flight; 1 is normal, and 0 counts as 1
    /// Real time at which the text is due. Set by addTextTween().
    double delayTime = 0;
    std::int32_t flip = 1;                    ///< -1 mirrors the text
    engine::Vector3 showPos = {};             ///< relative to `parent`
    std::string altas = {}, spriteName = {};  ///< the icon; only for a skill
};

/// Lets the numbers and icons of each actor fly up one after the other, so that the player can read them all.
/// Hits wait in one queue, buffs and skills in another. Main thread only.
class TextTweenDelay : public engine::Permanent {
public:
    static TextTweenDelay& getInstance();

    /// Adds a text, and returns the number of seconds until it will be shown. No text is shown while a window
    /// hides the fight, or in a fight that scripts show as part of a story.
    float addTextTween(const TextTweenData& text);
    /// How many texts of this actor wait in the same queue as texts of the kind `attSource`.
    std::int32_t getEffCountByIdAndType(std::int64_t roleId, std::int32_t attSource) const;
    /// The texts that wait to be shown, the oldest first.
    const std::vector<TextTweenData>& waitingTexts() const { return delayList; }

    void updateFaceCam() { textEffect.updateFaceCam(); }
    /// Removes all texts that wait. Texts that already fly stay.
    void clear();
    /// Removes all texts, also those that already fly.
    void dispose();

private:
    TextTweenDelay() = default;
    void delayTextTween(float deltaTime);
    void showText(const TextTweenData& text);

    std::vector<TextTweenData> delayList;
    TextTweenEffect textEffect;
};

}  // namespace client
