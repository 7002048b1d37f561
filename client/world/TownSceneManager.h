#pragma once

#include "client/data/ConstructionData.h"
#include "engine/core/Shared.h"
#include "engine/scene/Routine.h"

#include <cstdint>
#include <memory>

namespace engine {
class Value;
}

namespace client {

class ConstructionConfigData;
class Scene3DCreater;

/// Shows the towns of players. A town is a scene with buildings; the scene's row in the table "tb_scene"
/// lists them. Each building looks as the town's owner has built it, or otherwise as its row in
/// "tb_structure" says. Main thread only.
class TownSceneManager : public engine::Permanent {
public:
    static TownSceneManager& instance();

    /// If `townSceneId` is 0, the scene of the previous town is used. `structureData` has the owner's
    /// buildings. Without it, the town is empty, except for the player's own town. At the end, even if the
    /// scene couldn't be loaded, the event "SCENE_MAIN_LOADCOMPLETE" is raised with the owner's id, unless
    /// another town was requested meanwhile.
    void showTownSceneAndInfo(std::int64_t ownerId, std::int32_t townSceneId,
                              const std::shared_ptr<ConstructionData>& structureData);
    /// Must be called when the owner has changed his buildings.
    void updateConstructions();
    /// Must be called when features of the game were unlocked or locked for the player: adds and removes the
    /// buildings that depend on these features.
    void refreshUnlockedConstructions() const;

    std::int32_t townSceneId() const { return _townSceneId; }
    /// The scene of the town. Null if it was never opened, or was destroyed.
    std::shared_ptr<Scene3DCreater> townScene() const;
    bool isSelfTownScene() const;

private:
    TownSceneManager() = default;

    void onTownSceneLoaded(std::int32_t errorId);
    void retryLoadingTownScene(const engine::Value& box);
    engine::Routine waitForBuildings();
    bool areAllBuildingsLoaded() const;
    void placeConstructions(const ConstructionData& constructionData, bool updatesExisting) const;
    void addSingleStructure(const ConstructionConfigData& row, const ConstructionVo* state) const;

    std::int32_t _townSceneId = 10104;
    std::int32_t _lastTownSceneId = _townSceneId;  ///< the town whose buildings are in the scene
    std::int64_t _curShowOwnerRoleId = 0;
    std::shared_ptr<ConstructionData> _structureData;
    engine::Routine waitingRoutine;
};

}  // namespace client
