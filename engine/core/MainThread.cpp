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

struct TaskQueue {
    std::mutex mutex;
    std::vector<std::function<void()>> waitingTasks;
};

// The queue is never destroyed, since another thread may still call post() while the process ends.
TaskQueue& taskQueue() {
    static TaskQueue& instance = *new TaskQueue;
    return instance;
}

}  // namespace

bool isCurrent() {
    return std::this_thread::get_id() == mainThreadId;
}

void post(std::function<void()> task) {
    TaskQueue& queue = taskQueue();
    const std::lock_guard lock(queue.mutex);
    queue.waitingTasks.push_back(std::move(task));
}

void runPostedTasks() {
    TaskQueue& queue = taskQueue();
    std::vector<std::function<void()>> dueTasks;
    {
        const std::lock_guard lock(queue.mutex);
        dueTasks.swap(queue.waitingTasks);
    }
    for (const auto& task : dueTasks) runGuarded("posted task", task);
}

}  // namespace engine::mainThread
