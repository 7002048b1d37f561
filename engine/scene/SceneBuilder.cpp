#include "engine/scene/SceneBuilder.h"

#include "engine/core/Class.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

#include <fmt/format.h>

#include <algorithm>
#include <unordered_map>
#include <utility>

namespace engine {
namespace {

/// Finds the copy of each object and component when a tree of objects is copied. Most trees contain no
/// references, so the map `copies` is only filled when copyOf() is called for the first time.
class CopiedObjects final : public OriginalToCopyMap {
public:
    void add(const Tracked& original, Tracked& copy) { originalsAndCopies.emplace_back(&original, &copy); }

    Tracked* copyOf(const Tracked& original) const override {
        if (copies.empty()) copies.insert(originalsAndCopies.begin(), originalsAndCopies.end());
        const auto entry = copies.find(&original);
        return entry == copies.end() ? nullptr : entry->second;
    }

private:
    std::vector<std::pair<const Tracked*, Tracked*>> originalsAndCopies;
    mutable std::unordered_map<const Tracked*, Tracked*> copies;
};

/// Finds the object to which a reference in a content file leads: by its path among the objects of the same
/// file, otherwise among the assets.
class ContentPathResolver final : public ReferenceResolver {
public:
    ContentPathResolver(const std::vector<std::unique_ptr<SceneObject>>& rootObjects,
                        const ReferenceResolver& assets)
        : rootObjects(rootObjects), assets(assets) {}

    Tracked* find(std::string_view path, Filter fits) const override {
        const std::size_t slash = path.find('/');
        for (const auto& root : rootObjects) {
            if (root->name() != path.substr(0, slash)) continue;
            const Handle<SceneObject> object =
                slash == path.npos ? root.get() : root->find(path.substr(slash + 1));
            if (!object) continue;
            if (fits(*object)) return object.get();
            for (Component& component : object->getAll<Component>())
                if (fits(component)) return &component;
        }
        return assets.find(path, fits);
    }

private:
    const std::vector<std::unique_ptr<SceneObject>>& rootObjects;
    const ReferenceResolver& assets;
};

template <class T>
T read(const ContentValue& content) {
    T value{};
    readContent(content, value);
    return value;
}

void readLayer(SceneObject& object, const ContentValue& content) {
    if (!content.json().isText()) return object.layer(read<int>(content));
    const auto name = read<std::string>(content);
    const int layer = layer::named(name);
    if (layer < 0) throw ArgumentError("there is no layer \"{}\"", name);
    object.layer(layer);
}

struct ObjectMember {
    std::string_view name;
    void (*read)(SceneObject& object, const ContentValue& content);
};
constexpr ObjectMember objectMembers[] = {
    {"name",
     [](SceneObject& object, const ContentValue& content) { object.name(read<std::string>(content)); }},
    {"tag", [](SceneObject& object, const ContentValue& content) { object.tag(read<std::string>(content)); }},
    {"layer", &readLayer},
    {"shown", [](SceneObject& object, const ContentValue& content) { object.shown(read<bool>(content)); }},
    {"position",
     [](SceneObject& object, const ContentValue& content) {
         object.transform().localPosition(read<Vector3>(content));
     }},
    {"rotation",
     [](SceneObject& object, const ContentValue& content) {
         object.transform().localRotation(read<Rotation>(content));
     }},
    {"scale", [](SceneObject& object,
                 const ContentValue& content) { object.transform().localScale(read<Vector3>(content)); }},
    {"components", nullptr},  // "components" and "children" are read after all others
    {"children", nullptr},
};

/// Makes all objects and components first. The values of the components are read afterwards, because they may
/// refer to any object or component.
class ContentReader {
public:
    explicit ContentReader(const ReferenceResolver& assets) : references(rootObjects, assets) {}

    std::vector<std::unique_ptr<SceneObject>> read(const Json::List& objects) {
        for (const Json& object : objects)
            if (auto newObject = readObject(object)) rootObjects.push_back(std::move(newObject));
        for (const auto& [component, content] : components)
            Class::of(*component)
                .read(dynamic_cast<void*>(component), ContentValue(*content, references),
                      {"class", "enabled"});
        return std::move(rootObjects);
    }

private:
    std::unique_ptr<SceneObject> readObject(const Json& content) {
        if (!content.isObject()) {
            log::error("content: {} is no object", content.write());
            return nullptr;
        }
        auto object = SceneBuilder::makeEmptyObject();
        for (const auto& [name, value] : content.members()) {
            const auto* member =
                std::find_if(std::begin(objectMembers), std::end(objectMembers),
                             [&](const ObjectMember& member) { return member.name == name; });
            if (member == std::end(objectMembers))
                log::warn("content of \"{}\": an object has no \"{}\"", object->name(), name);
            else if (member->read)
                tryToRead(*object, name, [&] { member->read(*object, ContentValue(value, references)); });
        }
        for (const Json& component : content["components"].list())
            tryToRead(*object, "components", [&] { readComponent(*object, component); });
        for (const Json& child : content["children"].list())
            if (auto newChild = readObject(child)) SceneBuilder::addChild(*object, std::move(newChild));
        return object;
    }

    void readComponent(SceneObject& object, const Json& content) {
        const std::string className = content["class"].toText();
        const Class* componentClass = Class::findByName(className);
        if (!componentClass) throw ArgumentError("there is no class \"{}\"", className);
        Component& component = object.add(*componentClass);
        components.emplace_back(&component, &content);
        if (content.has("enabled"))
            component.enabled(engine::read<bool>(ContentValue(content["enabled"], references)));
    }

    /// Reads one part of an object. If that throws, the error is logged and the part is left out.
    template <class Function>
    static void tryToRead(const SceneObject& object, std::string_view partName, const Function& function) {
        try {
            function();
        } catch (const std::exception& error) {
            log::error("content of \"{}\", {}: {}", object.name(), partName, error.what());
        }
    }

    std::vector<std::unique_ptr<SceneObject>> rootObjects;
    ContentPathResolver references;
    std::vector<std::pair<Component*, const Json*>> components;
};

}  // namespace

std::vector<std::unique_ptr<SceneObject>> SceneBuilder::build(const std::vector<Json>& objects,
                                                              const ReferenceResolver& assets) {
    return ContentReader(assets).read(objects);
}

std::unique_ptr<SceneObject> SceneBuilder::makeEmptyObject() {
    return std::unique_ptr<SceneObject>(new SceneObject(""));
}

void SceneBuilder::addChild(SceneObject& parent, std::unique_ptr<SceneObject> child) {
    child.release()->attach(&parent, nullptr);
}

std::unique_ptr<SceneObject> SceneBuilder::copy(const SceneObject& original) {
    CopiedObjects copies;
    std::vector<std::pair<const Component*, Component*>> copiedComponents;
    const auto copyTree = [&](const auto& copyTree, const SceneObject& from) -> std::unique_ptr<SceneObject> {
        std::unique_ptr<SceneObject> to(new SceneObject(from.ownName));
        to->ownTag = from.ownTag;
        to->ownLayer = from.ownLayer;
        to->isShown = from.isShown;
        to->survivesSceneChange = from.survivesSceneChange;
        to->ownTransform.localPosition(from.ownTransform.localPosition());
        to->ownTransform.localRotation(from.ownTransform.localRotation());
        to->ownTransform.localScale(from.ownTransform.localScale());
        copies.add(from, *to);
        copies.add(from.ownTransform, to->ownTransform);
        for (const auto& component : from.components) {
            Component& copy = to->add(component->kind->make());
            copy.isEnabled = component->isEnabled;
            copies.add(*component, copy);
            copiedComponents.emplace_back(component.get(), &copy);
        }
        for (const SceneObject* child : from.ownChildren) addChild(*to, copyTree(copyTree, *child));
        return to;
    };
    auto copy = copyTree(copyTree, original);
    for (const auto& [from, to] : copiedComponents)
        Class::of(*from).copy(dynamic_cast<const void*>(from), dynamic_cast<void*>(to), copies);
    return copy;
}

}  // namespace engine
