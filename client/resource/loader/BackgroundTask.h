#pragma once

#include "engine/assets/Bundle.h"
#include "engine/core/Background.h"
#include "engine/core/MainThread.h"

#include <cstddef>
#include <exception>
#include <functional>
#include <memory>
#include <string>

namespace client {

/// For BackgroundTask::start(), if it isn't known how many bytes the function will process. The function
/// then runs in the background.
inline constexpr std::size_t unknownByteCount = -1;

/// Runs a function that may take longer than a frame, in the background. Only the function itself may run on
/// another thread: the rest is for the main thread.
template <class T>
class BackgroundTask : public engine::AsyncOperation {
public:
    /// Starts the function. If it has only few bytes to process, it runs immediately, which takes less time
    /// than waiting for the next frame.
    static std::shared_ptr<BackgroundTask> start(std::size_t byteCount, std::function<T()> function) {
        auto task = std::make_shared<BackgroundTask>();
        if (byteCount <= 32768) {
            task->run(function);
            task->done = true;
        } else {
            engine::background::run([task, function = std::move(function)] {
                task->run(function);
                engine::mainThread::post([task] { task->done = true; });
            });
        }
        return task;
    }

    // Valid when isDone() is true.
    T result{};
    std::string error;  ///< why there is no result

private:
    void run(const std::function<T()>& function) {
        try {
            result = function();
        } catch (const std::exception& failure) {
            error = failure.what();
        }
    }
};

}  // namespace client
