#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace engine {

class SceneObject;

/// The objects of all scenes by name, so that a search costs the same among any number of others. Inside this
/// folder only.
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

    /// One object of each name; the others of that name hang on it.
    std::unordered_map<std::string, SceneObject*, Hash, std::equal_to<>> objects;
};

}  // namespace engine
