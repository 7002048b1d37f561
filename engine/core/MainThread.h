#pragma once

#include <functional>

namespace engine {

/// The main thread runs the game. Other threads pass their results to it with post().
namespace mainThread {

/// True if the calling thread is the one that runs main(). Tests run on that thread, too.
bool isCurrent();

/// Runs the task on the main thread, early in its next frame. Any thread may call this. Tasks run in the
/// order of the calls.
void post(std::function<void()> task);

/// Runs the tasks of post(). Called in every frame. If a task throws, the exception is logged. If it posts
/// another task, that one runs in the next frame.
void runPostedTasks();

}  // namespace mainThread
}  // namespace engine
