#include "client/world/TownSceneManager.h"

#include "client/actor/ConstructionPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/config/views/SceneConfigData.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnKind.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/data/StructureData.h"
#include "client/scene/Scene3DCreater.h"
#include "client/scene/Scene3DManager.h"
#include "client/scene/SceneRoutines.h"
#include "client/ui/windows/MessageBox.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/Graphics.h"

#include <algorithm>
#include <utility>

namespace client {

TownSceneManager& TownSceneManager::instance() {
    static TownSceneManager& singleton = *new TownSceneManager;
    return singleton;
}

std::shared_ptr<Scene3DCreater> TownSceneManager::townScene() const {
    return Scene3DManager::instance().getSceneBySceneId(_townSceneId);
}

bool TownSceneManager::isSelfTownScene() const {
    return PlayerData::getInstance().data().roleId == _curShowOwnerRoleId;
}

void TownSceneManager::showTownSceneAndInfo(std::int64_t ownerId, std::int32_t townSceneId,
                                            const std::shared_ptr<ConstructionData>& structureData) {
    _curShowOwnerRoleId = ownerId;
    _structureData = structureData;
    if (townSceneId > 0) _townSceneId = townSceneId;
    waitingRoutine.stop();
    const auto onLoaded = [this, sceneId = _townSceneId](std::int32_t errorId) {
        if (sceneId == _townSceneId) onTownSceneLoaded(errorId);  // otherwise another town is already loading
    };
    Scene3DManager::instance().OpenSceneBySceneId(_townSceneId, onLoaded, true, 0);
}

void TownSceneManager::onTownSceneLoaded(std::int32_t errorId) {
    if (errorId != 0) {
        engine::log::error("town {} can't be shown: error {}", _townSceneId, errorId);
        // The player may decline to try again: the rest of the game works without the town.
        MessageBox{.des = LangDefine::getValue(LangDefine::updateFailedTextId),
                   .type = MessageBox::question,
                   .onSubClick = {this, &TownSceneManager::retryLoadingTownScene},
                   .mustBeAnswered = true}
            .open();
    }
    // Continues even after an error, because the loading screen stays until waitForBuildings() has ended.
    updateConstructions();
    waitingRoutine = runDespiteSceneChanges(waitForBuildings());
}

void TownSceneManager::retryLoadingTownScene(const engine::Value& /*box*/) {
    // Scripts may have taken the player to another scene meanwhile.
    if (Scene3DManager::instance().curShowSceneId() == _townSceneId)
        showTownSceneAndInfo(_curShowOwnerRoleId, _townSceneId, _structureData);
}

/// Keeps the loading screen open until all buildings can be seen, but only for a few seconds, because the
/// files of a building may be missing.
engine::Routine TownSceneManager::waitForBuildings() {
    constexpr double maxWaitSeconds = 5;
    const double deadline = engine::realSeconds() + maxWaitSeconds;
    const auto mustKeepWaiting = [&] {
        return engine::realSeconds() < deadline &&
               Scene3DManager::instance().curShowSceneId() == _townSceneId;
    };
    while (mustKeepWaiting() && !areAllBuildingsLoaded()) co_await engine::nextFrame();
    do co_await engine::nextFrame();
    while (mustKeepWaiting() && !engine::Graphics::isPictureComplete());
    if (townScene())  // otherwise the player has logged out
        MsgUtil::callFunc(EventsDefine::SCENE_MAIN_LOADCOMPLETE, _curShowOwnerRoleId);
}

bool TownSceneManager::areAllBuildingsLoaded() const {
    return std::ranges::all_of(ThingUtil::instance().getAllSceneThings(_townSceneId), [](const auto& thing) {
        return !thing->data() || thing->data()->kind != AnKind::CONSTRUCTION ||
               thing->loadState == ThingPlayer::ready;
    });
}

void TownSceneManager::updateConstructions() {
    if (isSelfTownScene())
        _structureData = std::static_pointer_cast<ConstructionData>(
            PlayerData::getInstance().constructionData().shared_from_this());
    // A copy, because scripts are called for each building and may show another town.
    const auto constructionData = _structureData;
    const std::int32_t previousTownId = std::exchange(_lastTownSceneId, _townSceneId);
    if (previousTownId != _townSceneId || !constructionData)
        ThingUtil::instance().removeAll(AnKind::CONSTRUCTION, previousTownId);
    if (constructionData) placeConstructions(*constructionData, /*updatesExisting=*/true);
}

void TownSceneManager::refreshUnlockedConstructions() const {
    const auto scene = townScene();
    const bool isTownLoaded = scene && scene->loadState() == Scene3DCreater::loaded;
    const auto constructionData = _structureData;
    // A town that is still loading gets its buildings when it is loaded.
    if (isTownLoaded && constructionData && _lastTownSceneId == _townSceneId)
        placeConstructions(*constructionData, /*updatesExisting=*/false);
}

void TownSceneManager::placeConstructions(const ConstructionData& constructionData,
                                          bool updatesExisting) const {
    ThingUtil& things = ThingUtil::instance();
    const auto scene = SceneConfigData::getConfigDataBySceneId(_townSceneId);
    for (const std::int64_t id : scene->sceneConstructionIds()) {
        const auto row = ConstructionConfigData::getConfigDataBysId(id);
        const auto state = constructionData.getStructureVoById(id);
        if (!row || !(state ? state->canShow() : row->canShow()))
            things.removeThing(id, _townSceneId);
        else if (updatesExisting || !things.getThingById(id, _townSceneId))
            addSingleStructure(*row, state.get());
    }
}

void TownSceneManager::addSingleStructure(const ConstructionConfigData& row,
                                          const ConstructionVo* state) const {
    const auto structure = engine::make<StructureData>();
    structure->roleId = structure->objId = row.structreId();
    structure->kind = AnKind::CONSTRUCTION;
    structure->mustShow = true;
    structure->noDelay = true;  // the loading screen waits for the buildings
    structure->isShowName(true);
    structure->nickname(row.name());
    structure->dir(static_cast<float>(row.dir()));
    structure->px = row.showPos().x;
    structure->py = row.showPos().y;
    structure->pz = row.showPos().z;
    if (state) {
        structure->level = state->level;
        structure->buildState = state->buildState;
        structure->fansAmount = state->fansAmount;
        structure->manageLv = state->manageLv;
        structure->manageExp = state->manageExp;
        structure->clothes_id(state->clothes_id);
    }
    ThingUtil& things = ThingUtil::instance();
    const auto thing = things.getThingById(structure->roleId, _townSceneId);
    if (const auto building = std::dynamic_pointer_cast<ConstructionPlayer>(thing))
        building->data(structure);
    else
        things.addConstruction(_townSceneId, structure);
}

}  // namespace client
