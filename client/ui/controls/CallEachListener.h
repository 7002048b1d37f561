#pragma once

#include <algorithm>
#include <initializer_list>
#include <utility>
#include <vector>

namespace client {

/// Calls all listeners, one list after the other. A listener may change the lists: if it removes another
/// listener, that one isn't called any more, and a listener that it adds is only called the next time. For
/// example, a press may close a window whose button is then reused in a new window. The new window doesn't
/// receive that press.
template <class Listener, class... Args>
void callEachListener(std::initializer_list<const std::vector<Listener>*> lists, Args... args) {
    std::vector<std::pair<const std::vector<Listener>*, Listener>> listenersToCall;
    for (const auto* list : lists)
        for (const Listener& listener : *list) listenersToCall.emplace_back(list, listener);
    for (const auto& [list, listener] : listenersToCall)
        if (std::ranges::find(*list, listener) != list->end()) listener(args...);
}

}  // namespace client
