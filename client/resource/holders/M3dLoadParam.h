#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/assets/Asset.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// Hidden objects that wait to be used again, the one that has waited longest first. The pool keeps its
/// memory, so put() and take() rarely allocate any.
class ObjectPool {
public:
    using Object = engine::Handle<engine::SceneObject>;

    bool empty() const { return first == objects.size(); }
    bool contains(const Object& object) const;
    void put(const Object& object);
    /// None when it was destroyed meanwhile.
    Object take();
    /// Removes the destroyed objects and returns how many they were.
    std::int32_t dropDestroyed();

private:
    void closeGap();

    std::vector<Object> objects;
    std::size_t first = 0;  // index of the first that waits; those before it were taken
};

/// A bundle of models or effects. Callers don't use a model itself: they take an instance of it and give that
/// back, to be used again:
///
///     object = holder->getHolon("spark", -1);
///     loader.returnResource(holder, "Effect", "spark", object);
///
/// It can't be read out of a packaged archive.
class M3dLoadParam : public BundleLoadParam {
public:
    M3dLoadParam() : BundleLoadParam(LocalCopy::always) {}

    const engine::Handle<engine::Bundle>& getAB() const { return _ab; }

    /// An instance of a model, maybe a used one. A new one is made only while the whole bundle has fewer than
    /// `limitNum`; -1 sets no limit. None at the limit, and when the bundle has no such model.
    engine::Handle<engine::SceneObject> getHolon(const std::string& modelName, std::int32_t limitNum = -1);
    /// Gives one use back with its instance, or with none when that was destroyed. The next caller gets the
    /// instance, placed like a new one.
    void returnTo(const std::string& charge, const std::string& modelName,
                  const engine::Handle<engine::SceneObject>& instance);
    using BundleLoadParam::returnTo;

    /// Instances that are alive, in use or waiting.
    std::int32_t instanceNum = 0;

    bool isDone() override { return !isDecoding() && _ab; }
    void initByBytes(std::string /*bytes*/) override {}
    void Destroy(bool removeAll = false) override;

protected:
    void _decodeFromABFile(const engine::Handle<engine::Bundle>& abcr) override { _ab = abcr; }
    void onOpened() override {}

private:
    bool isFull(std::int32_t limitNum);

    struct M3dLoadStruct {
        engine::Handle<engine::Template> model;  ///< none until it is first needed
        ObjectPool pool;
    };
    std::unordered_map<std::string, M3dLoadStruct> list;  // by the model's name
};

}  // namespace client
