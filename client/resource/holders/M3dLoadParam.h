#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/assets/Asset.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// Objects that wait hidden until they are wanted again, the one that has waited longest first. Its memory
/// stays, so coming and going costs none.
class ObjectPool {
public:
    using Object = engine::Handle<engine::SceneObject>;

    bool empty() const { return first == objects.size(); }
    bool contains(const Object& object) const;
    void put(const Object& object);
    /// None when it was destroyed meanwhile.
    Object take();
    /// Tells how many of them were destroyed.
    std::int32_t dropDestroyed();

private:
    void closeGap();

    std::vector<Object> objects;
    std::size_t first = 0;  // before it lies the gap of those who were taken
};

/// A bundle of models or effects. Nobody uses the models themselves: who needs one takes an instance of it
/// and gives that back when it is done, to be used again:
///
///     object = holder->getHolon("spark", -1);
///     loader.returnResource(holder, "Effect", "spark", object);
///
/// It can't be read out of a packaged archive.
class M3dLoadParam : public BundleLoadParam {
public:
    M3dLoadParam() : BundleLoadParam(LocalCopy::always) {}

    const engine::Handle<engine::Bundle>& getAB() const { return _ab; }

    /// With a limit there is a new one only while fewer instances of the whole bundle are alive; -1 sets
    /// none. None, too, when the bundle has no such model.
    engine::Handle<engine::SceneObject> getHolon(const std::string& modelName, std::int32_t limitNum = -1);
    /// Gives one use back, with its instance, or with none when somebody has destroyed that. The next one
    /// gets it where a new one would stand.
    void returnTo(const std::string& charge, const std::string& modelName,
                  const engine::Handle<engine::SceneObject>& instance);
    using BundleLoadParam::returnTo;

    /// That are alive, in use or waiting.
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
