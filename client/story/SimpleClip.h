#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Vector.h"
#include "engine/timeline/ClipBehaviour.h"
#include "engine/timeline/Timeline.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// One action of a cut-scene in the story window, like a line of dialogue. `clipType` selects the action, and
/// only the members for this type are used. Positions are local positions in the window. Times are in
/// seconds.
class SimpleClip final : public engine::CustomClip {
public:
    enum ClipType : std::int32_t {
        dialogue = 0,
        cameraShake = 1,
        showHero = 2,
        hideHero = 3,
        showBlack = 4,
        showWhite = 5,
        changeBg = 6,
        playend = 7,
        heroHited = 8,
        showRed = 9,
        heroGuide = 10,
        hideHeroGuide = 11
    };

    std::int32_t clipType = dialogue;

    // For clips of the types dialogue and heroGuide. Only those of the type dialogue use `type`, `heroId`,
    // `heroName` and `conEffectColor`.
    bool tweenPlay = true;  ///< the text is typed letter by letter, not shown at once
    bool autoPlay = false;  ///< not used, but stored stories have it
    std::int32_t type = 1;  ///< a DialogueBehaviour::ContentType
    std::int32_t heroId = 0;
    std::string heroName;  ///< if empty, the name of the hero `heroId` is shown
    std::string contentStr;
    std::int32_t fontSize = 24;
    engine::Colour conEffectColor{0, 0, 0, 1};
    engine::Colour conColor{1, 1, 1, 1};
    bool conFadeIn = false;
    float conStartAlpha = 0.2f;
    float conFadeInTime = 0.5f;

    // For clips of the type cameraShake.
    std::int32_t shakeLevel = 0;

    // For clips of the type showHero.
    std::int32_t showHeroId = 1001;
    float heroScale = 1;
    std::int32_t showDepth = 4;  ///< a HeroShowBehaviour::ShowDepth
    engine::Vector3 showStartPos;
    bool showTweenPos = false;
    engine::Vector3 showEndPos;
    float showTweenDura = 0.3f;  ///< not used, but stored stories have it; all moves take 0.3 s
    bool showFadeIn = false;
    float showStartAplha = 0.5f;
    float showFadeInTime = 0;
    bool showInversion = false;

    // For clips of the type hideHero.
    std::vector<std::int32_t> hideHeroIds;

    // For clips of the type showBlack.
    float blackStartAplha = 0;
    float blackBlendTime = 0;

    // For clips of the type changeBg.
    std::string bgID = "10001";

    // For clips of the type heroHited.
    std::int32_t hitedType = 0;  ///< a HeroHitedBehaviour::HitedType
    float hitedEffX = 0, hitedEffY = 0;

    // For clips of the type heroGuide.
    std::int32_t heroHeadId = 1001;
    engine::Vector3 heroHeadStartPos;
    engine::Vector3 txtBgPos;
    engine::Vector2 txtBgSize;
    engine::Vector3 txtPos;
    std::int32_t txtWidth = 581;
    float textSpeed = 1;

    std::shared_ptr<engine::ClipBehaviour> makeBehaviour(engine::TimelinePlayer& player) override;
};

}  // namespace client
