#pragma once

#include "engine/core/Callback.h"

#include <algorithm>
#include <type_traits>
#include <vector>

namespace client {

/// Any of them may change the list: whoever has been removed by then isn't called, and whoever is new waits
/// for the next time.
template <class... Args>
void callEach(const std::vector<engine::Callback<void(Args...)>>& list, std::type_identity_t<Args>... args) {
    for (const auto& listener : std::vector(list))
        if (std::ranges::find(list, listener) != list.end()) listener(args...);
}

}  // namespace client
