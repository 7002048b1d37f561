#pragma once

#include "engine/core/Handle.h"

#include <cstddef>
#include <utility>
#include <vector>

namespace engine {

/// The results of a search, in the order in which they were found. The objects in the scene may change during
/// a loop over the results: those that were destroyed since the search are skipped, and new ones aren't
/// included.
///
///     for (SceneObject& child : window.children()) child.destroy();
template <class T>
class Found {
public:
    class Iterator {
    public:
        T& operator*() const { return **place; }
        Iterator& operator++() {
            ++place;
            skipDestroyed();
            return *this;
        }
        bool operator==(const Iterator& other) const { return place == other.place; }

    private:
        friend class Found;
        using Place = typename std::vector<Handle<T>>::const_iterator;
        Iterator(Place place, Place end) : place(place), end(end) { skipDestroyed(); }
        void skipDestroyed() {
            while (place != end && !*place) ++place;
        }

        Place place;
        Place end;
    };

    Found() = default;
    explicit Found(std::vector<Handle<T>> things) : things(std::move(things)) {}

    /// The number of results, including objects that were destroyed since the search.
    std::size_t size() const { return things.size(); }
    bool empty() const { return things.empty(); }
    /// Returns an empty handle if the index is beyond the end.
    Handle<T> operator[](std::size_t index) const { return index < things.size() ? things[index] : nullptr; }

    Iterator begin() const { return {things.begin(), things.end()}; }
    Iterator end() const { return {things.end(), things.end()}; }

private:
    std::vector<Handle<T>> things;
};

}  // namespace engine
