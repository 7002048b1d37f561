#include "client/data/MonsterData.h"

#include "client/actor/ThingUtil.h"

namespace client {

void MonsterData::resetDefaultSrc() {
    cachedValues = {};
    _nickName.reset();
    _avatarScale = {};
}

engine::Vector3 MonsterData::position() const {
    return ThingUtil::instance().getAvatarPosition(srcCid()) * scale().x;
}

engine::Vector3 MonsterData::scale() const {
    if (_avatarScale == engine::Vector3()) _avatarScale = engine::Vector3(scaleFromTable());
    return _avatarScale;
}

double MonsterData::actSpeed() const {
    return aniSpeed * static_cast<double>(spd > 0 ? static_cast<float>(spd)
                                                  : readCached(cachedValues.spd, &ActorRow::spd));
}

const std::string& MonsterData::deadSound() const {
    return ThingUtil::instance().getBodilyConfig(srcCid()).deadSound;
}

const std::string& MonsterData::strikeSound() const {
    return ThingUtil::instance().getBodilyConfig(srcCid()).strikeSound;
}

}  // namespace client
