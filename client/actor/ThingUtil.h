#pragma once

#include "client/config/tables/BodilyConfigData.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

class AnData;
class AnimalPlayer;
class CamEffectItem;
class ConstructionPlayer;
class MouseClickData;
class MouseClickEffect;
class NpcPlayer;
class SceneConfigData;
class SceneEffect;
class SceneEffectData;
class StructureData;
class ThingData;
class ThingPlayer;
class UIRoomData;
class UIRoomPlayer;
class UsData;
class UserPlayer;

/// The things of all scenes, each known by its record's roleId. Removing a thing disposes it. A scene id
/// below 1 means the scene that is shown, unless the function says otherwise. Main thread only.
class ThingUtil : public engine::Permanent {
public:
    static ThingUtil& instance();

    using Thing = std::shared_ptr<ThingPlayer>;

    // Each makes a thing for this record and adds it.
    std::shared_ptr<NpcPlayer> addNpc(std::int32_t sceneId, const std::shared_ptr<AnData>& data);
    std::shared_ptr<ConstructionPlayer> addConstruction(std::int32_t sceneId,
                                                        const std::shared_ptr<StructureData>& data);
    std::shared_ptr<AnimalPlayer> addAnimal(std::int32_t sceneId, const std::shared_ptr<AnData>& data,
                                            const engine::Handle<engine::SceneObject>& parent);
    std::shared_ptr<UserPlayer> addUser(std::int32_t sceneId, const std::shared_ptr<UsData>& data);
    std::shared_ptr<SceneEffect> addSceneEffect(std::int32_t sceneId, const std::shared_ptr<ThingData>& data);
    std::shared_ptr<MouseClickEffect> addMouseEffect(std::int32_t sceneId,
                                                     const std::shared_ptr<MouseClickData>& data);
    std::shared_ptr<UIRoomPlayer> addUIRoom(std::int32_t sceneId, const std::shared_ptr<UIRoomData>& data);
    /// Adds a thing to exactly this scene, and disposes another one that has its id there.
    void add(std::int32_t sceneId, const Thing& thing);

    /// Null when there is none.
    Thing getThingById(std::int64_t id, std::int32_t sceneId = 0) const;
    /// The first one whose record has this objId.
    Thing getThingByObjId(std::int64_t id, std::int32_t sceneId = 0) const;
    /// A copy in the order in which they were added, so that things can be removed while a loop runs.
    std::vector<Thing> getAllSceneThings(std::int32_t sceneId = 0) const;
    /// The one under a point of the screen, in pixels.
    Thing onMouseDown(const engine::Vector3& point) const;

    /// From whichever scene it is in.
    void removeThing(const Thing& thing);
    /// Does nothing if this scene never had a thing.
    void removeThing(const Thing& thing, std::int32_t sceneId);
    void removeThing(std::int64_t id, std::int32_t sceneId);
    /// From all scenes.
    void removeThing(std::int64_t id);
    /// The things of one AnKind, or with a number below 1 all things.
    void removeAll(std::int32_t removeType, std::int32_t sceneId);
    /// Of all scenes.
    void clear();
    /// The actors of one side of a fight; -1 of both.
    void removeThingsByFormationType(std::int32_t formationType, std::int32_t sceneId);

    /// Hides all things of the scene until showScenePlayer(), also those that are added meanwhile.
    void hideScenePlayer(std::int32_t sceneId);
    void showScenePlayer(std::int32_t sceneId);
    /// Shows or hides all things of all scenes, and switches the camera of the world on or off.
    void setScenceShowHide(bool val) const;

    // Updates for all things of a scene.
    void updateFaceTitle(std::int32_t sceneId) const;  ///< turns the names to the camera
    void updateNameState(std::int32_t sceneId) const;  ///< in exactly this scene; see PlayerData::uiShowState
    void checkNameState(ThingPlayer& thing) const;
    /// Removes the models that the player's settings hide, in exactly this scene.
    void updateShieldState(std::int32_t sceneId) const;
    void checkThingPlayerEnableShadowSp(std::int32_t sceneId) const;

    // Targets. The scripts decide who can be one.
    std::int64_t findTarget(bool isAuto) const;
    bool isTargetSuit(std::int64_t targetId, bool isAuto) const;
    void resetTargetDir(const std::string& rid, std::int32_t dir) const;

    /// Body and sounds of the model with this id, from "tb_bodily". Without a row: the usual body, no sounds.
    const BodilyConfigStruct& getBodilyConfig(const std::string& cid);
    // The box that is clicked, and where the model stands in its thing.
    const engine::Vector3& getBodilyCenter(const std::string& cid) { return getBodilyConfig(cid).center(); }
    const engine::Vector3& getBodilySize(const std::string& cid) { return getBodilyConfig(cid).size(); }
    const engine::Vector3& getAvatarPosition(const std::string& cid) {
        return getBodilyConfig(cid).position();
    }

    /// Adds the effects that always play in a scene.
    void initSceneConfigObject(std::int32_t sceneId);
    /// Fades in the music of the scene. If it has none, the old music fades out.
    void initSceneSound(std::int32_t sceneId) const;

    /// Disposes another one with the same cid.
    void addCamEffect(const std::shared_ptr<CamEffectItem>& item);
    void removeCamEffect(std::int32_t cid);

    // Players whom the scripts hide, in every scene.
    void hidePlayer(std::int64_t rid);
    void showPlayer(std::int64_t rid);
    bool isHidingItem(std::int64_t rid) const;
    std::string hideListStr() const;  ///< "12,34,"
    void clearHideList() { hideList.clear(); }

private:
    ThingUtil() = default;

    using ThingMap = engine::OrderedMap<std::int64_t, Thing>;
    /// Null for a scene that never had a thing.
    ThingMap* find(std::int32_t sceneId);
    const ThingMap* find(std::int32_t sceneId) const { return const_cast<ThingUtil*>(this)->find(sceneId); }
    void setThingsHidden(std::int32_t sceneId, bool isHidden);
    template <class T, class Record>
    std::shared_ptr<T> addNew(std::int32_t sceneId, const std::shared_ptr<Record>& data,
                              const engine::Handle<engine::SceneObject>& parent = {});
    void forget(const Thing& thing);
    bool isHidden(std::int32_t sceneId) const;
    template <class Condition>
    void removeIf(std::int32_t sceneId, const Condition& goes);

    std::map<std::int32_t, ThingMap> thingMapDic;
    std::set<std::int32_t> hiddenScenes;
    std::vector<std::int64_t> hideList;
    std::map<std::int32_t, std::shared_ptr<CamEffectItem>> camEffectDic;
    std::unordered_map<std::string, BodilyConfigStruct> bodilyConfigDic;
};

}  // namespace client
