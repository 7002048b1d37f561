#pragma once

#include "client/data/ConstructionData.h"
#include "engine/core/Shared.h"
#include "engine/scene/Routine.h"

#include <cstdint>
#include <memory>

namespace client {

class ConstructionConfigData;
class Scene3DCreater;

/// Shows the towns. A town is a scene with the buildings that its row in "tb_scene" names. They are as the
/// owner has built them, or else as in "tb_structure". Main thread only.
class TownSceneManager : public engine::Permanent {
public:
    static TownSceneManager& instance();

    /// Scene 0 means the town that was shown last. structureData is what the owner has built: the player's
    /// own town doesn't need it, any other town is empty without it. At the end, even if the scene couldn't
    /// be loaded, the event "SCENE_MAIN_LOADCOMPLETE" has the owner's id.
    void showTownSceneAndInfo(std::int64_t ownerId, std::int32_t townSceneId,
                              const std::shared_ptr<ConstructionData>& structureData);
    /// Must be called when the owner has changed his buildings.
    void updateConstructions();
    /// Must be called when functions of the game have opened or closed for the player: adds and removes the
    /// buildings that depend on them. The others stay as they are.
    void checkConstructions() const;

    std::int32_t townSceneId() const { return _townSceneId; }
    /// Null until it is opened.
    std::shared_ptr<Scene3DCreater> townScene() const;
    bool isSelfTownScene() const;

private:
    TownSceneManager() = default;

    void onTownSceneLoaded(std::int32_t errorId);
    void tryAgain(const engine::Value& box);
    engine::Routine waitForBuildings();
    bool hasAllBuildings() const;
    void placeConstructions(const ConstructionData& town, bool replacesRecords) const;
    void addSingleStructure(const ConstructionConfigData& row, const ConstructionVo* state) const;

    std::int32_t _townSceneId = 10104;
    std::int32_t _lastTownSceneId = _townSceneId;  ///< the town whose buildings are there
    std::int64_t _curShowOwnerRoleId = 0;
    std::shared_ptr<ConstructionData> _structureData;
    engine::Routine waiting;
};

}  // namespace client
