#pragma once

#include <functional>

namespace engine {

/// Runs work that would delay a frame, like unpacking and decoding, on a few threads of its own.
namespace background {

/// Any thread may call this. The task passes its result to the main thread with mainThread::post(). If the
/// task throws, the exception is logged.
void run(std::function<void()> task);

/// Waits for the running tasks and drops those that haven't started. Call it at the end of the process, when
/// no other thread calls run() any more.
void stop();

}  // namespace background
}  // namespace engine
