#include "client/actor/ConstructionPlayer.h"

#include "client/core/ContainerUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/data/AnConst.h"
#include "client/data/StructureData.h"
#include "client/lua/LuaManager.h"
#include "client/resource/UrlManager.h"
#include "engine/core/Log.h"
#include "engine/render/Renderer.h"
#include "engine/render/light/Light.h"

namespace client {

using engine::Vector4;

void ConstructionPlayer::dispose() {
    cancelFirework();
    ThingPlayer::dispose();
}

std::shared_ptr<StructureData> ConstructionPlayer::sData() const {
    return std::dynamic_pointer_cast<StructureData>(data());
}

// The building's model.

std::string ConstructionPlayer::getBodyUrl() const {
    return data() ? UrlManager::fixFileSuffix("/model/constructions/" + data()->srcCid()) : "";
}

void ConstructionPlayer::initData(const std::shared_ptr<ThingData>& record) {
    ThingPlayer::initData(record);
    if (getBodyUrl() != requestedBodyUrl()) clearRes();
}

void ConstructionPlayer::initBody() {
    coloursBeforeLock.clear();  // these colours belong to an earlier model
    if (_isLock) setIsLock(true);
}

void ConstructionPlayer::loadBodyComplete() {
    ThingPlayer::loadBodyComplete();
    if (avatar()) restoreAttachments();
}

// Colours and lights.

void ConstructionPlayer::setIsLock(bool isLocked) {
    _isLock = isLocked;
    if (!avatar()) return;
    setShowIsLockInTransform(*avatar(), isLocked);
    for (const engine::SceneObject& part : avatar()->children()) setShowIsLockInTransform(part, isLocked);
}

void ConstructionPlayer::setShowIsLockInTransform(const engine::SceneObject& part, bool isLocked) {
    const auto renderer = part.get<engine::Renderer>();
    const auto material = renderer ? renderer->material() : nullptr;
    if (!material || !material->has("_EmissionColor") || !material->has("_Color")) return;

    if (const auto light = part.collect<engine::Light>(engine::SearchScope::liveAndHidden)[0]) {
        // A light on the part itself is only switched off, because the part has to stay visible.
        if (&light->object() == &part)
            light->enabled(!isLocked);
        else
            light->object().shown(!isLocked);
    }
    if (isLocked) {
        coloursBeforeLock.try_emplace(
            material, ColoursByProperty{{"_EmissionColor", material->vector("_EmissionColor")},
                                        {"_Color", material->vector("_Color")}});
        constexpr float grey = 34 / 255.0f;
        material->set("_EmissionColor", Vector4(grey, grey, grey, 1));
        material->set("_Color", Vector4(1));
    } else if (const auto savedColours = coloursBeforeLock.extract(material)) {
        for (const auto& [property, colour] : savedColours.mapped()) material->set(property, colour);
    }
}

void ConstructionPlayer::setPartColour(const char* property, const std::string& objName,
                                       const std::string& targetName, const engine::Vector3& rgb) {
    const auto parentPart =
        avatar() ? ContainerUtil::findBoneTransform(avatar()->transform(), objName) : nullptr;
    if (!parentPart) return;
    const std::string& name = targetName.empty() ? objName : targetName;
    const Vector4 colour(rgb / 255.0f, 1);
    for (engine::Renderer& part : parentPart->object().collect<engine::Renderer>()) {
        const auto material = part.object().name() == name ? part.material() : nullptr;
        if (!material) continue;
        material->set(property, colour);
        if (const auto savedColours = coloursBeforeLock.find(material);
            savedColours != coloursBeforeLock.end())
            savedColours->second[property] = colour;
    }
}

// Calls to the scripts.

void ConstructionPlayer::showClickInfo(const std::string& clickObjName) const {
    const auto record = sData();
    if (!record || !record->canSelect()) return;
    if (record->isShowName() && headContainer) return callLuaFun("showStructureClickInfo", clickObjName);
    record->configData()->showClickInfo();
}

void ConstructionPlayer::callLuaFunIfNameShown(const char* function) const {
    if (data() && data()->isShowName() && headContainer) callLuaFun(function);
}

// The firework above a building.

void ConstructionPlayer::playFirework() {
    if (isDisposed()) return;
    FrameTimerManager::getInstance().add("playFirework", 4, {this, &ConstructionPlayer::doFirework});
}

void ConstructionPlayer::cancelFirework() {
    FrameTimerManager::getInstance().removeCallback({this, &ConstructionPlayer::doFirework});
}

void ConstructionPlayer::doFirework(float /*seconds*/) {
    forceUpdate(AnConst::WALK, true, 1);  // for a building this action is its firework
    engine::runGuarded("playerFireworkUIEffect",
                       [] { LuaManager::getInstance().getFuntion("playerFireworkUIEffect").call(); });
}

}  // namespace client
