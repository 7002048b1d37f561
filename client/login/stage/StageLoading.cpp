#include "client/login/stage/StageLoading.h"

#include "client/config/LanUtil.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "engine/app/Platform.h"

#include <cstdint>

namespace client {
namespace {

void showStageProgress(std::int64_t all, std::int64_t done) {
    const std::int32_t text = engine::isApple() ? 105035 : 105032;
    LoadingScreenData::show(all, done, LanUtil::getValue(text), LoadingScreenData::LOADING_NOR);
}

}  // namespace

void StageLoading::begin(Part part) {
    running |= part;
    fill(part);
}

void StageLoading::progress(Part part, float portion) {
    if (running & part) showStageProgress(100, 5 + static_cast<std::int64_t>(portion * 43));
}

void StageLoading::fill(Part part) {
    if (running & part) showStageProgress(200, 200);
}

void StageLoading::end(Part part) {
    if (!(running & part)) return;
    running &= ~part;
    if (running) return;
    LoadingScreenData::hide();
    const engine::VoidCallback call = ended;  // who hears it may forget it
    call();
}

}  // namespace client
