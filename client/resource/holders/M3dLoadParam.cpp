#include "client/resource/holders/M3dLoadParam.h"

#include "client/core/TweenUtil.h"
#include "client/resource/holders/ShaderMananger.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/tween/Tween.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

/// Places a reused instance like a new one. Its last user may have moved it or scaled it to 0.
void copyLocalTransform(const engine::Transform& model, engine::Transform& instance) {
    instance.localPosition(model.localPosition());
    instance.localRotation(model.localRotation());
    instance.localScale(model.localScale());
}

}  // namespace

bool ObjectPool::contains(const Object& object) const {
    return std::find(objects.begin() + static_cast<std::ptrdiff_t>(firstIndex), objects.end(), object) !=
           objects.end();
}

void ObjectPool::put(const Object& object) {
    // Keeps the list from growing for ever.
    if (objects.size() == objects.capacity() && firstIndex > objects.size() / 2) removeTakenSlots();
    objects.push_back(object);
}

void ObjectPool::removeTakenSlots() {
    objects.erase(objects.begin(), objects.begin() + static_cast<std::ptrdiff_t>(firstIndex));
    firstIndex = 0;
}

ObjectPool::Object ObjectPool::take() {
    const Object object = objects[firstIndex++];
    if (empty()) removeTakenSlots();
    return object;
}

std::int32_t ObjectPool::removeDestroyed() {
    removeTakenSlots();
    return static_cast<std::int32_t>(std::erase(objects, nullptr));
}

engine::Handle<engine::SceneObject> M3dLoadParam::getHolon(const std::string& modelName,
                                                           std::int32_t maxInstances) {
    if (!_ab) return nullptr;
    M3dLoadStruct& entry = list[modelName];
    while (!entry.pool.empty()) {
        if (const auto instance = entry.pool.take()) {
            if (entry.model) copyLocalTransform(entry.model->object().transform(), instance->transform());
            instance->shown(true);
            if (const auto animator = instance->get<engine::Animator>()) animator->enabled(true);
            return instance;
        }
        --instanceNum;  // the instance was destroyed together with its scene
    }
    if (maxInstances != -1 && hasReachedInstanceLimit(maxInstances)) return nullptr;

    if (!entry.model) {
        entry.model = _ab->find<engine::Template>(modelName);
        if (!entry.model) {
            engine::log::error("no {} in {}", modelName, url);
            return nullptr;
        }
        ShaderMananger::SetPropertiesInSkinnedMeshDefaultValue(entry.model->object(),
                                                               ShaderKeywordDefine::PROP_PBS, 0);
    }
    engine::SceneObject& instance = entry.model->object().copy();
    instance.name(modelName);
    ++instanceNum;
    return instance;
}

bool M3dLoadParam::hasReachedInstanceLimit(std::int32_t maxInstances) {
    if (instanceNum < maxInstances) return false;
    // Instances in the pools that were destroyed together with their scene don't count.
    for (auto& [name, entry] : list) instanceNum -= entry.pool.removeDestroyed();
    return instanceNum >= maxInstances;
}

void M3dLoadParam::returnTo(const std::string& ownerTag, const std::string& modelName,
                            const engine::Handle<engine::SceneObject>& instance) {
    BundleLoadParam::returnTo(ownerTag);
    if (!instance) {
        --instanceNum;
    } else if (isDestroyed()) {
        instance->destroy();  // otherwise nobody would destroy it
    } else if (ObjectPool& pool = list[modelName].pool; !pool.contains(instance)) {
        engine::Tween::stopAll(instance);
        TweenUtil::stop(instance);
        instance->shown(false);
        // Restarts the animators. Otherwise those that are disabled, or that keep their state while hidden,
        // would continue their old animation when the instance is reused.
        for (engine::Animator& animator :
             instance->collect<engine::Animator>(engine::SearchScope::liveAndHidden))
            animator.restart();
        if (const auto animator = instance->get<engine::Animator>()) animator->enabled(false);
        instance->parent(nullptr, engine::Keep::localTransform);
        pool.put(instance);
    }
}

void M3dLoadParam::Destroy(bool removeAll) {
    for (auto& [name, entry] : std::exchange(list, {}))
        while (!entry.pool.empty()) engine::destroy(entry.pool.take());
    BundleLoadParam::Destroy(removeAll);
}

}  // namespace client
