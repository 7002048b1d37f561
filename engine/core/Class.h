#pragma once

#include "engine/core/ContentValue.h"
#include "engine/core/Handle.h"
#include "engine/core/Value.h"

#include <concepts>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

namespace engine {

template <class T>
class ClassDescription;

/// While several objects are copied together, finds the copy of each, so that references among the originals
/// become references among the copies.
class OriginalToCopyMap {
public:
    virtual ~OriginalToCopyMap() = default;

    /// Null if the original isn't being copied.
    virtual Tracked* copyOf(const Tracked& original) const = 0;
};

/// Describes a C++ class, so that content can use the class and its members by name. Each class has one
/// record, which lives as long as the process, so a `const Class*` can be stored and compared. The members
/// that scripts can use are listed separately, in a `script::BoundClass`.
///
/// Each source folder describes its classes in one function, like the one below. The program calls it when it
/// starts. A property has a getter and a setter. A method has one argument or none.
///
///     void registerWorldClasses() {
///         describe<Floater, Component>("Floater")
///             .field<&Floater::speed>("speed")
///             .property<float, &Floater::height, &Floater::height>("height")
///             .method<&Floater::restart>("restart");
///     }
///
/// A plain struct, like an entry of a list, is described the same way, without a base.
class Class {
public:
    /// The record of class T. If T was never described, its record has the C++ name and no base class.
    template <class T>
    static const Class& of() {
        static const Class& record = ofType(typeid(T));
        return record;
    }
    /// The class of the object itself, which may be derived from T.
    template <class T>
    requires std::is_polymorphic_v<T>
    static const Class& of(const T& object) { return ofType(typeid(object)); }

    /// Finds a class by the name with which it was described. Null if there is none.
    static const Class* findByName(std::string_view name);

    const std::string& name() const { return className; }

    /// True if this class is the other one or derived from it.
    bool isA(const Class& other) const;

    /// Makes an object of this class. Null if the class isn't Tracked, or if its constructor needs arguments.
    std::unique_ptr<Tracked> make() const;

    /// Sets the members that the content names, and leaves the object's other members as they are. If a value
    /// has the wrong type, or the class has no member of that name, this is logged and skipped.
    /// `ignoredNames` are names in the content that the caller reads itself. Throws ArgumentError if the
    /// content isn't a JSON object.
    void read(void* object, const ContentValue& content,
              std::initializer_list<std::string_view> ignoredNames = {}) const;
    /// Copies the described members to another object of this class. If a member refers to an object that is
    /// copied, too, the new member refers to its copy.
    void copy(const void* from, void* to, const OriginalToCopyMap& copies) const;

    /// Calls a described method of an object of this class. Returns false if there is no method of that name.
    /// Throws ArgumentError if the argument has the wrong type. Exceptions of the method go to the caller.
    bool call(Tracked& object, std::string_view methodName, const Value& argument = {}) const;

private:
    template <class T>
    friend class ClassDescription;

    struct Member {
        std::string name;
        void (*read)(void* object, const ContentValue& content);
        void (*copy)(const void* from, void* to, const OriginalToCopyMap& copies);
    };
    struct Method {
        std::string name;
        void (*call)(void* object, const Value& argument);
    };

    explicit Class(std::string name) : className(std::move(name)) {}
    static Class& ofType(const std::type_info& type);
    static Class& describe(const std::type_info& type, std::string name);

    /// Finds an entry by its name in this class, or else in its base classes. `object` is converted to the
    /// class in which the entry was found.
    template <class Entry>
    const Entry* find(std::vector<Entry> Class::*entries, std::string_view name, void*& object) const;

    std::string className;
    const Class* base = nullptr;
    void* (*castToBase)(void* object) = nullptr;
    Tracked* (*makeInstance)() = nullptr;
    std::vector<Member> members;
    std::vector<Method> methods;
};

namespace detail {

template <class T>
struct IsHandle : std::false_type {};
template <class T>
struct IsHandle<Handle<T>> : std::true_type {};
template <class T>
struct IsVector : std::false_type {};
template <class T>
struct IsVector<std::vector<T>> : std::true_type {};

template <class T>
concept ReadableFromContent = requires(const ContentValue& content, T& value) {
    readContent(content, value);
};

template <class T>
void readValue(const ContentValue& content, T& value) {
    if constexpr (ReadableFromContent<T>) {
        readContent(content, value);
    } else if constexpr (std::is_enum_v<T>) {
        std::int32_t number = 0;
        readContent(content, number);
        value = static_cast<T>(number);
    } else if constexpr (IsHandle<T>::value) {
        using Target = std::remove_reference_t<decltype(*value)>;
        value = static_cast<Target*>(content.referencedObject(
            [](Tracked& candidate) { return dynamic_cast<Target*>(&candidate) != nullptr; }));
    } else if constexpr (IsVector<T>::value) {
        T list(content.size());
        for (std::size_t i = 0; i < list.size(); ++i) {
            typename T::value_type entry{};
            readValue(content.at(i), entry);
            list[i] = std::move(entry);
        }
        value = std::move(list);
    } else {
        static_assert(std::is_class_v<T>, "Content has no form for this type; readContent() gives it one");
        Class::of<T>().read(&value, content);
    }
}

/// If the copied value refers to objects that were copied, too, makes it refer to their copies.
template <class T>
void redirectReferences(T& value, const OriginalToCopyMap& copies) {
    if constexpr (IsHandle<T>::value) {
        if (!value) return;
        if (Tracked* copiedObject = copies.copyOf(*value))
            value = static_cast<decltype(value.get())>(copiedObject);
    } else if constexpr (IsVector<T>::value) {
        if constexpr (std::is_class_v<typename T::value_type>)
            for (auto& entry : value) redirectReferences(entry, copies);
    } else if constexpr (std::is_class_v<T> && !ReadableFromContent<T>) {
        Class::of<T>().copy(&value, &value, copies);
    }
}

template <class T>
T fromArgument(const Value& argument);

}  // namespace detail

/// The result of describe(), which lists the members of the class.
template <class T>
class ClassDescription {
public:
    template <class Base>
    static ClassDescription begin(std::string name);

    template <auto member>
    ClassDescription& field(std::string name) {
        describedClass.members.push_back(
            {std::move(name),
             [](void* object, const ContentValue& content) {
                 detail::readValue(content, static_cast<T*>(object)->*member);
             },
             [](const void* from, void* to, const OriginalToCopyMap& copies) {
                 static_cast<T*>(to)->*member = static_cast<const T*>(from)->*member;
                 detail::redirectReferences(static_cast<T*>(to)->*member, copies);
             }});
        return *this;
    }

    template <class P, P (T::*get)() const, void (T::*set)(P)>
    ClassDescription& property(std::string name) {
        return addProperty<P, get, set>(std::move(name));
    }
    template <class P, P (T::*get)() const, void (T::*set)(const P&)>
    ClassDescription& property(std::string name) {
        return addProperty<P, get, set>(std::move(name));
    }
    template <class P, const P& (T::*get)() const, void (T::*set)(P)>
    ClassDescription& property(std::string name) {
        return addProperty<P, get, set>(std::move(name));
    }
    template <class P, const P& (T::*get)() const, void (T::*set)(const P&)>
    ClassDescription& property(std::string name) {
        return addProperty<P, get, set>(std::move(name));
    }

    /// Adds members that both content and scripts can use, see engine/core/Members.h.
    template <class MemberList>
    ClassDescription& members(const MemberList& memberList) {
        memberList.addTo(*this);
        return *this;
    }

    template <auto function>
    ClassDescription& method(std::string name) {
        describedClass.methods.push_back({std::move(name), [](void* object, const Value& argument) {
                                              call(*static_cast<T*>(object), function, argument);
                                          }});
        return *this;
    }

private:
    explicit ClassDescription(Class& describedClass) : describedClass(describedClass) {}

    template <class P, auto get, auto set>
    ClassDescription& addProperty(std::string name) {
        describedClass.members.push_back({std::move(name),
                                          [](void* object, const ContentValue& content) {
                                              P value = (static_cast<T*>(object)->*get)();
                                              detail::readValue(content, value);
                                              (static_cast<T*>(object)->*set)(std::move(value));
                                          },
                                          [](const void* from, void* to, const OriginalToCopyMap& copies) {
                                              P value = (static_cast<const T*>(from)->*get)();
                                              detail::redirectReferences(value, copies);
                                              (static_cast<T*>(to)->*set)(std::move(value));
                                          }});
        return *this;
    }

    template <class Base, class Result>
    static void call(T& object, Result (Base::*function)(), const Value&) {
        (object.*function)();
    }
    template <class Base, class Result, class Argument>
    static void call(T& object, Result (Base::*function)(Argument), const Value& argument) {
        (object.*function)(detail::fromArgument<std::remove_cvref_t<Argument>>(argument));
    }

    Class& describedClass;
};

template <class T>
template <class Base>
ClassDescription<T> ClassDescription<T>::begin(std::string name) {
    Class& describedClass = Class::describe(typeid(T), std::move(name));
    if constexpr (!std::is_void_v<Base>) {
        static_assert(std::derived_from<T, Base>);
        describedClass.base = &Class::of<Base>();
        describedClass.castToBase = [](void* object) -> void* {
            return static_cast<Base*>(static_cast<T*>(object));
        };
    }
    if constexpr (std::derived_from<T, Tracked> && std::is_default_constructible_v<T>) {
        // Components are made by Component::makeComponent(), which also stores their kind.
        if constexpr (requires { T::template makeComponent<T>(); })
            describedClass.makeInstance = []() -> Tracked* {
                return T::template makeComponent<T>().release();
            };
        else
            describedClass.makeInstance = []() -> Tracked* { return new T; };
    }
    return ClassDescription<T>(describedClass);
}

/// Makes a class known by its name. An example stands above the class `Class`.
template <class T, class Base = void>
ClassDescription<T> describe(std::string name) {
    return ClassDescription<T>::template begin<Base>(std::move(name));
}

namespace detail {

[[noreturn]] void throwWrongArgument(const Value& argument, const std::type_info& expectedType);

template <class T>
T fromArgument(const Value& argument) {
    if constexpr (std::same_as<T, Value>) {
        return argument;
    } else if constexpr (std::same_as<T, bool>) {
        if (const auto value = argument.asBoolean()) return *value;
    } else if constexpr (std::same_as<T, std::int32_t>) {
        if (const auto value = argument.asInt32()) return *value;
    } else if constexpr (std::same_as<T, std::int64_t>) {
        if (const auto value = argument.asInt64()) return *value;
    } else if constexpr (std::floating_point<T>) {
        if (const auto value = argument.asDouble()) return static_cast<T>(*value);
    } else {
        static_assert(std::same_as<T, std::string>, "Take a Value for everything else");
        if (const auto* value = argument.asText()) return *value;
    }
    throwWrongArgument(argument, typeid(T));
}

}  // namespace detail
}  // namespace engine
