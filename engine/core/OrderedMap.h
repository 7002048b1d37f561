#pragma once

#include <cstddef>
#include <functional>
#include <initializer_list>
#include <list>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>

namespace engine {

/// A map whose loops follow the order in which the keys were first added. Entries never move: a reference
/// stays valid until its entry is removed, even if others are added or removed in the middle of a loop.
///
///     OrderedMap<std::string, int> stock{{"sword", 2}, {"bow", 1}};
///     stock["axe"] = 5;
///     for (const auto& [name, count] : stock) ...
template <class Key, class T>
class OrderedMap {
    // Functions take a text key as std::string_view, so that looking it up doesn't need a std::string.
    using KeyView = std::conditional_t<std::is_same_v<Key, std::string>, std::string_view, const Key&>;

public:
    using value_type = std::pair<const Key, T>;
    using iterator = typename std::list<value_type>::iterator;
    using const_iterator = typename std::list<value_type>::const_iterator;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> list) {
        for (const value_type& entry : list) set(entry.first, entry.second);
    }
    OrderedMap(const OrderedMap& other) {
        for (const value_type& entry : other) set(entry.first, entry.second);
    }
    OrderedMap(OrderedMap&& other) noexcept { swap(other); }
    OrderedMap& operator=(OrderedMap other) noexcept {
        swap(other);
        return *this;
    }

    iterator begin() { return entries.begin(); }
    iterator end() { return entries.end(); }
    const_iterator begin() const { return entries.begin(); }
    const_iterator end() const { return entries.end(); }
    std::size_t size() const { return entries.size(); }
    bool empty() const { return entries.empty(); }

    /// Null if the key isn't in the map.
    T* find(KeyView key) {
        const auto indexEntry = index.find(key);
        return indexEntry == index.end() ? nullptr : &indexEntry->second->second;
    }
    const T* find(KeyView key) const { return const_cast<OrderedMap*>(this)->find(key); }
    bool contains(KeyView key) const { return index.contains(key); }

    /// If the key isn't in the map, it is added with an empty value.
    T& operator[](KeyView key) {
        if (T* found = find(key)) return *found;
        return add(key, T());
    }

    /// If the key is in the map already, it keeps its position in the order.
    void set(KeyView key, T value) {
        if (T* found = find(key))
            *found = std::move(value);
        else
            add(key, std::move(value));
    }

    bool remove(KeyView key) {
        const auto indexEntry = index.find(key);
        if (indexEntry == index.end()) return false;
        const iterator entry = indexEntry->second;
        index.erase(indexEntry);  // the entry must still exist here, since the index refers to its key
        entries.erase(entry);
        return true;
    }

    void clear() {
        index.clear();
        entries.clear();
    }

    bool operator==(const OrderedMap& other) const { return entries == other.entries; }

private:
    using IndexKey = std::conditional_t<std::is_same_v<Key, std::string>, std::string_view,
                                        std::reference_wrapper<const Key>>;
    struct Hash {
        std::size_t operator()(KeyView key) const { return std::hash<std::remove_cvref_t<KeyView>>()(key); }
    };
    struct Equal {
        bool operator()(KeyView left, KeyView right) const { return left == right; }
    };

    T& add(KeyView key, T value) {
        entries.emplace_back(Key(key), std::move(value));
        const iterator entry = std::prev(entries.end());
        index.emplace(IndexKey(entry->first), entry);
        return entry->second;
    }

    void swap(OrderedMap& other) noexcept {
        entries.swap(other.entries);
        index.swap(other.index);
    }

    std::list<value_type> entries;
    std::unordered_map<IndexKey, iterator, Hash, Equal> index;
};

}  // namespace engine
