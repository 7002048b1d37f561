#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/assets/Asset.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// A queue of hidden scene objects that wait to be reused. The object that has waited longest is taken first.
/// The pool keeps its memory, so put() and take() rarely allocate any.
class ObjectPool {
public:
    using Object = engine::Handle<engine::SceneObject>;

    bool empty() const { return firstIndex == objects.size(); }
    bool contains(const Object& object) const;
    void put(const Object& object);
    /// Removes the first object from the pool and returns it. Null if the object was destroyed meanwhile.
    Object take();
    /// Removes all objects that were destroyed, and returns their number.
    std::int32_t removeDestroyed();

private:
    void removeTakenSlots();

    std::vector<Object> objects;
    std::size_t firstIndex = 0;  // index of the first object in the pool; the ones before it were taken
};

/// A loaded bundle of models or effects. Callers don't use a model itself: they take an instance of it and
/// return that later, so that it can be reused:
///
///     object = holder->getHolon("spark", -1);
///     loader.returnResource(holder, "Effect", "spark", object);
///
/// Such a bundle can't be loaded from an archive, see PackFileManager.
class M3dLoadParam : public BundleLoadParam {
public:
    M3dLoadParam() : BundleLoadParam(CopyToLocalFolder::always) {}

    const engine::Handle<engine::Bundle>& getAB() const { return _ab; }

    /// Returns an instance of a model: one that was returned before, or a new one. A new instance is only
    /// made if the whole bundle has fewer than `maxInstances` instances; -1 means no limit. Null if the limit
    /// is reached or the bundle has no such model.
    engine::Handle<engine::SceneObject> getHolon(const std::string& modelName,
                                                 std::int32_t maxInstances = -1);
    /// Puts an instance back into its pool, and ends one use of the bundle under `ownerTag`. If
    /// the instance was destroyed, `instance` is null.
    void returnTo(const std::string& ownerTag, const std::string& modelName,
                  const engine::Handle<engine::SceneObject>& instance);
    using BundleLoadParam::returnTo;

    /// Number of instances in use or in the pools, which may contain destroyed ones.
    std::int32_t instanceNum = 0;

    bool isDone() override { return !isDecoding() && _ab; }
    void initByBytes(std::string /*bytes*/) override {}
    void Destroy(bool removeAll = false) override;

protected:
    void _decodeFromABFile(const engine::Handle<engine::Bundle>& bundle) override { _ab = bundle; }
    void onBundleOpened() override {}

private:
    bool hasReachedInstanceLimit(std::int32_t maxInstances);

    struct M3dLoadStruct {
        engine::Handle<engine::Template> model;  ///< null until the model is first needed
        ObjectPool pool;
    };
    std::unordered_map<std::string, M3dLoadStruct> list;  // by the model's name
};

}  // namespace client
