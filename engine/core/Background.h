#pragma once

#include <functional>

namespace engine {

/// Work that would delay a frame: unpacking, decoding. Runs on a few threads of its own.
namespace background {

/// From any thread. The task hands its result over with mainThread::post(). What it throws is logged.
void run(std::function<void()> task);

/// For the end of the process, when no other thread calls run() any more: waits for the running tasks and
/// drops the others.
void stop();

}  // namespace background
}  // namespace engine
