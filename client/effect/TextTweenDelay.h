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

/// A number or icon that flies up from somebody.
struct TextTweenData {
    std::int64_t roleId = 0;
    engine::Handle<engine::SceneObject> parent = {};  ///< none: the object "Thing"
    std::int32_t type = 0;                            ///< a TextTweenDefine::FLY_TYPE_...
    std::int32_t attSource = 0;                       ///< a TextTweenDefine::..._SOURCE
    std::int32_t buffId = 0;                          ///< of a buff
    double num = 0;                                   ///< of a hit
    float aniSpeed = 1;                               ///< how many times as fast it flies; 0 counts as 1
    double delayTime = 0;                             ///< when it is due; addTextTween() sets it
    std::int32_t flip = 1;                            ///< -1 mirrors it
    engine::Vector3 showPos = {};                     ///< in its parent
    std::string altas = {}, spriteName = {};          ///< of a skill
};

/// Lets the numbers and icons of each actor fly one after the other, so that all can be read: those of hits
/// in one row, and those of buffs and skills in another. Main thread only.
class TextTweenDelay : public engine::Permanent {
public:
    static TextTweenDelay& getInstance();

    /// Returns after how many seconds the text is shown. While a window hides the fight, and in a fight that
    /// scripts stage, no text is shown.
    float addTextTween(const TextTweenData& text);
    /// How many texts of this actor wait in the row for this source.
    std::int32_t getEffCountByIdAndType(std::int64_t roleId, std::int32_t attSource) const;
    /// The oldest first.
    const std::vector<TextTweenData>& waiting() const { return delayList; }

    void updateFaceCam() { textEffect.updateFaceCam(); }
    /// Removes all texts that wait. Those that fly go on.
    void clear();
    /// Also removes those that fly.
    void dispose();

private:
    TextTweenDelay() = default;
    void delayTextTween(float deltaTime);
    void show(const TextTweenData& text);

    std::vector<TextTweenData> delayList;
    TextTweenEffect textEffect;
};

}  // namespace client
