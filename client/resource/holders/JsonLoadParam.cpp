#include "client/resource/holders/JsonLoadParam.h"

#include "client/resource/loader/BackgroundTask.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"

namespace client {

void JsonLoadParam::decode(std::string bytes) {
    const std::size_t length = bytes.size();
    const auto task = BackgroundTask<std::string>::start(
        length, [bytes = std::move(bytes)] { return engine::fromUtf8(bytes); });
    runAfter(task, [this, task] {
        _text = std::move(task->result);
        isDecoded = !isDestroyed();
    });
}

const engine::Json& JsonLoadParam::jsonObj() {
    if (dic) return *dic;
    dic.emplace();
    try {
        engine::Json content = engine::Json::read(engine::withoutByteOrderMark(_text));
        if (content.isObject()) dic = std::move(content);
    } catch (const engine::FormatError& error) {
        fail(error.what());
    }
    return *dic;
}

}  // namespace client
