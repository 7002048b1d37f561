#include "client/data/MonsterData.h"

#include "client/actor/ThingUtil.h"

namespace client {

engine::Vector3 MonsterData::position() const {
    return ThingUtil::instance().getAvatarPosition(srcCid()) * scale().x;
}

engine::Vector3 MonsterData::scale() const {
    if (_avatarScale == engine::Vector3()) _avatarScale = engine::Vector3(tableScale());
    return _avatarScale;
}

float MonsterData::tableScale() const {
    Cell cell({_configFileName, objId, "scale"});
    return aboveZeroOrOne(cell);
}

double MonsterData::actSpeed() const {
    return aniSpeed * static_cast<double>(spd > 0 ? static_cast<float>(spd) : column(known.actSpd, "spd"));
}

const std::string& MonsterData::deadSound() const {
    return ThingUtil::instance().getBodilyConfig(srcCid()).deadSound;
}

const std::string& MonsterData::strikeSound() const {
    return ThingUtil::instance().getBodilyConfig(srcCid()).strikeSound;
}

std::string MonsterData::folder(Cell& cell) {
    const std::string name = cell.as<std::string>();
    return (name.empty() ? "monster" : name) + "/";
}

float MonsterData::aboveZeroOrOne(Cell& cell) {
    const auto scale = cell.as<float>();
    return scale > 0 ? scale : 1;
}

float MonsterData::heightOrUsual(Cell& cell) {
    const auto height = cell.as<float>();
    return height != 0 ? height : 1.7f;
}

std::int32_t MonsterData::hurtTypeOfCareer(Cell& cell) {
    const auto career = cell.as<std::int32_t>();
    return career == 3 || career == 5 ? 8 : 0;
}

engine::Colour MonsterData::colourOrWhite(Cell& cell) {
    if (cell.length() == 0) return {};
    const auto part = [&](std::int32_t place) {
        return static_cast<float>(cell[place].as<std::int32_t>() & 0xff) / 255;
    };
    return {part(1), part(2), part(3), part(4)};
}

float MonsterData::widthOrUsual(Cell& cell) {
    const auto width = cell.as<float>();
    return width != 0 || cell.exists() ? width : 0.5f;
}

}  // namespace client
