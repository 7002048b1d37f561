#pragma once

#include "client/resource/loader/LoadManager.h"
#include "client/resource/loader/LoadParam.h"

#include <memory>
#include <string>
#include <utility>

namespace client {

/// Uses a loaded file under the owner tag `charge`, so that LoadManager doesn't free it. The destructor
/// returns the file to LoadManager, whose comment has an example. Main thread only.
template <class T>
class Held {
public:
    Held() = default;
    Held(const std::string& url, std::string charge)
        : holder(LoadManager::getInstance().getResource(url, charge)),
          file(dynamic_cast<T*>(holder.get())),
          charge(std::move(charge)) {}
    Held(const LoadRequest& loaded, std::string charge) : Held(loaded.url(), std::move(charge)) {}

    Held(Held&& other) noexcept
        : holder(std::exchange(other.holder, nullptr)),
          file(std::exchange(other.file, nullptr)),
          charge(std::move(other.charge)) {}
    Held& operator=(Held other) noexcept {
        std::swap(holder, other.holder);
        std::swap(file, other.file);
        std::swap(charge, other.charge);
        return *this;
    }
    ~Held() { giveBack(); }

    /// With `removeNow`, the file is freed at once if nobody else uses it.
    void giveBack(bool removeNow = false) {
        file = nullptr;
        LoadManager::getInstance().returnResource(std::exchange(holder, nullptr), charge, removeNow);
    }

    /// The loaded file. Null if the path isn't loaded, if the file is of another kind than T, or if it was
    /// freed although it was still in use.
    T* get() const { return file && !holder->isDestroyed() ? file : nullptr; }
    explicit operator bool() const { return get() != nullptr; }
    T* operator->() const { return file; }
    T& operator*() const { return *file; }

private:
    std::shared_ptr<LoadParam> holder;
    T* file = nullptr;
    std::string charge;
};

}  // namespace client
