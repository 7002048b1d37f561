#include "client/resource/holders/DecodingLoadParam.h"

#include "client/core/LogManager.h"
#include "client/resource/FileLists.h"
#include "client/resource/UnpackFileManager.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/Work.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"

namespace client {
namespace {

/// Calls isDecoding() in each frame until it returns false. Each call may start the next step of decoding.
void finish(const std::shared_ptr<LoadParam>& holder) {
    if (holder->isDecoding()) engine::mainThread::post([holder] { finish(holder); });
}

}  // namespace

bool DecodingLoadParam::isDecoding() {
    while (step && step->isDone()) {
        step = nullptr;
        std::exchange(next, nullptr)();
    }
    return step != nullptr;
}

void DecodingLoadParam::after(std::shared_ptr<const engine::Progress> task, std::function<void()> then) {
    step = std::move(task);
    next = std::move(then);
}

void DecodingLoadParam::Destroy(bool removeAll) {
    LoadParam::Destroy(removeAll);
    // The decoding continues to its end, because a bundle that is being opened can only be closed afterwards.
    finish(std::static_pointer_cast<LoadParam>(shared_from_this()));
}

void DecodingLoadParam::_decodeRes(engine::WebRequest& wwwObj) {
    const bool isEncrypted = UrlManager::isEncryptUrl(wwwObj.address());
    if (isFromPackage &&
        (copies == CopyToLocalFolder::always || (copies == CopyToLocalFolder::ifEncrypted && isEncrypted)) &&
        !UrlManager::serverRes() && !UrlManager::ResourcesRootPath().empty())
        addressOfFileToCopy = wwwObj.address();
    std::string bytes = wwwObj.takeBytes();
    if (!isEncrypted) return decode(std::move(bytes));

    const std::size_t length = bytes.size();
    const auto work = Work<std::string>::start(length, [bytes = std::move(bytes), url = url]() mutable {
        return UrlManager::ResDecryptEx(std::move(bytes), url);
    });
    after(work, [this, work] {
        if (isDestroyed()) return;
        if (work->error.empty())
            decode(std::move(work->result));
        else
            fail(work->error);
    });
}

void DecodingLoadParam::saveToSd() const {
    if (!addressOfFileToCopy.empty())
        UnpackFileManager::getInstance().saveEncryptResToSd(addressOfFileToCopy, url);
}

void DecodingLoadParam::refuse(const std::string& reason) {
    fail(reason);
    isWrongFileType = true;
    if (isFromLocalFolder)
        engine::guarded(url,
                        [this] { isLocalCopyDamaged = FileLists::getInstance().deleteFileIfDamaged(url); });
}

void DecodingLoadParam::fail(const std::string& reason) const {
    LogManager::getInstance().showLog("url: " + url + " error " + reason);
}

}  // namespace client
