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

struct Records {
    std::unordered_map<std::type_index, std::unique_ptr<Class>> classesByType;
    std::unordered_map<std::string_view, const Class*> classesByName;
};

// The records are never destroyed, so that static objects can use them until the end of the process.
Records& records() {
    static Records& instance = *new Records;
    return instance;
}

}  // namespace

Class& Class::ofType(const std::type_info& type) {
    std::unique_ptr<Class>& record = records().classesByType[type];
    if (!record) record.reset(new Class(shortTypeName(type)));
    return *record;
}

Class& Class::describe(const std::type_info& type, std::string name) {
    Class& record = ofType(type);
    records().classesByName.erase(record.className);
    record = Class(std::move(name));
    records().classesByName[record.className] = &record;
    return record;
}

const Class* Class::named(std::string_view name) {
    const auto record = records().classesByName.find(name);
    return record == records().classesByName.end() ? nullptr : record->second;
}

bool Class::isA(const Class& other) const {
    for (const Class* record = this; record; record = record->base)
        if (record == &other) return true;
    return false;
}

std::unique_ptr<Tracked> Class::make() const {
    return std::unique_ptr<Tracked>(makeInstance ? makeInstance() : nullptr);
}

template <class Entry>
const Entry* Class::find(std::vector<Entry> Class::*entries, std::string_view name, void*& object) const {
    const Class* record = this;
    while (true) {
        for (const Entry& entry : record->*entries)
            if (entry.name == name) return &entry;
        if (!record->base) return nullptr;
        object = record->castToBase(object);
        record = record->base;
    }
}

void Class::read(void* object, const ContentValue& content,
                 std::initializer_list<std::string_view> ignored) const {
    if (!content.json().isObject()) throw ArgumentError("{} is no {}", content.json().write(), className);
    for (const auto& [name, value] : content.json().members()) {
        if (std::find(ignored.begin(), ignored.end(), name) != ignored.end()) continue;
        void* owner = object;
        const Member* member = find(&Class::members, name, owner);
        try {
            if (!member) throw ArgumentError("there is no such value");
            member->read(owner, content.with(value));
        } catch (const std::exception& error) {
            log::error("content: {} of {}: {}", name, className, error.what());
        }
    }
}

void Class::copy(const void* from, void* to, const OriginalToCopyMap& copies) const {
    for (const Member& member : members) member.copy(from, to, copies);
    if (base) base->copy(castToBase(const_cast<void*>(from)), castToBase(to), copies);
}

bool Class::call(Tracked& object, std::string_view function, const Value& argument) const {
    void* owner = dynamic_cast<void*>(&object);
    const Method* method = find(&Class::methods, function, owner);
    if (method) method->call(owner, argument);
    return method;
}

void detail::throwWrongArgument(const Value& argument, const std::type_info& wanted) {
    throw ArgumentError("\"{}\" is no {}", argument.text(), shortTypeName(wanted));
}

}  // namespace engine
