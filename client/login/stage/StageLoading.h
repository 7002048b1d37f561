#pragma once

#include "engine/core/Callback.h"

namespace client {

/// The loading screen over the role creation. It stays until scene and models have each arrived, failed or
/// been given up. Main thread only.
struct StageLoading {
    enum Part { scene = 1, models = 2 };

    static void begin(Part part);
    /// From 0 to 1; as it isn't known at first and again at the end, the bar is full without one. What was
    /// given up tells nothing any more.
    static void progress(Part part, float portion);
    static void fill(Part part);
    static void end(Part part);
    /// Nobody waits for the heroes any more.
    static void leave();
    static bool isRunning() { return running != 0; }

    static inline engine::VoidCallback ended;  ///< just before the screen goes

private:
    static inline int running = 0;  ///< one bit for each part
};

}  // namespace client
