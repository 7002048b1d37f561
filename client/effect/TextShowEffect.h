#pragma once

#include "client/effect/WordsSprite.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// Shows the names of skills and buffs above an actor, each for one second. The newest name is at the bottom
/// and pushes the others up. Main thread only.
class TextShowEffect : public engine::Permanent {
public:
    static TextShowEffect& instance();

    static constexpr float SHOW_TIME = 1;
    static constexpr float spacingY = 0.29999998f;

    /// `showPos` is relative to `parent`. It is ignored while earlier skill or buff names are still shown
    /// above this actor.
    void addShowText(std::int64_t roleId, const engine::Vector3& showPos,
                     const engine::Handle<engine::SceneObject>& parent, const std::string& atlas,
                     const std::string& spriteName, const std::string& name);
    void clear();

private:
    struct TextShowData {
        double startTime;
        std::shared_ptr<WordsSprite> wordsSprite;
    };
    struct TextShowStruct {
        engine::Vector3 showPos;
        std::vector<TextShowData> showList;  ///< the oldest first
    };

    TextShowEffect() = default;
    void frameScript(float deltaTime);

    std::map<std::int64_t, TextShowStruct> showStructDic;  ///< by roleId
};

}  // namespace client
