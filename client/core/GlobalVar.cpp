#include "client/core/GlobalVar.h"

#include "client/actor/ModelPlayer.h"
#include "client/config/views/LuaConfigUtil.h"
#include "client/core/ContainerUtil.h"
#include "client/data/AnData.h"
#include "engine/app/Clock.h"
#include "engine/app/Platform.h"
#include "engine/core/Date.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiRoot.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace client {
namespace {

using engine::realTime;

const engine::Handle<engine::EventCamera>& findCamera(engine::Handle<engine::EventCamera>& cachedCamera,
                                                      const char* containerName) {
    if (!cachedCamera)
        if (const auto object = ContainerUtil::getConainer(containerName))
            cachedCamera = object->get<engine::EventCamera>();
    return cachedCamera;
}

}  // namespace

const engine::Handle<engine::EventCamera>& GlobalVar::uiCam2D() {
    return findCamera(_uiCam2D, "Camera");
}
const engine::Handle<engine::EventCamera>& GlobalVar::uiCam3D() {
    return findCamera(_uiCam3D, "Camera3D");
}

void GlobalVar::showUIRoot(bool is2D) {
    if (!(is2D ? uiCam2D() : uiCam3D())) return;
    showUIRoot(!is2D, false);
    showUIRoot(is2D, true);
}

void GlobalVar::showUIRoot(bool is2D, bool isShow) {
    const auto& camera = is2D ? uiCam2D() : uiCam3D();
    if (!camera) return;
    camera->enabled(isShow);
    if (!is2D) return;
    const auto root = ContainerUtil::getConainer("UI Root");
    root->get<engine::UiRoot>()->enabled(isShow);
    root->get<engine::Panel>()->enabled(isShow);
}

void GlobalVar::resetMainModel() {
    if (!mainUIModel || !mainUIModel->modelData()) return;
    const AnData& hero = *mainUIModel->modelData();
    const auto angleFromTable = [](const ConfigPath& cell, std::int32_t defaultAngle) {
        return LuaConfigUtil::hasConfig(cell) ? LuaConfigUtil::getConfigInt(cell) : defaultAngle;
    };
    const std::int32_t modelAngleForClothes =
        angleFromTable({"tb_hero_clothes", hero.objId, "mainui_model_rotY"}, 0);
    mainUIModel->setPosition(hero.px, hero.py, hero.pz);
    mainUIModel->setDir(modelAngleForClothes != 0
                            ? modelAngleForClothes
                            : angleFromTable({"tb_global_const", "main_model_angle", "value"}, -140));
}

void GlobalVar::setSendTime() {
    socket_send_time = realTime();
}

void GlobalVar::setReciveTime() {
    if (socket_send_time != -1) socket_time = realTime() - std::exchange(socket_send_time, -1.0f);
}

std::int64_t GlobalVar::cur_tick() {
    return _cutTick + static_cast<std::int64_t>(realTime() - _setTime);
}

void GlobalVar::cur_tick(std::int64_t seconds) {
    _cutTick = seconds;
    _setTime = realTime();
}

engine::Date GlobalVar::serverTime() {
    using engine::Date;
    const std::int64_t time = cur_tick();
    // The offset of the time zone is only known up to the year 2262, where Date::Instant ends.
    const std::int64_t clampedTime = std::clamp<std::int64_t>(time, -9'000'000'000, 9'000'000'000);
    return Date::unixEpoch() + std::chrono::seconds(time) +
           Date::localUtcOffset(Date::Instant(std::chrono::seconds(clampedTime)));
}

std::string GlobalVar::serverTimeStr() {
    return serverTime().text("T");
}

bool GlobalVar::unpack() {
    return !engine::isPhone();
}

}  // namespace client
