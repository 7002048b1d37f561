#include "client/world/CalDistanceMananger.h"

#include "client/actor/ThingPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "engine/core/Number.h"
#include "engine/math/Rounding.h"
#include "engine/render/PrimitiveShapes.h"

#include <fmt/format.h>

#include <string>

namespace client {
namespace {

constexpr float discThickness = 0.02f;

void showMarker(engine::Handle<engine::SceneObject>& marker, const char* name, const engine::Vector3& point) {
    if (!marker) {
        marker = &engine::makePrimitiveObject(engine::PrimitiveShape::cube, name,
                                              ContainerUtil::getConainer("Thing"));
        marker->transform().localScale({0.2f, 0.2f, 0.2f});
    }
    marker->shown(true);
    marker->transform().localPosition(point);
}

}  // namespace

CalDistanceMananger& CalDistanceMananger::getInstance() {
    static CalDistanceMananger instance;
    return instance;
}

void CalDistanceMananger::startDis(bool isDistanceMode) {
    checkNum = 0;
    const MsgUtil::funcDelegate circleListener{this, &CalDistanceMananger::onShowCircle};
    const MsgUtil::funcDelegate radiusListener{this, &CalDistanceMananger::onCircleChange};
    if (isDistanceMode) {
        MsgUtil::addEventListener(EventNames::SHOW_CIRCLE, circleListener);
        MsgUtil::addEventListener(EventNames::CIRCLE_CHANGE, radiusListener);
        return;
    }
    MsgUtil::removeEventListener(EventNames::SHOW_CIRCLE, circleListener);
    MsgUtil::removeEventListener(EventNames::CIRCLE_CHANGE, radiusListener);
    for (auto* object : {&startObj, &endObj, &circleObj}) {
        engine::destroy(*object);
        *object = nullptr;
    }
}

void CalDistanceMananger::setPos(const engine::Vector3& point) {
    const engine::Vector3 scaledPoint = point * 100.0f;
    const std::int32_t x = engine::truncated(scaledPoint.x);
    const std::int32_t y = engine::truncated(scaledPoint.y);
    const std::int32_t z = engine::truncated(scaledPoint.z);
    const std::string text = fmt::format("{}, {}, {}", x, y, z);
    // The cubes are shown before the events are raised, because a listener that throws ends this function.
    if (checkNum == 0) {
        checkNum = 1;
        lp = {x, y, z};
        showMarker(startObj, "start", point);
        if (endObj) endObj->shown(false);
        MsgUtil::callFunc(EventNames::START_POINT, text);
    } else {
        checkNum = 0;
        showMarker(endObj, "end", point);
        const std::int32_t distance = engine::truncated(glm::distance(scaledPoint, lp));
        MsgUtil::callFunc(EventNames::END_POINT, text);
        MsgUtil::callFunc(EventNames::POINT_DIS, distance);
    }
}

void CalDistanceMananger::onShowCircle(const engine::Value& arg) {
    if (!engine::readNumber<bool>(arg.text())) {
        if (circleObj) circleObj->shown(false);
        return;
    }
    // A hidden disc stays hidden until startDis(false) has removed it.
    if (circleObj) return;
    const auto role = ThingUtil::instance().getThingById(GlobalVar::roleId);
    if (!role || !role->root()) return;
    circleObj = &engine::makePrimitiveObject(engine::PrimitiveShape::cylinder, "circle", role->root());
    circleObj->transform().localPosition({0, 1, 0});
    circleObj->transform().localScale({1, discThickness, 1});
}

void CalDistanceMananger::onCircleChange(const engine::Value& arg) {
    if (!circleObj) return;
    const std::int64_t radius = engine::readNumber<std::int32_t>(arg.text());
    const auto diameter = static_cast<float>(2 * radius / 100);  // truncated to whole world units
    circleObj->transform().localScale({diameter, discThickness, diameter});
}

}  // namespace client
