#include "client/ui/controls/PoolManager.h"

#include "client/core/GlobalVar.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>

namespace client {

PoolManager::Pool* PoolManager::findPool(const engine::Class* type) {
    const auto found = std::ranges::find(pools, type, &Pool::type);
    return found == pools.end() ? nullptr : &*found;
}

void PoolManager::registPoolableType(const engine::Class& type, std::size_t poolSize) {
    if (!findPool(&type)) pools.push_back({&type, poolSize, {}});
}

bool PoolManager::hasPoolObject(const engine::Class& type) {
    const Pool* pool = findPool(&type);
    return pool && !pool->objects.empty();
}

std::shared_ptr<IPoolable> PoolManager::getPoolObject(const engine::Class& type) {
    Pool* pool = findPool(&type);
    if (!pool || pool->objects.empty()) return nullptr;
    auto& objects = pool->objects;
    const auto takeLastObject = [&objects] {
        auto object = std::move(objects.back());
        objects.pop_back();
        return object;
    };
    // Skip disposed controls. While a control is in the pool, it may be disposed together with the control to
    // which it once belonged.
    auto object = takeLastObject();
    while (!objects.empty() && object->isPoolDispose() && object->checkGetInternval())
        object = takeLastObject();
    if (object->isPoolDispose()) return nullptr;
    object->doWhenGetOutPool();
    return object;
}

bool PoolManager::returnPoolObject(const std::shared_ptr<IPoolable>& object) {
    if (!object) return false;
    const engine::Class* type = object->getPoolType();
    // If an object were in the pool twice, two windows would use it at the same time.
    if (const Pool* pool = findPool(type);
        pool && std::ranges::find(pool->objects, object) != pool->objects.end())
        return true;
    const auto hasFreePoolSlot = [type] {
        const Pool* pool = findPool(type);
        return pool && pool->objects.size() < pool->poolSize;
    };
    if (object->isPoolDispose() || !hasFreePoolSlot()) {
        object->dispose();
        return false;
    }
    object->doWhenReturnPool();
    object->setReturnTime();
    findPool(type)->objects.push_back(object);
    return true;
}

void PoolManager::showInfo() {
    engine::log::info(" ---------------------PoolManager showInfo--------------------------------");
    for (const Pool& pool : pools) engine::log::info("pool:{}   {}", pool.type->name(), pool.objects.size());
    engine::log::info("GlobalVar.NumberSpriteCreateTimes {}", GlobalVar::NumberSpriteCreateTimes);
}

}  // namespace client
