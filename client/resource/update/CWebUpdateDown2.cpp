#include "client/resource/update/CWebUpdateDown2.h"

#include "client/resource/UrlManager.h"
#include "client/resource/update/CWebUpdateDown.h"
#include "client/resource/update/CWebUpdateResMgr.h"
#include "engine/app/Files.h"
#include "engine/core/Background.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/net/Download.h"

#include <algorithm>
#include <utility>

namespace client {
namespace {

/// More than any mandatory file has: a server that sends without end mustn't fill the memory.
constexpr std::size_t mostBytes = std::size_t{512} << 20;

}  // namespace

std::int64_t CWebUpdateDown2::curSize() const {
    return std::min<std::int64_t>(param->size(), loadedSize);
}

void CWebUpdateDown2::AsyDownLoad() {
    const auto self = std::static_pointer_cast<CWebUpdateDown2>(shared_from_this());
    const CWebUpdateResMgr& resMgr = CWebUpdateResMgr::getInstance();
    if (resMgr.isRedownload) stream.clear();
    // What needs no request or can't be sent is answered by another thread, too: each answer starts the next
    // file, and a long row of such files would fill the stack.
    if (param->isWhole(static_cast<std::int64_t>(stream.size())))  // a range behind the end would be refused
        return engine::background::run([self] { self->finish(); });
    if (!std::exchange(hasLooked, true) && !resMgr.isRedownload && !param->md5().empty())
        return engine::background::run([self] { self->takeStored() ? self->finish() : self->request(); });
    request();
}

bool CWebUpdateDown2::takeStored() {
    const std::string path = UrlManager::ResourcesRootPath() + param->path();
    try {
        if (!engine::files::exists(path) ||
            static_cast<std::int64_t>(engine::files::length(path)) != param->size())
            return false;
        std::string bytes = engine::files::read(path);
        if (!engine::text::equalIgnoringCase(engine::toHex(engine::md5(bytes)), param->md5())) return false;
        loadedSize = static_cast<std::int64_t>(bytes.size());
        stream = std::move(bytes);
        return true;
    } catch (const engine::FileError&) {
        return false;
    }
}

void CWebUpdateDown2::request() {
    const auto self = std::static_pointer_cast<CWebUpdateDown2>(shared_from_this());
    const CWebUpdateResMgr& resMgr = CWebUpdateResMgr::getInstance();
    try {
        engine::Download::start(url + UrlManager::getVersionTimestamp(2),
                                {.offset = static_cast<std::int64_t>(stream.size()),
                                 .answerLimit = std::chrono::milliseconds(resMgr.timeout),
                                 .readLimit = std::chrono::milliseconds(resMgr.ReadWriteTimeout)},
                                [self](engine::Download& answer) { self->ResponseCallback(answer); });
    } catch (const std::exception& failure) {
        engine::background::run([self, reason = std::string(failure.what())] { self->error(reason); });
    }
}

void CWebUpdateDown2::ResponseCallback(engine::Download& answer) {
    try {
        const int status = answer.status();
        if (status != 200 && status != 206) throw engine::Error("HttpStatusCode Error {}", status);
        if (status == 200) stream.clear();  // the whole file comes, whatever was asked for
        const std::size_t before = stream.size();
        std::string chunk(static_cast<std::size_t>(CWebUpdateDown::BufferSize), '\0');
        while (const std::size_t length = answer.read(chunk)) {
            if (stream.size() + length >
                (param->size() > 0 ? static_cast<std::size_t>(param->size()) : mostBytes))
                throw engine::Error("the server sends without end");
            stream.append(chunk, 0, length);
            loadedSize += static_cast<std::int64_t>(length);
        }
        if (answer.declaredLength() != static_cast<std::int64_t>(stream.size() - before))
            throw engine::Error("interrupt load");
    } catch (const std::exception& failure) {
        return error(failure.what());
    }
    onReceived(std::static_pointer_cast<CWebUpdateDown2>(shared_from_this()));
    finish();
}

void CWebUpdateDown2::finish() {
    const std::string& md5 = param->md5();
    if (!md5.empty() && !engine::text::equalIgnoringCase(engine::toHex(engine::md5(stream)), md5)) {
        stream.clear();
        return error("the file isn't the published one");
    }
    onComplete(std::static_pointer_cast<CWebUpdateDown2>(shared_from_this()));
}

void CWebUpdateDown2::error(const std::string& reason) {
    engine::log::error("***CWebUpdateDown2 error : url:{}\nnerrorinfo:{}", url, reason);
    onError(std::static_pointer_cast<CWebUpdateDown2>(shared_from_this()));
}

}  // namespace client
