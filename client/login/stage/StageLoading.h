#pragma once

#include "engine/core/Callback.h"

namespace client {

/// The loading screen over the role creation. It stays until scene and models have each arrived, failed or
/// been given up. Main thread only.
struct StageLoading {
    enum Part { scene = 1, models = 2 };

    static void begin(Part part);
    /// Shows how much of a part is loaded, from 0 to 1. Ignored after the end of that part.
    static void progress(Part part, float portion);
    /// Fills the bar, while the progress isn't known.
    static void fill(Part part);
    static void end(Part part);
    /// Called when the role creation closes. `ended` isn't called any more.
    static void leave();
    static bool isRunning() { return running != 0; }

    static inline engine::VoidCallback ended;  ///< just before the screen goes

private:
    static inline int running = 0;  ///< one bit for each part
};

}  // namespace client
