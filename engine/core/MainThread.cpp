#include "engine/core/MainThread.h"

#include "engine/core/Log.h"

#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace engine::mainThread {
namespace {

// This variable is initialized before main() runs, on the same thread.
const std::thread::id mainThreadId = std::this_thread::get_id();

struct Tasks {
    std::mutex mutex;
    std::vector<std::function<void()>> waiting;
};

// The tasks are never destroyed, since another thread may still call post() while the process ends.
Tasks& tasks() {
    static Tasks& instance = *new Tasks;
    return instance;
}

}  // namespace

bool isCurrent() {
    return std::this_thread::get_id() == mainThreadId;
}

void post(std::function<void()> task) {
    Tasks& posted = tasks();
    const std::lock_guard lock(posted.mutex);
    posted.waiting.push_back(std::move(task));
}

void runPostedTasks() {
    Tasks& posted = tasks();
    std::vector<std::function<void()>> now;
    {
        const std::lock_guard lock(posted.mutex);
        now.swap(posted.waiting);
    }
    for (const auto& task : now) guarded("posted task", task);
}

}  // namespace engine::mainThread
