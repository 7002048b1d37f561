#include "client/actor/AnimalPlayer.h"
#include "client/actor/PlayerEffect.h"
#include "client/actor/ThingUtil.h"
#include "client/data/AnKind.h"
#include "client/data/ThingData.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <utility>

namespace client {

// What hangs on an actor.

namespace {

/// Without an id every one of the type.
auto isHanger(std::int32_t type, const std::string& id) {
    return [type, &id](const std::shared_ptr<PlayerEffect>& hanger) {
        return hanger->data()->type == type && (id.empty() || hanger->data()->srcId() == id);
    };
}

}  // namespace

void AnimalPlayer::addHangerEffect(std::int32_t type, const std::string& id) {
    removeEffect(type, id);
    if (id.empty() || isDisposed() || !data()) return;
    const float scale = data()->kind == AnKind::CONSTRUCTION ? 1 : data()->scale().x;
    const auto record = engine::make<PlayerEffectData>(
        id, ThingUtil::instance().getBodilySize(data()->srcCid()) * scale, data()->scale());
    if (!record->hasConfigData() || (record->isOnModel() && !avatar())) return;
    record->type = type;
    const auto hanger = engine::make<PlayerEffect>(
        record, &root()->transform(), avatar() ? OtherBase::Transform(&avatar()->transform()) : nullptr);
    hanger->init();
    effectList.push_back(hanger);
    updateEffectPos();
}

void AnimalPlayer::removeEffect(std::int32_t type, const std::string& hangerId) {
    std::vector<std::shared_ptr<PlayerEffect>> removed;
    std::erase_if(effectList, [&, goes = isHanger(type, hangerId)](const auto& hanger) {
        if (goes(hanger)) removed.push_back(hanger);
        return goes(hanger);
    });
    for (const auto& hanger : removed) hanger->dispose();
}

bool AnimalPlayer::hasHangerEffect(std::int32_t type, const std::string& srcId) const {
    return std::ranges::any_of(effectList, isHanger(type, srcId));
}

void AnimalPlayer::showHideEffect(std::int32_t type, const std::string& hangerId, bool show) {
    for (const auto& hanger : effectList)
        if (isHanger(type, hangerId)(hanger)) hanger->hide(OtherBase::byType, !show);
}

void AnimalPlayer::showHideBuffEffects(bool show) {
    for (const auto& hanger : effectList)
        if (hanger->data()->type == PlayerEffect::BUFF_EFFECT) hanger->setEnable(show);
}

void AnimalPlayer::clearEffectList() {
    for (const auto& hanger : std::exchange(effectList, {})) hanger->dispose();
}

void AnimalPlayer::updateEffectPos() const {
    for (const auto& hanger : effectList) hanger->updateState();
}

}  // namespace client
