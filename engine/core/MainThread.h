#pragma once

#include <functional>

namespace engine {

/// The main thread owns the game. Other threads hand it their results with post().
namespace mainThread {

/// Whether this is the thread that runs main(). Tests run on it, too.
bool isCurrent();

/// From any thread. The task runs on the main thread, early in its next frame, in the order of the calls.
void post(std::function<void()> task);

/// Called in every frame. What a task throws is logged, and what it posts waits for the next call.
void runPosted();

}  // namespace mainThread
}  // namespace engine
