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
    const auto copyTextSettings = [this](TypedTextBehaviour& behaviour) {
        behaviour.tweenPlay = tweenPlay;
        behaviour.contentStr = contentStr;
        behaviour.fontSize = fontSize;
        behaviour.color = conColor;
        behaviour.conFadeIn = conFadeIn;
        behaviour.conStartAlpha = conStartAlpha;
        behaviour.conFadeInTime = conFadeInTime;
    };
    switch (clipType) {
        case dialogue: {
            const auto behaviour = engine::make<DialogueBehaviour>();
            copyTextSettings(*behaviour);
            behaviour->type = type;
            behaviour->heroId = heroId;
            behaviour->heroName = heroName;
            behaviour->effectColor = conEffectColor;
            return behaviour;
        }
        case cameraShake: {
            const auto behaviour = engine::make<CameraShakeBehaviour>();
            behaviour->shakeLevel = shakeLevel;
            return behaviour;
        }
        case showHero: {
            const auto behaviour = engine::make<HeroShowBehaviour>();
            behaviour->heroId = showHeroId;
            behaviour->heroScale = heroScale;
            behaviour->depth = showDepth;
            behaviour->startPos = showStartPos;
            behaviour->tweenPos = showTweenPos;
            behaviour->endPos = showEndPos;
            behaviour->fadeIn = showFadeIn;
            behaviour->startAplha = showStartAplha;
            behaviour->fadeInTime = showFadeInTime;
            behaviour->showInversion = showInversion;
            return behaviour;
        }
        case hideHero: {
            const auto behaviour = engine::make<HideHeroBehaviour>();
            behaviour->heroIds = hideHeroIds;
            return behaviour;
        }
        case showBlack: {
            const auto behaviour = engine::make<ShowBlackBehaviour>();
            behaviour->startAplha = blackStartAplha;
            behaviour->blendTime = blackBlendTime;
            return behaviour;
        }
        case showWhite: return engine::make<ShowWhiteBehaviour>();
        case changeBg: {
            const auto behaviour = engine::make<ChangeBgBehaviour>();
            behaviour->bgID = bgID;
            return behaviour;
        }
        case playend: return engine::make<PlayableEndBehaviour>();
        case heroHited: {
            const auto behaviour = engine::make<HeroHitedBehaviour>();
            behaviour->hitedType = hitedType;
            behaviour->hitedEffX = hitedEffX;
            behaviour->hitedEffY = hitedEffY;
            return behaviour;
        }
        case showRed: return engine::make<ShowRedBehaviour>();
        case heroGuide: {
            const auto behaviour = engine::make<HeroGuideBehaviour>();
            copyTextSettings(*behaviour);
            behaviour->heroHeadId = heroHeadId;
            behaviour->headStartPos = heroHeadStartPos;
            behaviour->txtBgPos = txtBgPos;
            behaviour->txtBgSize = txtBgSize;
            behaviour->txtPos = txtPos;
            behaviour->txtWidth = txtWidth;
            behaviour->textSpeed = textSpeed;
            return behaviour;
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
