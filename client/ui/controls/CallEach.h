#pragma once

#include <algorithm>
#include <initializer_list>
#include <utility>
#include <vector>

namespace client {

/// One list after the other. Any of them may change the lists: whoever has been removed by then isn't called,
/// and whoever is new waits for the next time, also in a window that got the same control from its pool.
template <class Listener, class... Args>
void callEach(std::initializer_list<const std::vector<Listener>*> lists, Args... args) {
    std::vector<std::pair<const std::vector<Listener>*, Listener>> told;
    for (const auto* list : lists)
        for (const Listener& listener : *list) told.emplace_back(list, listener);
    for (const auto& [list, listener] : told)
        if (std::ranges::find(*list, listener) != list->end()) listener(args...);
}

}  // namespace client
