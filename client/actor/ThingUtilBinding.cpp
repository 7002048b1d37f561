#include "client/actor/ConstructionPlayer.h"
#include "client/actor/MouseClickEffect.h"
#include "client/actor/NpcPlayer.h"
#include "client/actor/SceneEffect.h"
#include "client/actor/ThingUtil.h"
#include "client/actor/UserPlayer.h"
#include "client/camera/CamEffectItem.h"
#include "client/data/AnData.h"
#include "client/data/StructureData.h"
#include "client/data/UsData.h"
#include "engine/script/BoundClass.h"
#include "engine/script/List.h"

#include <optional>

namespace client {
namespace {

using Util = ThingUtil;
using Scene = std::optional<std::int32_t>;  // id of a scene; nil means the scene that is shown

}  // namespace

void bindThingUtil(const engine::script::Module& module) {
    module.bindClass<Util>("ThingUtil")
        .variableWithGetter<&Util::instance>("instance")
        .method<&Util::addNpc>("addNpc")
        .method<&Util::addConstruction>("addConstruction")
        .method<&Util::addAnimal>("addAnimal")
        .method<&Util::addUser>("addUser")
        .method<&Util::addSceneEffect>("addSceneEffect")
        .method<&Util::addMouseEffect>("addMouseEffect")
        .method<&Util::add>("add")

        .method<[](Util& util, std::int64_t id, Scene sceneId) {
            return util.getThingById(id, sceneId.value_or(0));
        }>("getThingById")
        .method<[](Util& util, std::int64_t id, Scene sceneId) {
            return util.getThingByObjId(id, sceneId.value_or(0));
        }>("getThingByObjId")
        .method<[](Util& util, Scene sceneId) {
            engine::OrderedMap<std::int64_t, Util::Thing> things;
            for (const Util::Thing& thing : util.getAllSceneThings(sceneId.value_or(0)))
                things.set(thing->data()->roleId, thing);
            return things;
        }>("getAllSceneThings")
        .method<[](Util& util, Scene sceneId) {
            std::vector<std::int64_t> ids;
            for (const Util::Thing& thing : util.getAllSceneThings(sceneId.value_or(0)))
                ids.push_back(thing->data()->roleId);
            return ids;
        }>("getSceneThingIds")
        .method<&Util::onMouseDown>("onMouseDown")

        .method<[](Util& util, std::int64_t id) { util.removeThing(id); },
                [](Util& util, std::int64_t id, std::int32_t sceneId, Scene /*fightRecordId*/) {
                    util.removeThing(id, sceneId);
                },
                [](Util& util, const Util::Thing& thing, std::int32_t sceneId, Scene /*fightRecordId*/) {
                    util.removeThing(thing, sceneId);
                }>("removeThing")
        .method<&Util::removeAll>("removeAll")
        .method<&Util::removeThingsByFormationType>("removeThingsByFormationType")

        .method<&Util::hideScenePlayer>("hideScenePlayer")
        .method<&Util::showScenePlayer>("showScenePlayer")
        .method<&Util::setScenceShowHide>("setScenceShowHide")
        .method<&Util::updateFaceTitle>("updateFaceTitle")
        .method<&Util::updateNameState>("updateNameState")
        .method<&Util::updateShieldState>("updateShieldState")
        .method<&Util::checkThingPlayerEnableShadowSp>("checkThingPlayerEnableShadowSp")
        .method<&Util::findTarget>("findTarget")
        .method<&Util::isTargetSuit>("isTargetSuit")
        .method<&Util::resetTargetDir>("resetTargetDir")

        .method<&Util::getBodilyCenter>("getBodilyCenter")
        .method<&Util::getBodilySize>("getBodilySize")
        .method<&Util::getAvatarPosition>("getAvatarPosition")

        .method<&Util::initSceneConfigObject>("initSceneConfigObject")
        .method<&Util::initSceneSound>("initSceneSound")
        .method<&Util::addCamEffect>("addCamEffect")
        .method<&Util::removeCamEffect>("removeCamEffect")

        .method<&Util::hidePlayer>("hidePlayer")
        .method<&Util::showPlayer>("showPlayer")
        .method<&Util::isHidingItem>("isHidingItem")
        .method<&Util::hideListStr>("hideListStr")
        .method<&Util::clearHideList>("clearHideList");
}

}  // namespace client
