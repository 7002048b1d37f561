#include "client/actor/OtherBase.h"

#include "client/actor/ExternalEffect.h"
#include "client/core/DelayManager.h"
#include "client/data/ZhanQiHanger.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {

OtherBase::OtherBase(Transform owner, Transform avatar)
    : _owner(std::move(owner)), _avatar(std::move(avatar)) {}

OtherBase::~OtherBase() = default;

void OtherBase::init() {
    dispose();
    bodyPath = getFilePath();
    LoadManager::getInstance().LoadMotorAB(bodyPath, {this, &OtherBase::preLoadBodyComplete},
                                           {.priority = 50, .keepTime = 0, .isReal = false});
}

void OtherBase::preLoadBodyComplete(LoadRequest& request, const engine::Value& /*param*/) {
    if (request.url() != bodyPath) return;
    bodyRes = HeldFile<M3dLoadParam>(request, "OtherBase");
    // Models are created one after the other, because many in one frame would stop the game for a moment.
    DelayManager::getInstance().addDelayCall(2, {this, &OtherBase::loadModelComplete});
}

void OtherBase::loadModelComplete() {
    const Object model = bodyRes && _owner ? bodyRes->getHolon(getModelName()) : nullptr;
    if (!model) return dispose();
    _isLoaded = true;
    _go = model;
    _go->parent(&_owner->object(), engine::Keep::localTransform);
    _go->transform().localPosition(engine::Vector3(0));
    _go->transform().localEuler(engine::Vector3(0));
    _go->shown(hideReasons == 0);
    std::exchange(initCallback, nullptr)(ptype);
    for (const std::string& id : effectNameList) {
        if (!_go) return;
        constexpr std::int32_t attachedModelType = 90;
        const auto hangerData = engine::make<ZhanQiHanger>(id, 1);
        hangerData->putOnType = attachedModelType;
        const auto effect = engine::make<ExternalEffect>(hangerData, &_go->transform());
        effect->ptype = attachedModelType;
        effect->init();
        effectList.push_back(effect);
    }
}

void OtherBase::hide(HideReason reason, bool isHidden) {
    const auto previousReasons = std::exchange(
        hideReasons, static_cast<std::uint8_t>(isHidden ? hideReasons | reason : hideReasons & ~reason));
    if (_go && previousReasons != hideReasons) _go->shown(hideReasons == 0);
}

void OtherBase::dispose() {
    DelayManager::getInstance().removeDelayCall(2, {this, &OtherBase::loadModelComplete});
    if (!bodyPath.empty())
        LoadManager::getInstance().removeLoad(std::exchange(bodyPath, {}),
                                              {this, &OtherBase::preLoadBodyComplete});
    bodyRes.giveBack();
    for (const auto& effect : std::exchange(effectList, {})) effect->dispose();
    engine::destroy(std::exchange(_go, nullptr));
    _isLoaded = false;
}

}  // namespace client
