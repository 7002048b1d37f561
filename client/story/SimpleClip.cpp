#include "client/story/SimpleClip.h"

#include "client/story/CameraShakeBehaviour.h"
#include "client/story/ChangeBgBehaviour.h"
#include "client/story/DialogueBehaviour.h"
#include "client/story/HeroGuideBehaviour.h"
#include "client/story/HeroHitedBehaviour.h"
#include "client/story/HeroShowBehaviour.h"
#include "client/story/HideHeroBehaviour.h"
#include "client/story/OverlayBehaviours.h"
#include "client/story/PlayableEndBehaviour.h"
#include "engine/core/Class.h"

namespace client {

std::shared_ptr<engine::ClipBehaviour> SimpleClip::makeBehaviour(engine::TimelinePlayer& /*player*/) {
    const auto write = [this](TypedTextBehaviour& text) {
        text.tweenPlay = tweenPlay;
        text.contentStr = contentStr;
        text.fontSize = fontSize;
        text.color = conColor;
        text.conFadeIn = conFadeIn;
        text.conStartAlpha = conStartAlpha;
        text.conFadeInTime = conFadeInTime;
    };
    switch (clipType) {
        case dialogue: {
            const auto made = engine::make<DialogueBehaviour>();
            write(*made);
            made->type = type;
            made->heroId = heroId;
            made->heroName = heroName;
            made->effectColor = conEffectColor;
            return made;
        }
        case cameraShake: {
            const auto made = engine::make<CameraShakeBehaviour>();
            made->shakeLevel = shakeLevel;
            return made;
        }
        case showHero: {
            const auto made = engine::make<HeroShowBehaviour>();
            made->heroId = showHeroId;
            made->heroScale = heroScale;
            made->depth = showDepth;
            made->startPos = showStartPos;
            made->tweenPos = showTweenPos;
            made->endPos = showEndPos;
            made->fadeIn = showFadeIn;
            made->startAplha = showStartAplha;
            made->fadeInTime = showFadeInTime;
            made->showInversion = showInversion;
            return made;
        }
        case hideHero: {
            const auto made = engine::make<HideHeroBehaviour>();
            made->heroIds = hideHeroIds;
            return made;
        }
        case showBlack: {
            const auto made = engine::make<ShowBlackBehaviour>();
            made->startAplha = blackStartAplha;
            made->blendTime = blackBlendTime;
            return made;
        }
        case showWhite: return engine::make<ShowWhiteBehaviour>();
        case changeBg: {
            const auto made = engine::make<ChangeBgBehaviour>();
            made->bgID = bgID;
            return made;
        }
        case playend: return engine::make<PlayableEndBehaviour>();
        case heroHited: {
            const auto made = engine::make<HeroHitedBehaviour>();
            made->hitedType = hitedType;
            made->hitedEffX = hitedEffX;
            made->hitedEffY = hitedEffY;
            return made;
        }
        case showRed: return engine::make<ShowRedBehaviour>();
        case heroGuide: {
            const auto made = engine::make<HeroGuideBehaviour>();
            write(*made);
            made->heroHeadId = heroHeadId;
            made->headStartPos = heroHeadStartPos;
            made->txtBgPos = txtBgPos;
            made->txtBgSize = txtBgSize;
            made->txtPos = txtPos;
            made->txtWidth = txtWidth;
            made->textSpeed = textSpeed;
            return made;
        }
        case hideHeroGuide: return engine::make<HideHeroGuideBehaviour>();
        default: return engine::make<SimplePlayableBehaviour>();
    }
}

void registerStoryClasses() {
    engine::describe<SimpleClip>("SimpleClip")
        .field<&SimpleClip::clipType>("clipType")
        .field<&SimpleClip::tweenPlay>("tweenPlay")
        .field<&SimpleClip::autoPlay>("autoPlay")
        .field<&SimpleClip::type>("type")
        .field<&SimpleClip::heroId>("heroId")
        .field<&SimpleClip::heroName>("heroName")
        .field<&SimpleClip::contentStr>("contentStr")
        .field<&SimpleClip::fontSize>("fontSize")
        .field<&SimpleClip::conEffectColor>("conEffectColor")
        .field<&SimpleClip::conColor>("conColor")
        .field<&SimpleClip::conFadeIn>("conFadeIn")
        .field<&SimpleClip::conStartAlpha>("conStartAlpha")
        .field<&SimpleClip::conFadeInTime>("conFadeInTime")
        .field<&SimpleClip::shakeLevel>("shakeLevel")
        .field<&SimpleClip::showHeroId>("showHeroId")
        .field<&SimpleClip::heroScale>("heroScale")
        .field<&SimpleClip::showDepth>("showDepth")
        .field<&SimpleClip::showStartPos>("showStartPos")
        .field<&SimpleClip::showTweenPos>("showTweenPos")
        .field<&SimpleClip::showEndPos>("showEndPos")
        .field<&SimpleClip::showTweenDura>("showTweenDura")
        .field<&SimpleClip::showFadeIn>("showFadeIn")
        .field<&SimpleClip::showStartAplha>("showStartAplha")
        .field<&SimpleClip::showFadeInTime>("showFadeInTime")
        .field<&SimpleClip::hideHeroIds>("hideHeroIds")
        .field<&SimpleClip::blackStartAplha>("blackStartAplha")
        .field<&SimpleClip::blackBlendTime>("blackBlendTime")
        .field<&SimpleClip::bgID>("bgID")
        .field<&SimpleClip::hitedType>("hitedType")
        .field<&SimpleClip::hitedEffX>("hitedEffX")
        .field<&SimpleClip::hitedEffY>("hitedEffY")
        .field<&SimpleClip::heroHeadId>("heroHeadId")
        .field<&SimpleClip::heroHeadStartPos>("heroHeadStartPos")
        .field<&SimpleClip::txtBgPos>("txtBgPos")
        .field<&SimpleClip::txtBgSize>("txtBgSize")
        .field<&SimpleClip::txtPos>("txtPos")
        .field<&SimpleClip::txtWidth>("txtWidth")
        .field<&SimpleClip::textSpeed>("textSpeed")
        .field<&SimpleClip::showInversion>("showInversion");
}

}  // namespace client
