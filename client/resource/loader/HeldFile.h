#pragma once

#include "client/resource/loader/LoadManager.h"
#include "client/resource/loader/LoadParam.h"

#include <memory>
#include <string>
#include <utility>

namespace client {

/// Uses a loaded file under `ownerTag`, so that LoadManager doesn't free it. The destructor
/// returns the file to LoadManager, whose comment has an example. Main thread only.
template <class T>
class HeldFile {
public:
    HeldFile() = default;
    HeldFile(const std::string& url, std::string ownerTag)
        : sharedFile(LoadManager::getInstance().getResource(url, ownerTag)),
          typedFile(dynamic_cast<T*>(sharedFile.get())),
          ownerTag(std::move(ownerTag)) {}
    HeldFile(const LoadRequest& finishedRequest, std::string ownerTag)
        : HeldFile(finishedRequest.url(), std::move(ownerTag)) {}

    HeldFile(HeldFile&& other) noexcept
        : sharedFile(std::exchange(other.sharedFile, nullptr)),
          typedFile(std::exchange(other.typedFile, nullptr)),
          ownerTag(std::move(other.ownerTag)) {}
    HeldFile& operator=(HeldFile other) noexcept {
        std::swap(sharedFile, other.sharedFile);
        std::swap(typedFile, other.typedFile);
        std::swap(ownerTag, other.ownerTag);
        return *this;
    }
    ~HeldFile() { giveBack(); }

    /// With `removeNow`, the file is freed at once if nobody else uses it.
    void giveBack(bool removeNow = false) {
        typedFile = nullptr;
        LoadManager::getInstance().returnResource(std::exchange(sharedFile, nullptr), ownerTag, removeNow);
    }

    /// The loaded file. Null if the path isn't loaded, if the file is of another kind than T, or if it was
    /// freed although it was still in use.
    T* get() const { return typedFile && !sharedFile->isDestroyed() ? typedFile : nullptr; }
    explicit operator bool() const { return get() != nullptr; }
    T* operator->() const { return typedFile; }
    T& operator*() const { return *typedFile; }

private:
    std::shared_ptr<LoadParam> sharedFile;
    T* typedFile = nullptr;
    std::string ownerTag;
};

}  // namespace client
