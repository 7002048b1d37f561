#pragma once

#include "client/resource/loader/Held.h"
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
///     if (!bundle.file()) throw engine::Error("no scene without {}: {}", path, bundle.problem());
///
/// If the routine ends before the file has arrived, the load is cancelled. A path that has failed before is
/// tried again. Main thread only.
template <class T>
class AwaitedFile {
public:
    AwaitedFile(std::int32_t fileType, std::string url, std::string charge, LoadOptions options = {})
        : url(std::move(url)), answer(engine::make<Answer>(std::move(charge))) {
        options.errMaxNum = 0;  // otherwise LoadManager may refuse the path without calling back
        options.errorFun = {answer, &Answer::fail};
        options.proFun = {answer, &Answer::updateProgress};
        LoadManager::getInstance().Load(fileType, this->url, {answer, &Answer::complete}, options);
    }
    ~AwaitedFile() {
        // The load is also cancelled after a failure, because LoadManager would go on trying.
        if (!answer->hasFileArrived) LoadManager::getInstance().removeLoad(url, {answer, &Answer::complete});
    }
    AwaitedFile(const AwaitedFile&) = delete;
    AwaitedFile& operator=(const AwaitedFile&) = delete;

    bool isDone() const { return answer->isDone; }
    /// The portion of the file that is loaded, from 0 to 1.
    float progress() const { return answer->progress; }
    /// The loaded file. Empty until isDone(), and if the load has failed.
    Held<T>& file() const { return answer->file; }
    /// The reason why the load has failed.
    const std::string& problem() const { return answer->problem; }

private:
    struct Answer : engine::Shared {
        explicit Answer(std::string charge) : charge(std::move(charge)) {}

        void complete(LoadRequest& request, const engine::Value& /*param*/) {
            if (isDone) return;
            file = Held<T>(request, charge);
            if (!file) problem = "it is another kind of file";
            isDone = hasFileArrived = true;
        }
        void fail(LoadRequest& request) {
            const std::string reason = request.wwwObj() ? request.wwwObj()->error() : "";
            problem = fmt::format("{}{}", request.isTimeOut ? "it took too long. " : "", reason);
            isDone = true;
        }
        void updateProgress(LoadRequest& /*request*/, float loadedFraction) { progress = loadedFraction; }

        const std::string charge;
        Held<T> file;
        std::string problem;
        float progress = 0;
        bool hasFileArrived = false;
        bool isDone = false;
    };

    const std::string url;
    const std::shared_ptr<Answer> answer;
};

}  // namespace client
