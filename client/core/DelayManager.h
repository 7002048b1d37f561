#pragma once

#include "engine/core/Callback.h"

#include <cstdint>
#include <vector>

namespace client {

using engine::VoidCallback;

/// Spreads expensive calls over time, such as creating the models of other players. The first queue makes a
/// call every 0.1 s, the second every 0.2 s, in the order in which the calls were added. Main thread only.
class DelayManager : public engine::Permanent {
public:
    static DelayManager& getInstance();

    void start();
    /// Drops all waiting calls and stops.
    void dispose();

    /// Type 1 means the first queue, any other type the second. A callback that is already in the queue isn't
    /// added again.
    void addDelayCall(std::int32_t type, const VoidCallback& callback);
    void removeDelayCall(std::int32_t type, const VoidCallback& callback);
    /// The callback's index in the queue, or -1 if it isn't there.
    std::int32_t hasDelayCall(std::int32_t type, const VoidCallback& callback) const;

private:
    struct Queue {
        std::vector<VoidCallback> calls;
        float interval;
        double lastTime = 0;

        void callNextIfDue();
    };

    DelayManager() = default;
    const Queue& getCallList(std::int32_t type) const { return type == 1 ? objList : effectList; }
    Queue& getCallList(std::int32_t type) { return type == 1 ? objList : effectList; }
    void onFrame(float elapsed);

    Queue objList{.calls = {}, .interval = 0.1f};
    Queue effectList{.calls = {}, .interval = 0.2f};
    bool isRunning = false;
};

}  // namespace client
