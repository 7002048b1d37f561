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
class SearchResults {
public:
    class Iterator {
    public:
        T& operator*() const { return **current; }
        Iterator& operator++() {
            ++current;
            skipDestroyed();
            return *this;
        }
        bool operator==(const Iterator& other) const { return current == other.current; }

    private:
        friend class SearchResults;
        using HandleIterator = typename std::vector<Handle<T>>::const_iterator;
        Iterator(HandleIterator current, HandleIterator end) : current(current), end(end) { skipDestroyed(); }
        void skipDestroyed() {
            while (current != end && !*current) ++current;
        }

        HandleIterator current;
        HandleIterator end;
    };

    SearchResults() = default;
    explicit SearchResults(std::vector<Handle<T>> results) : results(std::move(results)) {}

    /// The number of results, including objects that were destroyed since the search.
    std::size_t size() const { return results.size(); }
    bool empty() const { return results.empty(); }
    /// Returns an empty handle if the index is beyond the end.
    Handle<T> operator[](std::size_t index) const {
        return index < results.size() ? results[index] : nullptr;
    }

    Iterator begin() const { return {results.begin(), results.end()}; }
    Iterator end() const { return {results.end(), results.end()}; }

private:
    std::vector<Handle<T>> results;
};

}  // namespace engine
