#pragma once

#include <array>
#include <cstddef>

namespace engine {
namespace detail {

template <auto member>
struct FieldEntry {
    template <class List>
    static void addTo(List& list, const char* name) {
        list.template field<member>(name);
    }
};
template <class P, auto get, auto set>
struct PropertyEntry {
    template <class List>
    static void addTo(List& list, const char* name) {
        list.template property<P, get, set>(name);
    }
};

}  // namespace detail

/// Lists the members of a class that have the same name in content files and in scripts, so that each is
/// written only once. The list has a header of its own, for the files that call describe() and bindClass():
///
///     consteval auto lampMembers() {
///         return Members<Lamp>()
///             .property<float, &Lamp::brightness, &Lamp::brightness>("brightness")
///             .field<&Lamp::flickers>("flickers");
///     }
///
///     describe<Lamp, Component>("Lamp").members(lampMembers());
///     module.bindClass<Lamp, Component>("Lamp").members(lampMembers()).method<&Lamp::blink>("blink");
///
/// If a member is only used by content files or only by scripts, or has a different name in each, it is
/// listed directly with describe() or bindClass().
template <class T, class... Entries>
class Members {
public:
    constexpr Members() = default;
    constexpr explicit Members(const std::array<const char*, sizeof...(Entries)>& names) : names(names) {}

    template <auto member>
    consteval auto field(const char* name) const {
        return with<detail::FieldEntry<member>>(name);
    }

    template <class P, P (T::*get)() const, void (T::*set)(P)>
    consteval auto property(const char* name) const {
        return with<detail::PropertyEntry<P, get, set>>(name);
    }
    template <class P, P (T::*get)() const, void (T::*set)(const P&)>
    consteval auto property(const char* name) const {
        return with<detail::PropertyEntry<P, get, set>>(name);
    }
    template <class P, const P& (T::*get)() const, void (T::*set)(P)>
    consteval auto property(const char* name) const {
        return with<detail::PropertyEntry<P, get, set>>(name);
    }
    template <class P, const P& (T::*get)() const, void (T::*set)(const P&)>
    consteval auto property(const char* name) const {
        return with<detail::PropertyEntry<P, get, set>>(name);
    }

    template <class List>
    void addTo(List& list) const {
        const char* const* name = names.data();
        (Entries::addTo(list, *name++), ...);
    }

private:
    template <class Entry>
    consteval auto with(const char* name) const {
        std::array<const char*, sizeof...(Entries) + 1> longer{};
        for (std::size_t i = 0; i < names.size(); ++i) longer[i] = names[i];
        longer.back() = name;
        return Members<T, Entries..., Entry>(longer);
    }

    std::array<const char*, sizeof...(Entries)> names{};
};

}  // namespace engine
