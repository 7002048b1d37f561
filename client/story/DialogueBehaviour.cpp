#include "client/story/DialogueBehaviour.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/story/TimeLineUtil.h"
#include "client/ui/windows/MainWinDefine.h"

#include <fmt/format.h>

namespace client {
namespace {

constexpr float linesInBox = 3;

/// The story window uses another id for the hero 3001.
std::int32_t heroIdInStoryWindow(std::int32_t heroId) {
    return heroId == 3001 ? 1001001 : heroId;
}

}  // namespace

void DialogueBehaviour::onFrame(const engine::ClipTime& clip) {
    const bool hadLabel = hasLabel();
    TypedTextBehaviour::onFrame(clip);
    if (!hasLabel()) return;
    TimeLineUtil::getInstance().gameMode = 2;
    if (!hadLabel)
        MsgUtil::callFunc(EventNames::PLOT_CONTENT_UPDATE,
                          fmt::format("{}&{}&{}", heroIdInStoryWindow(heroId), speakerName(), contentStr));
}

engine::Handle<engine::Label> DialogueBehaviour::prepareLabel() {
    const TimeLineUtil& story = TimeLineUtil::getInstance();
    const auto contentLbl = story.component<engine::Label>("contentLbl");
    const auto sceneDesLbl = story.component<engine::Label>("sceneDesLbl");
    const auto sceneObj = story.object("sceneObj");
    const auto dialogueObj = story.object("dialogueObj");
    if (!contentLbl || !sceneDesLbl || !sceneObj || !dialogueObj) return nullptr;

    if (const auto upObject = story.object("upObject")) upObject->shown(true);
    const bool isDescription = type == Scene;
    sceneObj->shown(isDescription);
    dialogueObj->shown(!isDescription);
    if (const auto nameLbl = story.component<engine::Label>("nameLbl")) nameLbl->text(speakerName());

    const auto& label = isDescription ? sceneDesLbl : contentLbl;
    label->effect(isDescription ? engine::Label::Effect::outline : engine::Label::Effect::none);
    label->effectColour(effectColor);
    textPosition = {-315, static_cast<float>(-(MainWinDefine::V_height / 2) + 100), 0};
    label->transform().localPosition(textPosition);
    return label;
}

std::string DialogueBehaviour::speakerName() const {
    if (!heroName.empty()) return heroName;
    return heroId < 1 ? " " : TimeLineUtil::getHeroNameByID(heroId);
}

float DialogueBehaviour::typingSpeed() const {
    const TimeLineUtil& story = TimeLineUtil::getInstance();
    return story.autoNext ? story.speed : 1;
}

/// If the text is longer than its box, moves it up, so that its end can be read.
void DialogueBehaviour::onTextChanged(engine::Label& label) {
    const float boxHeight = linesInBox * (static_cast<float>(label.fontSize()) + label.spacing().y);
    const float excessHeight = static_cast<float>(label.height()) - boxHeight;
    if (excessHeight > 0) label.transform().localPosition(textPosition + engine::Vector3(0, excessHeight, 0));
}

}  // namespace client
