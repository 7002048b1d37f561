#include "engine/core/Class.h"

#include "engine/core/CallStack.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <typeindex>
#include <unordered_map>

namespace engine {
namespace {

struct ClassRegistry {
    std::unordered_map<std::type_index, std::unique_ptr<Class>> classesByType;
    std::unordered_map<std::string_view, const Class*> classesByName;
};

// The records are never destroyed, so that static objects can use them until the end of the process.
ClassRegistry& classRegistry() {
    static ClassRegistry& instance = *new ClassRegistry;
    return instance;
}

}  // namespace

Class& Class::ofType(const std::type_info& type) {
    std::unique_ptr<Class>& record = classRegistry().classesByType[type];
    if (!record) record.reset(new Class(shortTypeName(type)));
    return *record;
}

Class& Class::describe(const std::type_info& type, std::string name) {
    Class& record = ofType(type);
    classRegistry().classesByName.erase(record.className);
    record = Class(std::move(name));
    classRegistry().classesByName[record.className] = &record;
    return record;
}

const Class* Class::findByName(std::string_view name) {
    const auto record = classRegistry().classesByName.find(name);
    return record == classRegistry().classesByName.end() ? nullptr : record->second;
}

bool Class::isA(const Class& other) const {
    for (const Class* ancestor = this; ancestor; ancestor = ancestor->base)
        if (ancestor == &other) return true;
    return false;
}

std::unique_ptr<Tracked> Class::make() const {
    return std::unique_ptr<Tracked>(makeInstance ? makeInstance() : nullptr);
}

template <class Entry>
const Entry* Class::find(std::vector<Entry> Class::*entries, std::string_view name, void*& object) const {
    const Class* ancestor = this;
    while (true) {
        for (const Entry& entry : ancestor->*entries)
            if (entry.name == name) return &entry;
        if (!ancestor->base) return nullptr;
        object = ancestor->castToBase(object);
        ancestor = ancestor->base;
    }
}

void Class::read(void* object, const ContentValue& content,
                 std::initializer_list<std::string_view> ignoredNames) const {
    if (!content.json().isObject()) throw ArgumentError("{} is no {}", content.json().write(), className);
    for (const auto& [name, value] : content.json().members()) {
        if (std::find(ignoredNames.begin(), ignoredNames.end(), name) != ignoredNames.end()) continue;
        void* declaringObject = object;
        const Member* member = find(&Class::members, name, declaringObject);
        try {
            if (!member) throw ArgumentError("there is no such value");
            member->read(declaringObject, content.withJson(value));
        } catch (const std::exception& error) {
            log::error("content: {} of {}: {}", name, className, error.what());
        }
    }
}

void Class::copy(const void* from, void* to, const OriginalToCopyMap& copies) const {
    for (const Member& member : members) member.copy(from, to, copies);
    if (base) base->copy(castToBase(const_cast<void*>(from)), castToBase(to), copies);
}

bool Class::call(Tracked& object, std::string_view methodName, const Value& argument) const {
    void* declaringObject = dynamic_cast<void*>(&object);
    const Method* method = find(&Class::methods, methodName, declaringObject);
    if (method) method->call(declaringObject, argument);
    return method;
}

void detail::throwWrongArgument(const Value& argument, const std::type_info& expectedType) {
    throw ArgumentError("\"{}\" is no {}", argument.text(), shortTypeName(expectedType));
}

}  // namespace engine
