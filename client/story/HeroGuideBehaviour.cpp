#include "client/story/HeroGuideBehaviour.h"

#include "client/story/TimeLineUtil.h"
#include "engine/ui/Sprite.h"

namespace client {

engine::Handle<engine::Label> HeroGuideBehaviour::prepareLabel() {
    const TimeLineUtil& story = TimeLineUtil::getInstance();
    const auto heroGuideObj = story.object("heroGuideObj");
    const auto headIcon = story.component<engine::Sprite>("headIcon2");
    const auto guideLblBg = story.component<engine::Sprite>("guideLblBg");
    const auto guideLbl = story.component<engine::Label>("guideLbl");
    if (!heroGuideObj || !headIcon || !guideLblBg || !guideLbl) return nullptr;
    heroGuideObj->shown(true);

    const auto placeNearHead = [&](const char* name, float x, float y) {
        if (const auto part = story.object(name))
            part->transform().localPosition({headStartPos.x + x, headStartPos.y + y, 0});
    };
    placeNearHead("headBg", 0, -7);
    placeNearHead("headNameBg", -19, -45);
    placeNearHead("headNameLbl", -22, -47);
    headIcon->transform().localPosition(headStartPos);
    headIcon->spriteName(heroHeadId == 0 ? "ui_plot_maikef" : TimeLineUtil::getHeroIconByID(heroHeadId));
    headIcon->takeOwnSize();
    if (const auto headNameLbl = story.component<engine::Label>("headNameLbl");
        headNameLbl && heroHeadId != 0)
        headNameLbl->text(TimeLineUtil::getHeroNameByID(heroHeadId));

    guideLblBg->transform().localPosition(txtBgPos);
    guideLblBg->size(static_cast<int>(txtBgSize.x), static_cast<int>(txtBgSize.y));
    guideLbl->effect(engine::Label::Effect::none);
    guideLbl->transform().localPosition(txtPos);
    guideLbl->width(txtWidth);
    return guideLbl;
}

}  // namespace client
