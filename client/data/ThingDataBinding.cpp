#include "client/data/ThingData.h"
#include "client/lua/TextOrNil.h"
#include "client/scene/Scene3DCreater.h"
#include "client/scene/Scene3DManager.h"
#include "engine/script/BoundClass.h"

#include <optional>
#include <string>
#include <utility>

namespace client {

void bindThingData(const engine::script::Module& module) {
    module.bindClass<ThingData>("ThingData")
        .constructors<ThingData()>()
        .field<&ThingData::roleId>("roleId")
        .field<&ThingData::objId>("objId")
        .field<&ThingData::kind>("kind")
        .field<&ThingData::camp_id>("camp_id")
        .accessors<[](const ThingData& data) { return data.nickname(); },
                   [](ThingData& data, std::optional<std::string> name) { data.nickname(std::move(name)); }>(
            "nickname")
        .readOnlyProperty<bool, &ThingData::isBoss>("isBoss")

        .field<&ThingData::scene_id>("scene_id")
        // The scene's class isn't bound, so scripts can only check whether the scene exists.
        .getter<[](const ThingData& data) {
            return Scene3DManager::instance().getSceneBySceneId(data.scene_id);
        }>("sceneCreater")
        .field<&ThingData::px>("px")
        .field<&ThingData::py>("py")
        .field<&ThingData::pz>("pz")
        .property<float, &ThingData::dir, &ThingData::dir>("dir")
        .field<&ThingData::spd>("spd")
        .method<&ThingData::resetSpd>("resetSpd")

        .getter<&ThingData::modelFolder>("modelFolder")
        .getter<&ThingData::srcCid>("srcCid")
        .getter<&ThingData::modelSrc>("modelSrc")
        .getter<&ThingData::modelName>("modelName")
        .getter<&ThingData::defaultSrcCid>("defaultSrcCid")
        .getter<&ThingData::defaultModelSrc>("defaultModelSrc")
        .getter<&ThingData::position>("position")
        .getter<&ThingData::scale>("scale")
        .getter<&ThingData::rot>("rot")
        .field<&ThingData::mustShow>("mustShow")
        .field<&ThingData::noDelay>("noDelay")
        .field<&ThingData::IsUI>("IsUI")
        .field<&ThingData::displayLayer>("displayLayer")
        .field<&ThingData::defaultAction>("defaultAction")
        .field<&ThingData::aniSpeed>("aniSpeed")

        .property<bool, &ThingData::isShowName, &ThingData::isShowName>("isShowName")
        .property<bool, &ThingData::isShowHpBar, &ThingData::isShowHpBar>("isShowHpBar")
        .property<bool, &ThingData::showShadow, &ThingData::showShadow>("showShadow")
        .field<&ThingData::isShowBuffIcon>("isShowBuffIcon")
        .getter<&ThingData::nameHight>("nameHight")
        .getter<&ThingData::nameColor>("nameColor")

        .property<bool, &ThingData::canBeClick, &ThingData::canBeClick>("canBeClick")
        .field<&ThingData::talkFaceTarget>("talkFaceTarget")
        .field<&ThingData::isFightData>("isFightData")
        .field<&ThingData::fightPlayRecordId>("fightPlayRecordId")
        .getter<&ThingData::canChangeDir>("canChangeDir")
        .getter<&ThingData::canBeAttacked>("canBeAttacked")
        .getter<&ThingData::isDead>("isDead")
        .getter<&ThingData::flyHurtType>("flyHurtType")
        .method<&ThingData::checkBuffAction>("checkBuffAction")

        .getter<&ThingData::volume>("volume")
        .getter<[](const ThingData& data) { return textOrNil(data.deadSound()); }>("deadSound")
        .getter<[](const ThingData& data) { return textOrNil(data.strikeSound()); }>("strikeSound")

        .field<&ThingData::colorId>("colorId")
        .field<&ThingData::space_id>("space_id")
        .field<&ThingData::fight_state>("fight_state")
        .field<&ThingData::cid>("cid")
        .field<&ThingData::cid>("_cid")
        .field<&ThingData::online_time>("online_time")
        .field<&ThingData::sub_id>("sub_id")
        .field<&ThingData::createDays>("createDays");
}

}  // namespace client
