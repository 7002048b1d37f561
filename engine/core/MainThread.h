#pragma once

#include <functional>

namespace engine {

/// The main thread owns the game. Everybody else hands results over here.
namespace mainThread {

/// The thread that ran main(); a test's thread, too.
bool isCurrent();

/// From any thread. Runs on the main thread, early in its next frame, in the order of the calls.
void post(std::function<void()> task);

/// The frame calls it. Each task is guarded; what a task posts waits for the next call.
void runPosted();

}  // namespace mainThread
}  // namespace engine
