#pragma once

#include "client/data/ConstructionData.h"
#include "engine/core/Shared.h"
#include "engine/scene/Routine.h"

#include <cstdint>
#include <memory>

namespace client {

class ConstructionConfigData;
class Scene3DCreater;

/// Shows the towns. A town is a scene with buildings, those of its row in "tb_scene". They are as its owner
/// has built them or, where he has told nothing, as "tb_structure" has them. Main thread only.
class TownSceneManager : public engine::Permanent {
public:
    static TownSceneManager& instance();

    /// Scene 0 means the one that was shown last. For the own town structureData isn't needed; that of
    /// somebody else is empty without it. When all stands there, or the scene couldn't be loaded,
    /// "SCENE_MAIN_LOADCOMPLETE" tells the owner's id.
    void showTownSceneAndInfo(std::int64_t ownerId, std::int32_t townSceneId,
                              const std::shared_ptr<ConstructionData>& structureData);
    /// After a change of what the owner has built.
    void updateConstructions();
    /// After a change of what the player has reached: some buildings are there only then. The others stay as
    /// they are.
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
    std::int32_t _lastTownSceneId = _townSceneId;  ///< whose houses stand
    std::int64_t _curShowOwnerRoleId = 0;
    std::shared_ptr<ConstructionData> _structureData;
    engine::Routine waiting;
};

}  // namespace client
