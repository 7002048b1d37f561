#pragma once

#include "engine/core/Callback.h"

namespace client {

/// The loading screen of the role creation. It is shown while the scene or the heroes are loading. Main
/// thread only.
struct StageLoading {
    enum Part { scene = 1, models = 2 };

    static void begin(Part part);
    /// Shows how much of a part is loaded, from 0 to 1. Ignored after the end of that part.
    static void showProgress(Part part, float loadedFraction);
    /// Shows a full progress bar, for steps whose progress is unknown.
    static void showFullProgress(Part part);
    static void end(Part part);
    /// Called when the role creation closes. `onLoadingEnded` isn't called any more, and if everything is
    /// loaded, the loading screen is hidden at once.
    static void onStageClosed();
    static bool isRunning() { return loadingParts != 0; }

    static inline engine::VoidCallback onLoadingEnded;  ///< called just before the loading screen is hidden

private:
    static inline int loadingParts = 0;  ///< one bit for each part that is still loading
};

}  // namespace client
