#include "client/actor/PlayerEffect.h"
#include "client/actor/ThingPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/data/AnKind.h"
#include "client/data/ThingData.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <utility>

namespace client {

// Models that are attached to a thing, like the marks of buffs.

namespace {

/// Returns a condition that is true for models of this type and id.
auto hasTypeAndId(std::int32_t type, const std::string& id) {
    return [type, &id](const std::shared_ptr<PlayerEffect>& hanger) {
        return hanger->data()->type == type && (id.empty() || hanger->data()->srcId() == id);
    };
}

}  // namespace

void ThingPlayer::addHangerEffect(std::int32_t type, const std::string& id) {
    removeEffect(type, id);
    if (id.empty() || isDisposed() || !data()) return;
    const auto record = engine::make<PlayerEffectData>(id);
    if (!record->hasConfigData() || (record->isAttachedToModel() && !avatar())) return;
    record->type = type;
    const auto hanger = engine::make<PlayerEffect>(
        record, &root()->transform(), avatar() ? OtherBase::Transform(&avatar()->transform()) : nullptr);
    hanger->init();
    effectList.push_back(hanger);
    updateEffectPos();
}

void ThingPlayer::removeEffect(std::int32_t type, const std::string& hangerId) {
    std::vector<std::shared_ptr<PlayerEffect>> removedHangers;
    std::erase_if(effectList, [&, mustRemove = hasTypeAndId(type, hangerId)](const auto& hanger) {
        if (mustRemove(hanger)) removedHangers.push_back(hanger);
        return mustRemove(hanger);
    });
    for (const auto& hanger : removedHangers) hanger->dispose();
}

bool ThingPlayer::hasHangerEffect(std::int32_t type, const std::string& srcId) const {
    return std::ranges::any_of(effectList, hasTypeAndId(type, srcId));
}

void ThingPlayer::showHideEffect(std::int32_t type, const std::string& hangerId, bool isShown) {
    for (const auto& hanger : effectList)
        if (hasTypeAndId(type, hangerId)(hanger)) hanger->hide(OtherBase::hiddenOnRequest, !isShown);
}

void ThingPlayer::clearEffectList() {
    for (const auto& hanger : std::exchange(effectList, {})) hanger->dispose();
}

/// Fits the attached models to the size of the thing's body.
void ThingPlayer::updateEffectPos() const {
    if (effectList.empty()) return;
    const float scale = data()->kind == AnKind::CONSTRUCTION ? 1 : data()->scale().x;
    const engine::Vector3 size = ThingUtil::instance().getBodilySize(data()->srcCid()) * scale;
    for (const auto& hanger : effectList) {
        hanger->data()->setModelSize(size, data()->scale());
        hanger->updateState();
    }
}

void ThingPlayer::restoreAttachments() {
    for (const auto& hanger : std::vector(effectList))
        if (hanger->data()->isAttachedToModel())
            addHangerEffect(hanger->data()->type, hanger->data()->srcId());
    checkSelected();
    updateEffectPos();
}

void ThingPlayer::selected(bool isSelected) {
    if (std::exchange(_selected, isSelected) != isSelected) checkSelected();
}

/// Shows a ring at the feet of a selected NPC or monster. The ring shows whether the player can attack it.
void ThingPlayer::checkSelected() {
    removeEffect(PlayerEffect::SELECTED_EFFECT, "");
    if (!selected() || !data()) return;
    if (data()->kind == AnKind::NPC) return addHangerEffect(PlayerEffect::SELECTED_EFFECT, "target_1");
    if (data()->kind != AnKind::MONSTER) return;
    const bool canBeTarget = ThingUtil::instance().isTargetSuit(data()->roleId, false);
    addHangerEffect(PlayerEffect::SELECTED_EFFECT, !canBeTarget       ? "target_1"
                                                   : data()->isBoss() ? "target_3"
                                                                      : "target_2");
}

}  // namespace client
