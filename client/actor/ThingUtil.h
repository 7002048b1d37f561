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

/// The things of all scenes, found by the roleId of their records. Removing a thing disposes it. A scene id
/// below 1 means the scene that is shown, unless the function says otherwise. Main thread only.
class ThingUtil : public engine::Permanent {
public:
    static ThingUtil& instance();

    using Thing = std::shared_ptr<ThingPlayer>;

    // Each of these functions creates a thing for the record `data`, and passes it to add().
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
    /// Adds a thing to the scene `sceneId`. Here, 0 doesn't mean the scene that is shown. If the scene has
    /// another thing with the same roleId, that thing is disposed.
    void add(std::int32_t sceneId, const Thing& thing);

    /// Null if the scene has no thing with this roleId.
    Thing getThingById(std::int64_t id, std::int32_t sceneId = 0) const;
    /// The first thing whose record has this objId. Null if there is none.
    Thing getThingByObjId(std::int64_t id, std::int32_t sceneId = 0) const;
    /// The things of a scene, in the order in which they were added. Things can be removed in a loop over the
    /// result, because it is a copy.
    std::vector<Thing> getAllSceneThings(std::int32_t sceneId = 0) const;
    /// The thing at a point of the screen, which is given in pixels. Null if there is none.
    Thing onMouseDown(const engine::Vector3& point) const;

    /// Removes the thing from whichever scene it is in.
    void removeThing(const Thing& thing);
    /// Like the function above, but does nothing if the scene `sceneId` has never had any things.
    void removeThing(const Thing& thing, std::int32_t sceneId);
    void removeThing(std::int64_t id, std::int32_t sceneId);
    /// Removes the things with this roleId from all scenes.
    void removeThing(std::int64_t id);
    /// Removes the things of one kind, a constant of AnKind. A removeType below 1 removes all things.
    void removeAll(std::int32_t removeType, std::int32_t sceneId);
    /// Removes the things of all scenes.
    void clear();
    /// Removes the actors of one side of a fight, or with -1 those of both sides.
    void removeThingsByFormationType(std::int32_t formationType, std::int32_t sceneId);

    /// Hides all things of the scene until showScenePlayer(), also those that are added meanwhile.
    void hideScenePlayer(std::int32_t sceneId);
    void showScenePlayer(std::int32_t sceneId);
    /// Shows or hides all things of all scenes, and switches the camera of the world on or off.
    void setScenceShowHide(bool isShown) const;

    // Updates for all things of a scene.
    void updateFaceTitle(std::int32_t sceneId) const;  ///< turns the names towards the camera
    /// Shows or hides the names, see PlayerData::uiShowState. Ignores a scene id below 1.
    void updateNameState(std::int32_t sceneId) const;
    void checkNameState(ThingPlayer& thing) const;
    /// Removes the models that the player's settings hide. Ignores a scene id below 1.
    void updateShieldState(std::int32_t sceneId) const;
    void checkThingPlayerEnableShadowSp(std::int32_t sceneId) const;

    // Targets for the player's attacks. The scripts decide which things can be a target.
    std::int64_t findTarget(bool isAuto) const;
    bool isTargetSuit(std::int64_t targetId, bool isAuto) const;
    void resetTargetDir(const std::string& roleId, std::int32_t dir) const;

    /// Size and sounds of a model, from its row in "tb_bodily". Without a row: the default size, no sounds.
    const BodilyConfigStruct& getBodilyConfig(const std::string& cid);
    // The box that reacts to clicks on a model, and the model's position relative to its thing.
    const engine::Vector3& getBodilyCenter(const std::string& cid) { return getBodilyConfig(cid).center(); }
    const engine::Vector3& getBodilySize(const std::string& cid) { return getBodilyConfig(cid).size(); }
    const engine::Vector3& getAvatarPosition(const std::string& cid) {
        return getBodilyConfig(cid).position();
    }

    /// Adds the effects that belong to a scene and always play there.
    void initSceneConfigObject(std::int32_t sceneId);
    /// Fades in the music of the scene. If it has none, the old music fades out.
    void initSceneSound(std::int32_t sceneId) const;

    /// Stores a camera effect. An earlier one with the same cid is disposed.
    void addCamEffect(const std::shared_ptr<CamEffectItem>& item);
    void removeCamEffect(std::int32_t cid);

    // Players that the scripts hide in every scene.
    void hidePlayer(std::int64_t roleId);
    void showPlayer(std::int64_t roleId);
    bool isHidingItem(std::int64_t roleId) const;
    std::string hideListStr() const;  ///< the ids of the hidden players, like "12,34,"
    void clearHideList() { hideList.clear(); }

private:
    ThingUtil() = default;

    using ThingMap = engine::OrderedMap<std::int64_t, Thing>;
    /// The things of one scene. Null if the scene never had a thing.
    ThingMap* findThingMap(std::int32_t sceneId);
    const ThingMap* findThingMap(std::int32_t sceneId) const {
        return const_cast<ThingUtil*>(this)->findThingMap(sceneId);
    }
    void setThingsHidden(std::int32_t sceneId, bool isHidden);
    template <class T, class Record>
    std::shared_ptr<T> createThing(std::int32_t sceneId, const std::shared_ptr<Record>& data,
                                   const engine::Handle<engine::SceneObject>& parent = {});
    void removeFromMaps(const Thing& thing);
    bool isSceneHidden(std::int32_t sceneId) const;
    template <class Condition>
    void removeThingsIf(std::int32_t sceneId, const Condition& mustRemove);

    std::map<std::int32_t, ThingMap> thingMapDic;
    std::set<std::int32_t> hiddenSceneIds;
    std::vector<std::int64_t> hideList;
    std::map<std::int32_t, std::shared_ptr<CamEffectItem>> camEffectDic;
    std::unordered_map<std::string, BodilyConfigStruct> bodilyConfigDic;
};

}  // namespace client
