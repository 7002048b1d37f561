#pragma once

#include <algorithm>
#include <initializer_list>
#include <utility>
#include <vector>

namespace client {

/// Calls all listeners, one list after the other. A listener may change the lists: one that it removes isn't
/// called any more, and one that it adds is called only the next time. So a press isn't passed on to a window
/// that gets the same control from its pool meanwhile.
template <class Listener, class... Args>
void callEach(std::initializer_list<const std::vector<Listener>*> lists, Args... args) {
    std::vector<std::pair<const std::vector<Listener>*, Listener>> told;
    for (const auto* list : lists)
        for (const Listener& listener : *list) told.emplace_back(list, listener);
    for (const auto& [list, listener] : told)
        if (std::ranges::find(*list, listener) != list->end()) listener(args...);
}

}  // namespace client
