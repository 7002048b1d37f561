#include "client/login/stage/StageLoading.h"

#include "client/config/LanUtil.h"
#include "client/scene/SceneRoutines.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "engine/app/Platform.h"
#include "engine/scene/Routine.h"

#include <cstdint>

namespace client {
namespace {

void showLoadingProgress(std::int64_t all, std::int64_t done) {
    const std::int32_t text = engine::isApple() ? 105035 : 105032;
    LoadingScreenData::show(all, done, LanUtil::getValue(text), LoadingScreenData::LOADING_NOR);
}

/// Hides the loading screen after some frames, because the heroes' cameras only show an empty sky at first.
engine::Routine hideLoadingScreenLater() {
    constexpr int framesToWait = 3;
    for (int frame = 0; frame < framesToWait; ++frame) co_await engine::nextFrame();
    if (!StageLoading::isRunning()) LoadingScreenData::hide();
}
engine::Routine hiding;

}  // namespace

void StageLoading::begin(Part part) {
    running |= part;
    fill(part);
}

void StageLoading::progress(Part part, float loadedFraction) {
    if (running & part) showLoadingProgress(100, 5 + static_cast<std::int64_t>(loadedFraction * 43));
}

void StageLoading::fill(Part part) {
    if (running & part) showLoadingProgress(200, 200);
}

void StageLoading::end(Part part) {
    if (!(running & part)) return;
    running &= ~part;
    if (running) return;
    const engine::VoidCallback call = ended;  // a copy, because the callee may clear `ended`
    if (!call) return LoadingScreenData::hide();
    call();
    hiding = runDespiteSceneChanges(hideLoadingScreenLater());
}

void StageLoading::leave() {
    ended = nullptr;
    if (hiding.isDone()) return;
    hiding.stop();
    LoadingScreenData::hide();
}

}  // namespace client
