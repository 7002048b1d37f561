#pragma once

#include <functional>

namespace engine {

/// Work that would hold a frame up: unpacking, decoding. Runs on a few threads of its own.
namespace background {

/// From any thread. What the task has made goes back with mainThread::post(). A failing one is logged.
void run(std::function<void()> task);

/// Waits for the running tasks and drops the others. For the end of the process, when nobody adds any more.
void stop();

}  // namespace background
}  // namespace engine
