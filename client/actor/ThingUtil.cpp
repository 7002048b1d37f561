#include "client/actor/ThingUtil.h"

#include "client/actor/ConstructionPlayer.h"
#include "client/actor/MouseClickEffect.h"
#include "client/actor/NpcPlayer.h"
#include "client/actor/SceneEffect.h"
#include "client/actor/UIRoomPlayer.h"
#include "client/actor/UserPlayer.h"
#include "client/camera/CamEffectItem.h"
#include "client/camera/CameraControl.h"
#include "client/config/views/ConfigRow.h"
#include "client/config/views/SceneConfigData.h"
#include "client/core/ContainerUtil.h"
#include "client/data/AnData.h"
#include "client/data/AnKind.h"
#include "client/data/PlayerData.h"
#include "client/data/StructureData.h"
#include "client/data/UsData.h"
#include "client/lua/LuaManager.h"
#include "client/media/AudioDefine.h"
#include "client/media/AudioManager.h"
#include "client/scene/GameWorld.h"
#include "client/scene/Scene3DManager.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"
#include "engine/physics/Physics.h"

#include <algorithm>
#include <utility>

namespace client {

ThingUtil& ThingUtil::instance() {
    static ThingUtil& singleton = *new ThingUtil;
    return singleton;
}

ThingUtil::ThingMap* ThingUtil::findThingMap(std::int32_t sceneId) {
    const auto foundEntry =
        thingMapDic.find(sceneId < 1 ? Scene3DManager::instance().curShowSceneId() : sceneId);
    return foundEntry == thingMapDic.end() ? nullptr : &foundEntry->second;
}

// Adding things.

template <class T, class Record>
std::shared_ptr<T> ThingUtil::createThing(std::int32_t sceneId, const std::shared_ptr<Record>& data,
                                          const engine::Handle<engine::SceneObject>& parent) {
    if (!data) throw engine::ArgumentError("a thing needs a record");
    const auto thing = engine::make<T>(parent);
    thing->data(data);
    if (!thing->isDisposed()) add(sceneId, thing);  // scripts may have disposed the thing already
    return thing;
}

std::shared_ptr<NpcPlayer> ThingUtil::addNpc(std::int32_t sceneId, const std::shared_ptr<AnData>& data) {
    return createThing<NpcPlayer>(sceneId, data);
}

std::shared_ptr<ConstructionPlayer> ThingUtil::addConstruction(std::int32_t sceneId,
                                                               const std::shared_ptr<StructureData>& data) {
    return createThing<ConstructionPlayer>(sceneId, data);
}

std::shared_ptr<AnimalPlayer> ThingUtil::addAnimal(std::int32_t sceneId, const std::shared_ptr<AnData>& data,
                                                   const engine::Handle<engine::SceneObject>& parent) {
    return createThing<AnimalPlayer>(sceneId, data, parent);
}

std::shared_ptr<UserPlayer> ThingUtil::addUser(std::int32_t sceneId, const std::shared_ptr<UsData>& data) {
    return createThing<UserPlayer>(sceneId, data);
}

std::shared_ptr<SceneEffect> ThingUtil::addSceneEffect(std::int32_t sceneId,
                                                       const std::shared_ptr<ThingData>& data) {
    return createThing<SceneEffect>(sceneId, data);
}

std::shared_ptr<MouseClickEffect> ThingUtil::addMouseEffect(std::int32_t sceneId,
                                                            const std::shared_ptr<MouseClickData>& data) {
    return createThing<MouseClickEffect>(sceneId, data);
}

std::shared_ptr<UIRoomPlayer> ThingUtil::addUIRoom(std::int32_t sceneId,
                                                   const std::shared_ptr<UIRoomData>& data) {
    return createThing<UIRoomPlayer>(sceneId, data);
}

void ThingUtil::add(std::int32_t sceneId, const Thing& thing) {
    if (!thing || !thing->data() || thing->isDisposed())
        throw engine::ArgumentError("only a thing with a record can be added");
    ThingMap& map = thingMapDic[sceneId];
    const std::int64_t id = thing->data()->roleId;
    const Thing* existingThing = map.find(id);
    const Thing previousThing = existingThing ? *existingThing : nullptr;
    removeFromMaps(thing);
    map.remove(id);
    map.set(id, thing);
    if (previousThing && previousThing != thing) {
        // The old thing and the new one may have the same record. dispose() clears the buffs of that record,
        // so they are restored afterwards.
        const auto record = std::dynamic_pointer_cast<AnData>(thing->data());
        const auto buffs = record ? record->buffDataList : decltype(record->buffDataList)();
        previousThing->dispose();
        if (record && previousThing->data() == record) record->buffDataList = buffs;
    }
    thing->hide(ThingPlayer::inHiddenScene, isSceneHidden(sceneId));
    thing->hide(ThingPlayer::inHideList, isHidingItem(id));
}

// Finding things.

ThingUtil::Thing ThingUtil::getThingById(std::int64_t id, std::int32_t sceneId) const {
    const ThingMap* map = findThingMap(sceneId);
    const Thing* thing = map ? map->find(id) : nullptr;
    return thing && !(*thing)->isDisposed() ? *thing : nullptr;
}

ThingUtil::Thing ThingUtil::getThingByObjId(std::int64_t id, std::int32_t sceneId) const {
    if (const ThingMap* map = findThingMap(sceneId))
        for (const auto& [roleId, thing] : (*map))
            if (thing->data()->objId == id) return thing;
    return nullptr;
}

std::vector<ThingUtil::Thing> ThingUtil::getAllSceneThings(std::int32_t sceneId) const {
    std::vector<Thing> things;
    if (const ThingMap* map = findThingMap(sceneId))
        for (const auto& [id, thing] : (*map)) things.push_back(thing);
    return things;
}

ThingUtil::Thing ThingUtil::onMouseDown(const engine::Vector3& point) const {
    const auto rig = CameraControl::Instance();
    if (!rig || !rig->camState() || !GameWorld::main_camera) return nullptr;
    const auto hit = engine::castRay(GameWorld::main_camera->rayThrough({point.x, point.y}), 100,
                                     engine::layer::mask(engine::layer::actor));
    const auto id =
        hit && hit->object ? engine::tryReadNumber<std::int64_t>(hit->object->name()) : std::nullopt;
    return id ? getThingById(*id) : nullptr;
}

// Removing things.

/// Searches for the thing itself and not for its id. Scripts may have changed the id, and another thing may
/// have the previous id now.
void ThingUtil::removeFromMaps(const Thing& thing) {
    for (auto& [sceneId, map] : thingMapDic) {
        const auto foundEntry = std::ranges::find(map, thing, [](const auto& entry) { return entry.second; });
        if (foundEntry != map.end()) map.remove(std::int64_t(foundEntry->first));
    }
}

void ThingUtil::removeThing(const Thing& thing) {
    if (!thing) return;
    removeFromMaps(thing);
    thing->dispose();
}

void ThingUtil::removeThing(const Thing& thing, std::int32_t sceneId) {
    if (findThingMap(sceneId)) removeThing(thing);
}

void ThingUtil::removeThing(std::int64_t id, std::int32_t sceneId) {
    removeThing(getThingById(id, sceneId));
}

void ThingUtil::removeThing(std::int64_t id) {
    std::vector<Thing> things;
    for (const auto& [sceneId, map] : thingMapDic)
        if (const Thing* thing = map.find(id)) things.push_back(*thing);
    for (const Thing& thing : things) removeThing(thing);
}

template <class Condition>
void ThingUtil::removeThingsIf(std::int32_t sceneId, const Condition& mustRemove) {
    for (const Thing& thing : getAllSceneThings(sceneId))
        if (mustRemove(thing)) removeThing(thing);
}

void ThingUtil::clear() {
    for (const auto& [sceneId, map] : thingMapDic) removeAll(0, sceneId);
    hiddenSceneIds.clear();
}

void ThingUtil::removeAll(std::int32_t removeType, std::int32_t sceneId) {
    removeThingsIf(sceneId,
                   [&](const Thing& thing) { return removeType < 1 || thing->data()->kind == removeType; });
}

void ThingUtil::removeThingsByFormationType(std::int32_t formationType, std::int32_t sceneId) {
    removeThingsIf(sceneId, [&](const Thing& thing) {
        const auto actor = std::dynamic_pointer_cast<AnimalPlayer>(thing);
        if (!actor || formationType == -1) return actor != nullptr;
        return actor->anData() && actor->anData()->formationType == formationType;
    });
}

// Showing and hiding.

/// Whether the things of this scene are hidden. Also true for a scene that hasn't been opened yet.
bool ThingUtil::isSceneHidden(std::int32_t sceneId) const {
    const Scene3DManager& scenes = Scene3DManager::instance();
    if (hiddenSceneIds.contains(sceneId)) return true;
    const auto scene = scenes.getSceneBySceneId(sceneId);
    return sceneId != scenes.curShowSceneId() && !(scene && scene->isShown());
}

void ThingUtil::setThingsHidden(std::int32_t sceneId, bool isHidden) {
    if (sceneId < 1) sceneId = Scene3DManager::instance().curShowSceneId();
    if (isHidden)
        hiddenSceneIds.insert(sceneId);
    else
        hiddenSceneIds.erase(sceneId);
    for (const Thing& thing : getAllSceneThings(sceneId)) {
        thing->hide(ThingPlayer::inHiddenScene, isHidden);
        thing->hide(ThingPlayer::inHideList, isHidingItem(thing->data()->roleId));
    }
}

void ThingUtil::hideScenePlayer(std::int32_t sceneId) {
    setThingsHidden(sceneId, true);
}

void ThingUtil::showScenePlayer(std::int32_t sceneId) {
    setThingsHidden(sceneId, false);
}

void ThingUtil::setScenceShowHide(bool isShown) const {
    // This variable is static, because a hidden object can't be found by its name.
    static engine::Handle<engine::SceneObject> thingsParent;
    if (!thingsParent) thingsParent = ContainerUtil::getConainer("Thing");
    if (thingsParent) thingsParent->shown(isShown);
    if (const auto rig = CameraControl::Instance()) rig->setCameraEnable(isShown);
}

void ThingUtil::hidePlayer(std::int64_t roleId) {
    if (!isHidingItem(roleId)) hideList.push_back(roleId);
    if (const Thing thing = getThingById(roleId)) thing->hide(ThingPlayer::inHideList, true);
}

void ThingUtil::showPlayer(std::int64_t roleId) {
    if (std::erase(hideList, roleId) == 0) return;
    if (const Thing thing = getThingById(roleId)) thing->hide(ThingPlayer::inHideList, false);
}

bool ThingUtil::isHidingItem(std::int64_t roleId) const {
    return std::ranges::find(hideList, roleId) != hideList.end();
}

std::string ThingUtil::hideListStr() const {
    std::string text;
    for (const std::int64_t id : hideList) text += std::to_string(id) + ',';
    return text;
}

// Updates for all things of a scene, and targets for attacks.

void ThingUtil::updateFaceTitle(std::int32_t sceneId) const {
    for (const Thing& thing : getAllSceneThings(sceneId)) thing->faceToCam();
}

void ThingUtil::updateNameState(std::int32_t sceneId) const {
    if (sceneId < 1) return;
    for (const Thing& thing : getAllSceneThings(sceneId)) checkNameState(*thing);
}

void ThingUtil::checkNameState(ThingPlayer& thing) const {
    if (PlayerData::getInstance().uiShowState != 1)
        thing.hideName();
    else if (thing.canShowName())
        thing.doLoadComplete();
}

void ThingUtil::updateShieldState(std::int32_t sceneId) const {
    if (sceneId < 1) return;
    for (const Thing& thing : getAllSceneThings(sceneId)) thing->hideShield();
}

void ThingUtil::checkThingPlayerEnableShadowSp(std::int32_t sceneId) const {
    for (const Thing& thing : getAllSceneThings(sceneId))
        if (thing->data()->kind == AnKind::PLAYER) thing->setShowHideShadow();
}

std::int64_t ThingUtil::findTarget(bool isAuto) const {
    const auto id = LuaManager::getInstance().getFuntion("c_findTarget").call<std::string>(isAuto);
    return engine::tryReadNumber<std::int64_t>(id).value_or(0);
}

bool ThingUtil::isTargetSuit(std::int64_t targetId, bool isAuto) const {
    bool canBeTarget = false;
    engine::runGuarded("c_isTargetSuit", [&] {
        const auto targetCheck = LuaManager::getInstance().getFuntion("c_isTargetSuit");
        canBeTarget = targetCheck.call<bool>(std::to_string(targetId), isAuto);
    });
    return canBeTarget;
}

void ThingUtil::resetTargetDir(const std::string& roleId, std::int32_t dir) const {
    const auto id = engine::tryReadNumber<std::int64_t>(roleId);
    if (const Thing thing = id ? getThingById(*id) : nullptr) thing->direction(static_cast<float>(dir));
}

const BodilyConfigStruct& ThingUtil::getBodilyConfig(const std::string& cid) {
    constexpr const char* table = "tb_bodily";
    const auto cachedConfig = bodilyConfigDic.find(cid);
    if (cachedConfig != bodilyConfigDic.end()) return cachedConfig->second;

    static const BodilyConfigStruct defaultConfig;
    const std::optional<bool> hasRow = LuaConfigUtil::hasConfigIfScriptsLoaded({table, cid});
    if (!hasRow) return defaultConfig;  // not cached, because the scripts can't read the table yet
    if (!*hasRow) return bodilyConfigDic.emplace(cid, defaultConfig).first->second;

    BodilyConfigStruct body;
    const auto readVector = [&](const char* column, std::int32_t& hasValue, engine::Vector3& vector) {
        const TableCell cell({table, cid, column});
        if (cell.length() == 0) return;
        hasValue = 1;
        vector = cell.as<engine::Vector3>();
    };
    readVector("box_center", body.hasCenter, body._center);
    readVector("box_size", body.hasSize, body._size);
    readVector("avatar_position", body.hasPosition, body._position);
    body.deadSound = LuaConfigUtil::getConfigString({table, cid, "master_model_die"});
    body.strikeSound = LuaConfigUtil::getConfigString({table, cid, "master_model_hurt"});
    return bodilyConfigDic.emplace(cid, std::move(body)).first->second;
}

// Effects and music of a scene.

void ThingUtil::initSceneConfigObject(std::int32_t sceneId) {
    constexpr std::int64_t firstEffectId = 70000;
    const auto row = SceneConfigData::getConfigDataBySceneId(sceneId);
    std::int64_t id = firstEffectId;
    for (const auto& effect : row->sceneEffects()) {
        const auto data = engine::make<SceneEffectData>();
        data->kind = AnKind::SCENE_EFFECT;
        data->roleId = id++;
        data->scene_id = sceneId;
        data->px = effect->posX();
        data->py = effect->posY();
        data->pz = effect->posZ();
        data->rotX = effect->rotX();
        data->rotY = effect->rotY();
        data->rotZ = effect->rotZ();
        data->scaX = effect->scaX();
        data->scaY = effect->scaY();
        data->scaZ = effect->scaZ();
        data->effectFile = effect->effectFile();
        data->effectName = effect->effectName();
        data->canBeClick(false);
        data->showShadow(false);
        data->noDelay = true;  // these effects are part of the scene, so they don't wait for other models
        addSceneEffect(sceneId, data);
    }
}

void ThingUtil::initSceneSound(std::int32_t sceneId) const {
    const std::string& music = SceneConfigData::getConfigDataBySceneId(sceneId)->music();
    if (music.empty()) {
        // Music can't fade out during a voice message, so the old music just stops.
        if (AudioManager::isPlaying(AudioDefine::CHAT_PLAYER, "")) AudioManager::stop(AudioDefine::BG_PLAYER);
        return AudioManager::allMusicDownTo(0, AudioDefine::BG_PLAYER);
    }
    AudioManager::play(music);
    AudioManager::allMusicDownTo(0, AudioDefine::BG_PLAYER, false, false);
    AudioManager::allMusicDownTo(1, AudioDefine::BG_PLAYER);
}

void ThingUtil::addCamEffect(const std::shared_ptr<CamEffectItem>& item) {
    if (!item) return;
    const auto previousEffect = std::exchange(camEffectDic[item->cid], item);
    if (previousEffect && previousEffect != item) previousEffect->dispose();
}

void ThingUtil::removeCamEffect(std::int32_t cid) {
    const auto removedEffect = camEffectDic.extract(cid);
    if (removedEffect) removedEffect.mapped()->dispose();
}

}  // namespace client
