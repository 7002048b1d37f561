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

/// One thing that a cut-scene does in the plot window. `clipType` tells which, and which of the other values
/// count. Positions are those of the window's objects, times are seconds.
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

    // dialogue and heroGuide
    bool tweenPlay = true;  ///< typed, not shown at once
    bool autoPlay = false;  ///< kept for stored stories: TimeLineUtil::autoNext decides
    std::int32_t type = 1;  ///< DialogueBehaviour::ContentType
    std::int32_t heroId = 0;
    std::string heroName;  ///< empty: the hero's own
    std::string contentStr;
    std::int32_t fontSize = 24;
    engine::Colour conEffectColor{0, 0, 0, 1};
    engine::Colour conColor{1, 1, 1, 1};
    bool conFadeIn = false;
    float conStartAlpha = 0.2f;
    float conFadeInTime = 0.5f;

    // cameraShake
    std::int32_t shakeLevel = 0;

    // showHero
    std::int32_t showHeroId = 1001;
    float heroScale = 1;
    std::int32_t showDepth = 4;  ///< HeroShowBehaviour::ShowDepth
    engine::Vector3 showStartPos;
    bool showTweenPos = false;
    engine::Vector3 showEndPos;
    float showTweenDura = 0.3f;  ///< kept for stored stories: each move takes 0.3 s
    bool showFadeIn = false;
    float showStartAplha = 0.5f;
    float showFadeInTime = 0;
    bool showInversion = false;

    // hideHero
    std::vector<std::int32_t> hideHeroIds;

    // showBlack
    float blackStartAplha = 0;
    float blackBlendTime = 0;

    // changeBg
    std::string bgID = "10001";

    // heroHited
    std::int32_t hitedType = 0;  ///< HeroHitedBehaviour::HitedType
    float hitedEffX = 0, hitedEffY = 0;

    // heroGuide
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
