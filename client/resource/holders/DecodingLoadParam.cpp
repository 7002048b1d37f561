#include "client/resource/holders/DecodingLoadParam.h"

#include "client/core/LogManager.h"
#include "client/resource/FileLists.h"
#include "client/resource/UnpackFileManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/BackgroundTask.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"

namespace client {
namespace {

/// Calls isDecoding() in each frame until it returns false. Each call may start the next step of decoding.
void finishDecoding(const std::shared_ptr<LoadParam>& loadedFile) {
    if (loadedFile->isDecoding()) engine::mainThread::post([loadedFile] { finishDecoding(loadedFile); });
}

}  // namespace

bool DecodingLoadParam::isDecoding() {
    while (currentTask && currentTask->isDone()) {
        currentTask = nullptr;
        std::exchange(onTaskDone, nullptr)();
    }
    return currentTask != nullptr;
}

void DecodingLoadParam::runAfter(std::shared_ptr<const engine::AsyncOperation> task,
                                 std::function<void()> onDone) {
    currentTask = std::move(task);
    onTaskDone = std::move(onDone);
}

void DecodingLoadParam::Destroy(bool removeAll) {
    LoadParam::Destroy(removeAll);
    // The decoding continues to its end, because a bundle that is being opened can only be closed afterwards.
    finishDecoding(std::static_pointer_cast<LoadParam>(shared_from_this()));
}

void DecodingLoadParam::_decodeRes(engine::WebRequest& webRequest) {
    const bool isEncrypted = UrlManager::isEncryptUrl(webRequest.address());
    if (isFromPackage &&
        (copyPolicy == CopyToLocalFolder::always ||
         (copyPolicy == CopyToLocalFolder::ifEncrypted && isEncrypted)) &&
        !UrlManager::serverRes() && !UrlManager::ResourcesRootPath().empty())
        addressOfFileToCopy = webRequest.address();
    std::string bytes = webRequest.takeBytes();
    if (!isEncrypted) return decode(std::move(bytes));

    const std::size_t length = bytes.size();
    const auto task =
        BackgroundTask<std::string>::start(length, [bytes = std::move(bytes), url = url]() mutable {
            return UrlManager::ResDecryptEx(std::move(bytes), url);
        });
    runAfter(task, [this, task] {
        if (isDestroyed()) return;
        if (task->error.empty())
            decode(std::move(task->result));
        else
            fail(task->error);
    });
}

void DecodingLoadParam::saveToSd() const {
    if (!addressOfFileToCopy.empty())
        UnpackFileManager::getInstance().saveEncryptResToSd(addressOfFileToCopy, url);
}

void DecodingLoadParam::rejectFile(const std::string& reason) {
    fail(reason);
    isWrongFileType = true;
    if (isFromLocalFolder)
        engine::runGuarded(
            url, [this] { isLocalCopyDamaged = FileLists::getInstance().deleteFileIfDamaged(url); });
}

void DecodingLoadParam::fail(const std::string& reason) const {
    LogManager::getInstance().showLog("url: " + url + " error " + reason);
}

}  // namespace client
