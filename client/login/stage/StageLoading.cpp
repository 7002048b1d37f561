#include "client/login/stage/StageLoading.h"

#include "client/config/LanUtil.h"
#include "client/scene/SceneRoutines.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "engine/app/Platform.h"
#include "engine/scene/Routine.h"

#include <cstdint>

namespace client {
namespace {

constexpr std::int32_t preparingHeroesTextId = 105032;

void showLoadingProgress(std::int64_t maxValue, std::int64_t currentValue) {
    const std::int32_t textId = engine::isApple() ? LanUtil::loadingOnAppleTextId : preparingHeroesTextId;
    LoadingScreenData::show(maxValue, currentValue, LanUtil::getValue(textId),
                            LoadingScreenData::LOADING_NOR);
}

/// Hides the loading screen after some frames, because the heroes' cameras only show an empty sky at first.
engine::Routine hideLoadingScreenLater() {
    constexpr int framesToWait = 3;
    for (int frame = 0; frame < framesToWait; ++frame) co_await engine::nextFrame();
    if (!StageLoading::isRunning()) LoadingScreenData::hide();
}
engine::Routine hideRoutine;

}  // namespace

void StageLoading::begin(Part part) {
    loadingParts |= part;
    showFullProgress(part);
}

void StageLoading::showProgress(Part part, float loadedFraction) {
    if (loadingParts & part) showLoadingProgress(100, 5 + static_cast<std::int64_t>(loadedFraction * 43));
}

void StageLoading::showFullProgress(Part part) {
    if (loadingParts & part) showLoadingProgress(200, 200);
}

void StageLoading::end(Part part) {
    if (!(loadingParts & part)) return;
    loadingParts &= ~part;
    if (loadingParts) return;
    const engine::VoidCallback callback =
        onLoadingEnded;  // a copy, because the callee may clear `onLoadingEnded`
    if (!callback) return LoadingScreenData::hide();
    callback();
    hideRoutine = runDespiteSceneChanges(hideLoadingScreenLater());
}

void StageLoading::onStageClosed() {
    onLoadingEnded = nullptr;
    if (hideRoutine.isDone()) return;
    hideRoutine.stop();
    LoadingScreenData::hide();
}

}  // namespace client
