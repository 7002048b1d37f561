#include "client/start/StartFile.h"

#include "client/resource/UrlManager.h"
#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"

#include <algorithm>

namespace client {
namespace {

using engine::Json;

constexpr double maxSecondsPerTry = 6;
/// Only one more try, so that the player soon sees a message if the server doesn't answer.
constexpr int maxTriesAfterTimeout = 1;
/// The client waits before each new try, because the server may be overloaded.
constexpr float secondsBetweenTries = 0.2f;

Json readStartFile(const engine::WebRequest& request, const StartFile& file) {
    if (!request.error().empty()) throw engine::Error("{}", request.error());
    const std::string& address = request.address();
    Json content =
        Json::read(UrlManager::isEncryptUrl(address) ? UrlManager::ResDecryptEx(request.bytes(), address)
                                                     : request.bytes());
    if (!content.isObject()) throw engine::FormatError("it is no JSON object");
    for (const std::string& name : file.requiredIntegers) {
        if (content[name].isNull() && file.defaultForMissingNumbers)
            content.set(name, *file.defaultForMissingNumbers);
        if (content[name].isNull()) throw engine::FormatError("there is no \"{}\"", name);
        content[name].toInt64();
    }
    return content;
}

}  // namespace

engine::Routine StartFile::fetch(Json& content) const {
    const double startSeconds = engine::realSeconds();
    for (int triesLeft = maxTries;;) {
        const auto request =
            engine::WebRequest::get(address(), {.timeLimit = maxSecondsPerTry, .maxBytes = 1 << 20});
        co_await request;
        try {
            content = readStartFile(*request, *this);
            co_return;
        } catch (const engine::Error& error) {
            engine::log::warn("{}: {}", request->address(), error.what());
        }
        --triesLeft;
        if (engine::realSeconds() - startSeconds >= maxSecondsPerTry)
            triesLeft = std::min(triesLeft, maxTriesAfterTimeout);
        constexpr int httpStatusNotFound = 404;
        if (triesLeft <= 0 || request->status() == httpStatusNotFound) co_return;
        co_await engine::seconds(secondsBetweenTries);
    }
}

}  // namespace client
