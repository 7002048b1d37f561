#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace engine {

class SceneObject;

/// An index of the objects of all scenes by their names. Include this header only from engine/scene.
class ObjectNames {
public:
    static ObjectNames& getInstance();

    void add(SceneObject& object);
    void remove(SceneObject& object);

    /// See Scenes::find().
    SceneObject* find(std::string_view nameOrPath) const;

private:
    struct Hash {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };

    /// The newest object of each name. SceneObject::nextWithSameName leads from it to the others with the
    /// same name.
    std::unordered_map<std::string, SceneObject*, Hash, std::equal_to<>> newestByName;
};

}  // namespace engine
