#pragma once

#include "client/resource/loader/HeldFile.h"
#include "engine/core/Shared.h"
#include "engine/net/WebRequest.h"

#include <fmt/format.h>

#include <cstdint>
#include <memory>
#include <string>
#include <utility>

namespace client {

/// Loads a file for which a routine (a coroutine of the engine) waits:
///
///     AwaitedFile<SceneABLoadParam> bundle(LoadFileType::SCENE_AB, path, "Scene3DCreater");
///     co_await bundle;
///     if (!bundle.file()) throw engine::Error("no scene without {}: {}", path, bundle.failureReason());
///
/// If the routine ends before the file has arrived, the load is cancelled. A path that has failed before is
/// tried again. Main thread only.
template <class T>
class AwaitedFile {
public:
    AwaitedFile(std::int32_t fileType, std::string url, std::string ownerTag, LoadOptions options = {})
        : url(std::move(url)), loadResult(engine::make<LoadResult>(std::move(ownerTag))) {
        options.errMaxNum = 0;  // otherwise LoadManager may refuse the path without calling back
        options.errorFun = {loadResult, &LoadResult::fail};
        options.proFun = {loadResult, &LoadResult::updateProgress};
        LoadManager::getInstance().Load(fileType, this->url, {loadResult, &LoadResult::complete}, options);
    }
    ~AwaitedFile() {
        // The load is also cancelled after a failure, because LoadManager would go on trying.
        if (!loadResult->hasFileArrived)
            LoadManager::getInstance().removeLoad(url, {loadResult, &LoadResult::complete});
    }
    AwaitedFile(const AwaitedFile&) = delete;
    AwaitedFile& operator=(const AwaitedFile&) = delete;

    bool isDone() const { return loadResult->isDone; }
    /// The portion of the file that is loaded, from 0 to 1.
    float progress() const { return loadResult->progress; }
    /// The loaded file. Empty until isDone(), and if the load has failed.
    HeldFile<T>& file() const { return loadResult->file; }
    const std::string& failureReason() const { return loadResult->failureReason; }

private:
    struct LoadResult : engine::Shared {
        explicit LoadResult(std::string ownerTag) : ownerTag(std::move(ownerTag)) {}

        void complete(LoadRequest& request, const engine::Value& /*param*/) {
            if (isDone) return;
            file = HeldFile<T>(request, ownerTag);
            if (!file) failureReason = "it is another kind of file";
            isDone = hasFileArrived = true;
        }
        void fail(LoadRequest& request) {
            const std::string reason = request.wwwObj() ? request.wwwObj()->error() : "";
            failureReason = fmt::format("{}{}", request.isTimeOut ? "it took too long. " : "", reason);
            isDone = true;
        }
        void updateProgress(LoadRequest& /*request*/, float loadedFraction) { progress = loadedFraction; }

        const std::string ownerTag;
        HeldFile<T> file;
        std::string failureReason;
        float progress = 0;
        bool hasFileArrived = false;
        bool isDone = false;
    };

    const std::string url;
    const std::shared_ptr<LoadResult> loadResult;
};

}  // namespace client
