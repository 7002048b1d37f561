#pragma once

#include "engine/script/Object.h"
#include "engine/script/Reference.h"
#include "engine/script/Stack.h"

#include <concepts>
#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>

namespace engine::script {

/// A C++ function that Lua can call.
using NativeFunction = int (*)(lua_State*);

namespace detail {

/// While a script calls a C++ function, remembers the script's Lua stack. If the function calls back into
/// Lua, it uses the same stack.
class ActiveLuaState {
public:
    explicit ActiveLuaState(lua_State* L) : previous(std::exchange(current, L)) {}
    ~ActiveLuaState() { current = previous; }
    ActiveLuaState(const ActiveLuaState&) = delete;

    static inline lua_State* current = nullptr;

private:
    lua_State* previous;
};

/// Call this in a catch block: pushes the caught exception onto the Lua stack as an error value.
void pushCurrentException(lua_State* L);
/// Raises the Lua error that pushCurrentException() has pushed. The caller must not have a local variable
/// with a destructor, since the error may skip the destructor.
int raiseError(lua_State* L);

/// A Lua function that calls `body` and turns C++ exceptions into Lua errors with script name and line. Never
/// call one guard inside another: the outer one would catch the Lua error of the inner one, which can even
/// end the process.
template <NativeFunction body>
int guard(lua_State* L) {
    try {
        const ActiveLuaState activeState(L);
        return body(L);
    } catch (...) {
        pushCurrentException(L);
    }
    return raiseError(L);
}

template <class Parameter>
struct Argument {
    using Plain = std::remove_cvref_t<Parameter>;
    static constexpr bool isObject =
        std::is_lvalue_reference_v<Parameter> && BindableObject<std::remove_cvref_t<Parameter>>;

    static decltype(auto) get(lua_State* L, int index) {
        if constexpr (isObject) {
            Plain* object = Convert<Plain*>::read(L, index);
            if (!object) stack::throwBadArgument(L, index, "object");
            return static_cast<Plain&>(*object);
        } else if constexpr (std::is_pointer_v<Plain> && std::is_class_v<std::remove_pointer_t<Plain>>) {
            return Convert<std::remove_cv_t<std::remove_pointer_t<Plain>>*>::read(L, index);
        } else {
            return Convert<Plain>::read(L, index);
        }
    }
    static ArgumentFit fit(lua_State* L, int index) {
        if constexpr (isObject)
            return Convert<Plain*>::fit(L, index);
        else if constexpr (std::is_pointer_v<Plain> && std::is_class_v<std::remove_pointer_t<Plain>>)
            return Convert<std::remove_cv_t<std::remove_pointer_t<Plain>>*>::fit(L, index);
        else
            return Convert<Plain>::fit(L, index);
    }
};

template <class Result>
void pushResult(lua_State* L, Result&& result) {
    using Plain = std::remove_cvref_t<Result>;
    if constexpr (BindableObject<Plain>) {
        static_assert(std::is_lvalue_reference_v<Result>, "Objects are handed out by reference or pointer");
        objects::push(L, const_cast<Plain*>(&result));
    } else if constexpr (std::is_pointer_v<Plain> && std::is_class_v<std::remove_pointer_t<Plain>>) {
        objects::push(L, const_cast<std::remove_cv_t<std::remove_pointer_t<Plain>>*>(result));
    } else {
        Convert<Plain>::push(L, result);
    }
}

/// Reads and writes a field of a C++ object for scripts. They get a copy of its value, except for lists and
/// maps, which they change in place.
template <class T>
struct FieldAccess {
    static void push(lua_State* L, T& value) { pushResult<T&>(L, value); }
    static void assign(lua_State* L, T& value) { value = Argument<T>::get(L, stack::count(L)); }
};

template <auto F, class Type>
struct FreeFunctionSignature;

template <auto F, class R, class... A>
struct FreeFunctionSignature<F, R (*)(A...)> {
    using Result = R;
    static constexpr int parameterCount = sizeof...(A);

    template <std::size_t... I>
    static decltype(auto) call([[maybe_unused]] lua_State* L, [[maybe_unused]] int firstArgument,
                               std::index_sequence<I...>) {
        return F(Argument<A>::get(L, firstArgument + static_cast<int>(I))...);
    }
    static decltype(auto) call(lua_State* L, int firstArgument) {
        return call(L, firstArgument, std::index_sequence_for<A...>());
    }
    static int fit([[maybe_unused]] lua_State* L, int firstArgument) {
        [[maybe_unused]] int index = firstArgument;
        int totalFit = 0;
        [[maybe_unused]] const auto add = [&](ArgumentFit argumentFit) {
            ++index;
            totalFit = argumentFit == ArgumentFit::none || totalFit < 0
                           ? -1
                           : totalFit + static_cast<int>(argumentFit);
        };
        (add(Argument<A>::fit(L, index)), ...);
        return totalFit;
    }
};

/// Describes how Lua calls `F`, which is a free function or a lambda without captures.
template <auto F, class Type = std::remove_const_t<decltype(F)>>
struct Signature : FreeFunctionSignature<F, decltype(+F)> {};

template <class C, class R, auto F, class... A>
struct MethodSignature {
    using Result = R;
    static constexpr int parameterCount = 1 + sizeof...(A);

    template <std::size_t... I>
    static R call(lua_State* L, std::index_sequence<I...>) {
        return (objects::self<C>(L).*F)(Argument<A>::get(L, 2 + static_cast<int>(I))...);
    }
    static R call(lua_State* L, int) { return call(L, std::index_sequence_for<A...>()); }
    static int fit(lua_State* L, int) { return FreeFunctionSignature<nullptr, void (*)(A...)>::fit(L, 2); }
};
template <auto F, class C, class R, class... A>
struct Signature<F, R (C::*)(A...)> : MethodSignature<C, R, F, A...> {};
template <auto F, class C, class R, class... A>
struct Signature<F, R (C::*)(A...) const> : MethodSignature<C, R, F, A...> {};
template <auto F, class C, class R, class... A>
struct Signature<F, R (C::*)(A...) noexcept> : MethodSignature<C, R, F, A...> {};
template <auto F, class C, class R, class... A>
struct Signature<F, R (C::*)(A...) const noexcept> : MethodSignature<C, R, F, A...> {};

template <auto F>
int callFunction(lua_State* L) {
    using S = Signature<F>;
    if constexpr (std::is_void_v<typename S::Result>) {
        S::call(L, 1);
        return 0;
    } else {
        pushResult<typename S::Result>(L, S::call(L, 1));
        return 1;
    }
}

struct Overload {
    int parameterCount;
    int (*fit)(lua_State*, int first);
    NativeFunction call;
};
/// Calls the overload that fits the arguments best. If a script passes fewer arguments than an overload has
/// parameters, the others are nil. Overloads with fewer missing arguments are preferred, then those whose
/// parameter types fit better, and then the first in the list.
int callBestOverload(lua_State* L, const Overload* candidates, std::size_t count);

template <auto First, auto... Others>
int callMatchingFunction(lua_State* L) {
    if constexpr (sizeof...(Others) == 0) {
        return callFunction<First>(L);
    } else {
        static constexpr Overload candidates[]{
            {Signature<First>::parameterCount, &Signature<First>::fit, &callFunction<First>},
            {Signature<Others>::parameterCount, &Signature<Others>::fit, &callFunction<Others>}...};
        return callBestOverload(L, candidates, 1 + sizeof...(Others));
    }
}

/// The getter and the setter of what scripts see as a field of an object or a class. On the Lua stack, the
/// object is at index 1, and the new value for `write` is at the top.
struct Property {
    NativeFunction read;
    NativeFunction write;  ///< null if scripts can't write the property
};
/// The getter of a property that scripts can only write: throws ArgumentError.
int throwWriteOnly(lua_State* L);

template <class T, class... Args>
std::shared_ptr<T> construct(Args... args) {
    return make<T>(std::move(args)...);
}
template <class T, class Signature>
struct Constructor;
template <class T, class... Args>
struct Constructor<T, T(Args...)> {
    static constexpr auto function = &construct<T, Args...>;
};

/// Creates the Lua tables of a class when it is bound, and adds its members to them.
class ClassBinder {
public:
    ClassBinder(lua_State* L, ClassInfo& info, const char* name, const ClassInfo* base);

protected:
    enum class MemberScope {
        object,
        type
    };  ///< whether scripts use a member on an object or on the class itself

    void add(MemberScope scope, const char* name, NativeFunction function);
    void add(MemberScope scope, const char* name, const Property& property);
    void addConstant(const char* name);  // pops the constant's value from the Lua stack
    void addConstructor(NativeFunction function);

    lua_State* L;
    ClassInfo& info;
};

}  // namespace detail

/// Binds a class to Lua. The calls list its members that scripts can use:
///
///     module.bindClass<SceneObject, Tracked>("SceneObject")
///         .method<&SceneObject::copy>("copy")
///         .property<bool, &SceneObject::shown, &SceneObject::shown>("shown")
///         .field<&SceneObject::survivesSceneChange>("survivesSceneChange");
///
/// Each function is a member function, or a free function or lambda without captures whose first parameter is
/// the object. Several functions under one name are overloads. Members of the base are looked up when a
/// script uses them, so the base may be bound later.
///
/// The members that content files can use are listed separately, with describe() in engine/core/Class.h.
/// Members for both scripts and content files are listed only once, see engine/core/Members.h.
///
/// If scripts can get objects of the class, it must derive from Tracked, Shared or Permanent.
template <class T, class Base = void>
class BoundClass : detail::ClassBinder {
public:
    BoundClass(lua_State* L, const char* name) : ClassBinder(L, classInfo<T>, name, baseClassInfo()) {}

    /// Lets scripts make objects with `Class(arguments)`. Each template argument is one constructor, written
    /// like `T(int, int)`.
    template <class... Signatures>
    BoundClass& constructors() {
        return constructorFunctions<detail::Constructor<T, Signatures>::function...>();
    }
    /// Lets `Class(arguments)` in scripts call one of these functions instead of a constructor.
    template <auto... Functions>
    BoundClass& constructorFunctions() {
        addConstructor(&detail::guard<&detail::callMatchingFunction<Functions...>>);
        return *this;
    }

    template <auto... Functions>
    BoundClass& method(const char* name) {
        add(MemberScope::object, name, &detail::guard<&detail::callMatchingFunction<Functions...>>);
        return *this;
    }
    /// Adds a function that scripts call on the class, not on an object: `GlobalVar.resetMainModel()`.
    template <auto... Functions>
    BoundClass& function(const char* name) {
        add(MemberScope::type, name, &detail::guard<&detail::callMatchingFunction<Functions...>>);
        return *this;
    }

    template <auto Field>
    BoundClass& field(const char* name) {
        static constexpr detail::Property property{&detail::guard<&readField<Field>>,
                                                   &detail::guard<&writeField<Field>>};
        add(MemberScope::object, name, property);
        return *this;
    }
    template <auto Field>
    BoundClass& readOnlyField(const char* name) {
        static constexpr detail::Property property{&detail::guard<&readField<Field>>, nullptr};
        add(MemberScope::object, name, property);
        return *this;
    }

    /// Adds a property whose getter and setter have the same name in C++.
    template <class Type, Type (T::*Read)() const, void (T::*Write)(Type)>
    BoundClass& property(const char* name) {
        return addProperty<Read, Write>(name);
    }
    template <class Type, const Type& (T::*Read)() const, void (T::*Write)(Type)>
    BoundClass& property(const char* name) {
        return addProperty<Read, Write>(name);
    }
    template <class Type, Type (T::*Read)() const, void (T::*Write)(const Type&)>
    BoundClass& property(const char* name) {
        return addProperty<Read, Write>(name);
    }
    template <class Type, const Type& (T::*Read)() const, void (T::*Write)(const Type&)>
    BoundClass& property(const char* name) {
        return addProperty<Read, Write>(name);
    }
    /// Adds members that both scripts and content files can use, like `.members(labelMembers())`.
    template <class List>
    BoundClass& members(const List& list) {
        list.addTo(*this);
        return *this;
    }
    /// Adds a property whose getter and setter have different names in C++.
    template <auto Read, auto Write>
    BoundClass& accessors(const char* name) {
        return addProperty<Read, Write>(name);
    }
    template <class Type, Type (T::*Read)() const>
    BoundClass& readOnlyProperty(const char* name) {
        return addReadOnlyProperty<Read>(name);
    }
    /// Adds a property that scripts can't change. If the getter has the same name as a setter in C++, use
    /// readOnlyProperty().
    template <auto Read>
    BoundClass& getter(const char* name) {
        return addReadOnlyProperty<Read>(name);
    }
    /// A property that scripts can set, but not read.
    template <auto Write>
    BoundClass& setter(const char* name) {
        static constexpr detail::Property property{&detail::guard<&detail::throwWriteOnly>,
                                                   &detail::guard<&detail::callFunction<Write>>};
        add(MemberScope::object, name, property);
        return *this;
    }

    /// A variable of the class that scripts may read and replace: `GlobalVar.isInGame = 1`.
    template <auto* Variable>
    BoundClass& variable(const char* name) {
        static constexpr detail::Property property{&detail::guard<&readVariable<Variable>>,
                                                   &detail::guard<&writeVariable<Variable>>};
        add(MemberScope::type, name, property);
        return *this;
    }
    template <auto* Variable>
    BoundClass& readOnlyVariable(const char* name) {
        static constexpr detail::Property property{&detail::guard<&readVariable<Variable>>, nullptr};
        add(MemberScope::type, name, property);
        return *this;
    }
    /// Adds a variable of the class that has a static getter and a static setter with the same name in C++.
    template <class Type, Type (*Read)(), void (*Write)(Type)>
    BoundClass& variable(const char* name) {
        static constexpr detail::Property property{&detail::guard<&detail::callFunction<Read>>,
                                                   &detail::guard<&callWithStackTop<Write>>};
        add(MemberScope::type, name, property);
        return *this;
    }
    /// Adds a variable of the class that scripts can't change.
    template <auto Read>
    BoundClass& variableWithGetter(const char* name) {
        static constexpr detail::Property property{&detail::guard<&detail::callFunction<Read>>, nullptr};
        add(MemberScope::type, name, property);
        return *this;
    }

    template <class Type>
    BoundClass& constant(const char* name, const Type& value) {
        detail::pushResult<const Type&>(L, value);
        addConstant(name);
        return *this;
    }

private:
    static const ClassInfo* baseClassInfo() {
        if constexpr (std::is_void_v<Base>) {
            return nullptr;
        } else {
            static_assert(std::derived_from<T, Base>);
            return &classInfo<Base>;
        }
    }

    template <auto Read, auto Write>
    BoundClass& addProperty(const char* name) {
        static constexpr detail::Property property{&detail::guard<&detail::callFunction<Read>>,
                                                   &detail::guard<&detail::callFunction<Write>>};
        add(MemberScope::object, name, property);
        return *this;
    }
    template <auto Read>
    BoundClass& addReadOnlyProperty(const char* name) {
        static constexpr detail::Property property{&detail::guard<&detail::callFunction<Read>>, nullptr};
        add(MemberScope::object, name, property);
        return *this;
    }

    template <auto Field>
    static int readField(lua_State* L) {
        auto& value = objects::self<T>(L).*Field;
        detail::FieldAccess<std::remove_reference_t<decltype(value)>>::push(L, value);
        return 1;
    }
    template <auto Field>
    static int writeField(lua_State* L) {
        auto& value = objects::self<T>(L).*Field;
        detail::FieldAccess<std::remove_reference_t<decltype(value)>>::assign(L, value);
        return 0;
    }
    template <auto* Variable>
    static int readVariable(lua_State* L) {
        detail::FieldAccess<std::remove_pointer_t<decltype(Variable)>>::push(L, *Variable);
        return 1;
    }
    template <auto* Variable>
    static int writeVariable(lua_State* L) {
        detail::FieldAccess<std::remove_pointer_t<decltype(Variable)>>::assign(L, *Variable);
        return 0;
    }
    template <auto Write>
    static int callWithStackTop(lua_State* L) {
        detail::Signature<Write>::call(L, stack::count(L));
        return 0;
    }
};

/// Binds an enumeration to Lua. In scripts, its values are plain numbers with names.
template <class T>
class BoundEnumeration : detail::ClassBinder {
public:
    BoundEnumeration(lua_State* L, const char* name) : ClassBinder(L, classInfo<T>, name, nullptr) {}

    BoundEnumeration& value(const char* name, T value) {
        Convert<T>::push(L, value);
        addConstant(name);
        return *this;
    }
};

/// A Lua table to which classes and functions are added: the global one, or one inside another, like
/// "engine". The table stays on the Lua stack as long as the Module exists, so use a Module only as a local
/// variable.
class Module {
public:
    explicit Module(lua_State* L);
    /// A table inside another module. It is made when it doesn't exist yet.
    Module(const Module& outer, const char* name);
    ~Module();
    Module(const Module&) = delete;
    Module& operator=(const Module&) = delete;

    template <class T, class Base = void>
    BoundClass<T, Base> bindClass(const char* name) const {
        return BoundClass<T, Base>(L, name);
    }
    template <class T>
    BoundEnumeration<T> bindEnumeration(const char* name) const {
        return BoundEnumeration<T>(L, name);
    }
    template <auto... Functions>
    void function(const char* name) const {
        add(name, &detail::guard<&detail::callMatchingFunction<Functions...>>);
    }
    void add(const char* name, NativeFunction function) const;

    /// Adds a class that is bound only when a script requests it with `require "engine.BoxCollider"`.
    static void addLazyClass(lua_State* L, const char* moduleName, const char* className,
                             void (*bind)(const Module&));

    lua_State* state() const { return L; }

private:
    lua_State* L;
};

}  // namespace engine::script
