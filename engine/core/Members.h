#pragma once

#include <array>
#include <cstddef>

namespace engine {
namespace detail {

template <auto member>
struct FieldEntry {
    template <class Description>
    static void addTo(Description& description, const char* name) {
        description.template field<member>(name);
    }
};
template <class P, auto get, auto set>
struct PropertyEntry {
    template <class Description>
    static void addTo(Description& description, const char* name) {
        description.template property<P, get, set>(name);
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
        return withEntry<detail::FieldEntry<member>>(name);
    }

    template <class P, P (T::*get)() const, void (T::*set)(P)>
    consteval auto property(const char* name) const {
        return withEntry<detail::PropertyEntry<P, get, set>>(name);
    }
    template <class P, P (T::*get)() const, void (T::*set)(const P&)>
    consteval auto property(const char* name) const {
        return withEntry<detail::PropertyEntry<P, get, set>>(name);
    }
    template <class P, const P& (T::*get)() const, void (T::*set)(P)>
    consteval auto property(const char* name) const {
        return withEntry<detail::PropertyEntry<P, get, set>>(name);
    }
    template <class P, const P& (T::*get)() const, void (T::*set)(const P&)>
    consteval auto property(const char* name) const {
        return withEntry<detail::PropertyEntry<P, get, set>>(name);
    }

    template <class Description>
    void addTo(Description& description) const {
        const char* const* name = names.data();
        (Entries::addTo(description, *name++), ...);
    }

private:
    template <class Entry>
    consteval auto withEntry(const char* name) const {
        std::array<const char*, sizeof...(Entries) + 1> extendedNames{};
        for (std::size_t i = 0; i < names.size(); ++i) extendedNames[i] = names[i];
        extendedNames.back() = name;
        return Members<T, Entries..., Entry>(extendedNames);
    }

    std::array<const char*, sizeof...(Entries)> names{};
};

}  // namespace engine
