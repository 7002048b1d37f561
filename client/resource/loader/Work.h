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

/// For work whose size isn't known before. It is always done in the background.
inline constexpr std::size_t unknownLength = -1;

/// Something that may take too long for a frame, done in the background. Main thread only, except `function`.
template <class T>
class Work : public engine::Progress {
public:
    /// Few bytes are processed immediately, which takes less time than waiting for the next frame.
    static std::shared_ptr<Work> start(std::size_t byteCount, std::function<T()> function) {
        auto work = std::make_shared<Work>();
        if (byteCount <= 32768) {
            work->run(function);
            work->done = true;
        } else {
            engine::background::run([work, function = std::move(function)] {
                work->run(function);
                engine::mainThread::post([work] { work->done = true; });
            });
        }
        return work;
    }

    // Once it is done.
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
