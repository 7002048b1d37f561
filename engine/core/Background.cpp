#include "engine/core/Background.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

namespace engine::background {
namespace {

class ThreadPool {
public:
    void run(std::function<void()> task) {
        const std::lock_guard lock(mutex);
        if (isStopped) return;
        // Starts another thread only when no idle one is left for this task. A thread that was woken counts
        // as idle until it has taken its task.
        if (tasks.size() >= idleThreads && threads.size() < maxThreads)
            threads.emplace_back([this] { runTasks(); });
        tasks.push_back(std::move(task));
        wakeCondition.notify_one();
    }

    void stop() {
        std::deque<std::function<void()>> droppedTasks;
        {
            const std::lock_guard lock(mutex);
            isStopped = true;
            droppedTasks.swap(tasks);
            wakeCondition.notify_all();
        }
        droppedTasks.clear();
        for (std::thread& thread : threads) thread.join();
        threads.clear();
        isStopped = false;
    }

private:
    void runTasks() {
        std::unique_lock lock(mutex);
        while (true) {
            ++idleThreads;
            wakeCondition.wait(lock, [this] { return isStopped || !tasks.empty(); });
            --idleThreads;
            if (isStopped) return;
            {
                const auto task = std::move(tasks.front());
                tasks.pop_front();
                lock.unlock();
                runGuarded("background task", task);
            }  // the task is destroyed without the lock, since a destructor may call run()
            lock.lock();
        }
    }

    // At least two, since one task may wait long for the disk.
    const std::size_t maxThreads = std::clamp(std::thread::hardware_concurrency() / 2, 2u, 4u);
    std::mutex mutex;
    std::condition_variable wakeCondition;
    std::deque<std::function<void()>> tasks;
    std::vector<std::thread> threads;
    std::size_t idleThreads = 0;
    bool isStopped = false;
};

// This object is never destroyed: if nobody calls stop(), its threads may run on after main() has returned.
ThreadPool& threadPool() {
    static ThreadPool& instance = *new ThreadPool;
    return instance;
}

}  // namespace

void run(std::function<void()> task) {
    threadPool().run(std::move(task));
}
void stop() {
    threadPool().stop();
}

}  // namespace engine::background
