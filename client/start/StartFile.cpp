#include "client/start/StartFile.h"

#include "client/resource/UrlManager.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/net/WebRequest.h"

namespace client {
namespace {

using engine::Json;

constexpr double secondsForATry = 6;

Json read(const engine::WebRequest& request, const std::vector<std::string>& numbers) {
    if (!request.error().empty()) throw engine::Error("{}", request.error());
    const std::string& address = request.address();
    Json content =
        Json::read(UrlManager::isEncryptUrl(address) ? UrlManager::ResDecryptEx(request.bytes(), address)
                                                     : request.bytes());
    for (const std::string& name : numbers) {
        if (content[name].isNull()) throw engine::FormatError("there is no \"{}\"", name);
        content[name].toInt64();
    }
    return content;
}

}  // namespace

engine::Routine StartFile::fetch(Json& content) const {
    for (int triesLeft = tries; triesLeft > 0 && content.isNull(); --triesLeft) {
        const auto request = engine::WebRequest::get(address(), {.timeLimit = secondsForATry});
        co_await request;
        try {
            content = read(*request, numbers);
        } catch (const engine::Error& error) {
            engine::log::warn("{}: {}", request->address(), error.what());
        }
    }
}

}  // namespace client
